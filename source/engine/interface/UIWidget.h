#pragma once

#include "engine/data/Describe.h"
#include "engine/data/Space.h"
#include "engine/draw/Drawable.h"
#include "engine/interface/UIPanel.h"

struct ScreenBox;

/// A point of a box: a corner, the middle of a side, or the center. Used for the pivot of a widget, and for positions
/// on the screen.
ENUM(UISide, BottomLeft, Left, TopLeft, Top, TopRight, Right, BottomRight, Bottom, Center)

/// Returns where a point of a box lies, as fractions of the width and height. (0, 0) is the lower left corner.
vec2 PointInBox(UISide side);

/// A flat element of an interface. The local scale of its object is its size. Therefore the object must not have
/// children, because they would be scaled, too. To group widgets, use an object without a widget.
///
/// Of two widgets, the one with the lower z is in front. If z is equal, the one with the higher depth is in front. If
/// depth is equal, too, the younger one is in front. A rotation by 180 degrees about the y axis mirrors the widget. If
/// the scale is 1 when the widget is created, a sprite takes the size of its picture, and a label takes the default
/// font size.
class UIWidget : public Drawable {
public:
    ::Color color;
    /// The point of the widget that lies at the position of its object.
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
    /// Gives the widget the size of its sprite or texture, or the size 0 if it has none. Does nothing to a label.
    virtual void MakePixelPerfect() {}

    /// Returns the area that the widget fills, in the coordinates of its object. The size is 1 by 1, except for labels,
    /// because the object's scale contains the real size.
    virtual Rect Bounds() const;
    /// Returns the panel that the widget belongs to, or null.
    UIPanel* Panel() const { return panelAbove_.FindIncluding(object); }

protected:
    ScreenBox BoxOnScreen(const View& view) const;
    /// Moves a box to whole pixels, so that the picture in it is sharp. `spriteSize` is the size of this picture in
    /// pixels. Does nothing if the box has another size. If `spriteSize` is (0, 0), the box may have any size.
    static void SnapToPixels(const Canvas& canvas, ScreenBox& box, vec2 spriteSize);
    /// Returns whether the widget has not moved since the last frame. `SnapToPixels` is only for widgets at rest,
    /// because a moving one would tremble. This function may be called only once per frame.
    bool CheckAtRest();

private:
    PanelAbove panelAbove_;
    std::uint32_t lastDrawnTransformVersion_ = 0;
    std::uint64_t lastDrawnFrame_ = 0;
};
