#pragma once

#include "engine/data/Describe.h"
#include "engine/data/Space.h"
#include "engine/scene/Behaviour.h"

class UIPanel;

/// Lets the player drag the content of a UIPanel, for example a long list. This behaviour and the UIPanel are on the
/// same object. Dragging moves that object, while the visible area of the panel stays in place on the screen.
class UIDraggablePanel : public Behaviour {
public:
    /// How much of the finger's movement the content follows, for each axis. (0, 1) lets it move only up and down.
    vec2 scale{1, 1};
    /// Whether the content glides on after it has been released.
    bool momentum = true;
    /// If true, content that has been dragged beyond its end springs back when it is released. Content that is smaller
    /// than the panel springs back to the upper left corner of the panel.
    bool restrictWithinPanel = true;
    /// If true, content that is completely visible cannot be dragged.
    bool disableDragIfFits = true;
    DESCRIBE(UIDraggablePanel, (), scale, momentum, restrictWithinPanel, disableDragIfFits, ResetPosition)

    /// Moves the content so that its upper left corner is visible.
    void ResetPosition();
    /// Moves the content back if it has been dragged too far: at once if `isInstant` is true, otherwise with a spring.
    void RestrictWithinBounds(bool isInstant);
    /// Returns whether the content is larger than the panel, so that it can be dragged. Every call measures the content
    /// again.
    bool ShouldMove() const;
    /// Returns the area that all widgets of the content fill, in this object's coordinates. Widgets without a picture
    /// count, too, so they can serve as a margin.
    Rect ContentBounds() const;

    /// Returns whether the content is gliding too fast to be tapped.
    bool IsGlidingTooFastToTap() const;

    // ---- touches, with distances in units
    void Press(bool isPressed);
    void Drag(vec2 movement);
    /// Scrolls the content when the mouse wheel turns. `units` is the distance in units of the interface (see
    /// `UIRoot`). Positive numbers scroll towards the beginning of a list.
    void Scroll(float units);

    void OnCreated() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    Rect VisibleArea() const;
    vec2 OffsetBackIntoLimits() const;
    void MoveContent(vec2 offset);

    Ref<UIPanel> panel_;
    bool isHeld_ = false;
    /// After this number of seconds, `OnFrame` stops updating the content. The time runs only while the content is at
    /// rest.
    float secondsUntilIdle_ = 0;
    vec2 dragSinceLastFrame_{0};
    vec2 glideVelocity_{0};  // how fast the content glides on after its release, in interface units per second
};
