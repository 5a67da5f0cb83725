#include "enemies/EnemyController.h"
#include "battlefield/AnimEventTargetController.h"
#include "battlefield/GameController.h"
#include "battlefield/PathPointController.h"
#include "battlefield/SceneInfoController.h"
#include "battlefield/SliderController.h"
#include "core/Helper.h"
#include "enemies/EnemySpawnController.h"
#include "engine/draw/Animator.h"
#include "things/BushesController.h"

// An enemy joins a group, becomes visible, and may later be converted to another group.

namespace {
constexpr float FADES_IN_FOR = 1;
constexpr float HESITATES_FOR = 2;
constexpr float AMBUSHES_WITHIN = 0.125f;
constexpr vec3 BEFORE_THE_PROP{0, 0, 0.1f};
}  // namespace

void EnemyController::AssignedEnemySpawn(const EnemySpawn& spawn) {
    life.prevEnemySpawn = life.spawn;
    life.spawn = std::make_shared<EnemySpawn>(spawn);
    life.attackMultiplier = std::max(spawn.attackMultiplier, 1.0f);
    life.speedMultiplier = std::max(spawn.speedMultiplier, 1.0f);
    life.attackRangeMultiplier = std::max(spawn.attackRangeMultiplier, 1.0f);
    life.totalEnemyAmt += spawn.TotalSpawnCount();
    life.patrolPoints.clear();
    life.multiTriggers.clear();
    ResetEnemySpawnTriggerSets();

    CheckAssignedEnemySpawn();
    if (IsCaptain() && parts.wanderPoints && parts.wanderPoints->CurEnemySpawn() &&
        parts.wanderPoints->CurEnemySpawn()->id != spawn.id)
        parts.wanderPoints->CurEnemySpawn(life.spawn);
    if (healthBar && !life.prevEnemySpawn) healthBar->ResetForegroundLength();
}

void EnemyController::CheckAssignedEnemySpawn() {
    const EnemySpawn& spawn = *life.spawn;
    ShowAsItComes();
    if (const SceneAssetSpawn* prop = SceneInfoController::GetSceneAssetSpawn(spawn.onSpawnEffect)) {
        AssignPosition(prop->position + BEFORE_THE_PROP, vec3(0));
        GameController::ForceAlignCharacter(true);
    }
    ChaseOrWait();

    const bool sleeps = spawn.canWanderAround && Helper::Contains(spawn.allowedWanderTypes, WanderType::Sleep);
    life.wanderType = sleeps ? WanderType::Sleep : WanderType::Pos;
    if (!life.prevEnemySpawn) ShowIdle();  // replaces the last clip of the previous life
    if (HasRole(EnemySpecialRole::Actor) && !life.animEventTargetComp)
        life.animEventTargetComp = object->Add<AnimEventTargetController>();
    onAssigned(spawn);
    if (spawn.arrangement == EnemySpawn::Arrangement::Auto) faceLeftOnEnable = spawn.autoFaceLeft;
    if (!life.spawnIsConvert) SetFacingScale();
    life.spawnIsConvert = false;
}

void EnemyController::ChaseOrWait() {
    CurrentState(State::None);
    if (HasSpawnMode(EnemySpawnMode::Chaser)) {
        life.waitTimer = 0;
        CurrentState(State::Chaser);
    } else if (HasSpawnMode(EnemySpawnMode::Ambush)) {
        life.comesFromNowhere = true;
        Helper::SetActive(figure, false);
        life.waitTimer = life.spawn->activeDelayTime;
        if (HasSpawnEffect())
            life.waitTimer += Hesitation();
        else if (life.waitTimer > 0)
            life.waitTimer += Chance::Between(0, AMBUSHES_WITHIN) + Chance::Between(0, AMBUSHES_WITHIN);
        CurrentState(State::WaitThenFindTarget);
    } else {
        CanMove(false);
        CurrentState(State::Idle);
    }
}

float EnemyController::Hesitation() const { return HasSpawnEffect() ? Chance::Between(0, HESITATES_FOR) : 0; }

/// Shows the enemy at once, fades it in, or keeps it invisible until it comes out of hiding.
void EnemyController::ShowAsItComes() {
    const EnemySpawn& spawn = *life.spawn;
    const bool fadesIn = spawn.spawnMode == EnemySpawnMode::Fade_In || spawn.canFadeIn;
    life.isFadedIn = false;
    if (parts.bush) Helper::SetActive(parts.bush->bushSprite(), ComesDisguised());
    if (!figure) return;

    const bool isCalledUnseen = HasRole(EnemySpecialRole::Reinforcement) && spawn.canFadeInReinforcement;
    const bool isUnseen = (ComesDisguised() && combatType != CombatType::Trap) || isCalledUnseen || fadesIn;
    figure->Alpha(isUnseen ? 0 : 1);  // must be set before the shadow reads it
    Helper::SetActive(figure, true);
    if (fadesIn) FadeIn(FADES_IN_FOR, false);
}

// ---- fading in

void EnemyController::FadeIn(float fadeTime, bool findTargetOnFaded) {
    Start(FadeIn_c(fadeTime, 0, findTargetOnFaded));
}
void EnemyController::FadeInDelay(float delay, bool findTargetOnFaded) {
    Start(FadeIn_c(FADES_IN_FOR, delay, findTargetOnFaded));
}

Sequence EnemyController::FadeIn_c(float fadeTime, float delay, bool findTargetOnFaded) {
    if (figure) {
        TweenOptions later;
        later.delay = delay;
        Tween::Value(
            figure->object, 0.0f, 1.0f, fadeTime, [this](float alpha) { figure->Alpha(alpha); }, later);
    }
    co_await Seconds(fadeTime + delay);

    if (findTargetOnFaded) {
        const EnemySpawn& spawn = *life.spawn;
        if (spawn.spawnMode2 == EnemySpawnMode::Wander) {
            if (spawn.assignedTriggerName2 == spawn.assignedTriggerName) FindTargetForEnemy_Wander();
        } else if (spawn.spawnMode2 != EnemySpawnMode::Blockage) {
            CurrentState(State::MoveToTarget);
        }
    }
    life.isFadedIn = true;
    if (IsCaptain()) PathPointController::ReinitiateEnemyTrigger();  // some have fired while it was invisible
}

// ---- converting to another group

void EnemyController::ConvertToNewSpawn() {
    const std::shared_ptr<EnemySpawn> next = std::exchange(life.convertToSpawn, nullptr);
    if (!next) return;
    life.spawnIsConvert = true;
    next->multipleSpawns = life.spawn->multipleSpawns;
    next->activateOnSpawn = true;
    const Enemies comrades = Comrades();  // must be read before the group's record changes
    AssignedEnemySpawn(*next);
    MoveTarget(next->assignedSpawnPos + OffsetPos());
    if (life.terrainType != TerrainType::Land) ChangeTerrainType(TerrainType::Land, State::None);

    for (EnemyController* comrade : comrades) {
        if (comrade->life.spawn->id.empty()) Log::Warning("{}'s enemy spawn has no id", comrade->object->name);
        if (next->id.empty()) Log::Warning("{}'s convert to spawn has no id", comrade->object->name);
        if (comrade->life.spawn->id == next->id) continue;
        if (!comrade->life.convertToSpawn) comrade->life.convertToSpawn = next;
        comrade->ConvertToNewSpawn();
    }
    if (IsCaptain()) PathPointController::ReinitiateEnemyTrigger();
}
