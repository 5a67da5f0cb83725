#include "Seeing.h"

#include <algorithm>

#include "engine/data/ClassTable.h"
#include "engine/data/TypeOf.h"
#include "engine/draw/Camera.h"
#include "engine/input/Collider.h"
#include "engine/input/Contacts.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Templates.h"

namespace {
/// Shown things before hidden ones.
::Object* FindBelow(const std::vector<::Object*>& objects, const std::string& path, bool hidden) {
    const std::string first = path.substr(0, path.find('/'));
    for (::Object* object : objects) {
        if (!hidden && !object->ActiveWithParents()) continue;
        if (object->name == path) return object;
        if (object->name == first && first.size() < path.size())
            if (::Object* found = object->Child(path.substr(first.size() + 1))) return found;
        if (::Object* found = FindBelow(object->Children(), path, hidden)) return found;
    }
    return nullptr;
}

std::optional<std::string> OwnValue(const ::Object& object, const std::string& member) {
    if (member == "active") return ToText(object.Active());
    if (member == "position") return ToText(object.Position());
    if (member == "localPosition") return ToText(object.LocalPosition());
    if (member == "localScale") return ToText(object.LocalScale());
    if (member == "angles") return ToText(object.EulerAngles());
    if (member == "children") return std::to_string(object.Children().size());
    return std::nullopt;
}

const Camera* CameraFor(const ::Object& object) {
    const std::uint32_t layer = LayerOf(&object);
    for (const Camera* camera : Camera::All())
        if (camera->IsOn() && (camera->Mask() & layer)) return camera;
    return nullptr;
}
}  // namespace

::Object* Seeing::Object(const std::string& name) {
    if (::Object* found = FindBelow(Scene::Roots(), name, false)) return found;
    if (const ClassTable* table = ClassTable::Named(name))
        for (Behaviour* behaviour : Scene::Behaviours())
            if (behaviour->Table() == table) return behaviour->object;
    return FindBelow(Scene::Roots(), name, true);
}

std::optional<std::string> Seeing::Value(const std::string& name, const std::string& member) {
    const ::Object* object = Object(name);
    if (!object) return std::nullopt;
    const std::size_t dot = member.find('.');
    for (const Behaviour* behaviour : object->Behaviours())
        if (behaviour->Table() && dot != member.npos && behaviour->Table()->name == member.substr(0, dot))
            return ClassTable::Show(*behaviour, member.substr(dot + 1));
    for (const Behaviour* behaviour : object->Behaviours())
        if (behaviour->Table())
            if (auto value = ClassTable::Show(*behaviour, member)) return value;
    return OwnValue(*object, member);
}

vec2 Seeing::Middle(const ::Object& object) {
    const Collider* collider = object.GetBelow<Collider>();
    const Camera* camera = CameraFor(object);
    return camera ? vec2(camera->WorldToScreen(collider ? collider->WorldCenter() : object.Position())) : vec2(-1);
}

::Object* Seeing::Front(vec2 pixel) {
    std::vector<Camera*> cameras = Camera::All();
    std::stable_sort(cameras.begin(), cameras.end(),
                     [](const Camera* a, const Camera* b) { return a->order > b->order; });
    for (const Camera* camera : cameras)
        if (camera->IsOn())
            if (const Hit hit = Contacts::Cast(*camera, pixel, camera->Mask())) return hit.object;
    return nullptr;
}

bool Seeing::Has(const ::Object& object, const std::string& operation) {
    for (const Behaviour* behaviour : object.Behaviours())
        if (const ClassTable* table = behaviour->Table())
            for (const ClassTable::Operation& one : table->operations)
                if (one.name == operation) return true;
    return false;
}

bool Seeing::SetInScene(const std::string& scene, const std::string& className, const std::string& member,
                        const std::string& value) {
    ::Object* root = Templates::Load(scene);
    if (!root) return false;
    bool isSet = false;
    for (Behaviour* behaviour : root->AllBelow<Behaviour>(Inactive::Include)) {
        const ClassTable* table = behaviour->Table();
        if (table && table->name == className) isSet |= ClassTable::Set(*behaviour, member, value);
    }
    return isSet;
}
