#include "enemies/EnemyController.h"

#include "battlefield/AnimEventTargetController.h"
#include "battlefield/BattleQueries.h"
#include "battlefield/FingerHit.h"
#include "battlefield/GameController.h"
#include "battlefield/SliderController.h"
#include "battlefield/Stalemate.h"
#include "battlefield/WaveLineController.h"
#include "core/AddMaths.h"
#include "core/Helper.h"
#include "core/Instant.h"
#include "enemies/EnemySpawnController.h"
#include "engine/draw/Animator.h"
#include "engine/input/Collider.h"
#include "spells/BaseStaff.h"
#include "things/BushesController.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(EnemyController);

namespace {
constexpr int SELECTION_MARKER_SORTING_ORDER = 35;
constexpr float COLLIDER_CENTRE_Y = 2;
}  // namespace

// ---- states

/// The functions that run when a state begins and in every frame. States without functions are controlled by a sequence
/// or by a trap.
struct EnemyController::StateFunctions {
    void (EnemyController::*onBegin)(State previousState) = nullptr;
    void (EnemyController::*onFrame)() = nullptr;
};

const EnemyController::StateFunctions& EnemyController::FunctionsOf(State state) {
    using E = EnemyController;
    static const std::array<StateFunctions, 15> functions{{
        {},                                                 // None
        {&E::Begin_Idle, &E::Update_Idle},                  // Idle
        {nullptr, &E::Update_WaitThenFindTarget},           // WaitThenFindTarget
        {&E::Begin_MoveToTarget, &E::Update_MoveToTarget},  // MoveToTarget
        {&E::Begin_Fight, &E::Update_MoveToBattlePoint},    // MoveToBattlePoint
        {&E::Begin_Retreat, &E::Update_Retreat},            // Retreat
        {&E::Begin_Fight, &E::Update_Chaser},               // Chaser
        {nullptr, &E::Update_MoveToObstacle},               // MoveToObstacle
        {nullptr, &E::Update_FindTargetAtObstacle},         // FindTargetAtObstacle
        {nullptr, &E::Update_WaitAtObstacle},               // WaitAtObstacle
        {},                                                 // Preparing
        {},                                                 // Trapping
        {},                                                 // CoolingDown
        {},                                                 // Wait
        {&E::Begin_Stun, nullptr},                          // Stun
    }};
    return functions[static_cast<std::size_t>(state)];
}

void EnemyController::CurrentState(State state) {
    if (state == life.state) return;
    if (life.stunCount > 0 && state != State::Stun && enemyDetail.health > 0)
        return;  // a stunned enemy keeps its state
    const State previousState = std::exchange(life.state, state);
    if (const auto beginState = FunctionsOf(state).onBegin) (this->*beginState)(previousState);
}

void EnemyController::State_Update() {
    if (const auto updateState = FunctionsOf(life.state).onFrame) (this->*updateState)();
}

void EnemyController::Begin_Idle(State) {
    if (!HasRole(EnemySpecialRole::Reinforcement) || !life.spawn->activateOnSpawn) RemoveFromActiveEnemies();
}

void EnemyController::Begin_Fight(State) { AddToActiveEnemies(); }

void EnemyController::Begin_MoveToTarget(State previousState) {
    if (life.terrainType != TerrainType::Land) ChangeTerrainType(TerrainType::Land, State::None);
    IsBattling(false);
    if (life.isActivated) AddToActiveEnemies();  // it may have rested, and units only notice active enemies
    const bool wasWaiting =
        previousState == State::Idle || previousState == State::WaitThenFindTarget || previousState == State::Wait;
    const EnemyController* captain = wasWaiting ? Captain() : nullptr;
    if (captain) OffsetPos(object->Position() - captain->object->Position());
    life.inRangeCheck = false;  // it does not wait for a free battle point any more
    RemoveCountdownRing();
    if (IsWaitingToAppear()) ShowEmptyFrame();  // otherwise it would be visible in this frame
}

