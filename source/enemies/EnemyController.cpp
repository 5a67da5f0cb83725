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

/// Called when the enemy goes to its battle point, the place where it will fight. Also called when it begins to chase
/// the summoner. From now on, units notice the enemy.
void EnemyController::Begin_Fight(State) { AddToActiveEnemies(); }

/// Called when the enemy sets out to attack.
void EnemyController::Begin_MoveToTarget(State previousState) {
    // The enemy comes out of the water, and its previous fight is over.
    const bool isInWater = life.terrainType != TerrainType::Land;
    if (isInWater) ChangeTerrainType(TerrainType::Land, /*stateOnDone=*/State::None);
    IsBattling(false);
    if (life.isActivated) AddToActiveEnemies();  // other enemies are added when they are activated

    // If the enemy has waited with its group, it remembers its place beside the captain, who leads the group. So the
    // group can walk in the same formation.
    const bool wasWaiting =
        previousState == State::Idle || previousState == State::WaitThenFindTarget || previousState == State::Wait;
    const EnemyController* captain = wasWaiting ? Captain() : nullptr;
    if (captain) OffsetPos(object->Position() - captain->object->Position());

    // The enemy may have waited near a target for a free place, or counted down to its attack. Both are over now.
    life.inRangeCheck = false;
    RemoveCountdownRing();

    // Some enemies are invisible until their activation clip starts.
    if (IsWaitingToAppear()) ShowEmptyFrame();
}

/// Called when the enemy begins to retreat. At the end of each retreat, a special clip is played once.
void EnemyController::Begin_Retreat(State) { life.retreatAnimPlayed = false; }

