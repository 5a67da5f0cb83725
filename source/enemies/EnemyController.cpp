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
constexpr int SELECTION_MARKER_SORTING_ORDER = 35;  // on the ground, behind all figures
constexpr float COLLIDER_CENTRE_Y = 2;
}  // namespace

// ---- states

struct EnemyController::StateFunctions {
    void (EnemyController::*onBegin)(State previousState) = nullptr;
    void (EnemyController::*onFrame)() = nullptr;
};

/// Returns the functions of a state: one that runs when the state begins, and one that runs in every frame. In states
/// without functions, a sequence or the code of a trap decides what the enemy does.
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

/// Changes the state, and calls the function that begins the new one. A stunned enemy keeps its state while it lives.
void EnemyController::CurrentState(State state) {
    if (state == life.state) return;
    const bool isStunned = life.stunCount > 0 && enemyDetail.health > 0;
    if (isStunned && state != State::Stun) return;
    const State previousState = std::exchange(life.state, state);
    if (const auto beginState = FunctionsOf(state).onBegin) (this->*beginState)(previousState);
}

void EnemyController::State_Update() {
    if (const auto updateState = FunctionsOf(life.state).onFrame) (this->*updateState)();
}

void EnemyController::Begin_Idle(State) {
    if (!HasRole(EnemySpecialRole::Reinforcement) || !life.spawn->activateOnSpawn) RemoveFromActiveEnemies();
}

/// Called when the enemy goes to its battle point, or begins a chase. From now on, units notice the enemy.
void EnemyController::Begin_Fight(State) { AddToActiveEnemies(); }

/// Called when the enemy sets out to a fight.
void EnemyController::Begin_MoveToTarget(State previousState) {
    const bool isSwimming = life.terrainType != TerrainType::Land;
    if (isSwimming) ChangeTerrainType(TerrainType::Land, /*stateOnDone=*/State::None);
    IsBattling(false);  // ends the previous fight
    if (life.isActivated) AddToActiveEnemies();

    // An enemy that has waited with its group keeps its position relative to the captain, who leads the group.
    const bool wasWaiting =
        previousState == State::Idle || previousState == State::WaitThenFindTarget || previousState == State::Wait;
    const EnemyController* captain = wasWaiting ? Captain() : nullptr;
    if (captain) OffsetPos(object->Position() - captain->object->Position());

    life.inRangeCheck = false;  // the enemy no longer waits for a free place near its target
    RemoveCountdownRing();      // this ring shows when a waiting group will attack
    if (IsWaitingToAppear()) ShowEmptyFrame();
}

/// Called when the enemy begins to retreat. At the end of each retreat, a special clip is played once.
void EnemyController::Begin_Retreat(State) { life.retreatAnimPlayed = false; }

/// Called when the enemy is stunned. Gives the enemy a battle point, around which units gather to attack.
void EnemyController::Begin_Stun(State) {
    ClearSurroundPoints();
    CurBattlePoint(nullptr);  // releases the old point

    BattlePoint* battlePoint = life.novakCachedBP;  // a boss can have reserved this point with a spell
    const bool isReservedPointNear = battlePoint && TargetInRadius(battlePoint->globalPos, ActiveAttackRadius());
    if (!isReservedPointNear)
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
        Hold delaying(this, life.isDelaying);  // isDelaying is true until the end of this block
        onDelayChangeState(DelayChangeStateEnum::Start);
        co_await Seconds(delay);
        CurrentState(newState);
    }
    onDelayChangeState(DelayChangeStateEnum::End);
}

/// Whether the enemy is occupied, for example with a fight, a cast, an ailment or a scripted event.
bool EnemyController::IsBusy() const {
    const bool isFighting = life.battle.IsRunning() || life.isCastingSpell;
    const bool isChangingPose = life.isActivatingEnemy || life.isChangingTerrain || life.isRevealing;
    const bool isPausing = life.isLosingTarget || life.isDelaying;  // between two targets or two states
    const bool isDying = life.isDefeated || life.isDead;
    const bool isImmobilized = !life.ailment.canMove;
    return isFighting || isChangingPose || isPausing || isDying || isImmobilized ||
           ActorIsActing();  // the enemy takes part in a scripted event
}

