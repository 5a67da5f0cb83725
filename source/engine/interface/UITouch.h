#pragma once

#include "engine/data/Space.h"

class Object;
class UIRoot;

/// Delivers touches to the interface. See `Touchable` for the events that a touched object receives.
namespace UITouch {

/// Lets `Input` deliver touches to the interface.
void ConnectToInput();
/// Forgets all touches, and lets all interfaces receive touches again after a call of `RestrictTo`.
void Reset();

/// Returns the object of the interface that a touch at this pixel would reach, or null if there is none.
Object* ObjectAt(vec2 pixel);

/// Lets only one interface receive touches, until it is destroyed. Null lets all interfaces receive them again.
void RestrictTo(const UIRoot* root);

}  // namespace UITouch
