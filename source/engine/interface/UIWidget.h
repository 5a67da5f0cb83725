#pragma once

#include "engine/data/Describe.h"
#include "engine/data/Space.h"
#include "engine/draw/Drawable.h"
#include "engine/interface/UIPanel.h"

struct ScreenBox;

/// A point of a box: a corner, the middle of a side, or the center. Used for the pivot of a widget, and for positions
/// on the screen.
ENUM(UISide, BottomLeft, Left, TopLeft, Top, TopRight, Right, BottomRight, Bottom, Center)

/// Returns where a point of a box lies, such as a corner or the center. The result is in fractions of the width and
/// height: (0, 0) is the lower left corner, and (1, 1) the upper right one.
vec2 PointInBox(UISide side);

/// A flat element of an interface, such as a picture or a text. The local scale of its object is the size of the widget
/// in units of the interface (see `UIRoot`), or the font size of a text. Do not add children to this object, because
/// they would be scaled, too. To group widgets, use an object without a widget.
///
/// If the scale is 1 when the widget is created, the widget gets the size of its picture, or the default font size.
///
/// Widgets with a lower z are in front. If two widgets have the same z, the one with the higher `depth` is in front. If
/// that is also the same, the younger one is in front.
///
/// To mirror a widget, rotate it by 180 degrees about the y axis.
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
    /// Gives the widget the size of its sprite or texture, so that the picture is not stretched. Without a picture, the
    /// size becomes 0. Does nothing to a label.
    virtual void MakePixelPerfect() {}

    /// Returns the area that the widget fills, in the coordinates of its object. The size of this area is 1 by 1,
    /// because the object itself is scaled to the size of the widget.
    ///
    /// The object of a label is scaled to the font size instead. So the area of a label is as large as its text, in
    /// multiples of the font size.
    virtual Rect Bounds() const;
    /// Returns the panel that the widget belongs to, or null.
    UIPanel* Panel() const { return panelAbove_.FindIncluding(object); }

protected:
    ScreenBox BoxOnScreen(const View& view) const;
    /// Moves the corners of a box to whole pixels of the window, so that the picture in it is sharp. Does nothing if
    /// the box is rotated or the picture is stretched. `spriteSize` is the size of the picture in pixels. With (0, 0),
    /// the corners are moved even if the picture is stretched.
    static void SnapToPixels(const Canvas& canvas, ScreenBox& box, vec2 spriteSize);
    /// Returns whether the widget has stayed in its place since the last frame. Use `SnapToPixels` only then, because a
    /// moving widget would tremble. Call this function only once per frame: a second call always returns true.
    bool CheckAtRest();

private:
    PanelAbove panelAbove_;
    std::uint32_t lastDrawnTransformVersion_ = 0;
    std::uint64_t lastDrawnFrame_ = 0;
};
