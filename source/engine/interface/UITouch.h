#pragma once

#include "engine/data/Space.h"

class Object;
class UIRoot;

/// Brings fingers to the interface: see `Touchable` for what a touched object hears.
namespace UITouch {

/// Listens to the input from now on.
void Open();
void Close();

/// What a finger would touch at this pixel: the front enabled collider of the front interface. None if there is none.
Object* At(vec2 pixel);

/// Lets only one interface be touched, until it is gone; none for all.
void Only(const UIRoot* root);

}  // namespace UITouch
