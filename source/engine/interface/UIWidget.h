#pragma once

#include "engine/data/Describe.h"
#include "engine/data/Space.h"
#include "engine/draw/Drawable.h"
#include "engine/interface/UIPanel.h"

struct ScreenBox;

/// The nine points of a box: its corners, the middles of its sides, and its center. Used for pivots of widgets and for
/// positions on the screen.
ENUM(UISide, BottomLeft, Left, TopLeft, Top, TopRight, Right, BottomRight, Bottom, Center)

/// Returns the position of such a point in a box, from (0, 0) for the lower left corner to (1, 1) for the upper right.
vec2 PointInBox(UISide side);

/// A flat element of an interface. The local scale of its object is its size, so it must not have children. Use plain
/// objects as groups. Of two widgets, the one with the lower z is in front, then the one with the higher depth, then
/// the younger one. A rotation by 180 degrees about y mirrors the widget. If it is created with the scale 1, it takes
/// the size of its sprite, or the default font size.
class UIWidget : public Drawable {
public:
    ::Color color;
    /// The point of the widget that lies at its object's position.
    UISide pivot = UISide::Center;
    DESCRIBE(UIWidget, (Drawable), color, pivot, MakePixelPerfect)

    // Single channels, which tweens need.
    float Alpha() const { return color.a; }
    void Alpha(float alpha) { color.a = alpha; }
    void Red(float red) { color.r = red; }
    void Green(float green) { color.g = green; }
    void Blue(float blue) { color.b = blue; }

    /// Changes the pivot without moving the widget on the screen.
    void MovePivot(UISide newPivot);
    /// Gives the widget the size of its sprite or texture, or (0, 0, 1) if there is none. Does nothing to a label.
    virtual void MakePixelPerfect() {}

    /// Returns the area that the widget fills, in its object's coordinates. Its size is 1 by 1, and its position
    /// depends on the pivot.
    virtual Rect Bounds() const;
    /// Returns the panel that the widget belongs to, or null.
    UIPanel* Panel() const { return panelAbove_.FindIncluding(object); }

protected:
    /// Returns the widget's box on the screen.
    ScreenBox BoxOnScreen(const View& view) const;
    /// Moves a box to whole pixels, so that its sprite is sharp. Does nothing if the box does not have exactly the size
    /// of the sprite in pixels. With a `spriteSize` of (0, 0), boxes of every size are moved.
    static void SnapToPixels(const Canvas& canvas, ScreenBox& box, vec2 spriteSize);
    /// Returns whether the widget has not moved since the last frame. Only then may it be moved to whole pixels,
    /// because a moving widget would tremble. To be called once per frame.
    bool CheckAtRest();

private:
    PanelAbove panelAbove_;
    std::uint32_t lastDrawnTransformVersion_ = 0;
    std::uint64_t lastDrawnFrame_ = 0;
};
