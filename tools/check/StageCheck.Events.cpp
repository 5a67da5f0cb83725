// Checks of the animated scenes in the stages.
#include "check/StageCheck.h"
#include "battlefield/AnimEventTargetController.h"
#include "check/Checks.h"
#include "engine/draw/Animator.h"
#include "engine/scene/Templates.h"
#include "records/XmlManager.h"

using ContentCheck::Complain;

namespace {
using Scripted = AnimEventData::AnimEvent;

/// Checks the object that the event shows, and its clips. Does nothing if the event moves an actor.
void LookAtProp(const Scripted& event, const Complain& complain) {
    const Object* prop =
        event.targetType == Scripted::TargetType::StaticGO ? Templates::Load("Prefabs/" + event.staticGOPath) : nullptr;
    if (event.targetType == Scripted::TargetType::StaticGO && !(prop && prop->Get<AnimEventTargetController>()))
        complain.About(event.staticGOPath, "\"{}\" has no such prop: Prefabs/{}", event.name, event.staticGOPath);
    const auto* sprite = prop ? prop->GetBelow<AnimatedSprite>(Inactive::Include) : nullptr;
    if (!sprite) return;
    std::vector<std::string> clips;
    if (sprite->Collection())
        for (const Clip& clip : sprite->Collection()->Clips()) clips.push_back(clip.name);
    for (const Scripted::AnimData& step : event.animData)
        if (!std::ranges::count(clips, step.animName))
            complain.About(step.animName, "{} has no clip \"{}\"{}", event.staticGOPath, step.animName,
                           SuggestNearest(step.animName, clips));
}

template <class Step>
void LookAtTimes(const Scripted& event, const std::vector<Step>& steps, const Complain& complain) {
    for (const Step& step : steps) {
        if (step.time0 < 0 || step.time0 > event.length)
            complain.About(step.time0, "\"{}\" ends after {} seconds, so it never comes to second {}", event.name,
                           event.length, step.time0);
        if constexpr (requires { step.time1; })
            if (step.time1 < step.time0)
                complain.About(step.time1, "the time from {} to {} ends before it begins", step.time0, step.time1);
    }
}

void LookAtEvent(const Scripted& event, const Complain& complain) {
    LookAtProp(event, complain);
    LookAtTimes(event, event.animData, complain);
    LookAtTimes(event, event.posData, complain);
    LookAtTimes(event, event.scaleData, complain);
    LookAtTimes(event, event.triggers, complain);
    LookAtTimes(event, event.alphaData, complain);
    if (event.length <= 0) complain.About(event.length, "\"{}\" ends at once: set its length", event.name);
    if (event.eventLoopCount != 0 && event.allowedLoopType.empty())
        complain.About(event.eventLoopCount, "\"{}\" shows nothing when it repeats: set its allowedLoopType",
                       event.name);
    if (event.initSpriteState && event.initSpriteState->alpha <= 0 && event.alphaData.empty())
        complain.About(event.initSpriteState->alpha, "\"{}\" is invisible: raise its alpha", event.name);
}
}  // namespace

void StageCheck::RunEvents(const AnimEventData& data, const Complain& complain) {
    const std::string mode = IsOfChallenge(complain) ? "Challenge" : "Story";
    Checks::NoneTwice(data.scenes, &AnimEventData::Scene::name, "scenes", complain);
    for (const AnimEventData::Scene& scene : data.scenes) {
        Checks::NoneTwice(scene.animEvents, &Scripted::name, "events of " + scene.name, complain);
        for (const Scripted& event : scene.animEvents) LookAtEvent(event, complain);

        std::set<std::string> fired;
        for (const char* difficulty : {"Easy", "Medium", "Hard"})
            if (const auto stage = XmlManager::LoadInstanceAsXml<SceneInfoHandler>("Levels/" + mode + "/" + difficulty +
                                                                                   "/" + scene.name)) {
                if (fired.empty())  // the ground is the same on all difficulties
                    for (const Scripted& event : scene.animEvents)
                        StandsOnTheGround(stage->sceneInfo, event.name, event.staticPos, complain);
                const Complain nobody([](auto&&...) {}, complain.File());
                const StageCheck check(stage->sceneInfo, nobody);
                fired.insert(check.fired.begin(), check.fired.end());
            }
        if (fired.empty()) continue;  // no stage: the world map, or a level without a challenge
        for (const Scripted& event : scene.animEvents) {
            const auto awaits = [&](Text trigger) {
                if (!fired.contains(trigger))
                    complain.About(event.name, "\"{}\" waits for \"{}\", which nobody fires in {}{}", event.name,
                                   trigger, scene.name, SuggestNearest(trigger, {fired.begin(), fired.end()}));
            };
            if (event.assignedMultiTriggers.empty()) awaits(event.assignedTrigger);
            for (const MultiTriggers& set : event.assignedMultiTriggers) std::ranges::for_each(set.triggers, awaits);
            if (!event.continueFromEvent.empty() &&
                !std::ranges::count(scene.animEvents, event.continueFromEvent, &Scripted::name))
                complain.About(event.name, "\"{}\" goes on from \"{}\", which does not exist", event.name,
                               event.continueFromEvent);
        }
    }
}
