#include "enemies/EnemyController.h"
#include "battlefield/MapPanController.h"
#include "battlefield/PathPointController.h"
#include "battlefield/SceneInfoController.h"
#include "battlefield/TriggerCounter.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "engine/draw/Animator.h"
#include "spells/WorldStaff.h"
#include "units/SummonerController.h"

// What the triggers of a stage do to enemies, and which triggers the groups fire themselves.

namespace {
constexpr float RING_TUTORIAL_DELAY_SECONDS = 0.1f, DELAY_AFTER_MAP_PAN_SECONDS = 0.5f;
constexpr int FIRST_AIRBORNE_FRAME = 3;  // of the activation clip; before it, the figure leaps up from the ground
}  // namespace

// ---- triggers that release a group

bool EnemyController::MatchEnemySpawnTrigger(const std::string& triggerName) {
    return life.spawn && CheckGroupRelease(*life.spawn, triggerName, life.multiTriggers);
}

/// Called when a trigger fires. Gives a new spawn mode to the towers that wait for this trigger. Towers are groups that
/// fight without moving.
void EnemyController::SwitchModes(const std::string& triggerName) {
    for (EnemyController* tower : _towerEnemies.All()) {
        if (!tower->IsCaptain() || !tower->life.spawn) continue;
        const EnemySpawn::SwitchMode modeSwitch = tower->life.spawn->switchMode;
        const bool isAlreadySwitched = tower->HasSpawnMode(modeSwitch.newMode);
        if (modeSwitch.trigger != triggerName || isAlreadySwitched) continue;
        Enemies group = tower->Comrades();
        group.push_back(tower);
        for (EnemyController* member : group) {
            member->life.spawn->spawnMode = modeSwitch.newMode;
            member->IsBattling(false);  // ends its present fight
        }
    }
}

/// Called when a trigger, an event of the stage, has fired. Lets the idle enemies attack that have waited for this
/// event. Only groups with the given spawn mode count: Wander or Disguised_Move.
///
/// Groups with the mode Fade_In are a special case: after they have appeared, they change to a second spawn mode, and
/// wait for a second trigger.
void EnemyController::FindTargetForEnemy(const std::string& triggerName, EnemySpawnMode spawnMode) {
    for (EnemyController* enemy : enabledEnemies.All()) {
        if (enemy->life.state != State::Idle || !enemy->life.spawn) continue;
        const EnemySpawn& spawn = *enemy->life.spawn;
        const bool hasWaited = enemy->HasSpawnMode(spawnMode) && enemy->MatchEnemySpawnTrigger(triggerName);
        const bool hasAppeared = enemy->HasSpawnMode(EnemySpawnMode::Fade_In) && !enemy->IsFadeOut();
        const bool hasWaitedSinceAppearing =
            hasAppeared && spawn.spawnMode2 == spawnMode && spawn.assignedTriggerName2 == triggerName;
        if (!hasWaited && !hasWaitedSinceAppearing) continue;

        // A Wander group counts down before it attacks. In other groups, the captain (the leader) attacks now, and the
        // others follow one after another.
        if (spawnMode == EnemySpawnMode::Wander)
            enemy->FindTargetForEnemy_Wander();
        else
            enemy->FindTargetDelay();
    }
}

/// Called when a trigger, an event of the stage, has fired. Lets the groups act that have waited for this event. Only
/// groups with the given spawn mode count:
///
/// - Buffer: the group sets out along its route, or goes on from a point where it has waited for the event.
/// - Disguised: the hidden group attacks. Such a group can also have a second trigger. After that one, the group does
///   not attack yet, but the player can reveal the group with taps.
void EnemyController::ActivateSpawn(const std::string& triggerName, EnemySpawnMode spawnMode) {
    for (EnemyController* enemy : enabledEnemies.All()) {
        if (!enemy->HasSpawnMode(spawnMode)) continue;
        EnemySpawn& spawn = *enemy->life.spawn;

        // An activated Buffer group walks. An activated Disguised group can be revealed with taps.
        const bool isMainTrigger = enemy->MatchEnemySpawnTrigger(triggerName);
        const std::string& secondTrigger = spawn.assignedTriggerName2;  // in a Buffer group, the name of the next group
        const bool isSecondTrigger = !secondTrigger.empty() && secondTrigger == triggerName;
        const bool mustActivate = !spawn.isActivated && (isMainTrigger || isSecondTrigger);
        if (mustActivate) enemy->ActivateOwnSpawn(spawn.activeDelayTime);

        if (spawnMode == EnemySpawnMode::Buffer) {
            for (TargetLocation& location : spawn.targetLocations)
                if (location.trigger == triggerName) location.trigger.clear();  // the group no longer waits there
        } else if (spawnMode == EnemySpawnMode::Disguised) {
            if (isMainTrigger) enemy->FindTarget();  // attacks
        }
    }
}

