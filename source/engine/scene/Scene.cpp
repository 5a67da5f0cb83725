#include "engine/scene/Scene.h"

#include "engine/data/Resources.h"
#include "engine/scene/Population.h"
#include "engine/scene/Templates.h"

namespace {
/// Returns the first active object with this name or path, among the given objects and everything below them. A path
/// may begin at any of these objects.
Object* FindBelow(const std::vector<Object*>& objects, std::string_view path) {
    const std::string_view firstName = path.substr(0, path.find('/'));
    const bool hasSeveralNames = firstName.size() < path.size();
    for (Object* object : objects) {
        if (!object->ActiveWithParents()) continue;
        if (object->name == path) return object;
        if (hasSeveralNames && object->name == firstName)
            if (Object* found = object->Child(path.substr(firstName.size() + 1)); found && found->ActiveWithParents())
                return found;
        if (Object* found = FindBelow(object->Children(), path)) return found;
    }
    return nullptr;
}
/// Returns the first active object with this tag, among the given objects and everything below them.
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
const std::vector<Object*>& Scene::Roots() { return Population::Current().roots; }
const std::vector<Behaviour*>& Scene::Behaviours() { return Population::Current().behaviours; }

bool Scene::Load(std::string_view path) {
    Population& population = Population::Current();
    const bool isFirstScene = population.roots.empty();
    if (isFirstScene) return Templates::CreateScene(path);

    if (!Resources::Has(path)) return false;
    population.nextScene = path;
    return true;
}