void EnemyController::Begin_Retreat(State) { life.retreatAnimPlayed = false; }

/// Gives the stunned enemy a battle point, so that units can stand around it. A boss may have taken this point from a
/// unit before.
void EnemyController::Begin_Stun(State) {
    ClearSurroundPoints();
    CurBattlePoint(nullptr);
    BattlePoint* battlePoint = life.novakCachedBP;
    if (!battlePoint || !TargetInRadius(battlePoint->globalPos, ActiveAttackRadius()))
        battlePoint = GameController::GetNearestBattlePoint(object->Position(), SummonerController::MoveRangeRadius());
    if (!battlePoint) return;
    CurBattlePoint(battlePoint);
    ArrangeSurroundPoints(battlePoint);
}

void EnemyController::DelayChangeState(State newState, float delay) {
    if (!life.isDelaying) Start(ChangeStateLater(newState, delay));
}

/// Changes the state after a delay, and reports the start and the end of this delay to listeners.
Sequence EnemyController::ChangeStateLater(State newState, float delay) {
    {
        Hold delaying(this, life.isDelaying);
        onDelayChangeState(DelayChangeStateEnum::Start);
        co_await Seconds(delay);
        CurrentState(newState);
    }
    onDelayChangeState(DelayChangeStateEnum::End);
}

/// Whether the enemy is occupied with something that will set its next state, such as a fight or a cast.
bool EnemyController::IsBusy() const {
    return life.battle.IsRunning() || life.isActivatingEnemy || life.isChangingTerrain || life.isCastingSpell ||
           life.isLosingTarget || life.isRevealing || life.isDelaying || life.isDefeated || life.isDead ||
           ActorIsActing() || !life.ailment.canMove;
}

// ---- life cycle

void EnemyController::OnCreated() {
    object->name = ToText(classType) + std::to_string(enemies.Count());
    enemies.Add(this);
    enemyDetail.Init();
    initialValues = {attackAnimName, attackSoundName, isBoss, faceLeftOnEnable, enemyDetail};

    FindComponents();
    CheckSpritesSortingOrder();
    CachedRigidbody();  // creates the body if the template has none
    if (BoxCollider* body = CachedBoxCollider()) body->center.y = COLLIDER_CENTRE_Y;
    HideAndReset();
    Enabled(false);
}

void EnemyController::FindComponents() {
    FindFigureParts("Effect Sprite");
    components.banner = FindAndGetSprite("Sprite/Banner");
    if (components.banner) {
        components.banner->object->Position(HealthBarSliderPos());
        components.banner->PlayDefault();  // the banner waves whenever it is visible
    }
    components.spellStaff = object->GetBelow<BaseStaff>(Inactive::Include);
    components.bushDisguise = object->GetBelow<BushesController>(Inactive::Include);
    if (components.bushDisguise) components.bushDisguise->object->LocalPosition(vec3(0));
    GatherActiveAndPassiveSkills();
}

/// Sets the sorting orders of the figure, its effects and the marker of a selected enemy.
void EnemyController::CheckSpritesSortingOrder() {
    for (AnimatedSprite* sprite : {hitEffect.Get(), ailmentSprite.Get()}) {
        if (!sprite) continue;
        Helper::SetInheritSortingOrder(sprite, 1);
        sprite->SortingLayer(IN_GAME_UI);
    }
    if (figure) Helper::SetInheritSortingOrder(figure, 0);
    if (ChosenUiSprite()) Helper::SetInitialSortingOrder(ChosenUiSprite(), SELECTION_MARKER_SORTING_ORDER);
}

/// Runs when the enemy is taken from the pool.
void EnemyController::OnEnabled() {
    enabledEnemies.Add(this);
    ZemHelper::RemoveSpellEffects(object);  // effects that have hit the disabled enemy
    GameController::AddCharacter(object);
    enemyDetail.ResetToDefault();
    if (healthBar) healthBar->UpdateSlider(enemyDetail.health, enemyDetail.Health());
    components.abilities.SetOwnerInBattle(true);
    EnableCollider(true);
    UpdateSortingOrder();
    GameController::ForceAlignCharacter(/*sortInNextFrame=*/true);  // sorts all sprites by depth at once
    EnabledEventHandler(object);
}