/// Activates the record of the enemy's group, after a delay if there is one. Until then, a Buffer group does not walk,
/// and taps on a Disguised group do not count.
void EnemyController::ActivateOwnSpawn(float delay) {
    if (delay <= 0)
        life.spawn->isActivated = true;
    else if (!life.isDelayingActivation)
        Start(DelayEnemySpawnActivation(delay));
}

Sequence EnemyController::DelayEnemySpawnActivation(float delay) {
    Hold delaying(this, life.isDelayingActivation);  // isDelayingActivation is true until this sequence ends
    co_await Seconds(delay);
    life.spawn->isActivated = true;
}

// ---- groups that count down to their attack

/// Starts the countdown to the attack of this enemy and its comrades.
void EnemyController::FindTargetForEnemy_Wander() {
    const bool isAsleep = life.wanderType == WanderType::Sleep;
    life.waitTimer = life.spawn->activeDelayTime;
    if (life.waitTimer <= 0)
        life.waitTimer = RandomHidingDelay();  // 0, unless the enemy hides in a prop, such as a bush
    else if (IsCaptain())
        _wanderEnemies.Add(this);  // the captains whose countdown rings the player can tap
    if (isAsleep && !life.isWakingUp) Start(WakeUp());
    CurrentState(State::WaitThenFindTarget);
    FindTargetForEnemy_Wander_RemindComrades();  // calls this function for comrades that do not count down yet
}

/// Starts the countdown of the comrades, too. Stunned comrades have none, and attack as soon as the stun ends.
void EnemyController::FindTargetForEnemy_Wander_RemindComrades() {
    for (EnemyController* comrade : Comrades())
        if (comrade->life.state != State::WaitThenFindTarget && comrade->life.stunCount == 0)
            comrade->FindTargetForEnemy_Wander();
}

/// Called when the player makes this enemy's group attack before its countdown is over. Gives the player a bonus for
/// this.
void EnemyController::FindTargetForEnemy_Wander_CancelDelay() {
    const auto isCountingDown = [](const EnemyController* enemy) {
        return enemy->life.state == State::WaitThenFindTarget && enemy->life.waitTimer > 0;
    };
    const bool canBeCalledEarly = IsWanderSpawn() && !life.spawn->cannotSkipDelay;
    if (!canBeCalledEarly || !isCountingDown(this)) return;

    // The more of the countdown is skipped, the larger is the bonus.
    const EnemySpawn& spawn = *life.spawn;
    const bool hasBonus = spawn.skipDelayBonusTier >= 0 && spawn.activeDelayTime > 0;
    if (hasBonus) CheckSkipDelayBonus(/*skippedShare=*/life.waitTimer / spawn.activeDelayTime);

    Enemies group = Comrades();
    group.insert(group.begin(), this);
    for (EnemyController* member : group) {
        if (!isCountingDown(member)) continue;
        member->life.waitTimer = member->RandomHidingDelay();  // as in a group without a countdown
        member->life.delayIsCancelled = true;                  // the member no longer waits for `waitTimer`
    }
}

/// Gives the player experience or mana for calling the group early, in proportion to the time that was skipped.
void EnemyController::CheckSkipDelayBonus(float skippedShare) {
    const auto& bonuses = SceneInfoController::GetSkipDelayBonuses();  // the stage has one for each tier
    const auto tier = static_cast<std::size_t>(life.spawn->skipDelayBonusTier);
    if (tier >= bonuses.size() || !SummonerController::summoner) return;
    const SkipDelayBonus& bonus = bonuses[tier];
    const int amount = Helper::round(static_cast<float>(bonus.bonusValue) * skippedShare);
    if (bonus.bonusType == SkipDelayBonus::BonusType::EXP) {
        SummonerController::EXP(SummonerController::EXP() + amount);
        onBonusExp(life.spawn->assignedSpawnPos);  // a star rises from there
    } else if (bonus.bonusType == SkipDelayBonus::BonusType::Mana) {
        SummonerController::IncrementMana(amount);
    }
}

