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
/// Two random values up to this one are added, so that most delays are near it.
constexpr float HALF_MAX_AMBUSH_DELAY_SECONDS = 0.125f;
constexpr vec3 OFFSET_BEHIND_PROP{0, 0, 0.1f};  // a figure with a larger z is drawn further back
}  // namespace

/// Makes the enemy a member of a group. The enemy starts to behave as the group's record `spawn` describes.
void EnemyController::AssignedEnemySpawn(const EnemySpawn& spawn) {
    life.prevEnemySpawn = life.spawn;
    life.spawn = std::make_shared<EnemySpawn>(spawn);  // each member has its own copy

    // Factors below 1 count as 1, because records leave unused factors at 0.
    life.attackMultiplier = std::max(spawn.attackMultiplier, 1.0f);
    life.speedMultiplier = std::max(spawn.speedMultiplier, 1.0f);
    life.attackRangeMultiplier = std::max(spawn.attackRangeMultiplier, 1.0f);
    life.totalEnemyAmt += spawn.TotalSpawnCount();  // the sizes of all groups that the enemy has joined, added up

    // Forget what belongs to the previous group.
    life.patrolPoints.clear();     // its route
    life.multiTriggers.clear();    // the events of the stage for which it has already waited
    ResetEnemySpawnTriggerSets();  // the number of its hits and deaths

    CheckAssignedEnemySpawn();  // starts the new behaviour

    // The captain, who leads the group, holds the points between which the group wanders. These points are near the
    // group's position, so a captain who changes to another group needs new ones.
    const EnemySpawn* groupOfWanderPoints = components.wanderArea ? components.wanderArea->CurEnemySpawn() : nullptr;
    const bool needsNewWanderPoints = IsCaptain() && groupOfWanderPoints && groupOfWanderPoints->id != spawn.id;
    if (needsNewWanderPoints) components.wanderArea->CurEnemySpawn(life.spawn);  // creates the points

    const bool hasJustEnteredBattle = !life.prevEnemySpawn;
    if (healthBar && hasJustEnteredBattle) healthBar->ResetForegroundLength();  // fills and hides the bar
}

