#pragma once

#include <string_view>

#include "engine/data/Argument.h"

class Behaviour;

/// Calls by name that come later, once or again and again. Disabling does not touch them; they end with the behaviour.
namespace Calls {

void Add(Behaviour& behaviour, std::string_view operation, const Argument& argument, float after, float every);
/// An empty name cancels all of the behaviour.
void Cancel(const Behaviour& behaviour, std::string_view operation);
void Step();
void Clear();

}  // namespace Calls
