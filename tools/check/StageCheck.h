#pragma once

#include <algorithm>
#include <cmath>
#include <set>
#include <string>

#include "battle_ui/ComicPanel.h"
#include "battlefield/EndlessModeHandler.h"
#include "enemies/EnemyController.h"
#include "engine/data/ClassTable.h"
#include "engine/data/ContentCheck.h"
#include "engine/data/Log.h"
#include "engine/data/Text.h"
#include "engine/scene/Templates.h"
#include "records/AnimEventData.h"
#include "records/EnemyClassType.h"
#include "records/SceneInfoHandler.h"
#include "records/XmlManager.h"
#include "things/TrollTrapController.h"

/// What a stage's author has written and would wait for in vain: nobody fires the trigger, there is no such class, the
/// condition is switched off, nobody is there.
class StageCheck {
    using Text = const std::string&;

public:
    static void Run(const SceneInfoHandler& stored, const ContentCheck::Complain& complain) {
        StageCheck(stored.sceneInfo, complain).Check();
    }
    /// The little scenes stand once for all difficulties, so one of them is enough to begin an event.
    static void RunEvents(const AnimEventData& events, const ContentCheck::Complain& complain) {
        const std::string mode = IsOfChallenge(complain) ? "Challenge" : "Story";
        for (const AnimEventData::Scene& scene : events.scenes) {
            std::set<std::string> fired;
            for (const char* difficulty : {"Easy", "Medium", "Hard"})
                if (const auto stage = XmlManager::LoadInstanceAsXml<SceneInfoHandler>("Levels/" + mode + "/" +
                                                                                       difficulty + "/" + scene.name))
                    fired.merge(
                        StageCheck(stage->sceneInfo, ContentCheck::Complain([](auto&&...) {}, complain.File())).fired);
            if (fired.empty()) continue;  // the world map, or a level without a challenge
            for (const AnimEventData::AnimEvent& event : scene.animEvents) {
                const auto awaits = [&](Text trigger) {
                    if (!fired.contains(trigger))
                        complain("\"" + event.name + "\" waits for \"" + trigger + "\", which nobody fires in " +
                                     scene.name + Nearest(trigger, {fired.begin(), fired.end()}),
                                 event.name);
                };
                if (event.assignedMultiTriggers.empty()) awaits(event.assignedTrigger);
                for (const MultiTriggers& set : event.assignedMultiTriggers)
                    std::ranges::for_each(set.triggers, awaits);
                if (!event.continueFromEvent.empty() &&
                    !std::ranges::count(scene.animEvents, event.continueFromEvent, &AnimEventData::AnimEvent::name))
                    complain(
                        "\"" + event.name + "\" goes on from \"" + event.continueFromEvent + "\", which does not exist",
                        event.name);
            }
        }
    }

private:
    static constexpr float PIXELS_A_UNIT = 4;

    const SceneInfoData::SceneInfo& stage;
    const ContentCheck::Complain& complain;
    std::set<std::string> fired;
    std::set<EnemyClassType> loaded;

    StageCheck(const SceneInfoData::SceneInfo& stage, const ContentCheck::Complain& complain)
        : stage(stage), complain(complain) {
        for (const PathPoint& point : stage.pathPoints) fired.insert(point.name);
        for (const EnemySpawn& group : stage.enemySpawns) {
            FireSets(group.name, group.triggerSetsAND);
            for (const std::string& call : group.bossState.triggers) fired.insert(group.id + " - " + call);
        }
        for (const ObstacleSpawn& obstacle : stage.obstacleSpawns) FireSets(obstacle.name, obstacle.triggerSetsAND);
        for (const SwitchSpawn& button : stage.switchSpawns) fired.insert(button.name + " Switch");
        for (const Tutorial& tutorial : stage.tutorials)
            if (tutorial.asTrigger) fired.insert("TUT - " + tutorial.name);
        if (stage.endlessMode)
            for (int wave = 0; wave < std::ssize(stage.endlessMode->waves); ++wave)
                fired.insert(EndlessModeHandler::TriggerOf(wave));
        if (const auto events = AnimEventData::Load(IsOfChallenge(complain) ? "AnimEventData_ch" : "AnimEventData"))
            if (const auto* scene = events->GetScene(stage.sceneName))
                for (const auto& event : scene->animEvents)
                    for (const auto& trigger : event.triggers) fired.insert(trigger.id);
        for (const auto& asset : stage.gameAssets) {
            const Object* model = Templates::Load("Prefabs/" + asset.path + asset.name);
            if (model && model->Get<TrollTrapController>()) loaded.insert(EnemyClassType::Troll_Trap);
            if (const auto* enemy = model ? model->Get<EnemyController>() : nullptr) loaded.insert(enemy->classType);
        }
    }

