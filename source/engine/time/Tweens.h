#pragma once

#include <string_view>

#include "engine/data/Argument.h"

class Behaviour;

/// What only the engine does to tweens and delayed calls.
namespace Tweens {

void Step();
/// Those that have begun since the step show their first value, too, before the picture is drawn.
void ShowNew();
void Clear();

/// Calls by name that come later, once or again and again. Disabling does not touch them; they end with the
/// behaviour, and when its object returns to a pool.
void AddCall(Behaviour& behaviour, std::string_view operation, const Argument& argument, float after, float every);
/// An empty name cancels all of the behaviour.
void CancelCalls(const Behaviour& behaviour, std::string_view operation);

}  // namespace Tweens
