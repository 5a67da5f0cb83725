#pragma once

#include "engine/data/Describe.h"
#include "engine/data/Space.h"
#include "engine/scene/Behaviour.h"

class UIPanel;

/// Lets the player drag the content of the UIPanel on the same object, by any collider below that object. The object
/// moves, while its clip range stays in place on the screen.
class UIDraggablePanel : public Behaviour {
public:
    /// How far the content follows the finger on each axis: (0, 1) for a vertical list.
    vec2 scale{1, 1};
    /// Whether the content glides on after it has been released.
    bool momentum = true;
    /// Keeps the panel filled, except for its soft edges: content that is dragged too far springs back. Content that is
    /// smaller than the panel stays at the upper left.
    bool restrictWithinPanel = true;
    /// Whether content that is completely visible cannot be dragged.
    bool disableDragIfFits = true;
    DESCRIBE(UIDraggablePanel, (), scale, momentum, restrictWithinPanel, disableDragIfFits, ResetPosition)

    /// Moves the content to its beginning.
    void ResetPosition();
    /// Moves the content back into its limits, at once or with a spring.
    void RestrictWithinBounds(bool isInstant);
    /// Returns whether the content is larger than the panel. Every call measures it again.
    bool ShouldMove() const;
    /// Returns the area that the widgets below fill, in this object's coordinates. Empty widgets count, too, so they
    /// can serve as a margin.
    Rect ContentBounds() const;

    /// Returns whether the content is gliding too fast to be tapped.
    bool IsGlidingTooFastToTap() const;

    // ---- touches, with distances in units
    void Press(bool isPressed);
    void Drag(vec2 movement);
    /// Moves the content with the mouse wheel. Positive numbers move it towards its beginning.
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
    float settleSecondsLeft_ = 0;  // for which `OnFrame` still checks the content after it has come to rest
    vec2 dragSinceLastFrame_{0};
    vec2 glideVelocity_{0};  // units per second
};
