#pragma once

#include <string_view>
#include <vector>

#include "engine/scene/Object.h"

/// Searches in the whole world. Behaviours are searched in the order of their creation, objects from the roots down.
namespace Scene {

/// Finds an active object by its name, or by a path that may begin at any object: "Container/Button". Returns null if
/// there is none.
Object* Find(std::string_view path);
Object* FindTagged(std::string_view tag);
/// All objects without a parent.
const std::vector<Object*>& Roots();
/// All existing behaviours, in the order of their creation.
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

/// Replaces the current scene: `Scene::Load("Scenes/MainScene")`. At the end of the frame the old scene is destroyed,
/// except for objects with `KeepOverScenes`, and the new one is created. If there are no objects yet, the scene is
/// created at once. Every `OnCreated` runs before the first `OnStarted`. Returns false if there is no such scene.
bool Load(std::string_view path);

}  // namespace Scene