/// Lets the tutorial explain the group's countdown ring as soon as the player can see it.
Sequence EnemyController::InitEnemyWaveTut() {
    Hold showing(this, life.isInitEnemyWaveTut);  // isInitEnemyWaveTut is true until this sequence ends
    co_await Seconds(RING_TUTORIAL_DELAY_SECONDS);
    const bool isCameraElsewhere = MapPanController::MapIsPanning();  // it is showing another part of the map
    if (isCameraElsewhere) co_await Seconds(MapPanController::MapPanTime() + DELAY_AFTER_MAP_PAN_SECONDS);
    if (life.state == State::WaitThenFindTarget) onCountdownRingShown(life.spawn->name);
}

// ---- activation

/// Makes the enemy able to fight, after its activation clip if it has one and `playActivateAnim` is true.
void EnemyController::ActivateEnemy(State changeToState, bool playActivateAnim) {
    AddToActiveEnemies();
    if (playActivateAnim && !life.isActivated && !life.isActivatingEnemy && HasClip(activateAnim))
        Start(Activate(changeToState));
    else
        life.isActivated = true;
}

/// Plays the activation clip, in which the enemy leaps up and lands ready to fight. Then changes to `changeToState`.
/// A Chaser, an enemy that runs after the summoner, skips the clip.
Sequence EnemyController::Activate(State changeToState) {
    {
        Hold activating(this, life.isActivatingEnemy);  // isActivatingEnemy is true until the end of this block
        life.isActivated = true;
        CurrentState(State::None);  // the enemy does nothing else until the clip ends
        if (HasSpawnMode(EnemySpawnMode::Chaser)) {
            // While this flag is set, the enemy plays no clip when it is hit. Its first spell clears the flag.
            life.isPlayingCustomAnimation = true;
        } else {
            MainController::PlayAudio_SoundEffect(activateAnimSound);
            PlayAnim(activateAnim, /*startsAtRandomFrame=*/false);
            // An enemy that was invisible does not leap up first.
            if (life.isInvisibleUntilActivated && figure->IsPlaying(activateAnim))
                figure->PlayFromFrame(activateAnim, FIRST_AIRBORNE_FRAME);
            co_await Seconds(ClipLength(activateAnim));
            PlayAnim(idleAnim, /*startsAtRandomFrame=*/true);
        }
    }
    const bool isTrap = combatType == CombatType::Trap;  // a trap keeps its state, because it does not walk or fight
    if (changeToState != State::None && !isTrap) CurrentState(changeToState);
}

/// Activates the enemy, so that it can fight. Does nothing while the enemy is in disguise, or still too far away from
/// its target.
void EnemyController::CheckEnemyActivation() {
    if (IsHidden()) return;
    const bool mustBeNearTarget = activateRadius > 0;
    if (mustBeNearTarget) {
        // If the enemy has reserved a place next to the target, it must have reached this place.
        const bool isNearTarget = life.targetSurroundPos
                                      ? IsAt(life.targetSurroundPos)
                                      : life.curTarget && TargetInRadius(life.curTarget->Position(), activateRadius);
        if (!isNearTarget) return;
    }

    // Normally, the enemy plays a clip in which it gets ready to fight. Groups with `activateOnSpawn` skip this clip,
    // except for Blockage groups and groups that are just turning into another one.
    const bool isChangingGroup = life.spawnIsConvert;
    const bool skipsClip = life.spawn->activateOnSpawn && !isChangingGroup && !HasSpawnMode(EnemySpawnMode::Blockage);
    ActivateEnemy(/*changeToState=*/State::MoveToTarget, /*playActivateAnim=*/!skipsClip);
}

// ---- triggers that the group fires

/// Starts to count the conditions of the group's triggers anew. A set without conditions never fires its trigger.
void EnemyController::ResetEnemySpawnTriggerSets() {
    std::vector<TriggerSetAND> triggerSets = life.spawn->triggerSetsAND;
    for (TriggerSetAND& set : triggerSets) set.isActive = set.isActive && !set.triggerSets.empty();
    life.enemySpawnTriggerSets = std::make_shared<TriggerCounter>(life.spawn->name, triggerSets);
}

