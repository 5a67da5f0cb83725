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
constexpr int FIRST_AIRBORNE_FRAME = 3;  // in the activation clip, which begins with a leap
}  // namespace

// ---- triggers that release a group

bool EnemyController::MatchEnemySpawnTrigger(const std::string& triggerName) {
    return life.spawn && CheckGroupRelease(*life.spawn, triggerName, life.multiTriggers);
}

/// Gives towers the new spawn mode that their record names for this trigger.
void EnemyController::SwitchModes(const std::string& triggerName) {
    for (EnemyController* tower : _towerEnemies.All()) {
        if (!tower->IsCaptain() || !tower->life.spawn) continue;
        const EnemySpawn::SwitchMode modeSwitch = tower->life.spawn->switchMode;
        if (modeSwitch.trigger != triggerName || tower->HasSpawnMode(modeSwitch.newMode)) continue;
        Enemies group = tower->Comrades();
        group.push_back(tower);
        for (EnemyController* member : group) {
            member->life.spawn->spawnMode = modeSwitch.newMode;
            member->IsBattling(false);
        }
    }
}

/// Lets idle groups with this spawn mode attack if the trigger releases them. Wander groups begin to wait for their
/// attack.
void EnemyController::FindTargetForEnemy(const std::string& triggerName, EnemySpawnMode spawnMode) {
    for (EnemyController* enemy : enabledEnemies.All()) {
        if (enemy->life.state != State::Idle || !enemy->life.spawn) continue;
        const EnemySpawn& spawn = *enemy->life.spawn;
        const bool isReleased = enemy->HasSpawnMode(spawnMode) && enemy->MatchEnemySpawnTrigger(triggerName);
        const bool isReleasedAfterFadeIn = enemy->HasSpawnMode(EnemySpawnMode::Fade_In) && !enemy->IsFadeOut() &&
                                           spawn.spawnMode2 == spawnMode && spawn.assignedTriggerName2 == triggerName;
        if (!isReleased && !isReleasedAfterFadeIn) continue;
        if (spawnMode == EnemySpawnMode::Wander)
            enemy->FindTargetForEnemy_Wander();
        else
            enemy->FindTargetDelay();
    }
}

/// Activates the groups with this spawn mode that wait for the trigger. Buffer groups also walk on if they were held at
/// a location until this trigger.
void EnemyController::ActivateSpawn(const std::string& triggerName, EnemySpawnMode spawnMode) {
    for (EnemyController* enemy : enabledEnemies.All()) {
        if (!enemy->HasSpawnMode(spawnMode)) continue;
        EnemySpawn& spawn = *enemy->life.spawn;
        const bool isReleased = enemy->MatchEnemySpawnTrigger(triggerName);
        const bool isTriggered = isReleased || (!triggerName.empty() && spawn.assignedTriggerName2 == triggerName);
        if (!spawn.isActivated && isTriggered) enemy->ActivateOwnSpawn(spawn.activeDelayTime);
        for (TargetLocation& location : spawn.targetLocations)
            if (spawnMode == EnemySpawnMode::Buffer && location.trigger == triggerName) location.trigger.clear();
        if (spawnMode == EnemySpawnMode::Disguised && isReleased) enemy->FindTarget();
    }
}

void EnemyController::ActivateOwnSpawn(float delay) {
    if (delay <= 0)
        life.spawn->isActivated = true;
    else if (!life.isDelayingActivation)
        Start(DelayEnemySpawnActivation(delay));
}

Sequence EnemyController::DelayEnemySpawnActivation(float delay) {
    Hold delaying(this, life.isDelayingActivation);
    co_await Seconds(delay);
    life.spawn->isActivated = true;
}

// ---- groups that wait in a ring before they attack

/// Starts the time for which the group waits before it attacks.
void EnemyController::FindTargetForEnemy_Wander() {
    const bool isAsleep = life.wanderType == WanderType::Sleep;
    life.waitTimer = life.spawn->activeDelayTime;
    if (life.waitTimer <= 0)
        life.waitTimer = RandomHidingDelay();
    else if (IsCaptain())
        _wanderEnemies.Add(this);
    if (isAsleep && !life.isWakingUp) Start(WakeUp());
    CurrentState(State::WaitThenFindTarget);
    FindTargetForEnemy_Wander_RemindComrades();
}

/// Makes the comrades wait, too. Stunned comrades attack as soon as the stun ends.
void EnemyController::FindTargetForEnemy_Wander_RemindComrades() {
    for (EnemyController* comrade : Comrades())
        if (comrade->life.state != State::WaitThenFindTarget && comrade->life.stunCount == 0)
            comrade->FindTargetForEnemy_Wander();
}

