#pragma once

#include "engine/data/Space.h"

class Object;
class UIRoot;

/// Delivers touches to the interface. See `Touchable` for the events that a touched object receives.
namespace UITouch {

/// Lets `Input` deliver touches to the interface.
void ConnectToInput();
/// Forgets all touches, and removes the restriction.
void Reset();

/// Returns the object that a touch at this pixel would reach: the one with the front collider of the front interface.
/// Returns null if there is none.
Object* ObjectAt(vec2 pixel);

/// Restricts touches to one interface until it is destroyed. Null removes the restriction.
void RestrictTo(const UIRoot* root);

}  // namespace UITouch