/// Called when something has happened to this enemy, such as a hit. The captain, who leads the group, counts these
/// events for all members. After a certain number he fires a trigger, which starts something else in the stage.
void EnemyController::CheckEnemySpawnTrigger(TriggerSet::Type eventType) {
    // Members that are not the captain only report the event to him. But if no other member is alive, `Captain` makes
    // this enemy the new captain and returns null. Then this enemy counts the event itself.
    if (!IsCaptain()) {
        EnemyController* captain = Captain();
        if (captain) captain->CheckEnemySpawnTrigger(eventType);
        const bool isCaptainNow = IsCaptain();
        if (!isCaptainNow) return;
    }
    if (!life.spawn) return;

    // The event only counts if it meets a condition from the group's record.
    const auto isConditionMet = [this](const TriggerSet& condition) {
        const int livingComrades = static_cast<int>(Comrades().size());
        switch (condition.type) {
            case TriggerSet::Type::Before_Team_Die: {  // only the captain is left, and is badly hurt
                const bool hasLostHalfItsHealth = enemyDetail.health * 2 < enemyDetail.Health();
                return livingComrades == 0 && hasLostHalfItsHealth;
            }
            case TriggerSet::Type::After_X_Die: {  // `condition.value` members have fallen
                const bool isAlive = !IsDead() && enemyDetail.health > 0;
                const int livingMembers = livingComrades + (isAlive ? 1 : 0);
                const int deadMembers = TotalAmountOfEnemyToSpawn(life.spawn.get()) - livingMembers;
                return deadMembers >= condition.value;
            }
            case TriggerSet::Type::Engaged:
            case TriggerSet::Type::OnHit:
                return true;  // the event itself is the condition
            default:
                return false;
        }
    };
    life.enemySpawnTriggerSets->CountEvent(eventType, isConditionMet);
}

void EnemyController::CheckHealthAndDeathTriggers() {
    for (const auto type : {TriggerSet::Type::After_X_Die, TriggerSet::Type::Before_Team_Die, TriggerSet::Type::OnHit})
        CheckEnemySpawnTrigger(type);
}

/// Returns how many members the record of the group lists, including those that have fallen.
int EnemyController::TotalAmountOfEnemyToSpawn(const EnemySpawn* spawn) { return spawn ? spawn->TotalSpawnCount() : 0; }

// ---- reinforcers, which call groups and send the earlier ones further on

/// Called when a trigger fires. Reinforcers, enemies that call other groups, begin to call them if they have waited for
/// this trigger.
void EnemyController::ActivateReinforcers(const std::string& triggerName) {
    for (EnemyController* enemy : enabledEnemies.All()) {
        if (!enemy->HasRole(EnemySpecialRole::Reinforcer)) continue;
        EnemySpawn& spawn = *enemy->life.spawn;
        if (spawn.isActivated || spawn.reinforcementTrigger != triggerName) continue;
        spawn.isActivated = true;
        enemy->life.reinforcementCount = 0;              // it has not called any group yet
        enemy->life.intervalTimer = spawn.callInterval;  // the first call comes at once
    }
}

/// Called in every frame for an idle reinforcer, an enemy that calls other groups. After each interval, calls the next
/// group to the first of the `placements`. Each earlier group walks on to the next placement to make room.
void EnemyController::Update_Idle_Reinforcer() {
    EnemySpawn& spawn = *life.spawn;
    if (spawn.placements.empty() || spawn.reinforcements.empty() || !spawn.isActivated) return;
    life.intervalTimer += Time::Delta();
    if (life.intervalTimer < spawn.callInterval) return;
    life.intervalTimer = 0;

    const auto sendGroup = [&spawn](std::size_t groupIndex, std::size_t placementIndex) {
        if (placementIndex < spawn.placements.size())  // a group at the last placement stays there
            MoveReinforcements(spawn.name, spawn.reinforcements[groupIndex], spawn.placements[placementIndex].pos);
    };
    const auto newGroup = static_cast<std::size_t>(life.reinforcementCount);
    for (std::size_t earlierGroup = 0; earlierGroup < newGroup; ++earlierGroup) {
        const std::size_t callsSince = newGroup - earlierGroup;  // with each call, a group goes one placement further
        sendGroup(earlierGroup, /*placementIndex=*/callsSince);
    }
    PathPointController::SpawnEnemy(
        SceneInfoController::GetEnemySpawns(spawn.reinforcements[newGroup], EnemySpecialRole::Reinforcement),
        object->Position(), /*arrangeInCircle=*/true);
    sendGroup(newGroup, /*placementIndex=*/0);

    ++life.reinforcementCount;
    const bool hasCalledAllGroups = life.reinforcementCount >= std::ssize(spawn.reinforcements);
    if (!hasCalledAllGroups) return;
    life.reinforcementCount = 0;
    spawn.isActivated = false;  // calls them again when its trigger fires again
}