    static bool IsOfChallenge(const ContentCheck::Complain& complain) {
        return complain.File().starts_with("Levels/Challenge/") || complain.File().starts_with("Data/AnimEventData_ch");
    }

    void FireSets(Text name, const std::vector<TriggerSetAND>& sets) {
        for (std::size_t i = 0; i < sets.size(); ++i) {
            fired.insert(name + " T-" + std::to_string(i));
            bool isOn = sets[i].isActive;
            for (const TriggerSet& condition : sets[i].triggerSets) isOn = isOn && condition.isActive;
            if (!isOn) complain("a condition of \"" + name + "\" is not active", name);
        }
    }
    bool HasGroup(Text name) const {
        return std::ranges::any_of(stage.enemySpawns,
                                   [&](const EnemySpawn& group) { return group.name == name && !group.disabled; });
    }
    bool HasMembers(Text name) const {
        return std::ranges::any_of(stage.enemySpawns, [&](const EnemySpawn& group) {
            return group.name == name && (group.TotalSpawnCount() > 0 || !group.manualEnemySets.empty());
        });
    }
    bool HasObstacle(Text name) const {
        return std::ranges::count(stage.obstacleSpawns, name, &ObstacleSpawn::name) > 0;
    }
    void Awaits(Text who, Text trigger) {
        if (trigger.empty() || fired.contains(trigger) || trigger.starts_with("tut")) return;
        complain("\"" + who + "\" waits for \"" + trigger + "\", which nobody fires" +
                     Nearest(trigger, {fired.begin(), fired.end()}),
                 trigger);
    }
    void Loads(Text who, EnemyClassType classType) {
        if (!loaded.contains(classType))
            complain("\"" + who + "\" has a " + ToText(classType) + ", and there is no such template in Prefabs/Enemy",
                     ToText(classType));
    }
    std::string NearestGroup(Text name) const {
        std::vector<std::string> names;
        for (const EnemySpawn& group : stage.enemySpawns) names.push_back(group.name);
        return Nearest(name, names);
    }
    /// Who waits to be called, or for a trigger, must be called by somebody, or have a trigger.
    void Comes(const EnemySpawn& group) {
        const auto calls = [&](const EnemySpawn& other) {
            return std::ranges::count(other.reinforcements, group.name) > 0;
        };
        if (group.specialRole == EnemySpecialRole::Reinforcement) {
            if (std::ranges::none_of(stage.enemySpawns, calls))
                complain("nobody calls \"" + group.name + "\"", group.name);
            return;
        }
        const bool waits = (group.spawnMode == EnemySpawnMode::Ambush || group.spawnMode == EnemySpawnMode::Chaser) &&
                           !group.MultiSpawnHasClass(EnemyClassType::Troll_Trap);  // lies there from the start
        if (waits && !stage.isEndless() && group.assignedTriggerName.empty() && group.assignedMultiTriggers.empty())
            complain("nobody calls \"" + group.name + "\": it has no assignedTriggerName", group.name);
    }
    void HasAWay() {
        using enum PathPoint::PathPointType;
        for (const auto type : {Start, End})
            if (!stage.isEndless() && std::ranges::count(stage.pathPoints, type, &PathPoint::pathPointType) == 0)
                complain("no path point is the " + ToText(type) + ": the battle would never " +
                             (type == Start ? "begin" : "be won"),
                         stage.pathPoints.empty() ? "" : stage.pathPoints.back().name);
    }

    /// A number that a stage takes from nowhere else is missing where its way is written.
    void HasMeans() {
        const std::string way = stage.pathPoints.empty() ? "" : stage.pathPoints.front().name;
        if (stage.summonerInitialHealth <= 0)
            complain(
                "the Summoner has no health: summonerInitialHealth is " + std::to_string(stage.summonerInitialHealth),
                way);
        if (stage.summonerInitialMana <= 0 && stage.preSummonFollowers.empty())
            complain("nobody can be called: summonerInitialMana is " + std::to_string(stage.summonerInitialMana), way);
    }
    void StandsOnTheGround(Text name, const vec3& place) {
        const float right = stage.terrainSize.width / PIXELS_A_UNIT / 2,
                    top = stage.terrainSize.height / PIXELS_A_UNIT / 2;
        if (std::abs(place.x) > right || std::abs(place.z) > top)
            complain(
                fmt::format("\"{}\" is at {} {}, and the ground ends at {} {}", name, place.x, place.z, right, top),
                name);
    }
    /// A tale brings music of its own, which goes on until something else is played.
    void HasItsMusic() {
        const Object* tales = stage.hasComic ? Templates::Load("Interface/ComicPanel") : nullptr;
        if (!tales || std::ranges::count(stage.musicSwitch, stage.musicName, &SceneInfoData::MusicSwitch::music) > 0)
            return;
        for (const ComicPanel* tale : tales->AllBelow<ComicPanel>(Inactive::Include))
            if (ClassTable::Show(*tale, "id") == stage.comicId && ClassTable::Show(*tale, "comicAudio") != "")
                complain("the music of \"" + stage.comicId + "\" goes on in the battle: no musicSwitch leads to " +
                             stage.musicName,
                         stage.comicId);
    }

