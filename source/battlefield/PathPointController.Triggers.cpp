// Passes triggers on to their listeners, in a fixed order.
#include <set>

#include "battlefield/AnimEventController.h"
#include "battlefield/EndPointController.h"
#include "battlefield/EnemiesAhead.h"
#include "battlefield/GameController.h"
#include "battlefield/MapPanController.h"
#include "battlefield/PathPointController.h"
#include "battlefield/SceneInfoController.h"
#include "core/Helper.h"
#include "enemies/EnemyController.h"
#include "enemies/StaticReinforcerController.h"
#include "things/BushesController.h"
#include "things/ObstacleController.h"
#include "things/SwitchController.h"
#include "units/SummonerController.h"
#include "units/UnitController.h"

using Trigger = const std::string&;
using State = GameController::State;
using StarType = SceneInfoData::StarScoreCondition::Type;

namespace {

/// Returns all triggers that have fired in this battle.
std::set<std::string> FiredTriggerSet() {
    const auto& fired = PathPointController::FiredTriggers();
    return {fired.begin(), fired.end()};
}

/// Spawns groups of this mode. A group may need several triggers, so all triggers that have fired count, not only this
/// one.
template <EnemySpawnMode mode>
void SpawnGroupsOfMode(Trigger) {
    PathPointController::SpawnEnemy(SceneInfoController::GetEnemySpawns(mode, FiredTriggerSet()));
}

struct TriggerListener {
    State firstState;  // the first state of the battle in which the listener is called; Fade: also without a battle
    void (*notify)(Trigger name);
};

const TriggerListener TRIGGER_LISTENERS[] = {
    {State::Fade, [](Trigger name) { EndPointController::Reveal(name); }},
    {State::Fade, [](Trigger name) { SceneInfoController::SwitchMusic(name); }},
    {State::Fade, [](Trigger name) { SceneInfoController::CheckMapLock(name); }},
    {State::Fade, SpawnGroupsOfMode<EnemySpawnMode::Ambush>},
    {State::Fade, SpawnGroupsOfMode<EnemySpawnMode::Chaser>},
    {State::Fade, SpawnGroupsOfMode<EnemySpawnMode::Buffer>},
    {State::Fade, [](Trigger) { PathPointController::SpawnEnemy(GameController::GetFadedOutES(FiredTriggerSet())); }},
    {State::Ready, [](Trigger name) { UnitController::SpawnNPC(name); }},
    {State::Fade, [](Trigger name) { SwitchController::Activate(name); }},
    {State::Ready, [](Trigger name) { MapPanController::CheckForMapPan(name); }},
    {State::Fade, [](Trigger name) { EnemyController::SwitchModes(name); }},
    {State::Fade, [](Trigger name) { EnemyController::FindTargetForEnemy(name, EnemySpawnMode::Wander); }},
    {State::Fade, [](Trigger name) { EnemyController::FindTargetForEnemy(name, EnemySpawnMode::Disguised_Move); }},
    {State::Fade, [](Trigger name) { EnemyController::ActivateReinforcers(name); }},
    {State::Fade, [](Trigger name) { EnemyController::ActivateSpawn(name, EnemySpawnMode::Buffer); }},
    {State::Fade, [](Trigger name) { EnemyController::ActivateSpawn(name, EnemySpawnMode::Disguised); }},
    {State::Fade, [](Trigger name) { PathPointController::RevealDisguisedEnemy(name); }},
    {State::Fade, [](Trigger name) { StaticReinforcerController::CheckTrigger(name); }},
    {State::Fade, [](Trigger name) { EnemyController::CheckManualSpellCast(name); }},
    {State::Fade, [](Trigger name) { EnemyController::CheckBossTriggerCall(name); }},
    {State::Fade, [](Trigger name) { PathPointController::CheckStarScoreConditions(StarType::Trigger, name); }},
    {State::Fade, [](Trigger name) { AnimEventController::ActivateAnimEvent(name); }},
    {State::Fade, [](Trigger name) { ObstacleController::CheckTrigger(name); }},
    {State::Fade,
     [](Trigger name) {
         SummonerController::CheckCanStayInBattle(PathPoint::StayInBattleCondition::Mode::ByTrigger, name);
     }},
    {State::Fade, [](Trigger name) { EnemiesAhead::OnTriggerFired(name); }},
    {State::Fade, [](Trigger name) { PathPointController::onTrigger(name); }},
};

}  // namespace

