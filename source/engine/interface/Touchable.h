#pragma once

#include "engine/data/Space.h"

/// The events that a behaviour receives when its object is touched. The object needs a collider, and only the front
/// collider under the finger is touched. If a behaviour is not a Touchable, its described operations of these names are
/// called. A disabled behaviour receives clicks, but neither presses nor drags.
class Touchable {
public:
    virtual ~Touchable() = default;
    /// Called with true when a finger comes down on the object, and with false when this finger is lifted, also outside
    /// of the object.
    virtual void OnPress([[maybe_unused]] bool isPressed) {}
    /// Called when the finger is lifted over the same object, unless it has dragged the content of a panel.
    virtual void OnClick() {}
    /// Called after `OnClick` for the second click within a quarter of a second.
    virtual void OnDoubleClick() {}
    /// Called when the finger that came down on the object moves, with the distance in units.
    virtual void OnDrag([[maybe_unused]] vec2 movement) {}
};