    void Check() {
        HasAWay();
        HasMeans();
        HasItsMusic();
        std::set<std::string> names;
        for (const PathPoint& point : stage.pathPoints) {
            if (!names.insert(point.name).second) complain("two path points are \"" + point.name + "\"", point.name);
            StandsOnTheGround(point.name, point.position);
            Awaits(point.name, point.revealTrigger);
            for (const std::string& trigger : point.stayInBattleCond.triggers) Awaits(point.name, trigger);
            for (const std::string& group : point.stayInBattleCond.affectedEnemySpawns) {
                if (!HasGroup(group) && !HasObstacle(group))
                    complain("\"" + point.name + "\" is held by \"" + group + "\", and there is no such group" +
                                 NearestGroup(group),
                             group);
                else if (!HasObstacle(group) && !HasMembers(group))
                    complain("\"" + point.name + "\" is held by \"" + group + "\", and nobody is in it", group);
            }
        }
        names.clear();
        for (const EnemySpawn& group : stage.enemySpawns) {
            if (group.disabled) continue;
            if (!names.insert(group.name).second) complain("two groups are \"" + group.name + "\"", group.name);
            CheckGroup(group);
        }
        for (const NPCSpawn& unit : stage.npcSpawns) {
            Awaits(unit.name, unit.spawnTrigger);
            StandsOnTheGround(unit.name, unit.spawnPos);
        }
        for (const SwitchSpawn& button : stage.switchSpawns) {
            Awaits(button.name, button.activateTrigger);
            StandsOnTheGround(button.name, button.position);
        }
        for (const ObstacleSpawn& obstacle : stage.obstacleSpawns) {
            Awaits(obstacle.name, obstacle.trigger);
            StandsOnTheGround(obstacle.name, obstacle.position);
        }
        for (const MapPan& pan : stage.mapPans) Awaits(pan.name, pan.trigger);
        for (const auto& music : stage.musicSwitch) Awaits(music.music, music.trigger);
        for (const Tutorial& tutorial : stage.tutorials) Awaits(tutorial.name, tutorial.triggerName);
        for (const auto& card : stage.cardUnlocks) Awaits(ToText(card.classType), card.triggerName);
        if (stage.lockMap.isLock) Awaits("lockMap", stage.lockMap.unlockTrigger);
        for (const auto& star : stage.starScoreConditions) {
            using enum SceneInfoData::StarScoreCondition::Type;
            if (star.type == Trigger) Awaits("a star", star.triggerName);
            if (star.type == EnemyDefeated && !HasMembers(star.triggerName))
                complain("a star waits for the end of \"" + star.triggerName + "\", and there is no such group" +
                             NearestGroup(star.triggerName),
                         star.triggerName);
        }
    }
    /// A nest has no members, and counts those that fly out of it.
    void CanFall(const EnemySpawn& group) {
        const int members = group.TotalSpawnCount();
        for (const TriggerSetAND& set : group.triggerSetsAND)
            for (const TriggerSet& condition : set.triggerSets)
                if (condition.type == TriggerSet::Type::After_X_Die && members > 0 && condition.value > members)
                    complain("\"" + group.name + "\" waits until " + std::to_string(condition.value) +
                                 " have fallen, and there are " + std::to_string(members),
                             group.name);
    }
    void CheckGroup(const EnemySpawn& group) {
        StandsOnTheGround(group.name, group.assignedSpawnPos);
        CanFall(group);
        Comes(group);
        if (group.assignedMultiTriggers.empty()) Awaits(group.name, group.assignedTriggerName);
        for (const MultiTriggers& set : group.assignedMultiTriggers)
            for (const std::string& trigger : set.triggers) Awaits(group.name, trigger);
        Awaits(group.name, group.switchMode.trigger);
        Awaits(group.name, group.fadeInTrigger);
        if (group.specialRole == EnemySpecialRole::Reinforcer) Awaits(group.name, group.reinforcementTrigger);
        for (const std::string& call : group.reinforcements)
            if (!call.starts_with("Delay - ") && !HasGroup(call))
                complain(
                    "\"" + group.name + "\" calls \"" + call + "\", and there is no such group" + NearestGroup(call),
                    call);
        for (const ManualSpellCast& cast : group.manualSpellCasts) Awaits(group.name, cast.trigger);
        for (const TriggerCall& call : group.bossState.triggerCalls) Awaits(group.name, call.assignedTrigger);
        for (const MultipleSpawn& members : group.multipleSpawns) Loads(group.name, members.classType);
        for (const ManualEnemySet& member : group.manualEnemySets) Loads(group.name, member.classType);
    }
};
