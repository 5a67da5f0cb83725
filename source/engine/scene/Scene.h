#pragma once

#include <string_view>
#include <vector>

#include "engine/scene/Object.h"

/// Looking around in the whole world. Searches meet older things first.
namespace Scene {

/// Among active objects, by name or by path; the first part of a path may lie anywhere: "Container/Button".
Object* Find(std::string_view path);
Object* FindTagged(std::string_view tag);
/// All objects without a parent.
const std::vector<Object*>& Roots();
/// Every living behaviour, in the order of creation.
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

/// Takes the place of what is there, but for the objects that are kept over scenes: "Scenes/MainScene". The old scene
/// goes at the end of the frame, then the new one comes; into an empty world it comes at once. All its objects are
/// created before the first of them starts. False if there is no such scene.
bool Load(std::string_view path);

}  // namespace Scene
