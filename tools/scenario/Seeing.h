#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/data/Space.h"

class Object;

/// How the driver finds things in the game and reads them.
namespace Seeing {

/// By name or path, hidden ones too; a class's name serves for its first instance. None if there is no such thing.
::Object* Object(const std::string& name);
/// All shown ones of that name or class.
std::vector<::Object*> All(const std::string& name);
/// A described member as text; `Behaviour.member` where two behaviours share the name.
std::optional<std::string> Value(const std::string& object, const std::string& member);

/// Where the object is best touched, in screen pixels.
vec2 Middle(const ::Object& object);
/// All places to try, the best first: of a figure that stands in a crowd one may see only a leg.
std::vector<vec2> Places(const ::Object& object);
/// What a finger would touch there, or none.
::Object* Front(vec2 pixel);

/// Does the one lie in front of the other?
bool Covers(const ::Object& one, const ::Object& other);

/// Has one of its behaviours an operation of that name?
bool Has(const ::Object& object, const std::string& operation);

/// Changes a member of a scene before it is loaded. False if nobody has it or the value does not fit.
bool SetInScene(const std::string& scene, const std::string& behaviour, const std::string& member,
                const std::string& value);

}  // namespace Seeing
