#pragma once

#include "engine/data/Space.h"

/// What a behaviour hears when its object is touched; the object needs a collider. The front collider under the finger
/// gets it all. A behaviour that is not a Touchable is called by name instead, if it has described operations of these
/// names. A disabled behaviour hears clicks, but neither presses nor drags.
class Touchable {
public:
    virtual ~Touchable() = default;
    /// A finger came down (true) or was lifted, wherever it had gone.
    virtual void OnPress(bool) {}
    /// Lifted where it came down, and nothing was dragged away meanwhile.
    virtual void OnClick() {}
    /// The second click within a quarter of a second; comes after `OnClick`.
    virtual void OnDoubleClick() {}
    /// The finger that came down here has moved by so many units.
    virtual void OnDrag(vec2) {}
};