/// Fires a trigger: records it, and calls its listeners in a fixed order.
void PathPointController::InitiateTriggerEvent(const std::string& triggerName) {
    const std::string name = triggerName;  // a copy, because a listener may destroy the string's owner
    const bool isInBattle = !pathPoints.Empty();
    if (isInBattle) Helper::AddOnce(triggerLists, name);

    for (const TriggerListener& listener : TRIGGER_LISTENERS) {
        // Listeners marked with Fade are always called, even if there is no battle. All others are called only when the
        // battle has reached their `firstState`.
        const bool isAlwaysCalled = listener.firstState == State::Fade;
        const bool shouldCall = isAlwaysCalled || GameController::AfterEqualState(listener.firstState);
        if (!shouldCall) continue;

        try {
            listener.notify(name);
        } catch (const std::exception& error) {
            Log::Error("A listener of the trigger \"{}\" failed: {}", name, error.what());
        }
    }
}

void PathPointController::ReinitiateAnimTrigger() {
    for (const std::string& name : std::vector(triggerLists)) AnimEventController::ActivateAnimEvent(name);
}

/// Enemy groups wait for triggers, which are named events of the stage. A group can begin to wait after its trigger has
/// fired. So this function passes all triggers that have fired to the groups again.
void PathPointController::ReinitiateEnemyTrigger() {
    const std::vector<std::string> firedTriggers = triggerLists;  // a copy, because new triggers may fire in the loop
    for (const std::string& trigger : firedTriggers) {
        // Groups that have waited for this trigger now react. Each call is for another kind of group.
        EnemyController::FindTargetForEnemy(trigger, EnemySpawnMode::Wander);
        EnemyController::FindTargetForEnemy(trigger, EnemySpawnMode::Disguised_Move);
        EnemyController::ActivateReinforcers(trigger);
        EnemyController::ActivateSpawn(trigger, EnemySpawnMode::Disguised);
    }
}

/// Called when a trigger, a named event of the stage, has fired. Reveals the hidden traps and enemy groups that have
/// waited for this trigger.
void PathPointController::RevealDisguisedEnemy(const std::string& triggerName) {
    for (EnemyController* enemy : EnemyController::enabledEnemies.All()) {
        const bool hasWaitedForTrigger =
            enemy->HasSpawnMode(EnemySpawnMode::Disguised) && enemy->MatchEnemySpawnTrigger(triggerName);
        if (!hasWaitedForTrigger) continue;

        if (enemy->combatType == CombatType::Trap) {
            enemy->ActivateEnemy(/*playActivateAnim=*/true);
        } else if (enemy->combatType == CombatType::Physical) {
            // A group in a bush is revealed through its leader. Only his bush is visible, so skip the other members.
            const BushesController* bush = enemy->BushDisguise();
            const bool hasInvisibleBush = bush && !Helper::IsActive(bush->bushSprite());
            if (hasInvisibleBush) continue;

            // Reveal the enemy and its whole group.
            const bool attacksAtOnce = enemy->AssignedEnemySpawn()->revealDelay <= 0;
            if (attacksAtOnce)
                enemy->RevealDisguisedEnemy(/*isForced=*/true);
            else if (enemy->IsHidden())
                enemy->Start(enemy->RevealDelayFindTarget());  // the group attacks after the delay
        }
    }
}

/// Adds the stars for the conditions of this type that are met. Each condition gives its stars once.
void PathPointController::CheckStarScoreConditions(StarType type, const std::string& triggerName) {
    const auto isMet = [&](const SceneInfoData::StarScoreCondition& condition) {
        switch (type) {
            case StarType::SummonerHealth:
                return SummonerController::summoner &&
                       SummonerController::summoner->characterDetail.health >= condition.value;
            case StarType::EXP:
                return condition.value > 0 && SummonerController::EXP() >= condition.value;
            default:  // `triggerName` is the name of a trigger or of a defeated enemy group
                return condition.triggerName == triggerName;
        }
    };

    for (SceneInfoData::StarScoreCondition& condition : SceneInfoController::GetStarScoreConditions()) {
        const bool hasStars = condition.starAmt > 0;
        if (hasStars && condition.type == type && isMet(condition))
            GameController::IncrementStarScores(std::exchange(condition.starAmt, 0));
    }
}
