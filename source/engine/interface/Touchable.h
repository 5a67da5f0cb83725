#pragma once

#include "engine/data/Space.h"

/// The base of behaviours that react when their object is touched. The object needs a collider. Only the object whose
/// collider is in front under the finger is touched.
///
/// A disabled behaviour receives no presses and drags. It does receive clicks, so that a locked button can explain why
/// it is locked. Behaviours that must not react while they are disabled have to check `Enabled` in `OnClick`.
///
/// A behaviour that is not derived from Touchable can react to touches, too. It needs functions with the same names,
/// such as `OnClick`, and must list them with the macro `DESCRIBE`.
class Touchable {
public:
    virtual ~Touchable() = default;
    /// Called with true when a finger comes down on the object, and with false when that finger is lifted, even if it
    /// has left the object.
    virtual void OnPress([[maybe_unused]] bool isPressed) {}
    /// Called when a finger has come down on the object and is lifted over it, unless the finger has dragged the
    /// content of a panel or has stopped it from gliding.
    virtual void OnClick() {}
    /// Called after `OnClick` if the object was also clicked less than a quarter of a second before.
    virtual void OnDoubleClick() {}
    /// Called when the finger that came down on the object moves. Not called while the movement is short enough for
    /// a tap. `movement` is how far the finger has moved in this frame, in units of the interface (see `UIRoot`).
    virtual void OnDrag([[maybe_unused]] vec2 movement) {}
};