// ---- life cycle

/// Prepares the enemy, which then waits in the pool until a group needs it.
void EnemyController::OnCreated() {
    object->name = ToText(classType) + std::to_string(enemies.Count());
    enemies.Add(this);
    enemyDetail.Init();
    // Abilities and spells can change these values in a battle. `HideAndReset` restores them for the enemy's next life.
    initialValues = {attackAnimName, attackSoundName, isBoss, faceLeftOnEnable, enemyDetail};

    FindComponents();
    CheckSpritesSortingOrder();
    CachedRigidbody();  // creates the body if the template has none
    if (BoxCollider* body = CachedBoxCollider()) body->center.y = COLLIDER_CENTRE_Y;
    HideAndReset();
    Enabled(false);
}

/// Finds the parts of the enemy, such as its banner, its spells and the bush that hides it, and prepares them.
void EnemyController::FindComponents() {
    FindFigureParts(/*hitEffectName=*/"Effect Sprite");
    components.banner = FindAndGetSprite("Sprite/Banner");
    if (components.banner) {  // only a captain shows it
        components.banner->object->Position(HealthBarSliderPos());
        components.banner->PlayDefault();  // the banner waves whenever it is visible
    }
    components.spellStaff = object->GetBelow<BaseStaff>(Inactive::Include);  // holds the enemy's spells
    components.bushDisguise = object->GetBelow<BushesController>(Inactive::Include);
    if (components.bushDisguise) components.bushDisguise->object->LocalPosition(vec3(0));  // where the enemy stands
    GatherActiveAndPassiveSkills();
}

/// Sets the order in which the enemy's sprites are drawn: effects in front of all figures, and the marker of a selected
/// enemy on the ground, behind all figures.
void EnemyController::CheckSpritesSortingOrder() {
    for (AnimatedSprite* effect : {hitEffect.Get(), ailmentSprite.Get()}) {
        if (!effect) continue;
        Helper::SetInheritSortingOrder(effect, /*orderOffset=*/1);  // relative to the enemy's own order
        effect->SortingLayer(IN_GAME_UI);                           // the layer above all characters
    }
    if (figure) Helper::SetInheritSortingOrder(figure, /*orderOffset=*/0);
    // The marker's order is fixed. It does not change with the enemy's own order.
    if (ChosenUiSprite()) Helper::SetInitialSortingOrder(ChosenUiSprite(), SELECTION_MARKER_SORTING_ORDER);
}

/// Runs when the enemy is taken from the pool.
void EnemyController::OnEnabled() {
    enabledEnemies.Add(this);
    ZemHelper::RemoveSpellEffects(object);  // of spells that have reached the enemy while it was disabled
    GameController::AddCharacter(object);
    enemyDetail.ResetToDefault();
    if (healthBar) healthBar->UpdateSlider(enemyDetail.health, enemyDetail.Health());
    components.abilities.SetOwnerInBattle(true);
    EnableCollider(true);
    UpdateSortingOrder();  // includes the figure in the next sorting by depth
    GameController::ForceAlignCharacter(/*sortInNextFrame=*/true);
    EnabledEventHandler(object);  // tells its listeners, such as its spells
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
    _wanderEnemies.Remove(this);  // the captains of groups that wait before they attack
    enabledEnemies.Remove(this);
    IsCaptain(false);

    RemoveCountdownRing();
    RemoveTapHints();
    RemoveAnimEventTarget();  // scripted events no longer control the enemy
    LeaveTarget();
    ClearSurroundPoints();
    for (PlayerController* unit : PlayerController::EnabledPlayers()) unit->ForgetEnemy(this);
    components.abilities.SetOwnerInBattle(false);

    HideAndReset();
    DisabledEventHandler(object);  // tells its listeners
}