/// Ends the waiting time of the group, so that it attacks now, and gives the player a bonus for the early call.
void EnemyController::FindTargetForEnemy_Wander_CancelDelay() {
    if (!IsWanderSpawn() || life.spawn->cannotSkipDelay || life.state != State::WaitThenFindTarget ||
        life.waitTimer <= 0)
        return;
    if (life.spawn->skipDelayBonusTier >= 0 && life.spawn->activeDelayTime > 0)
        CheckSkipDelayBonus(life.waitTimer / life.spawn->activeDelayTime);
    Enemies group = Comrades();
    group.insert(group.begin(), this);
    for (EnemyController* member : group) {
        if (member->life.state != State::WaitThenFindTarget || member->life.waitTimer <= 0) continue;
        member->life.waitTimer = member->RandomHidingDelay();
        member->life.delayIsCancelled = true;
    }
}

/// Gives the player experience or mana for calling the group early, in proportion to the time that was skipped.
void EnemyController::CheckSkipDelayBonus(float skippedShare) {
    const auto& bonuses = SceneInfoController::GetSkipDelayBonuses();
    const auto tier = static_cast<std::size_t>(life.spawn->skipDelayBonusTier);
    SummonerController* summoner = SummonerController::summoner;
    if (tier >= bonuses.size() || !summoner) return;
    const int amount = Helper::round(static_cast<float>(bonuses[tier].bonusValue) * skippedShare);
    if (bonuses[tier].bonusType == SkipDelayBonus::BonusType::EXP) {
        SummonerController::EXP(SummonerController::EXP() + amount);
        onBonusExp(life.spawn->assignedSpawnPos);
    } else if (bonuses[tier].bonusType == SkipDelayBonus::BonusType::Mana) {
        SummonerController::IncrementMana(amount);
    }
}

