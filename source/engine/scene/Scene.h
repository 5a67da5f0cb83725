#pragma once

#include <string_view>
#include <vector>

#include "engine/scene/Object.h"

/// Finds objects and behaviours anywhere in the game, and replaces the scene.
namespace Scene {

/// Returns the first active object with this name or path, or null if there is none. The path "Container/Button" finds
/// the object "Button" in an object "Container", wherever that is in the object tree.
Object* Find(std::string_view path);
Object* FindTagged(std::string_view tag);
/// Returns all objects without a parent.
const std::vector<Object*>& Roots();
/// Returns all behaviours, the oldest first.
const std::vector<Behaviour*>& Behaviours();

template <class T>
T* First(Inactive inactive = Inactive::Skip) {
    for (Behaviour* behaviour : Behaviours())
        if (inactive == Inactive::Include || behaviour->object->ActiveWithParents())
            if (T* found = dynamic_cast<T*>(behaviour)) return found;
    return nullptr;
}
template <class T>
std::vector<T*> All(Inactive inactive = Inactive::Skip) {
    std::vector<T*> found;
    for (Behaviour* behaviour : Behaviours())
        if (inactive == Inactive::Include || behaviour->object->ActiveWithParents())
            if (T* it = dynamic_cast<T*>(behaviour)) found.push_back(it);
    return found;
}

/// Replaces the current scene at the end of the frame: `Scene::Load("Scenes/MainScene")`. This destroys all objects of
/// the old scene, except those for which `KeepOverScenes` was called. The first scene of the game is created at once.
/// Returns false if there is no such scene.
bool Load(std::string_view path);

}  // namespace Scene