/// Starts to behave as the record of the group describes: shows and places the enemy, and sets its first state.
void EnemyController::CheckAssignedEnemySpawn() {
    const EnemySpawn& spawn = *life.spawn;
    InitVisibility();
    // Some groups hide in a prop of the stage, such as a bush, and burst out of it later.
    const std::string& hidingPropName = spawn.onSpawnEffect;
    if (const SceneAssetSpawn* hidingProp = SceneInfoController::GetSceneAssetSpawn(hidingPropName)) {
        AssignPosition(hidingProp->position + OFFSET_BEHIND_PROP, /*offset=*/vec3(0));
        GameController::ForceAlignCharacter(/*sortInNextFrame=*/true);  // sorts the figures by depth again
    }
    ChooseInitialState();

    // What the enemy does and shows until it attacks.
    const bool startsAsleep = spawn.canWanderAround && Helper::Contains(spawn.allowedWanderTypes, WanderType::Sleep);
    life.wanderType = startsAsleep ? WanderType::Sleep : WanderType::Pos;
    const bool comesFromPool = !life.prevEnemySpawn;
    if (comesFromPool) ShowIdle();  // the figure still shows its last clip, such as the enemy's death

    // An actor needs this component to take part in scripted events.
    if (HasRole(EnemySpecialRole::Actor) && !life.animEventTargetComp)
        life.animEventTargetComp = object->Add<AnimEventTargetController>();
    onJoinedGroup(spawn);  // abilities listen to this

    // In groups that are arranged automatically, all members look to the same side. In others, each has its own side.
    if (spawn.arrangement == EnemySpawn::Arrangement::Auto) faceLeftOnEnable = spawn.autoFaceLeft;
    const bool hasOnlyChangedGroup = std::exchange(life.spawnIsConvert, false);
    if (!hasOnlyChangedGroup) SetFacingScale();  // a new enemy turns to this side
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
        // A random delay keeps the members from coming out all at once. Without an `activeDelayTime` and a prop, they
        // do not wait at all.
        const bool hidesInProp = HasSpawnEffect();
        if (hidesInProp)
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

/// Returns for how many seconds the enemy stays hidden in its prop, or 0 if it does not hide in one.
float EnemyController::RandomHidingDelay() const {
    const bool hidesInProp = HasSpawnEffect();
    return hidesInProp ? Chance::Between(0, MAX_HIDING_DELAY_SECONDS) : 0;
}

/// Shows the enemy at once, fades it in, or keeps it invisible until it comes out of hiding.
void EnemyController::InitVisibility() {
    const EnemySpawn& spawn = *life.spawn;
    const bool isFadingIn = spawn.spawnMode == EnemySpawnMode::Fade_In || spawn.canFadeIn;
    life.isFadedIn = false;
    if (components.bushDisguise) Helper::SetActive(components.bushDisguise->bushSprite(), ComesDisguised());
    if (!figure) return;

    const bool hidesInBush = ComesDisguised() && combatType != CombatType::Trap;  // a disguised trap is visible
    // Some reinforcements stay invisible until their caller fades them in.
    const bool isInvisibleReinforcement = HasRole(EnemySpecialRole::Reinforcement) && spawn.canFadeInReinforcement;
    const bool startsInvisible = hidesInBush || isInvisibleReinforcement || isFadingIn;
    figure->Alpha(startsInvisible ? 0 : 1);  // must come first: the shadow copies it as soon as the figure is active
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

/// Fades the figure in after a delay. Both times are in seconds. With `findTargetOnFaded`, the enemy then begins to
/// behave as its group's second spawn mode says.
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
        switch (spawn.spawnMode2) {
            case EnemySpawnMode::Wander: {
                // The group has waited for an event of the stage to appear. After a second event, it counts down to its
                // attack. If both are the same event, the countdown starts now.
                const bool isSameEvent = spawn.assignedTriggerName2 == spawn.assignedTriggerName;
                if (isSameEvent) FindTargetForEnemy_Wander();
                break;
            }
            case EnemySpawnMode::Blockage:
                break;  // waits until a unit comes near
            default:
                CurrentState(State::MoveToTarget);  // attacks at once
        }
    }
    life.isFadedIn = true;

    // While the group was invisible, it may have missed the event after which it attacks. So the captain, who leads the
    // group, lets all past events of the stage be reported to the enemies again.
    if (IsCaptain()) PathPointController::ReinitiateEnemyTrigger();
}

// ---- converting to another group

/// Turns the whole group into another one, whose record is in `life.convertToSpawn`. Called when a Buffer group has
/// reached the end of its route.
void EnemyController::ConvertToNewSpawn() {
    const std::shared_ptr<EnemySpawn> newSpawn = std::exchange(life.convertToSpawn, nullptr);
    if (!newSpawn) return;
    life.spawnIsConvert = true;
    newSpawn->multipleSpawns = life.spawn->multipleSpawns;  // the group keeps its members
    newSpawn->activateOnSpawn = true;                       // it is already there, and needs no activation clip
    const Enemies comrades = Comrades();                    // before the enemy leaves the old group
    AssignedEnemySpawn(*newSpawn);
    MoveTarget(newSpawn->assignedSpawnPos + OffsetPos());  // the enemy's place in the new group
    // The old route can end in the water, but the new group starts on land.
    if (life.terrainType != TerrainType::Land) ChangeTerrainType(TerrainType::Land, /*stateOnDone=*/State::None);

    // Convert the comrades with this same function. Each of them also goes through its own comrades, so some may
    // already belong to the new group. Their group's id shows this.
    for (EnemyController* comrade : comrades) {
        if (comrade->life.spawn->id.empty()) Log::Warning("{}'s enemy spawn has no id", comrade->object->name);
        if (newSpawn->id.empty()) Log::Warning("{}'s convert to spawn has no id", comrade->object->name);
        const bool isAlreadyConverted = comrade->life.spawn->id == newSpawn->id;
        if (isAlreadyConverted) continue;
        if (!comrade->life.convertToSpawn) comrade->life.convertToSpawn = newSpawn;
        comrade->ConvertToNewSpawn();
    }
    if (IsCaptain()) PathPointController::ReinitiateEnemyTrigger();  // the new group may have missed its trigger
}