/// Reports the group's countdown ring to the tutorial as soon as the player can see it.
Sequence EnemyController::InitEnemyWaveTut() {
    Hold showing(this, life.isInitEnemyWaveTut);
    co_await Seconds(RING_TUTORIAL_DELAY_SECONDS);
    if (MapPanController::MapIsPanning())
        co_await Seconds(MapPanController::MapPanTime() + DELAY_AFTER_MAP_PAN_SECONDS);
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

/// Plays the activation clip, then changes to this state.
Sequence EnemyController::Activate(State changeToState) {
    {
        Hold activating(this, life.isActivatingEnemy);
        life.isActivated = true;
        CurrentState(State::None);
        if (HasSpawnMode(EnemySpawnMode::Chaser)) {
            life.isPlayingCustomAnimation = true;
        } else {
            MainController::PlayAudio_SoundEffect(activateAnimSound);
            PlayAnim(activateAnim, /*startsAtRandomFrame=*/false);
            if (life.isInvisibleUntilActivated && figure->IsPlaying(activateAnim))
                figure->PlayFromFrame(activateAnim, FIRST_AIRBORNE_FRAME);
            co_await Seconds(ClipLength(activateAnim));
            PlayAnim(idleAnim, /*startsAtRandomFrame=*/true);
        }
    }
    // A trap continues as before, but is visible now.
    if (changeToState != State::None && combatType != CombatType::Trap) CurrentState(changeToState);
}

/// Activates the enemy if its target is near enough.
void EnemyController::CheckEnemyActivation() {
    if (IsHidden()) return;
    if (activateRadius > 0) {
        const bool isInActivationRange =
            life.targetSurroundPos ? IsAt(life.targetSurroundPos)
                                   : life.curTarget && TargetInRadius(life.curTarget->Position(), activateRadius);
        if (!isInActivationRange) return;
    }
    const bool playActivateAnim =
        HasSpawnMode(EnemySpawnMode::Blockage) || life.spawnIsConvert || !life.spawn->activateOnSpawn;
    ActivateEnemy(State::MoveToTarget, playActivateAnim);
}

// ---- triggers that the group fires

/// Starts to count the conditions of the group's triggers anew.
void EnemyController::ResetEnemySpawnTriggerSets() {
    std::vector<TriggerSetAND> triggerSets = life.spawn->triggerSetsAND;
    for (TriggerSetAND& set : triggerSets) set.isActive = set.isActive && !set.triggerSets.empty();
    life.enemySpawnTriggerSets = std::make_shared<TriggerCounter>(life.spawn->name, triggerSets);
}

/// Called when something has happened to the group. Fires those of the group's triggers whose conditions are met. Only
/// the captain counts, so other members pass the event on to him.
void EnemyController::CheckEnemySpawnTrigger(TriggerSet::Type eventType) {
    if (!IsCaptain()) {
        if (EnemyController* captain = Captain()) captain->CheckEnemySpawnTrigger(eventType);
        if (!IsCaptain()) return;  // `Captain` makes the last member of a group the captain
    }
    if (!life.spawn) return;
    life.enemySpawnTriggerSets->CountEvent(eventType, [this](const TriggerSet& condition) {
        const int comrades = static_cast<int>(Comrades().size());
        switch (condition.type) {
            case TriggerSet::Type::Before_Team_Die:
                return comrades == 0 && enemyDetail.health * 2 < enemyDetail.Health();
            case TriggerSet::Type::After_X_Die: {
                const int alive = comrades + (!IsDead() && enemyDetail.health > 0 ? 1 : 0);
                return TotalAmountOfEnemyToSpawn(life.spawn.get()) - alive >= condition.value;
            }
            case TriggerSet::Type::Engaged:
            case TriggerSet::Type::OnHit:
                return true;
            default:
                return false;
        }
    });
}

void EnemyController::CheckLossTriggers() {
    for (const auto type : {TriggerSet::Type::After_X_Die, TriggerSet::Type::Before_Team_Die, TriggerSet::Type::OnHit})
        CheckEnemySpawnTrigger(type);
}

int EnemyController::TotalAmountOfEnemyToSpawn(const EnemySpawn* spawn) { return spawn ? spawn->TotalSpawnCount() : 0; }

// ---- reinforcers, which call groups and send the earlier ones further on

/// Lets the reinforcers that wait for this trigger begin to call groups.
void EnemyController::ActivateReinforcers(const std::string& triggerName) {
    for (EnemyController* enemy : enabledEnemies.All()) {
        if (!enemy->HasRole(EnemySpecialRole::Reinforcer)) continue;
        EnemySpawn& spawn = *enemy->life.spawn;
        if (spawn.isActivated || spawn.reinforcementTrigger != triggerName) continue;
        spawn.isActivated = true;
        enemy->life.reinforcementCount = 0;
        enemy->life.intervalTimer = spawn.callInterval;  // the first call comes at once
    }
}

/// Calls the next reinforcement group after each interval. The earlier groups walk on to make room for it.
void EnemyController::Update_Idle_Reinforcer() {
    EnemySpawn& spawn = *life.spawn;
    if (spawn.placements.empty() || spawn.reinforcements.empty() || !spawn.isActivated) return;
    life.intervalTimer += Time::Delta();
    if (life.intervalTimer < spawn.callInterval) return;
    life.intervalTimer = 0;

    const auto calledCount = static_cast<std::size_t>(life.reinforcementCount);
    const auto sendGroup = [&spawn](std::size_t group, std::size_t placement) {
        if (placement < spawn.placements.size())
            MoveReinforcements(spawn.name, spawn.reinforcements[group], spawn.placements[placement].pos);
    };
    // Each earlier group moves on by one placement, and the new group gets the first one.
    for (std::size_t i = 0; i < calledCount; ++i) sendGroup(i, calledCount - i);
    PathPointController::SpawnEnemy(
        SceneInfoController::GetEnemySpawns(spawn.reinforcements[calledCount], EnemySpecialRole::Reinforcement),
        object->Position(), /*arrangeInCircle=*/true);
    sendGroup(calledCount, 0);
    if (++life.reinforcementCount < std::ssize(spawn.reinforcements)) return;
    life.reinforcementCount = 0;
    spawn.isActivated = false;
}

/// Sends a group that a reinforcer has called to another position, where its members stand in a circle.
void EnemyController::MoveReinforcements(const std::string& reinforcerName, const std::string& groupName,
                                         vec3 destination) {
    Enemies group;
    for (EnemyController* enemy : enabledEnemies.All())
        if (enemy->life.state == State::Idle && enemy->HasRole(EnemySpecialRole::Reinforcement) &&
            enemy->life.spawn->reinforcementTrigger == reinforcerName && enemy->life.spawn->name == groupName)
            group.push_back(enemy);
    if (group.empty()) return;

    std::vector<vec3> positions{Helper::yZeroed(destination)};
    if (group.size() > 1)
        positions = PathPointController::CirclePositions(TotalAmountOfEnemyToSpawn(group.front()->AssignedEnemySpawn()),
                                                         positions.front());
    for (std::size_t i = 0; i < group.size() && i < positions.size(); ++i) {
        group[i]->MoveTarget(positions[i]);
        if (group[i]->figure && group[i]->figure->Alpha() <= 0)
            group[i]->FadeIn(group[i]->life.spawn->fadeInWaitTime, /*findTargetOnFaded=*/false);
    }
}

// ---- bosses, and spells that captains cast when a trigger fires

/// Reports this trigger once for each boss whose record waits for it.
void EnemyController::CheckBossTriggerCall(const std::string& triggerName) {
    for (EnemyController* boss : activeEnemies.All()) {
        if (!boss->isBoss || !boss->life.spawn) continue;
        const std::shared_ptr<EnemySpawn> spawn = boss->life.spawn;
        for (TriggerCall& call : spawn->bossState.triggerCalls) {
            if (call.isUsed || call.assignedTrigger != triggerName) continue;
            call.isUsed = true;
            boss->OnWaveTriggered(triggerName);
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

/// Lets captains cast the spell that their record names for this trigger.
void EnemyController::CheckManualSpellCast(const std::string& triggerName) {
    for (EnemyController* captain : enabledEnemies.All()) {
        if (!captain->IsCaptain() || !captain->life.spawn) continue;
        const auto& casts = captain->life.spawn->manualSpellCasts;
        if (const ManualSpellCast* cast = Helper::FindByMember(casts, &ManualSpellCast::trigger, triggerName))
            captain->Start(captain->GetManualSpellCast_c(*cast));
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