/// Sends a group that a reinforcer has called to another position, where its members stand in a circle.
void EnemyController::MoveReinforcements(const std::string& reinforcerName, const std::string& groupName,
                                         vec3 destination) {
    Enemies group;
    for (EnemyController* enemy : enabledEnemies.All()) {
        if (enemy->life.state != State::Idle || !enemy->HasRole(EnemySpecialRole::Reinforcement)) continue;
        const EnemySpawn& spawn = *enemy->life.spawn;
        const std::string& callerName = spawn.reinforcementTrigger;  // a called group stores its caller's name here
        if (callerName == reinforcerName && spawn.name == groupName) group.push_back(enemy);
    }
    if (group.empty()) return;

    const vec3 centre = Helper::yZeroed(destination);
    std::vector<vec3> positions{centre};
    if (group.size() > 1) {
        // The circle does not shrink when members fall.
        const int originalSize = TotalAmountOfEnemyToSpawn(group.front()->AssignedEnemySpawn());
        positions = PathPointController::CirclePositions(originalSize, centre);
    }
    for (std::size_t i = 0; i < group.size() && i < positions.size(); ++i) {
        EnemyController* enemy = group[i];
        enemy->MoveTarget(positions[i]);
        const bool isStillInvisible = enemy->figure && enemy->figure->Alpha() <= 0;
        if (isStillInvisible) enemy->FadeIn(enemy->life.spawn->fadeInWaitTime, /*findTargetOnFaded=*/false);
    }
}

// ---- bosses, and spells that captains cast when a trigger fires

/// Called when a trigger fires. A boss can have a spell in which he waits until a certain trigger fires. Ends this
/// wait. Each trigger does so only once.
void EnemyController::CheckBossTriggerCall(const std::string& triggerName) {
    for (EnemyController* boss : activeEnemies.All()) {
        if (!boss->isBoss || !boss->life.spawn) continue;
        const std::shared_ptr<EnemySpawn> spawn = boss->life.spawn;  // keeps the record alive if he dies in the loop
        for (TriggerCall& call : spawn->bossState.triggerCalls) {
            if (call.isUsed || call.assignedTrigger != triggerName) continue;
            call.isUsed = true;
            boss->OnWaveTriggered(triggerName);  // the spell listens to this
        }
    }
}

void EnemyController::CallBossTrigger(const std::string& triggerName) {
    if (isBoss && life.spawn) PathPointController::InitiateTriggerEvent(life.spawn->id + " - " + triggerName);
}

void EnemyController::CallBossTrigger(int triggerIndex) {
    if (!life.spawn || triggerIndex < 0 || triggerIndex >= std::ssize(life.spawn->bossState.triggers)) return;
    CallBossTrigger(std::string(life.spawn->bossState.triggers[static_cast<std::size_t>(triggerIndex)]));
}

/// Called when a trigger fires. The record of a group can plan a spell for a certain trigger. The captain then casts
/// this spell on his whole group.
void EnemyController::CheckManualSpellCast(const std::string& triggerName) {
    for (EnemyController* captain : enabledEnemies.All()) {
        if (!captain->IsCaptain() || !captain->life.spawn) continue;
        const auto& plannedCasts = captain->life.spawn->manualSpellCasts;
        const ManualSpellCast* cast = Helper::FindByMember(plannedCasts, &ManualSpellCast::trigger, triggerName);
        if (cast) captain->Start(captain->GetManualSpellCast_c(*cast));  // casts the spell after its delay
    }
}

/// Casts the spell on the whole group after the delay.
Sequence EnemyController::GetManualSpellCast_c(ManualSpellCast cast) {
    co_await Seconds(cast.delay);
    WorldStaff* staff = MainController::WorldStaff();
    if (!staff) co_return;
    staff->CastSpell(cast.skill, object);
    for (EnemyController* comrade : Comrades()) staff->CastSpell(cast.skill, comrade->object);
}
