/*
 * Looks up objects of the running game by name, path or class, reads their members as text, and
 * works out where on the screen a finger can reach them. Lookups walk the scene's object tree from
 * its roots, and nothing is cached, so each call sees the current state. Screen positions depend
 * on the camera that shows an object's layer, and the same choice of camera decides which of two
 * objects lies in front. One function writes instead of reading: it changes members in a scene's
 * template.
 */
#include "Seeing.h"

#include <algorithm>

#include "battle_ui/BattleFingers.h"
#include "battlefield/ElbowRoom.h"
#include "enemies/EnemyController.h"
#include "engine/data/ClassTable.h"
#include "engine/data/TypeOf.h"
#include "engine/device/Alert.h"
#include "engine/draw/Camera.h"
#include "engine/input/Collider.h"
#include "engine/input/Contacts.h"
#include "engine/interface/UITouch.h"
#include "engine/interface/UIWidget.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Templates.h"
#include "units/PlayerController.h"

namespace {
constexpr float HAND = 14;  // pixels between two places to touch on a figure

/// Searches the objects and their children for a name or path. Skips hidden objects unless `hidden` is set.
::Object* FindBelow(const std::vector<::Object*>& objects, const std::string& path, bool hidden) {
    // Without a slash this is the whole path, and the size comparison below then rules out the
    // search for a child. For "A/B/C" it is "A", and "B/C" is looked up below each object named
    // "A".
    const std::string first = path.substr(0, path.find('/'));
    for (::Object* object : objects) {
        if (!hidden && !object->ActiveWithParents()) continue;
        if (object->name == path) return object;
        if (object->name == first && first.size() < path.size())
            if (::Object* found = object->Child(path.substr(first.size() + 1))) return found;
        // The search goes on below an object whose name matched but whose path did not, so a path
        // may start at any depth.
        if (::Object* found = FindBelow(object->Children(), path, hidden)) return found;
    }
    return nullptr;
}

// Adds parents before their children, and each object once, even if both its name and a behaviour
// match. `table` is null if the name is not a class, and then only names count.
void CollectBelow(const std::vector<::Object*>& objects, const std::string& name, const ClassTable* table,
                  std::vector<::Object*>& found) {
    for (::Object* object : objects) {
        if (!object->ActiveWithParents()) continue;
        const auto isOfClass = [table](const Behaviour* it) { return table && it->Table() == table; };
        const auto& behaviours = object->Behaviours();
        if (object->name == name || std::any_of(behaviours.begin(), behaviours.end(), isOfClass))
            found.push_back(object);
        CollectBelow(object->Children(), name, table, found);
    }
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
        if (camera->IsOn() && (camera->VisibleLayers() & layer)) return camera;
    return nullptr;
}
}  // namespace

::Object* Seeing::Object(const std::string& name) {
    // The order matters: a shown object of this name wins over an instance of a class, which in
    // turn wins over a hidden object of this name.
    if (::Object* found = FindBelow(Scene::Roots(), name, false)) return found;
    if (const ClassTable* table = ClassTable::Named(name))
        for (Behaviour* behaviour : Scene::Behaviours())
            if (behaviour->Table() == table) return behaviour->object;
    return FindBelow(Scene::Roots(), name, true);
}

std::vector<::Object*> Seeing::All(const std::string& name) {
    std::vector<::Object*> found;
    CollectBelow(Scene::Roots(), name, ClassTable::Named(name), found);
    return found;
}

// A text such as "A.b.c" is split at its first dot into class "A" and member "b.c". If the object
// has a behaviour of that class, its answer is final, even if it is none. Otherwise the whole text
// is tried on each behaviour, and last on the object's own values, so a behaviour's "position"
// hides the object's.
std::optional<std::string> Seeing::Value(const std::string& name, const std::string& member) {
    const ::Object* object = Object(name);
    if (!object) return std::nullopt;
    const std::size_t dot = member.find('.');
    for (const Behaviour* behaviour : object->Behaviours())
        if (behaviour->Table() && dot != member.npos && behaviour->Table()->name == member.substr(0, dot))
            return ClassTable::MemberAsText(*behaviour, member.substr(dot + 1));
    for (const Behaviour* behaviour : object->Behaviours())
        if (behaviour->Table())
            if (auto value = ClassTable::MemberAsText(*behaviour, member)) return value;
    return OwnValue(*object, member);
}

vec2 Seeing::Middle(const ::Object& object) {
    const Camera* camera = CameraFor(object);
    // A place outside the screen stands for an object that no active camera shows.
    if (!camera) return vec2(-1);
    vec3 middle = object.Position();
    if (const auto* collider = object.GetBelow<Collider>()) {
        middle = collider->WorldCenter() + FigureSpacing::DrawOffset(&object);
    } else if (const auto* widget = object.Get<UIWidget>()) {
        const Rect box = widget->Bounds();
        middle = object.PointToWorld({box.x + box.width / 2, box.y + box.height / 2, 0});
    }
    return vec2(camera->WorldToScreen(middle));
}

std::vector<vec2> Seeing::Places(const ::Object& object) {
    const vec2 middle = Middle(object);
    std::vector<vec2> places{middle};
    // Only what the main camera shows gets the grid of additional places. With the middle at (100,
    // 200), the next ones are (100, 214), (114, 214) and (86, 214).
    if (!Camera::Main() || CameraFor(object) != Camera::Main()) return places;
    for (const float up : {HAND, 2 * HAND, -HAND, 0.0f})
        for (const float aside : {0.0f, HAND, -HAND}) places.push_back(middle + vec2(aside, up));
    return places;
}

::Object* Seeing::Front(vec2 pixel) {
    if (::Object* widget = UITouch::ObjectAt(pixel)) return widget;
    // An open alert leaves only widgets to be found. `battle` may therefore be null, but not where
    // it is dereferenced below, because `isSomebody` needs a picked object.
    const Camera* battle = Alert::IsOpen() ? nullptr : Camera::Main();
    ::Object* front = battle ? Contacts::Pick(*battle, pixel).object : nullptr;
    const bool isSomebody = front && (front->Get<PlayerController>() || front->Get<EnemyController>());
    ::Object* meant = isSomebody ? BattleFingers::FindTouchedCharacter(battle->ScreenToWorld({pixel, 0})) : nullptr;
    return meant ? meant : front;
}

bool Seeing::Covers(const ::Object& one, const ::Object& other) {
    const Camera *itsCamera = CameraFor(one), *camera = CameraFor(other);
    if (!itsCamera || !camera) return false;
    // Depths are only comparable within one camera; between two, the higher order is in front. At
    // equal order or depth, neither object covers the other.
    if (itsCamera != camera) return itsCamera->order > camera->order;
    return camera->WorldToScreen(one.Position()).z < camera->WorldToScreen(other.Position()).z;
}

bool Seeing::Has(const ::Object& object, const std::string& operation) {
    for (const Behaviour* behaviour : object.Behaviours())
        if (behaviour->Table() && behaviour->Table()->HasOperation(operation)) return true;
    return false;
}

bool Seeing::SetInScene(const std::string& scene, const std::string& className, const std::string& member,
                        const std::string& value) {
    ::Object* root = Templates::Load(scene);
    if (!root) return false;
    bool isSet = false;
    for (Behaviour* behaviour : root->AllBelow<Behaviour>(Inactive::Include)) {
        const ClassTable* table = behaviour->Table();
        // `|=` does not short-circuit, so every behaviour of the class is set, and one success is
        // enough for true.
        if (table && table->name == className) isSet |= ClassTable::Set(*behaviour, member, value);
    }
    return isSet;
}
