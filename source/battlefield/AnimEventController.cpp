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

/// Returns the index at which the name begins in a path, such as "Gate" in "Props/Gate". It is 0 if there is no folder.
std::size_t FindNameStart(const std::string& path) { return path.rfind('/') + 1; }

/// Returns the unit or enemy that must play this event, or null if it is not in the battle.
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

/// Loads the scripted events of a scene: a stage, or the world map. If the scene has no events, those of the previous
/// scene stay loaded.
void AnimEventController::Init_p(const std::string& sceneName) {
    AnimEventTargetController::DisableAnimEventTargets();  // ends the events that are still being played

    // Challenge mode has a list of events of its own.
    const bool isChallenge = MainController::Mode() == GameMode::Challenge;
    const AnimEventData* data = isChallenge ? MainController::AnimEventData_ch() : MainController::AnimEventData();
    const AnimEventData::Scene* scene = data ? data->GetScene(sceneName) : nullptr;
    const bool hasEvents = scene && !scene->animEvents.empty();
    if (!hasEvents) return;

    currentAnimEvents.clear();
    for (const AnimEvent& event : scene->animEvents) {
        // An event can wait for several sets of triggers. At first, no trigger of these sets has fired.
        const std::vector<AnimEventTriggers> firedTriggersOfSets(event.assignedMultiTriggers.size());
        currentAnimEvents.push_back({event, firedTriggersOfSets});
    }
}

/// Registers the props that play the events, so that they are loaded with the stage. The path of a prop, such as
/// "Props/Gate", consists of its folder and its name.
void AnimEventController::AddAssets() {
    if (!animEventMain) return;
    for (const ScriptedEvent& scriptedEvent : animEventMain->currentAnimEvents) {
        const bool isPlayedByProp = scriptedEvent.event.targetType == AnimEvent::TargetType::StaticGO;
        const std::string& propPath = scriptedEvent.event.staticGOPath;
        const std::size_t nameStart = FindNameStart(propPath);
        const bool hasFolder = nameStart > 0;
        if (isPlayedByProp && hasFolder)
            SceneInfoController::AddGameAssets({propPath.substr(0, nameStart), propPath.substr(nameStart)});
    }
}

/// Called when a trigger fires. Starts all scripted events that were only waiting for this trigger.
void AnimEventController::ActivateAnimEvent(const std::string& triggerName) {
    if (!animEventMain) return;
    auto& events = animEventMain->currentAnimEvents;
    for (std::size_t i = 0; i < events.size(); ++i) {
        if (events[i].isUsedUp || events[i].event.isDisabled) continue;
        const bool mustStart = MatchEventTriggers(events[i], triggerName);  // also records the trigger for later
        AnimEventTargetController* target = mustStart ? FindTarget(events[i].event) : nullptr;
        if (!target) continue;
        AddToUsedAnimEvents(events[i]);  // if the event cannot start again
        target->AssignAnimEvent(events[i].event);
    }
}

void AnimEventController::AddToUsedAnimEvents(ScriptedEvent& scriptedEvent) {
    scriptedEvent.isUsedUp = std::ranges::all_of(scriptedEvent.triggerSets, &AnimEventTriggers::activated);
}

/// Records that a trigger has fired. Returns true if the event must start now.
bool AnimEventController::MatchEventTriggers(ScriptedEvent& scriptedEvent, const std::string& triggerName) {
    const AnimEvent& event = scriptedEvent.event;

    // An event with several sets of triggers starts once for each set, when all triggers of the set have fired. If the
    // trigger completes a set, the sets after that one do not record the trigger.
    for (std::size_t i = 0; i < scriptedEvent.triggerSets.size(); ++i) {
        const std::vector<std::string>& requiredTriggers = event.assignedMultiTriggers[i].triggers;
        auto& [isSetComplete, firedTriggers] = scriptedEvent.triggerSets[i];
        if (isSetComplete) continue;  // the event has already started for this set
        if (Helper::Contains(requiredTriggers, triggerName)) Helper::AddOnce(firedTriggers, triggerName);
        isSetComplete = firedTriggers.size() >= requiredTriggers.size();
        if (isSetComplete) return true;
    }
    const bool hasSets = !scriptedEvent.triggerSets.empty();
    if (hasSets) return false;

    // An event without sets waits for a single trigger.
    if (event.assignedTrigger.empty()) Log::Warning("{}'s assignedTrigger is not set up.", event.name);
    return Helper::Equals(event.assignedTrigger, triggerName);
}

/// Returns the component of the prop, unit or enemy that will play an event, or null.
AnimEventTargetController* AnimEventController::FindTarget(const AnimEvent& event) {
    const bool isPlayedByProp = event.targetType == AnimEvent::TargetType::StaticGO;
    if (isPlayedByProp) {
        const std::string propName = event.staticGOPath.substr(FindNameStart(event.staticGOPath));

        // Several props can have this name. The best one has already played the same event, and is still visible.
        auto* propOfSameEvent = AnimEventTargetController::GetActiveStaticTarget(propName, event.name);
        if (propOfSameEvent) return propOfSameEvent;

        // If this event continues another event, the prop that has played the other event is needed. If not, any hidden
        // prop with this name is suitable.
        return AnimEventTargetController::GetStaticAnimEventTarget(propName, event.continueFromEvent);
    }

    const Object* actor = FindActor(event);
    auto* target = actor ? actor->Get<AnimEventTargetController>() : nullptr;
    if (target)
        target->Enabled(false);  // ends the event that the actor may still be playing
    else
        Log::Error("AE: Cannot find a target for event: {}, actor name: {}", event.name, event.actorName);
    return target;
}

bool AnimEventController::ContainsEvent(const std::string& eventName) {
    return animEventMain &&
           std::ranges::any_of(animEventMain->currentAnimEvents, [&](const ScriptedEvent& scriptedEvent) {
               return scriptedEvent.event.name == eventName;
           });
}
