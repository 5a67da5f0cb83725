#include "enemies/EnemyController.h"

#include "battlefield/AnimEventTargetController.h"
#include "battlefield/BattleQueries.h"
#include "battlefield/FingerHit.h"
#include "battlefield/GameController.h"
#include "battlefield/SliderController.h"
#include "battlefield/Standstill.h"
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
constexpr int CHOSEN_ORDER = 35;
constexpr float TOUCH_HEIGHT = 2;
}  // namespace

// ---- states

/// The functions that run when a state begins and in every frame. States without functions are controlled by a sequence
/// or by a trap.
struct EnemyController::StateSteps {
    void (EnemyController::*begin)(State before) = nullptr;
    void (EnemyController::*run)() = nullptr;
};

const EnemyController::StateSteps& EnemyController::Steps(State state) {
    using E = EnemyController;
    static const std::array<StateSteps, 15> steps{{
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
    return steps[static_cast<std::size_t>(state)];
}

void EnemyController::CurrentState(State state) {
    if (state == life.state) return;
    if (life.stunCount > 0 && state != State::Stun && enemyDetail.health > 0)
        return;  // a stunned enemy keeps its state
    const State before = std::exchange(life.state, state);
    if (const auto begin = Steps(state).begin) (this->*begin)(before);
}

void EnemyController::State_Update() {
    if (const auto run = Steps(life.state).run) (this->*run)();
}

void EnemyController::Begin_Idle(State) {
    if (!HasRole(EnemySpecialRole::Reinforcement) || !life.spawn->activateOnSpawn) RemoveFromActiveEnemies();
}

void EnemyController::Begin_Fight(State) { AddToActiveEnemies(); }

void EnemyController::Begin_MoveToTarget(State before) {
    if (life.terrainType != TerrainType::Land) ChangeTerrainType(TerrainType::Land, State::None);
    IsBattling(false);
    if (life.isActivated) AddToActiveEnemies();  // it may have rested, and units only notice active enemies
    const bool wasWaiting = before == State::Idle || before == State::WaitThenFindTarget || before == State::Wait;
    const EnemyController* captain = wasWaiting ? Captain() : nullptr;
    if (captain) OffsetPos(object->Position() - captain->object->Position());
    life.inRangeCheck = false;
    RemoveWaveLine();
    if (IsYetToCome()) ShowNothingYet();  // otherwise it would be visible in this frame
}

void EnemyController::Begin_Retreat(State) { life.retreatAnimPlayed = false; }

void EnemyController::Begin_Stun(State) {
    ClearSurroundPoints();
    CurBattlePoint(nullptr);
    BattlePoint* place = life.novakCachedBP;
    if (!place || !TargetInRadius(place->globalPos, ActiveAttackRadius()))
        place = GameController::GetNearestBattlePoint(object->Position(), SummonerController::MoveRangeRadius());
    if (!place) return;
    CurBattlePoint(place);
    ArrangeSurroundPoints(place);
}

void EnemyController::DelayChangeState(State newState, float delay) {
    if (!life.isDelaying) Start(ChangeStateLater(newState, delay));
}

Sequence EnemyController::ChangeStateLater(State newState, float delay) {
    {
        Hold delaying(this, life.isDelaying);
        onDelayChangeState(DelayChangeStateEnum::Start);
        co_await Seconds(delay);
        CurrentState(newState);
    }
    onDelayChangeState(DelayChangeStateEnum::End);
}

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
    born = {attackAnimName, attackSoundName, isBoss, faceLeftOnEnable, enemyDetail};

    GatherParts();
    CheckSpritesSortingOrder();
    CachedRigidbody();
    if (BoxCollider* body = CachedBoxCollider()) body->center.y = TOUCH_HEIGHT;
    PutAway();
    Enabled(false);
}

void EnemyController::GatherParts() {
    FindFigureParts("Effect Sprite");
    parts.banner = FindAndGetSprite("Sprite/Banner");
    if (parts.banner) {
        parts.banner->object->Position(HealthBarSliderPos());
        parts.banner->PlayDefault();  // the banner waves whenever it is visible
    }
    parts.staff = object->GetBelow<BaseStaff>(Inactive::Include);
    parts.bush = object->GetBelow<BushesController>(Inactive::Include);
    if (parts.bush) parts.bush->object->LocalPosition(vec3(0));
    GatherActiveAndPassiveSkills();
}

void EnemyController::CheckSpritesSortingOrder() {
    for (AnimatedSprite* sprite : {hitEffect.Get(), ailmentSprite.Get()}) {
        if (!sprite) continue;
        Helper::SetInheritSortingOrder(sprite, 1);
        sprite->SortingLayer(IN_GAME_UI);
    }
    if (figure) Helper::SetInheritSortingOrder(figure, 0);
    if (ChosenUiSprite()) Helper::SetInitialSortingOrder(ChosenUiSprite(), CHOSEN_ORDER);
}

void EnemyController::OnEnabled() {
    enabledEnemies.Add(this);
    ZemHelper::RemoveSpellEffects(object);  // effects that have hit the disabled enemy
    GameController::AddCharacter(object);
    enemyDetail.ResetToDefault();
    if (healthBar) healthBar->UpdateSlider(enemyDetail.health, enemyDetail.Health());
    parts.abilities.OwnerIsOn(true);
    SwitchCollider(true);
    UpdateSortingOrder();
    GameController::ForceAlignCharacter(true);
    EnabledEventHandler(object);
}

void EnemyController::OnDisabled() {
    StopAll();
    if (parts.staff) parts.staff->StopAll();
    Tween::CancelAllBelow(object);
    ZemHelper::RemoveSpellEffects(object);
    GameController::RemoveCharacter(object);
    RemoveFromActiveEnemies();
    _towerEnemies.Remove(this);
    _wanderEnemies.Remove(this);
    enabledEnemies.Remove(this);
    IsCaptain(false);

    RemoveWaveLine();
    RemoveTapHints();
    RemoveAnimEventTarget();
    LeaveTarget();
    ClearSurroundPoints();
    for (PlayerController* unit : PlayerController::EnabledPlayers()) unit->Forget(this);
    parts.abilities.OwnerIsOn(false);

    PutAway();
    DisabledEventHandler(object);
}

/// Hides the enemy and resets everything for its next life.
void EnemyController::PutAway() {
    life = {};
    attackAnimName = born.attackAnimName;
    attackSoundName = born.attackSoundName;
    isBoss = born.isBoss;
    faceLeftOnEnable = born.faceLeftOnEnable;
    const int health = enemyDetail.health;  // a fallen enemy must still count as fallen
    enemyDetail = born.enemyDetail;
    enemyDetail.health = health;

    EnableChosenUI(false);
    HideFigure();
    DisableAllSprites();
    SwitchCollider(false);
    object->Position(Instant::AssetHidePos);
}

/// Hides everything that is shown beside the figure.
void EnemyController::DisableAllSprites() {
    Helper::SetActive(hitEffect, false);
    Helper::SetActive(ailmentSprite, false);
    if (parts.bush) parts.bush->Hide();
}

void EnemyController::SwitchCollider(bool isOn) {
    if (BoxCollider* body = CachedBoxCollider(); body && !isRooted) body->Enabled(isOn);
}

// ---- in every frame

void EnemyController::OnFrame() {
    BasicAnimate();
    if (SkipEnabled()) return HoldStill();

    if (life.state != State::None) {
        State_Update();
        ShowFigure();
    } else if (!IsBusy()) {
        CurrentState(State::MoveToTarget);  // the sequence that would have set the state has been stopped
    }
    if (life.isBattling)
        KeepFighting();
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

bool EnemyController::SkipEnabled() {
    const bool canBegin = GameController::GameStarted() || (life.spawn && life.spawn->triggerBeforeStart);
    if (canBegin && !GameController::GameIsPaused() && GameController::MoreThanReady() &&
        !GameController::SkipCharAction())
        return false;
    IsBattling(false);
    return true;
}

void EnemyController::HoldStill() {
    if (GameController::GameState() == GameController::State::End) {
        CurrentState(State::None);
        if (!life.isDefeated && !life.isCastingSpell) ShowIdle();  // a dying enemy continues its clip
    } else if (life.state == State::Idle && life.spawn && life.spawn->canWanderAround) {
        MoveToMoveTarget();
        Update_Idle_WanderCheck();
    }
}

void EnemyController::ShowFigure() {
    if (!figure) return;
    if (Helper::IsActive(figure) || life.state == State::WaitThenFindTarget || IsHidden() || IsFadeOut()) return;
    Helper::SetActive(figure, true);
    ShowHealth();
}

void EnemyController::KeepFighting() {
    if (attackType == AttackType::Range && Instant::FrameCountReachedHalf()) TurnToWhoeverIsNear();

    const vec3 here = object->Position();
    if (!life.surroundPoints.empty() || SummonerController::TargetIsAtObstacleDirection(here)) return;
    if (!SummonerController::IsEngaged()) return;
    if (!life.targetSurroundPos && !life.battlePoint) CurBattlePoint(GameController::GetNearestBattlePoint(here, 0));
    ArrangeSurroundPoints(life.targetSurroundPos ? life.targetSurroundPos : life.battlePoint);
}

// ---- lists of enemies

namespace {
template <class Condition>
EnemyController::Enemies Among(const Registry<EnemyController>& registry, Condition condition) {
    EnemyController::Enemies found;
    for (EnemyController* enemy : registry.All())
        if (condition(enemy)) found.push_back(enemy);
    return found;
}
bool IsWithin(const EnemyController* enemy, vec3 midPoint, float radius) {
    const vec3 here = enemy->object->Position();
    return !AddMaths::IsSurelyOutside(here, midPoint, radius) &&
           PlayerController::TargetIsInRange(here, midPoint, radius);
}
}  // namespace

EnemyController::Enemies EnemyController::GetEnemies(vec3 midPoint, float radius, bool activeOnly,
                                                     const Enemies& avoid) {
    return activeOnly ? GetActiveEnemies(midPoint, radius, avoid) : GetEnabledEnemies(midPoint, radius, avoid);
}
EnemyController::Enemies EnemyController::GetActiveEnemies(vec3 midPoint, float radius, const Enemies& avoid) {
    return Among(activeEnemies, [&](EnemyController* enemy) {
        return IsWithin(enemy, midPoint, radius) && !Helper::Contains(avoid, enemy);
    });
}
EnemyController::Enemies EnemyController::GetActiveEnemiesExceptTrap(vec3 midPoint, float radius) {
    return Among(activeEnemies, [&](const EnemyController* enemy) {
        return enemy->combatType != CombatType::Trap && IsWithin(enemy, midPoint, radius);
    });
}
EnemyController::Enemies EnemyController::GetEnabledEnemies(vec3 midPoint, float radius, const Enemies& avoid) {
    return Among(enabledEnemies, [&](EnemyController* enemy) {
        return IsWithin(enemy, midPoint, radius) && !Helper::Contains(avoid, enemy);
    });
}
EnemyController::Enemies EnemyController::GetEnabledEnemies(vec3 midPoint, float minRadius, float maxRadius) {
    return Among(enabledEnemies, [&](const EnemyController* enemy) {
        return IsWithin(enemy, midPoint, maxRadius) && !IsWithin(enemy, midPoint, minRadius);
    });
}
EnemyController::Enemies EnemyController::GetEnabledEnemies(EnemySpawnMode spawnMode) {
    return Among(enabledEnemies, [&](const EnemyController* enemy) { return enemy->HasSpawnMode(spawnMode); });
}
EnemyController::Enemies EnemyController::TowerEnemies(PlayerController* retriever, vec3 midPoint, float radius) {
    return Among(_towerEnemies, [&](const EnemyController* enemy) {
        return !enemy->IsToweringHideFromTarget(retriever) && IsWithin(enemy, midPoint, radius);
    });
}
EnemyController::Enemies EnemyController::GetAvailableEnemies(ClassType classType, int amount) {
    return Among(enemies, [&](const EnemyController* enemy) {
        return enemy->classType == classType && !enemy->Enabled() && amount-- > 0;
    });
}

EnemyController* EnemyController::GetActor(const std::string& spawnName) {
    for (EnemyController* enemy : enabledEnemies.All())
        if (enemy->HasRole(EnemySpecialRole::Actor) && enemy->life.spawn->name == spawnName) return enemy;
    return nullptr;
}

EnemyController* EnemyController::SelectEnemy(vec3 hitPoint) {
    const Enemies living = Among(enabledEnemies, [](const EnemyController* enemy) { return !enemy->IsDead(); });
    return FindTouched<EnemyController>(living, [hitPoint](EnemyController* enemy) { return enemy->HitBy(hitPoint); });
}

FingerHit EnemyController::HitBy(vec3 finger) const {
    // An enemy in a bush is touched through the bush, which stands for the whole group.
    AnimatedSprite* bush = IsHidden() && parts.bush ? parts.bush->bushSprite() : nullptr;
    return {object, {Helper::IsActive(bush) ? bush : figure.Get()}, finger};
}

void EnemyController::AddToActiveEnemies() {
    if (IsTowering()) _towerEnemies.Add(this);
    const bool begins = activeEnemies.Empty(), isNew = !activeEnemies.Has(this);
    activeEnemies.Add(this);
    if (begins || (isNew && enemyDetail.mana > 0)) Stalemate::ReportProgress();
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

bool EnemyController::IsFadeOut() const {
    if (!life.spawn) return false;
    if (HasSpawnMode(EnemySpawnMode::Fade_In)) return figure && figure->Alpha() < (seenFrom > 0 ? seenFrom : 1);
    return life.spawn->canFadeIn && !life.isFadedIn;
}

bool EnemyController::IsInvisible() const { return seenFrom > 0 && figure && figure->Alpha() < seenFrom; }

bool EnemyController::IsAmbushing() const { return HasSpawnMode(EnemySpawnMode::Ambush) && !Helper::IsActive(figure); }

bool EnemyController::IsWandering() {
    if (!IsWanderSpawn()) return false;
    const EnemyController* captain = Captain();
    return life.state == State::WaitThenFindTarget || (captain && captain->life.state == State::WaitThenFindTarget);
}

bool EnemyController::ActorIsActing() const {
    return HasRole(EnemySpecialRole::Actor) && life.animEventTargetComp && life.animEventTargetComp->Enabled();
}

void EnemyController::EnableChosenUI(bool isEnable) { Helper::SetActive(ChosenUiSprite(), isEnable); }

Object* EnemyController::AnimTransform() const { return figure ? figure->object : nullptr; }

void EnemyController::RemoveWaveLine() {
    if (life.waveLine) life.waveLine->Enabled(false);
    life.waveLine = nullptr;
}

void EnemyController::RemoveAnimEventTarget() {
    if (life.animEventTargetComp) life.animEventTargetComp->Destroy();
    life.animEventTargetComp = nullptr;
}
