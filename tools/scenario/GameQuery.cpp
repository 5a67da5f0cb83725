#include "GameQuery.h"

#include <algorithm>

#include "battle_ui/BattleFingers.h"
#include "battlefield/FigureSpacing.h"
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
constexpr float TOUCH_SPACING = 14;  // pixels between the places on a figure at which touches are tried

/// Searches the objects and everything below them for a name or path. Skips hidden objects unless `includeHidden` is
/// set. But what a path leads to may be hidden if the first object of the path is shown.
::Object* FindBelow(const std::vector<::Object*>& objects, const std::string& path, bool includeHidden) {
    const std::string firstName = path.substr(0, path.find('/'));
    for (::Object* object : objects) {
        if (!includeHidden && !object->ActiveWithParents()) continue;
        if (object->name == path) return object;
        if (object->name == firstName && firstName.size() < path.size())
            if (::Object* found = object->Child(path.substr(firstName.size() + 1))) return found;
        if (::Object* found = FindBelow(object->Children(), path, includeHidden)) return found;
    }
    return nullptr;
}

/// Adds all shown objects that have this name or a behaviour of this class to `found`. Also searches everything below
/// the objects. `table` describes the class, and is null if no class has this name.
void CollectBelow(const std::vector<::Object*>& objects, const std::string& name, const ClassTable* table,
                  std::vector<::Object*>& found) {
    for (::Object* object : objects) {
        if (!object->ActiveWithParents()) continue;
        const auto isOfClass = [table](const Behaviour* behaviour) { return table && behaviour->Table() == table; };
        const auto& behaviours = object->Behaviours();
        if (object->name == name || std::any_of(behaviours.begin(), behaviours.end(), isOfClass))
            found.push_back(object);
        CollectBelow(object->Children(), name, table, found);
    }
}

/// Returns a value of the object itself, as text, or nullopt if there is none of this name.
std::optional<std::string> ObjectMemberValue(const ::Object& object, const std::string& member) {
    if (member == "active") return ToText(object.Active());
    if (member == "position") return ToText(object.Position());
    if (member == "localPosition") return ToText(object.LocalPosition());
    if (member == "localScale") return ToText(object.LocalScale());
    if (member == "angles") return ToText(object.EulerAngles());
    if (member == "children") return std::to_string(object.Children().size());
    return std::nullopt;
}

/// Returns the camera that shows the object, or null.
const Camera* CameraFor(const ::Object& object) {
    const std::uint32_t layer = LayerOf(&object);
    for (const Camera* camera : Camera::All())
        if (camera->IsOn() && (camera->VisibleLayers() & layer)) return camera;
    return nullptr;
}
}  // namespace

::Object* GameQuery::FindObject(const std::string& name) {
    if (::Object* found = FindBelow(Scene::Roots(), name, /*includeHidden=*/false)) return found;
    if (const ClassTable* table = ClassTable::Named(name))
        for (Behaviour* behaviour : Scene::Behaviours())
            if (behaviour->Table() == table) return behaviour->object;
    return FindBelow(Scene::Roots(), name, /*includeHidden=*/true);
}

std::vector<::Object*> GameQuery::FindAll(const std::string& name) {
    std::vector<::Object*> found;
    CollectBelow(Scene::Roots(), name, ClassTable::Named(name), found);
    return found;
}

/// Returns the value of a member as text. The member may belong to the object itself or to one of its behaviours;
/// "Behaviour.member" names the behaviour.
std::optional<std::string> GameQuery::MemberValue(const std::string& objectName, const std::string& member) {
    const ::Object* object = FindObject(objectName);
    if (!object) return std::nullopt;

    const std::size_t dot = member.find('.');
    for (const Behaviour* behaviour : object->Behaviours())
        if (behaviour->Table() && dot != member.npos && behaviour->Table()->name == member.substr(0, dot))
            return ClassTable::MemberAsText(*behaviour, member.substr(dot + 1));

    for (const Behaviour* behaviour : object->Behaviours())
        if (behaviour->Table())
            if (auto value = ClassTable::MemberAsText(*behaviour, member)) return value;
    return ObjectMemberValue(*object, member);
}