/// Called when the enemy is stunned. Gives the enemy a battle point, which is a place for a fighter. Units gather
/// around this point to attack the enemy.
void EnemyController::Begin_Stun(State) {
    ClearSurroundPoints();
    CurBattlePoint(nullptr);  // releases the old point

    // Some bosses are stunned by their own spells. Such a spell can have reserved a point for the boss.
    BattlePoint* pointFromSpell = life.novakCachedBP;  // null for other enemies
    const bool isPointFromSpellNear = pointFromSpell && TargetInRadius(pointFromSpell->globalPos, ActiveAttackRadius());

    // If there is no such point nearby, the enemy takes the nearest free one to which the player can send units.
    BattlePoint* newPoint = pointFromSpell;
    if (!isPointFromSpellNear)
        newPoint = GameController::GetNearestBattlePoint(object->Position(), SummonerController::MoveRangeRadius());
    if (!newPoint) return;

    CurBattlePoint(newPoint);
    ArrangeSurroundPoints(newPoint);  // chooses the points around it for the units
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

/// Called when the enemy enters the battle. Until then, it has been waiting in the pool of unused enemies.
void EnemyController::OnEnabled() {
    enabledEnemies.Add(this);
    ZemHelper::RemoveSpellEffects(object);  // of spells that have reached the enemy while it was disabled
    GameController::AddCharacter(object);
    enemyDetail.ResetToDefault();
    if (healthBar) healthBar->UpdateSlider(enemyDetail.health, enemyDetail.Health());
    components.abilities.SetOwnerInBattle(true);
    EnableCollider(true);

    // There is a new figure, so the figures must be sorted by depth again.
    UpdateSortingOrder();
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

/// Lets the enemy act for one frame, and updates what the player sees of it.
void EnemyController::OnFrame() {
    BasicAnimate();  // plays the idle or the walk clip

    // Before the battle, in a pause and after the battle, the enemy does not act. At most, it wanders around.
    const bool mustNotAct = SkipEnabled();
    if (mustNotAct) return ActWhilePaused();

    // The state says what the enemy does. While the enemy is busy with a fight or a spell, for example, it has no
    // state. After that, it looks for a target.
    const bool hasState = life.state != State::None;
    if (hasState) {
        State_Update();
        ShowFigure();
    } else if (!IsBusy()) {
        CurrentState(State::MoveToTarget);
    }

    // Units attack the enemy from battle points around it. Outside a fight, only a stunned enemy keeps these points.
    if (life.isBattling)
        UpdateFight();
    else if (life.state != State::Stun)
        ClearSurroundPoints();
    EnableActiveSkills(life.isBattling);

    CheckStatusAilment();
    CheckFacingScale();                         // turns the enemy to the left or to the right
    const bool isStunned = life.stunCount > 0;  // several stuns can overlap
    if (isStunned) {
        IsBattling(false);
        TargetSurroundPos(nullptr);  // releases the battle point next to the target
    }
    CheckIsMoving();
    MatchWalkClipToSpeed();
}

/// Despite its name, returns whether the enemy must not act in this frame. If so, also ends its present fight.
bool EnemyController::SkipEnabled() {
    // Normally, an enemy acts from the start to the end of the battle. Some groups already act before the start, from
    // the state Ready on. In this state, the player places units.
    const bool isReadyOrLater = GameController::MoreThanReady();
    const bool actsBeforeStart = life.spawn && life.spawn->triggerBeforeStart;
    const bool mayAct = isReadyOrLater && (GameController::GameStarted() || actsBeforeStart);

    // All characters hold still in a pause, and while a new card is shown to the player, for example.
    const bool mustHoldStill = GameController::GameIsPaused() || GameController::SkipCharAction();
    if (mayAct && !mustHoldStill) return false;

    IsBattling(false);  // after a pause, the enemy begins a new fight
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

/// Called in every frame of a fight. Lets a ranged enemy defend itself against units that come near. Also chooses the
/// battle points around the enemy, the places from which units can attack it.
void EnemyController::UpdateFight() {
    // Twice per second, a ranged enemy checks whether a unit is near.
    if (attackType == AttackType::Range && Instant::FrameCountReachedHalf()) AttackUnitInMeleeRange();

    const bool hasPointsAround = !life.surroundPoints.empty();
    if (hasPointsAround) return;

    // Units only come when the summoner has stopped to fight, and when no obstacle is between her and the enemy.
    const vec3 here = object->Position();
    const bool isBehindObstacle = SummonerController::TargetIsAtObstacleDirection(here);
    const bool canUnitsCome = !isBehindObstacle && SummonerController::IsEngaged();
    if (!canUnitsCome) return;

    // The enemy itself also stands on a battle point. If it has none yet, it takes the nearest free one.
    BattlePoint* pointUnderEnemy = life.targetSurroundPos ? life.targetSurroundPos : life.ownBattlePoint;
    if (!pointUnderEnemy) {
        CurBattlePoint(GameController::GetNearestBattlePoint(here, /*maxSummonerDistance=*/0));  // 0: at any distance
        pointUnderEnemy = life.ownBattlePoint;
    }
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

/// Despite its name, returns whether the enemy still has to fade in, or is fading in now.
bool EnemyController::IsFadeOut() const {
    if (!life.spawn) return false;
    // Groups with other spawn modes than Fade_In can fade in, too. Then `isFadedIn` says whether they have finished.
    if (!HasSpawnMode(EnemySpawnMode::Fade_In)) return life.spawn->canFadeIn && !life.isFadedIn;

    // Most enemies must become completely opaque. Others already count as visible at the opacity `minVisibleAlpha`.
    const float neededAlpha = minVisibleAlpha > 0 ? minVisibleAlpha : 1;
    return figure && figure->Alpha() < neededAlpha;
}

/// Whether the figure is so transparent that the enemy counts as invisible. For enemies that cannot make themselves
/// invisible, `minVisibleAlpha` is 0, and the result is always false.
bool EnemyController::IsInvisible() const { return minVisibleAlpha > 0 && figure && figure->Alpha() < minVisibleAlpha; }

/// Whether the enemy still hides in an ambush.
bool EnemyController::IsAmbushing() const { return HasSpawnMode(EnemySpawnMode::Ambush) && !Helper::IsActive(figure); }

/// Whether the enemy belongs to a group that stands or walks about before it attacks, and the countdown to this attack
/// has begun. The countdown of the captain, who leads the group, is enough.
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
