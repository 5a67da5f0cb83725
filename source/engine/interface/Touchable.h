#pragma once

#include "engine/data/Space.h"

/// The base of behaviours that react to touches, such as buttons. The object needs a collider. If several colliders lie
/// under the finger, only the object of the front one is touched.
///
/// While the behaviour is disabled, `OnPress` and `OnDrag` are not called. `OnClick` is still called, so that a locked
/// button can explain why it is locked. If the behaviour must not react then, check `Enabled` in `OnClick`.
///
/// A behaviour that is not derived from Touchable can react to touches, too. It needs functions with the same names,
/// such as `OnClick`, and must list them with the macro `DESCRIBE`.
class Touchable {
public:
    virtual ~Touchable() = default;
    /// Called with true when a finger comes down on the object, and with false when that finger is lifted, even if it
    /// has left the object.
    virtual void OnPress([[maybe_unused]] bool isPressed) {}
    /// Called when a finger has come down on the object and is lifted over it. If the object lies in a scrolling panel,
    /// a touch that scrolls this panel, or stops its movement, does not count as a click.
    virtual void OnClick() {}
    /// Called after `OnClick` if the object was also clicked less than a quarter of a second before.
    virtual void OnDoubleClick() {}
    /// Called when the finger that came down on the object moves. Not called while the movement is short enough for
    /// a tap. `movement` is how far the finger has moved in this frame, in units of the interface (see `UIRoot`).
    virtual void OnDrag([[maybe_unused]] vec2 movement) {}
};
