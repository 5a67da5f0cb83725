#include "engine/scene/Scene.h"

#include "engine/data/Resources.h"
#include "engine/scene/Population.h"
#include "engine/scene/Templates.h"

namespace {
Object* FindBelow(const std::vector<Object*>& objects, std::string_view path) {
    const std::string_view first = path.substr(0, path.find('/'));
    for (Object* object : objects) {
        if (!object->ActiveWithParents()) continue;
        if (object->name == path) return object;
        if (first.size() < path.size() && object->name == first)
            if (Object* found = object->Child(path.substr(first.size() + 1)); found && found->ActiveWithParents())
                return found;
        if (Object* found = FindBelow(object->Children(), path)) return found;
    }
    return nullptr;
}
Object* FindTaggedBelow(const std::vector<Object*>& objects, std::string_view tag) {
    for (Object* object : objects) {
        if (!object->ActiveWithParents()) continue;
        if (object->tag == tag) return object;
        if (Object* found = FindTaggedBelow(object->Children(), tag)) return found;
    }
    return nullptr;
}
}  // namespace

Object* Scene::Find(std::string_view path) { return FindBelow(Roots(), path); }
Object* Scene::FindTagged(std::string_view tag) { return FindTaggedBelow(Roots(), tag); }
const std::vector<Object*>& Scene::Roots() { return Population::Now().roots; }
const std::vector<Behaviour*>& Scene::Behaviours() { return Population::Now().behaviours; }

bool Scene::Load(std::string_view path) {
    Population& people = Population::Now();
    if (people.roots.empty()) return Templates::Populate(path);
    if (!Resources::Has(path)) return false;
    people.nextScene = path;
    return true;
}