/// Runs when the enemy leaves the battle and returns to the pool.
void EnemyController::OnDisabled() {
    StopAll();
    if (components.spellStaff) components.spellStaff->StopAll();
    Tween::CancelAllBelow(object);
    ZemHelper::RemoveSpellEffects(object);
    GameController::RemoveCharacter(object);
    RemoveFromActiveEnemies();
    _towerEnemies.Remove(this);
    _wanderEnemies.Remove(this);
    enabledEnemies.Remove(this);
    IsCaptain(false);

    RemoveCountdownRing();
    RemoveTapHints();
    RemoveAnimEventTarget();
    LeaveTarget();
    ClearSurroundPoints();
    for (PlayerController* unit : PlayerController::EnabledPlayers()) unit->ForgetEnemy(this);
    components.abilities.SetOwnerInBattle(false);

    HideAndReset();
    DisabledEventHandler(object);
}

/// Hides the enemy and resets everything for its next life.
void EnemyController::HideAndReset() {
    life = {};
    attackAnimName = initialValues.attackAnimName;
    attackSoundName = initialValues.attackSoundName;
    isBoss = initialValues.isBoss;
    faceLeftOnEnable = initialValues.faceLeftOnEnable;
    const int health = enemyDetail.health;  // a fallen enemy must still count as fallen
    enemyDetail = initialValues.enemyDetail;
    enemyDetail.health = health;

    EnableChosenUI(false);
    HideFigure();
    DisableAllSprites();
    EnableCollider(false);
    object->Position(Instant::AssetHidePos);
}

/// Hides everything that is shown beside the figure.
void EnemyController::DisableAllSprites() {
    Helper::SetActive(hitEffect, false);
    Helper::SetActive(ailmentSprite, false);
    if (components.bushDisguise) components.bushDisguise->Hide();
}

void EnemyController::EnableCollider(bool isEnabled) {
    if (BoxCollider* body = CachedBoxCollider(); body && !isRooted) body->Enabled(isEnabled);
}

// ---- in every frame

void EnemyController::OnFrame() {
    BasicAnimate();
    if (SkipEnabled()) return ActWhilePaused();  // the battle is paused, or all characters hold still

    if (life.state != State::None) {
        State_Update();
        ShowFigure();
    } else if (!IsBusy()) {
        CurrentState(State::MoveToTarget);  // the sequence that would have set the state has been stopped
    }
    if (life.isBattling)
        UpdateFight();
    else if (life.state != State::Stun)
        ClearSurroundPoints();
    EnableActiveSkills(life.isBattling);

    CheckStatusAilment();
    CheckFacingScale();
    if (life.stunCount > 0) {
        IsBattling(false);
        TargetSurroundPos(nullptr);
    }
    CheckIsMoving();
    MatchWalkClipToSpeed();
}

/// Returns whether the enemy must not act in this frame, and ends its fight in that case.
bool EnemyController::SkipEnabled() {
    const bool mayActYet = GameController::GameStarted() || (life.spawn && life.spawn->triggerBeforeStart);
    if (mayActYet && !GameController::GameIsPaused() && GameController::MoreThanReady() &&
        !GameController::SkipCharAction())
        return false;
    IsBattling(false);
    return true;
}

/// Called while the enemy must not act. It may still walk around, and stands idle when the battle has ended.
void EnemyController::ActWhilePaused() {
    if (GameController::GameState() == GameController::State::End) {
        CurrentState(State::None);
        if (!life.isDefeated && !life.isCastingSpell) ShowIdle();  // a dying enemy continues its clip
    } else if (life.state == State::Idle && life.spawn && life.spawn->canWanderAround) {
        MoveToMoveTarget();
        Update_Idle_WanderCheck();
    }
}