vec2 GameQuery::ScreenCenter(const ::Object& object) {
    const Camera* camera = CameraFor(object);
    if (!camera) return vec2(-1);
    vec3 center = object.Position();
    if (const auto* collider = object.GetBelow<Collider>()) {
        center = collider->WorldCenter() + FigureSpacing::DrawOffset(&object);
    } else if (const auto* widget = object.Get<UIWidget>()) {
        const Rect box = widget->Bounds();
        center = object.PointToWorld({box.x + box.width / 2, box.y + box.height / 2, 0});
    }
    return vec2(camera->WorldToScreen(center));
}

/// Returns the places at which to try a touch, the best first: for a part of the interface its centre, and for an
/// object on the battlefield also places around the centre, because other figures may cover most of it.
std::vector<vec2> GameQuery::TouchPositions(const ::Object& object) {
    const vec2 center = ScreenCenter(object);
    std::vector<vec2> positions{center};
    const bool isOnBattlefield = Camera::Main() && CameraFor(object) == Camera::Main();
    if (!isOnBattlefield) return positions;
    for (const float offsetY : {TOUCH_SPACING, 2 * TOUCH_SPACING, -TOUCH_SPACING, 0.0f})
        for (const float offsetX : {0.0f, TOUCH_SPACING, -TOUCH_SPACING})
            positions.push_back(center + vec2(offsetX, offsetY));
    return positions;
}

/// Returns the object that a touch at this pixel reaches, or null: a part of the interface, or something on the
/// battlefield. Among characters that stand close together, the game itself chooses one.
::Object* GameQuery::ObjectAt(vec2 pixel) {
    if (::Object* widget = UITouch::ObjectAt(pixel)) return widget;
    // An open alert keeps all touches away from the battlefield.
    const Camera* battleCamera = Alert::IsOpen() ? nullptr : Camera::Main();
    ::Object* frontObject = battleCamera ? Contacts::Pick(*battleCamera, pixel).object : nullptr;
    const bool isCharacter =
        frontObject && (frontObject->Get<PlayerController>() || frontObject->Get<EnemyController>());
    ::Object* touchedCharacter =
        isCharacter ? BattleFingers::FindTouchedCharacter(battleCamera->ScreenToWorld({pixel, 0})) : nullptr;
    return touchedCharacter ? touchedCharacter : frontObject;
}

/// Whether the object is nearer to the viewer than the other one. False if one of them is not shown by any camera.
bool GameQuery::IsInFrontOf(const ::Object& object, const ::Object& other) {
    const Camera *objectCamera = CameraFor(object), *otherCamera = CameraFor(other);
    if (!objectCamera || !otherCamera) return false;
    if (objectCamera != otherCamera) return objectCamera->order > otherCamera->order;
    return otherCamera->WorldToScreen(object.Position()).z < otherCamera->WorldToScreen(other.Position()).z;
}

bool GameQuery::HasOperation(const ::Object& object, const std::string& operation) {
    for (const Behaviour* behaviour : object.Behaviours())
        if (behaviour->Table() && behaviour->Table()->HasOperation(operation)) return true;
    return false;
}

/// Changes a member in the template of a scene, so that the scene is loaded with this value.
bool GameQuery::SetMemberInScene(const std::string& scene, const std::string& className, const std::string& member,
                                 const std::string& value) {
    ::Object* sceneRoot = Templates::Load(scene);
    if (!sceneRoot) return false;
    bool isSet = false;
    for (Behaviour* behaviour : sceneRoot->AllBelow<Behaviour>(Inactive::Include)) {
        const ClassTable* table = behaviour->Table();
        if (table && table->name == className) isSet |= ClassTable::Set(*behaviour, member, value);
    }
    return isSet;
}