/// Hides the enemy and resets everything for its next life.
void EnemyController::HideAndReset() {
    life = {};
    attackAnimName = initialValues.attackAnimName;
    attackSoundName = initialValues.attackSoundName;
    isBoss = initialValues.isBoss;
    faceLeftOnEnable = initialValues.faceLeftOnEnable;
    const int lastHealth = enemyDetail.health;  // other code may still check whether the enemy has fallen
    enemyDetail = initialValues.enemyDetail;
    enemyDetail.health = lastHealth;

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

/// Lets the enemy act according to its state, and updates what the player sees of it.
void EnemyController::OnFrame() {
    BasicAnimate();  // plays the idle or the walk clip

    const bool isBattleHalted = SkipEnabled();  // paused, over, or not yet begun
    if (isBattleHalted) return ActWhilePaused();

    if (life.state != State::None) {
        State_Update();
        ShowFigure();
    } else if (!IsBusy()) {  // a spell has ended, for example
        CurrentState(State::MoveToTarget);
    }

    // Only fighting and stunned enemies have battle points around them, from which units attack.
    if (life.isBattling)
        UpdateFight();
    else if (life.state != State::Stun)
        ClearSurroundPoints();
    EnableActiveSkills(life.isBattling);

    CheckStatusAilment();
    CheckFacingScale();  // left or right
    const bool isStunned = life.stunCount > 0;
    if (isStunned) {
        IsBattling(false);
        TargetSurroundPos(nullptr);  // releases the battle point next to the target
    }
    CheckIsMoving();
    MatchWalkClipToSpeed();
}

/// Returns whether the enemy must hold still in this frame, for example because the battle is paused. If so, also ends
/// the enemy's fight. When the battle continues, the enemy starts a new one.
bool EnemyController::SkipEnabled() {
    const bool isReadyOrLater = GameController::MoreThanReady();  // Ready: the player places units before the start
    const bool actsBeforeStart = life.spawn && life.spawn->triggerBeforeStart;
    const bool mayActYet = GameController::GameStarted() || actsBeforeStart;
    const bool allHoldStill = GameController::SkipCharAction();  // while a card is revealed, for example
    const bool canAct = isReadyOrLater && mayActYet && !GameController::GameIsPaused() && !allHoldStill;
    if (canAct) return false;
    IsBattling(false);
    return true;
}

/// Called in every frame in which the enemy must not act. After the battle, the enemy stands idle. Before the battle
/// starts, an idle enemy may still wander around.
void EnemyController::ActWhilePaused() {
    if (GameController::GameState() == GameController::State::End) {
        CurrentState(State::None);
        if (!life.isDefeated && !life.isCastingSpell) ShowIdle();  // a dying enemy continues its clip
    } else if (life.state == State::Idle && life.spawn && life.spawn->canWanderAround) {
        MoveToMoveTarget();         // does not move the enemy in a pause, because no game time passes
        Update_Idle_WanderCheck();  // chooses the next point
    }
}

/// Shows the figure again if it is inactive although the enemy has come out of hiding.
void EnemyController::ShowFigure() {
    if (!figure || Helper::IsActive(figure)) return;
    const bool isStillHiding = life.state == State::WaitThenFindTarget || IsHidden() || IsFadeOut();
    if (isStillHiding) return;
    Helper::SetActive(figure, true);
    ShowHealth();
}

/// Called in every frame of a fight. Lets a ranged enemy defend itself in melee, and chooses the battle points around
/// the enemy from which units can attack.
void EnemyController::UpdateFight() {
    const bool isCheckDue = Instant::FrameCountReachedHalf();  // twice per second
    if (attackType == AttackType::Range && isCheckDue) AttackUnitInMeleeRange();

    const bool hasSurroundPoints = !life.surroundPoints.empty();
    if (hasSurroundPoints) return;
    const vec3 here = object->Position();
    const bool isBeyondObstacle = SummonerController::TargetIsAtObstacleDirection(here);
    // Units only come when the summoner has stopped to fight.
    const bool canUnitsCome = !isBeyondObstacle && SummonerController::IsEngaged();
    if (!canUnitsCome) return;

    // Find the point on which the enemy stands: next to its target, or elsewhere.
    const bool hasBattlePoint = life.targetSurroundPos || life.ownBattlePoint;
    if (!hasBattlePoint)
        CurBattlePoint(GameController::GetNearestBattlePoint(here, /*maxSummonerDistance=*/0));  // 0: no limit
    BattlePoint* pointUnderEnemy = life.targetSurroundPos ? life.targetSurroundPos : life.ownBattlePoint;
    ArrangeSurroundPoints(pointUnderEnemy);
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
    AnimatedSprite* bush = IsHidden() && components.bushDisguise ? components.bushDisguise->bushSprite() : nullptr;
    return {object, {Helper::IsActive(bush) ? bush : figure.Get()}, touchPoint};
}

/// Adds the enemy to `activeEnemies`, those that fight or are on their way to a fight.
void EnemyController::AddToActiveEnemies() {
    if (IsTowering()) _towerEnemies.Add(this);  // a tower fights without moving
    const bool isFirst = activeEnemies.Empty(), isNew = !activeEnemies.Has(this);
    activeEnemies.Add(this);
    // A fight without progress ends in a stalemate. A new enemy that gives mana counts as progress.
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

/// Whether the enemy still has to fade in.
bool EnemyController::IsFadeOut() const {
    if (!life.spawn) return false;
    if (HasSpawnMode(EnemySpawnMode::Fade_In)) {
        const float visibleAlpha = minVisibleAlpha > 0 ? minVisibleAlpha : 1;  // most enemies have no `minVisibleAlpha`
        return figure && figure->Alpha() < visibleAlpha;
    }
    return life.spawn->canFadeIn && !life.isFadedIn;  // groups with other spawn modes can fade in, too
}

/// Whether the enemy is too transparent to be seen. Only enemies that can make themselves invisible have a
/// `minVisibleAlpha`.
bool EnemyController::IsInvisible() const { return minVisibleAlpha > 0 && figure && figure->Alpha() < minVisibleAlpha; }

/// Whether the enemy still hides in an ambush.
bool EnemyController::IsAmbushing() const { return HasSpawnMode(EnemySpawnMode::Ambush) && !Helper::IsActive(figure); }

/// Whether the enemy belongs to a Wander group, and it or its captain counts down to the group's attack.
bool EnemyController::IsWandering() {
    if (!IsWanderSpawn()) return false;
    const EnemyController* captain = Captain();
    const bool isCaptainWaiting = captain && captain->life.state == State::WaitThenFindTarget;
    return isCaptainWaiting || life.state == State::WaitThenFindTarget;
}

bool EnemyController::ActorIsActing() const {
    return HasRole(EnemySpecialRole::Actor) && life.animEventTargetComp && life.animEventTargetComp->Enabled();
}

/// Shows or hides the mark of a selected enemy.
void EnemyController::EnableChosenUI(bool isVisible) { Helper::SetActive(ChosenUiSprite(), isVisible); }

/// Returns the object of the figure, which is a child of the enemy's own object.
Object* EnemyController::AnimTransform() const { return figure ? figure->object : nullptr; }

/// Removes the ring that counts down until the enemy's group attacks.
void EnemyController::RemoveCountdownRing() {
    if (life.waveLine) life.waveLine->Enabled(false);
    life.waveLine = nullptr;
}

void EnemyController::RemoveAnimEventTarget() {
    if (life.animEventTargetComp) life.animEventTargetComp->Destroy();
    life.animEventTargetComp = nullptr;
}