/// Shows the figure again if it is inactive although the enemy has come out of hiding.
void EnemyController::ShowFigure() {
    if (!figure) return;
    if (Helper::IsActive(figure) || life.state == State::WaitThenFindTarget || IsHidden() || IsFadeOut()) return;
    Helper::SetActive(figure, true);
    ShowHealth();
}

/// Called in every frame of a fight. Lets a ranged enemy defend itself in melee, and makes sure that units find battle
/// points around the enemy.
void EnemyController::UpdateFight() {
    // FrameCountReachedHalf is true twice a second.
    if (attackType == AttackType::Range && Instant::FrameCountReachedHalf()) AttackUnitInMeleeRange();

    const vec3 position = object->Position();
    if (!life.surroundPoints.empty() || SummonerController::TargetIsAtObstacleDirection(position)) return;
    if (!SummonerController::IsEngaged()) return;
    if (!life.targetSurroundPos && !life.battlePoint)
        CurBattlePoint(GameController::GetNearestBattlePoint(position, 0));
    ArrangeSurroundPoints(life.targetSurroundPos ? life.targetSurroundPos : life.battlePoint);
}

// ---- lists of enemies

namespace {
template <class Condition>
EnemyController::Enemies EnemiesWhere(const Registry<EnemyController>& registry, Condition condition) {
    EnemyController::Enemies matches;
    for (EnemyController* enemy : registry.All())
        if (condition(enemy)) matches.push_back(enemy);
    return matches;
}
bool IsWithin(const EnemyController* enemy, vec3 midPoint, float radius) {
    const vec3 here = enemy->object->Position();
    return !AddMaths::IsSurelyOutside(here, midPoint, radius) &&
           PlayerController::TargetIsInRange(here, midPoint, radius);
}
}  // namespace

EnemyController::Enemies EnemyController::GetEnemies(vec3 midPoint, float radius, bool activeOnly,
                                                     const Enemies& excluded) {
    return activeOnly ? GetActiveEnemies(midPoint, radius, excluded) : GetEnabledEnemies(midPoint, radius, excluded);
}
EnemyController::Enemies EnemyController::GetActiveEnemies(vec3 midPoint, float radius, const Enemies& excluded) {
    return EnemiesWhere(activeEnemies, [&](EnemyController* enemy) {
        return IsWithin(enemy, midPoint, radius) && !Helper::Contains(excluded, enemy);
    });
}
EnemyController::Enemies EnemyController::GetActiveEnemiesExceptTrap(vec3 midPoint, float radius) {
    return EnemiesWhere(activeEnemies, [&](const EnemyController* enemy) {
        return enemy->combatType != CombatType::Trap && IsWithin(enemy, midPoint, radius);
    });
}
EnemyController::Enemies EnemyController::GetEnabledEnemies(vec3 midPoint, float radius, const Enemies& excluded) {
    return EnemiesWhere(enabledEnemies, [&](EnemyController* enemy) {
        return IsWithin(enemy, midPoint, radius) && !Helper::Contains(excluded, enemy);
    });
}
EnemyController::Enemies EnemyController::GetEnabledEnemies(vec3 midPoint, float minRadius, float maxRadius) {
    return EnemiesWhere(enabledEnemies, [&](const EnemyController* enemy) {
        return IsWithin(enemy, midPoint, maxRadius) && !IsWithin(enemy, midPoint, minRadius);
    });
}
EnemyController::Enemies EnemyController::GetEnabledEnemies(EnemySpawnMode spawnMode) {
    return EnemiesWhere(enabledEnemies, [&](const EnemyController* enemy) { return enemy->HasSpawnMode(spawnMode); });
}
EnemyController::Enemies EnemyController::TowerEnemies(PlayerController* attacker, vec3 midPoint, float radius) {
    return EnemiesWhere(_towerEnemies, [&](const EnemyController* enemy) {
        return !enemy->IsToweringHideFromTarget(attacker) && IsWithin(enemy, midPoint, radius);
    });
}
EnemyController::Enemies EnemyController::GetAvailableEnemies(ClassType classType, int amount) {
    return EnemiesWhere(enemies, [&](const EnemyController* enemy) {
        return enemy->classType == classType && !enemy->Enabled() && amount-- > 0;
    });
}

