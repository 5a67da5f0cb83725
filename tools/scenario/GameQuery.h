#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/data/Space.h"

class Object;

/// Finds objects in the running game and reads their values, for scenarios and automatic players.
namespace GameQuery {

/// Finds an object by its name, its path or the name of a class. Prefers shown objects to hidden ones. Returns null if
/// there is none.
::Object* FindObject(const std::string& name);
/// Returns all shown objects with this name or class.
std::vector<::Object*> FindAll(const std::string& name);
/// Returns the value of a member that is listed in `DESCRIBE`, as text. `Behaviour.member` selects the behaviour if two
/// have a member of this name.
std::optional<std::string> MemberValue(const std::string& object, const std::string& member);

/// Returns the object's centre in screen pixels, which is the best place to touch it.
vec2 ScreenCenter(const ::Object& object);
/// Returns several places at which to try a touch, the best first. A figure in a crowd may be mostly covered.
std::vector<vec2> TouchPositions(const ::Object& object);
/// Returns the object that a touch at this pixel would reach, or null.
::Object* ObjectAt(vec2 pixel);

/// Whether the object is drawn in front of the other one.
bool IsInFrontOf(const ::Object& object, const ::Object& other);

/// Whether one of the object's behaviours has an operation with this name.
bool HasOperation(const ::Object& object, const std::string& operation);

/// Changes a member in a scene before the scene is loaded. Returns false if no behaviour has the member or the value is
/// invalid.
bool SetMemberInScene(const std::string& scene, const std::string& className, const std::string& member,
                      const std::string& value);

}  // namespace GameQuery
