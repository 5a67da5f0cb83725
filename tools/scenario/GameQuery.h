#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/data/Space.h"

class Object;

/// Finds objects in the running game and reads their values, for scenarios and automatic players.
namespace GameQuery {

/// Finds an object by its name, its path ("Panel/Button") or the name of a class. Searches by name among the shown
/// objects first, then by class, and then by name among the hidden objects. Returns null if there is none.
::Object* FindObject(const std::string& name);
/// Returns all shown objects with this name or class.
std::vector<::Object*> FindAll(const std::string& name);
/// Returns a value of an object as text, or nullopt if there is no such object or value. `member` is a member or a
/// function without parameters that one of the object's behaviours lists in `DESCRIBE`, or a value of the object
/// itself, such as "position". `Behaviour.member` selects the behaviour if two have a member of this name.
std::optional<std::string> MemberValue(const std::string& objectName, const std::string& member);

/// Returns the object's centre in screen pixels, which is the best place to touch it. Returns (-1, -1) if no camera
/// shows the object.
vec2 ScreenCenter(const ::Object& object);
/// Returns several places at which to try a touch, the best first. A figure in a crowd may be mostly covered.
std::vector<vec2> TouchPositions(const ::Object& object);
/// Returns the object that a touch at this pixel would reach, or null.
::Object* ObjectAt(vec2 pixel);

/// Whether the object is nearer to the viewer: shown by a later camera, or nearer to the same camera. Ignores sorting
/// orders.
bool IsInFrontOf(const ::Object& object, const ::Object& other);

/// Whether one of the object's behaviours has an operation with this name, which is a function that can be called by
/// name.
bool HasOperation(const ::Object& object, const std::string& operation);

/// Changes a member in a scene before the scene is loaded. Returns false if there is no such scene or member, or if the
/// value is invalid.
bool SetMemberInScene(const std::string& scene, const std::string& className, const std::string& member,
                      const std::string& value);

}  // namespace GameQuery