EnemyController* EnemyController::GetActor(const std::string& spawnName) {
    for (EnemyController* enemy : enabledEnemies.All())
        if (enemy->HasRole(EnemySpecialRole::Actor) && enemy->life.spawn->name == spawnName) return enemy;
    return nullptr;
}

EnemyController* EnemyController::SelectEnemy(vec3 hitPoint) {
    const Enemies livingEnemies =
        EnemiesWhere(enabledEnemies, [](const EnemyController* enemy) { return !enemy->IsDead(); });
    return FindTouched<EnemyController>(livingEnemies,
                                        [hitPoint](EnemyController* enemy) { return enemy->HitByTouch(hitPoint); });
}

FingerHit EnemyController::HitByTouch(vec3 touchPoint) const {
    // An enemy in a bush is touched through the bush, which stands for the whole group.
    AnimatedSprite* bush = IsHidden() && components.bushDisguise ? components.bushDisguise->bushSprite() : nullptr;
    return {object, {Helper::IsActive(bush) ? bush : figure.Get()}, touchPoint};
}

void EnemyController::AddToActiveEnemies() {
    if (IsTowering()) _towerEnemies.Add(this);
    const bool isFirst = activeEnemies.Empty(), isNew = !activeEnemies.Has(this);
    activeEnemies.Add(this);
    if (isFirst || (isNew && enemyDetail.mana > 0)) Stalemate::ReportProgress();
    if (isBoss) SummonerController::CurrentBoss(this);
}

void EnemyController::RemoveFromActiveEnemies() {
    activeEnemies.Remove(this);
    if (SummonerController::CurrentBoss() == this) SummonerController::CurrentBoss(nullptr);
}

// ---- visibility

bool EnemyController::IsHidden() const {
    return ComesDisguised() && figure && (!Helper::IsActive(figure) || figure->Alpha() < 1);
}

/// Whether the enemy has not completely faded in yet.
bool EnemyController::IsFadeOut() const {
    if (!life.spawn) return false;
    if (HasSpawnMode(EnemySpawnMode::Fade_In))
        return figure && figure->Alpha() < (minVisibleAlpha > 0 ? minVisibleAlpha : 1);
    return life.spawn->canFadeIn && !life.isFadedIn;
}

bool EnemyController::IsInvisible() const { return minVisibleAlpha > 0 && figure && figure->Alpha() < minVisibleAlpha; }

bool EnemyController::IsAmbushing() const { return HasSpawnMode(EnemySpawnMode::Ambush) && !Helper::IsActive(figure); }

/// Whether the enemy's group waits before it attacks.
bool EnemyController::IsWandering() {
    if (!IsWanderSpawn()) return false;
    const EnemyController* captain = Captain();
    return life.state == State::WaitThenFindTarget || (captain && captain->life.state == State::WaitThenFindTarget);
}

bool EnemyController::ActorIsActing() const {
    return HasRole(EnemySpecialRole::Actor) && life.animEventTargetComp && life.animEventTargetComp->Enabled();
}

void EnemyController::EnableChosenUI(bool isVisible) { Helper::SetActive(ChosenUiSprite(), isVisible); }

Object* EnemyController::AnimTransform() const { return figure ? figure->object : nullptr; }

void EnemyController::RemoveCountdownRing() {
    if (life.waveLine) life.waveLine->Enabled(false);
    life.waveLine = nullptr;
}

void EnemyController::RemoveAnimEventTarget() {
    if (life.animEventTargetComp) life.animEventTargetComp->Destroy();
    life.animEventTargetComp = nullptr;
}
