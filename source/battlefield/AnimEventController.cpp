#include "battlefield/AnimEventController.h"

#include "battlefield/AnimEventTargetController.h"
#include "battlefield/SceneInfoController.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "enemies/EnemyController.h"
#include "records/GameMode.h"
#include "units/UnitController.h"

DESCRIBED_BEHAVIOUR(AnimEventController);

namespace {

/// Returns where the name begins in a path, such as "Gate" in "Props/Gate".
std::size_t NameAt(const std::string& path) { return path.rfind('/') + 1; }

Object* FindActor(const AnimEventData::AnimEvent& event) {
    if (event.actorType == AnimEventData::AnimEvent::ActorType::Enemy) {
        const EnemyController* enemy = EnemyController::GetActor(event.actorName);
        return enemy ? enemy->object : nullptr;
    }
    const UnitController* unit = UnitController::GetActor(event.actorName);
    return unit ? unit->object : nullptr;
}

}  // namespace

void AnimEventController::Init(const std::string& sceneName) {
    if (animEventMain) animEventMain->Init_p(sceneName);
}

void AnimEventController::Init_p(const std::string& sceneName) {
    AnimEventTargetController::DisableAnimEventTargets();
    const AnimEventData* data = MainController::Mode() == GameMode::Challenge ? MainController::AnimEventData_ch()
                                                                              : MainController::AnimEventData();
    const AnimEventData::Scene* scene = data ? data->GetScene(sceneName) : nullptr;
    if (!scene || scene->animEvents.empty()) return;
    currentAnimEvents.clear();
    for (const AnimEvent& event : scene->animEvents)
        currentAnimEvents.push_back({event, std::vector<AnimEventTriggers>(event.assignedMultiTriggers.size())});
}

void AnimEventController::AddAssets() {
    if (!animEventMain) return;
    for (const auto& [event, sets, isUsed] : animEventMain->currentAnimEvents) {
        const std::size_t name = NameAt(event.staticGOPath);
        if (event.targetType == AnimEvent::TargetType::StaticGO && name > 0)
            SceneInfoController::AddGameAssets({event.staticGOPath.substr(0, name), event.staticGOPath.substr(name)});
    }
}

void AnimEventController::ActivateAnimEvent(const std::string& triggerName) {
    if (!animEventMain) return;
    // By index: an event that starts may fire triggers, which call this function again.
    auto& events = animEventMain->currentAnimEvents;
    for (std::size_t i = 0; i < events.size(); ++i) {
        if (events[i].isUsed || events[i].event.isDisabled || !MatchEventTriggers(events[i], triggerName)) continue;
        AnimEventTargetController* target = FindTarget(events[i].event);
        if (!target) continue;
        AddToUsedAnimEvents(events[i]);
        target->AssignAnimEvent(events[i].event);
    }
}

void AnimEventController::AddToUsedAnimEvents(Scripted& scripted) {
    scripted.isUsed = std::ranges::all_of(scripted.sets, &AnimEventTriggers::activated);
}

bool AnimEventController::MatchEventTriggers(Scripted& scripted, const std::string& triggerName) {
    const AnimEvent& event = scripted.event;
    for (std::size_t i = 0; i < scripted.sets.size(); ++i) {
        const std::vector<std::string>& wanted = event.assignedMultiTriggers[i].triggers;
        auto& [activated, fired] = scripted.sets[i];
        if (activated) continue;
        if (Helper::Contains(wanted, triggerName)) Helper::AddOnce(fired, triggerName);
        activated = fired.size() >= wanted.size();
        if (activated) return true;
    }
    if (!scripted.sets.empty()) return false;
    if (event.assignedTrigger.empty()) Log::Warning("{}'s assignedTrigger is not set up.", event.name);
    return Helper::Equals(event.assignedTrigger, triggerName);
}

AnimEventTargetController* AnimEventController::FindTarget(const AnimEvent& event) {
    if (event.targetType == AnimEvent::TargetType::StaticGO) {
        const std::string prop = event.staticGOPath.substr(NameAt(event.staticGOPath));
        auto* target = AnimEventTargetController::GetActiveStaticTarget(prop, event.name);
        return target ? target : AnimEventTargetController::GetStaticAnimEventTarget(prop, event.continueFromEvent);
    }
    const Object* actor = FindActor(event);
    auto* target = actor ? actor->Get<AnimEventTargetController>() : nullptr;
    if (target)
        target->Enabled(false);
    else
        Log::Error("AE: Cannot find a target for event: {}, actor name: {}", event.name, event.actorName);
    return target;
}

bool AnimEventController::ContainsEvent(const std::string& eventName) {
    return animEventMain && std::ranges::any_of(animEventMain->currentAnimEvents, [&](const Scripted& scripted) {
               return scripted.event.name == eventName;
           });
}
