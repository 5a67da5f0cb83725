#pragma once

#include "engine/data/Describe.h"
#include "engine/data/Space.h"
#include "engine/scene/Behaviour.h"

class UIPanel;

/// Lets a finger move what lies in the panel on the same object: every collider below drags it. The object moves, while
/// its clip range stays where it was on the screen.
class UIDraggablePanel : public Behaviour {
public:
    /// How far it follows the finger: (0, 1) for an upright list.
    vec2 scale{1, 1};
    /// It glides on when it is let go.
    bool momentum = true;
    /// The content fills the panel, but for the soft edges, and springs back to it; content that is smaller stays at
    /// the upper left.
    bool restrictWithinPanel = true;
    /// Content that can be seen whole is not dragged.
    bool disableDragIfFits = true;
    DESCRIBE(UIDraggablePanel, (), scale, momentum, restrictWithinPanel, disableDragIfFits, ResetPosition)

    /// Shows the beginning of the content.
    void ResetPosition();
    /// Brings the content back where it belongs, at once or springing.
    void RestrictWithinBounds(bool instant);
    /// Is there more than the panel can show? Looked at anew with every call.
    bool ShouldMove() const;
    /// What the widgets below fill, in this object's coordinates. An empty widget counts, too, and makes a margin.
    Rect Bounds() const;

    /// Does it still glide, so that one sees it?
    bool Slides() const;

    // What the finger does, in units.
    void Press(bool isPressed);
    void Drag(vec2 movement);
    /// The mouse's wheel turns: positive goes back to the beginning.
    void Scroll(float units);

    void OnCreated() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    Rect Window() const;
    /// The way back to where the content belongs.
    vec2 WayBack() const;
    void Move(vec2 way);

    Ref<UIPanel> panel_;
    bool held_ = false;
    float watches_ = 0;  // seconds until it rests, once it no longer glides or springs back
    vec2 dragged_{0};    // since the last frame
    vec2 glide_{0};      // units a second
};
