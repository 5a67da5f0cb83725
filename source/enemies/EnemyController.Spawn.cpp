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
constexpr float FADE_IN_SECONDS = 1;
constexpr float MAX_HIDING_DELAY_SECONDS = 2;
constexpr float HALF_MAX_AMBUSH_DELAY_SECONDS = 0.125f;
constexpr vec3 OFFSET_IN_FRONT_OF_PROP{0, 0, 0.1f};
}  // namespace

/// Makes the enemy a member of a group. It keeps a copy of the group's record and starts to behave as this describes.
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
    if (IsCaptain() && components.wanderArea && components.wanderArea->CurEnemySpawn() &&
        components.wanderArea->CurEnemySpawn()->id != spawn.id)
        components.wanderArea->CurEnemySpawn(life.spawn);
    if (healthBar && !life.prevEnemySpawn) healthBar->ResetForegroundLength();
}

/// Starts to behave as the record of the group describes: shows and places the enemy, and sets its first state.
void EnemyController::CheckAssignedEnemySpawn() {
    const EnemySpawn& spawn = *life.spawn;
    InitVisibility();
    if (const SceneAssetSpawn* prop = SceneInfoController::GetSceneAssetSpawn(spawn.onSpawnEffect)) {
        AssignPosition(prop->position + OFFSET_IN_FRONT_OF_PROP, vec3(0));
        GameController::ForceAlignCharacter(/*sortInNextFrame=*/true);  // sorts all sprites by depth at once
    }
    ChooseInitialState();

    const bool startsAsleep = spawn.canWanderAround && Helper::Contains(spawn.allowedWanderTypes, WanderType::Sleep);
    life.wanderType = startsAsleep ? WanderType::Sleep : WanderType::Pos;
    if (!life.prevEnemySpawn) ShowIdle();  // replaces the last clip of the previous life
    if (HasRole(EnemySpecialRole::Actor) && !life.animEventTargetComp)
        life.animEventTargetComp = object->Add<AnimEventTargetController>();
    onJoinedGroup(spawn);
    if (spawn.arrangement == EnemySpawn::Arrangement::Auto) faceLeftOnEnable = spawn.autoFaceLeft;
    if (!life.spawnIsConvert) SetFacingScale();
    life.spawnIsConvert = false;
}

/// Lets the enemy chase the summoner, wait in ambush, or stand idle, depending on the spawn mode of its group.
void EnemyController::ChooseInitialState() {
    CurrentState(State::None);
    if (HasSpawnMode(EnemySpawnMode::Chaser)) {
        life.waitTimer = 0;
        CurrentState(State::Chaser);
    } else if (HasSpawnMode(EnemySpawnMode::Ambush)) {
        life.isInvisibleUntilActivated = true;
        Helper::SetActive(figure, false);
        life.waitTimer = life.spawn->activeDelayTime;
        if (HasSpawnEffect())
            life.waitTimer += RandomHidingDelay();
        else if (life.waitTimer > 0)
            life.waitTimer +=
                Chance::Between(0, HALF_MAX_AMBUSH_DELAY_SECONDS) + Chance::Between(0, HALF_MAX_AMBUSH_DELAY_SECONDS);
        CurrentState(State::WaitThenFindTarget);
    } else {
        CanMove(false);
        CurrentState(State::Idle);
    }
}

float EnemyController::RandomHidingDelay() const {
    return HasSpawnEffect() ? Chance::Between(0, MAX_HIDING_DELAY_SECONDS) : 0;
}

/// Shows the enemy at once, fades it in, or keeps it invisible until it comes out of hiding.
void EnemyController::InitVisibility() {
    const EnemySpawn& spawn = *life.spawn;
    const bool isFadingIn = spawn.spawnMode == EnemySpawnMode::Fade_In || spawn.canFadeIn;
    life.isFadedIn = false;
    if (components.bushDisguise) Helper::SetActive(components.bushDisguise->bushSprite(), ComesDisguised());
    if (!figure) return;

    const bool isInvisibleReinforcement = HasRole(EnemySpecialRole::Reinforcement) && spawn.canFadeInReinforcement;
    const bool startsInvisible =
        (ComesDisguised() && combatType != CombatType::Trap) || isInvisibleReinforcement || isFadingIn;
    figure->Alpha(startsInvisible ? 0 : 1);  // must be set before the shadow reads it
    Helper::SetActive(figure, true);
    if (isFadingIn) FadeIn(FADE_IN_SECONDS, /*findTargetOnFaded=*/false);
}

// ---- fading in

void EnemyController::FadeIn(float fadeTime, bool findTargetOnFaded) {
    Start(FadeIn_c(fadeTime, 0, findTargetOnFaded));
}
void EnemyController::FadeInDelay(float delay, bool findTargetOnFaded) {
    Start(FadeIn_c(FADE_IN_SECONDS, delay, findTargetOnFaded));
}

/// Fades the figure in. Afterwards the enemy can attack if `findTargetOnFaded` is true, depending on the second spawn
/// mode of its group.
Sequence EnemyController::FadeIn_c(float fadeTime, float delay, bool findTargetOnFaded) {
    if (figure) {
        TweenOptions options;
        options.delay = delay;
        Tween::Value(
            figure->object, 0.0f, 1.0f, fadeTime, [this](float alpha) { figure->Alpha(alpha); }, options);
    }
    co_await Seconds(fadeTime + delay);

    if (findTargetOnFaded) {
        const EnemySpawn& spawn = *life.spawn;
        const EnemySpawnMode nextMode = spawn.spawnMode2;
        if (nextMode == EnemySpawnMode::Wander) {
            // If the same trigger lets the group appear and attack, it has already fired.
            if (spawn.assignedTriggerName2 == spawn.assignedTriggerName) FindTargetForEnemy_Wander();
        } else if (nextMode != EnemySpawnMode::Blockage) {
            CurrentState(State::MoveToTarget);
        }
    }
    life.isFadedIn = true;
    if (IsCaptain()) PathPointController::ReinitiateEnemyTrigger();  // some may have fired while it was invisible
}

// ---- converting to another group

/// Turns the whole group into another one, whose record is in `life.convertToSpawn`.
void EnemyController::ConvertToNewSpawn() {
    const std::shared_ptr<EnemySpawn> newSpawn = std::exchange(life.convertToSpawn, nullptr);
    if (!newSpawn) return;
    life.spawnIsConvert = true;
    newSpawn->multipleSpawns = life.spawn->multipleSpawns;
    newSpawn->activateOnSpawn = true;
    const Enemies comrades = Comrades();  // must be read before the group's record changes
    AssignedEnemySpawn(*newSpawn);
    MoveTarget(newSpawn->assignedSpawnPos + OffsetPos());
    if (life.terrainType != TerrainType::Land) ChangeTerrainType(TerrainType::Land, State::None);

    for (EnemyController* comrade : comrades) {
        if (comrade->life.spawn->id.empty()) Log::Warning("{}'s enemy spawn has no id", comrade->object->name);
        if (newSpawn->id.empty()) Log::Warning("{}'s convert to spawn has no id", comrade->object->name);
        if (comrade->life.spawn->id == newSpawn->id) continue;
        if (!comrade->life.convertToSpawn) comrade->life.convertToSpawn = newSpawn;
        comrade->ConvertToNewSpawn();
    }
    if (IsCaptain()) PathPointController::ReinitiateEnemyTrigger();
}
