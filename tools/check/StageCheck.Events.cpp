// Checks of the animated scenes in the stages. The scene of a stage consists of events, in which props and characters
// move and play clips.
#include "check/StageCheck.h"
#include "battlefield/AnimEventTargetController.h"
#include "check/Checks.h"
#include "engine/draw/Animator.h"
#include "engine/scene/Templates.h"
#include "records/XmlManager.h"

using ContentCheck::FaultReporter;

namespace {
using ScriptedEvent = AnimEventData::AnimEvent;

/// Checks the prop that the event shows, and its clips. Does nothing if the event moves a character instead.
void CheckProp(const ScriptedEvent& event, const FaultReporter& complain) {
    const bool showsProp = event.targetType == ScriptedEvent::TargetType::StaticGO;
    const Object* prop = showsProp ? Templates::Load("Prefabs/" + event.staticGOPath) : nullptr;
    if (showsProp && !(prop && prop->Get<AnimEventTargetController>()))
        complain.About(event.staticGOPath,
                       "\"{}\" cannot show Prefabs/{}: there is no such template with an AnimEventTargetController",
                       event.name, event.staticGOPath);

    const auto* sprite = prop ? prop->GetBelow<AnimatedSprite>(Inactive::Include) : nullptr;
    if (!sprite) return;
    std::vector<std::string> clips;
    if (sprite->Collection())
        for (const Clip& clip : sprite->Collection()->Clips()) clips.push_back(clip.name);
    for (const ScriptedEvent::AnimData& step : event.animData)
        if (!std::ranges::count(clips, step.animName))
            complain.About(step.animName, "{} has no clip \"{}\"{}", event.staticGOPath, step.animName,
                           SuggestNearest(step.animName, clips));
}

/// Checks that each step of an event starts while the event lasts, and does not end before the step starts.
template <class Step>
void CheckStepTimes(const ScriptedEvent& event, const std::vector<Step>& steps, const FaultReporter& complain) {
    for (const Step& step : steps) {
        if (step.time0 < 0 || step.time0 > event.length)
            complain.About(step.time0, "\"{}\" ends after {} seconds, so it never comes to second {}", event.name,
                           event.length, step.time0);
        if constexpr (requires { step.time1; })  // steps that fire triggers have no end
            if (step.time1 < step.time0)
                complain.About(step.time1, "a step of \"{}\" starts at second {}, but ends at second {}", event.name,
                               step.time0, step.time1);
    }
}

void CheckAnimEvent(const ScriptedEvent& event, const FaultReporter& complain) {
    CheckProp(event, complain);
    CheckStepTimes(event, event.animData, complain);
    CheckStepTimes(event, event.posData, complain);
    CheckStepTimes(event, event.scaleData, complain);
    CheckStepTimes(event, event.triggers, complain);
    CheckStepTimes(event, event.alphaData, complain);

    if (event.length <= 0) complain.About(event.length, "\"{}\" ends at once: set its length", event.name);
    if (event.eventLoopCount != 0 && event.allowedLoopType.empty())
        complain.About(event.eventLoopCount, "\"{}\" shows nothing when it repeats: set its allowedLoopType",
                       event.name);
    if (event.initSpriteState && event.initSpriteState->alpha <= 0 && event.alphaData.empty())
        complain.About(event.initSpriteState->alpha, "\"{}\" is invisible: raise its alpha", event.name);
}
}  // namespace

/// Checks the animated scenes of all levels. A scene is the same on all difficulties, so each trigger for which one of
/// its events waits must fire on at least one of them.
void StageCheck::CheckAnimatedScenes(const AnimEventData& data, const FaultReporter& complain) {
    const std::string mode = IsChallengeFile(complain) ? "Challenge" : "Story";
    Checks::ReportDuplicates(data.scenes, &AnimEventData::Scene::name, "scenes", complain);
    for (const AnimEventData::Scene& scene : data.scenes) {
        Checks::ReportDuplicates(scene.animEvents, &ScriptedEvent::name, "events of " + scene.name, complain);
        for (const ScriptedEvent& event : scene.animEvents) CheckAnimEvent(event, complain);

        std::set<std::string> triggersOfAllDifficulties;
        for (const char* difficulty : {"Easy", "Medium", "Hard"})
            if (const auto stageFile = XmlManager::LoadInstanceAsXml<SceneInfoHandler>("Levels/" + mode + "/" +
                                                                                       difficulty + "/" + scene.name)) {
                const bool isFirstStage = triggersOfAllDifficulties.empty();
                if (isFirstStage)  // one stage is enough, because the ground is the same on all difficulties
                    for (const ScriptedEvent& event : scene.animEvents)
                        CheckPosition(stageFile->sceneInfo, event.name, event.staticPos, complain);
                // The faults of the stage itself are reported when its own file is checked.
                const FaultReporter ignoreFaults([](auto&&...) {}, complain.File());
                const StageCheck stageCheck(stageFile->sceneInfo, ignoreFaults);
                triggersOfAllDifficulties.insert(stageCheck.possibleTriggers.begin(),
                                                 stageCheck.possibleTriggers.end());
            }
        if (triggersOfAllDifficulties.empty()) continue;  // no stage: the world map, or a level without a challenge

        for (const ScriptedEvent& event : scene.animEvents) {
            const auto checkTriggerFires = [&](Text trigger) {
                if (!triggersOfAllDifficulties.contains(trigger))
                    complain.About(
                        event.name, "\"{}\" waits for \"{}\", which nobody fires in {}{}", event.name, trigger,
                        scene.name,
                        SuggestNearest(trigger, {triggersOfAllDifficulties.begin(), triggersOfAllDifficulties.end()}));
            };
            if (event.assignedMultiTriggers.empty()) checkTriggerFires(event.assignedTrigger);
            for (const MultiTriggers& set : event.assignedMultiTriggers)
                std::ranges::for_each(set.triggers, checkTriggerFires);
            if (!event.continueFromEvent.empty() &&
                !std::ranges::count(scene.animEvents, event.continueFromEvent, &ScriptedEvent::name))
                complain.About(event.name, "\"{}\" goes on from \"{}\", which does not exist", event.name,
                               event.continueFromEvent);
        }
    }
}
