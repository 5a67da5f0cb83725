#pragma once

#include "engine/data/Describe.h"
#include "engine/data/Space.h"
#include "engine/draw/Drawable.h"
#include "engine/interface/UIPanel.h"

struct ScreenBox;

/// The nine places of a box: where a widget has its origin, or which side of the screen something hangs on.
ENUM(UISide, BottomLeft, Left, TopLeft, Top, TopRight, Right, BottomRight, Bottom, Center)

/// The place of a side in a box from (0, 0), lower left, to (1, 1).
vec2 PlaceOf(UISide side);

/// Something flat that an interface shows. Its object's local scale IS its size, so nothing hangs below it; groups are
/// plain objects. The lower its z, the nearer it is; at the same z the greater depth lies in front, then the younger.
/// Turned by 180 degrees about y it is mirrored. One that is created with the scale 1 takes the size of its picture, or
/// the usual type size.
class UIWidget : public Drawable {
public:
    ::Color color;
    /// Which place of the widget lies at its object's origin.
    UISide pivot = UISide::Center;
    DESCRIBE(UIWidget, (Drawable), color, pivot, MakePixelPerfect)

    // One channel at a time, as tweens like it.
    float Alpha() const { return color.a; }
    void Alpha(float alpha) { color.a = alpha; }
    void Red(float red) { color.r = red; }
    void Green(float green) { color.g = green; }
    void Blue(float blue) { color.b = blue; }

    /// Another origin, while the picture stays where it is.
    void MovePivot(UISide to);
    /// Takes the size of what it shows; (0, 0, 1) if there is nothing to show. A label keeps its type size.
    virtual void MakePixelPerfect() {}

    /// The box that it fills in its object's coordinates: (0, 0) to (1, 1), moved by the pivot.
    virtual Rect Bounds() const;
    /// The panel that it belongs to; none if there is none above.
    UIPanel* Panel() const { return panel_.Of(object); }

protected:
    /// Where its box lies on the screen.
    ScreenBox OnScreen(const View& view) const;
    /// Sets a box on whole pixels if that keeps its picture from blurring: it is as large as its picture, in pixels, or
    /// has none of one size (0, 0).
    static void Settle(const Canvas& canvas, ScreenBox& box, vec2 pictureSize);
    /// Nobody has moved it since the last picture: then it may be set on whole pixels without trembling.
    bool IsAtRest();

private:
    PanelAbove panel_;
    std::uint32_t movesDrawn_ = 0;
    std::uint64_t frameDrawn_ = 0;
};
