#pragma once

#include <limits>
#include <string>
#include <string_view>
#include <vector>

#include "battlefield/BattlePoint.h"
#include "battlefield/Character.h"
#include "battlefield/LifeRef.h"
#include "core/Const.h"
#include "records/AilmentDetail.h"
#include "records/AnimFramePreset.h"
#include "records/ClassAndSkill.h"
#include "records/LevelUp.h"
#include "records/Skill.h"
#include "records/StatInfo.h"
#include "spells/BaseAbility.h"
#include "units/PlayerLife.h"

class ActiveSkill_Heal;
class BaseSpellBook;
class BaseStaff;
class EnemyController;
class FingerHit;
class LevelUpStarController;
class MobileAttackController;
class ObstacleController;
class PassiveSkill_Detection;
class RangeLineController;
class UnitController;
class UpgradeController;
enum class Emotion;
struct CastSpellInfo;
struct Clip;
struct SwingTimes;

/// A character on the player's side. It is the base class of the summoner, of the units that she summons, and of the
/// NPCs that the stage places. Such a character chooses enemies, walks, fights and gains levels. A follower that falls
/// becomes a ghost until it is revived.
///
/// All units are created at the start of a battle. Unused units are disabled and wait out of sight; a summon enables
/// one of them. All that a unit remembers of its present life is in `life`, which is replaced when the unit is
/// disabled.
class PlayerController : public Character {
public:
    using State = PlayerState;
    using Life = PlayerLife;
    using EnemyHolder = Life::EnemyHolder;
    NESTED_ENUM(UnitType, Follower, NPC)
    using ClassType = PlayerClassType;
    using Enemies = std::vector<EnemyController*>;
    using Points = std::vector<BattlePoint*>;
    using OnEmotion = Event<Emotion>;
    using LevelUpDelegate = Event<PlayerController*>;
    static constexpr float UNLIMITED_RADIUS = std::numeric_limits<float>::infinity();
    static constexpr float MOVE_RANGE_MARGIN = 5;  // units stay this far inside the summoner's move range

    // ---- values from the template; levels and buffs change some of them for one life
    UnitType unitType = UnitType::Follower;
    ClassType classType{};
    UnitCategory unitCategory = UnitCategory::Warrior;
    CharacterDetail characterDetail;
    float aggroLevel = 0;         // melee enemies prefer the unit with the highest value
    float aggroRadius = 0;        // distance at which the unit looks for enemies
    float visionRadiusSmall = 0;  // used instead of visionRadius for slow enemies
    float meleeDashRadius = 0, dashSpeed = 0;
    int tankability = 2;  // how many enemies the unit takes on at once
    std::string battleIdleAnim = "Battle Idle", battleIdleAnimRanged = "Battle Ranged Idle",
                battleWalkAnim = "Battle Walk";
    std::vector<std::string> attackAnims{"Attack"}, criticalAnims{"Critical"}, rangeAttackAnims{"Range Attack"},
        rangeCriticalAnims{"Range Critical"};
    bool dropsItsBow = false;  // uses meleeRadius instead of attackRadius in melee
    std::string meleeHitEffect = "Hit";
    bool meleeHitEffectIsFloor = false;
    std::vector<AnimFramePreset> attackAnimFramePresets;
    std::vector<Skill> skills;
    AilmentDetail passiveSkillAilment;  // caused by attacks, with a chance of passiveSkillChances percent
    float passiveSkillChances = 100;

    /// The values with which every life begins.
    struct InitialValues {
        CharacterDetail characterDetail;
        AttackType attackType = AttackType::Melee;
        float aggroLevel = 0, aggroRadius = 0, attackRadius = 0, speed = 0;
        int tankability = 0;
    };
    InitialValues initialValues;

    Life life;

    // ---- lists of units
    /// The pool: all units except the summoner, in battle or not.
    inline static Registry<PlayerController> followers;
    /// The summoned units that are alive.
    inline static Registry<PlayerController> enabledFollowers;
    inline static Registry<PlayerController> ghostFollowers;
    /// Returns all fighters of the player's side: the summoner, the living followers, then the activated NPCs.
    static std::vector<PlayerController*> EnabledPlayers();
    static PlayerController* LowestHpEnabledPlayer();
    static bool HasFollower(ClassType type);
    static int EnabledFollowerCount(UnitCategory category);
    static std::vector<PlayerController*> GetDisabledFollowers(ClassType type);
    static PlayerController* UnitWithSummonSlot(const SummonSlot* slot, const PlayerController* except = nullptr);
    /// Whether all followers walk with the summoner. Also true if there are no followers.
    static bool FollowersAreWalkingWithSummoner();
    static bool FollowersAreInSummonSlot();
    /// Whether the selected unit is gaining a level. Other followers are not checked.
    static bool FollowersAreLevellingUp();

    bool IsSummoner() const { return classType == SUMMONER; }
    bool IsNPC() const { return unitType == UnitType::NPC; }
    /// Returns the name of the class, such as "Knight2".
    std::string ClassName() const;
    /// Returns the class without its tier: "Knight" for both Knight and Knight2.
    static std::string ClassNameFix(ClassType type);
    static ClassType ClassTypeFix(ClassType type);
    /// Describes what the unit is doing, for the developer overlay.
    std::string CurrentActivity();

    // ---- summons and dismissal (PlayerController.Summoning.cpp)
    /// Summons the first unused unit of this class that the summoner can pay for. Without a battle point the unit
    /// appears at its slot.
    static void SummonFollower(ClassType type, SummonSlot* slot, BattlePoint* battlePoint);
    /// Places a unit in a slot before the battle starts. This costs no mana.
    static void ManualSummonFollower(ClassType type, SummonSlot* slot);
    /// Makes the unit appear. After `joinDelay` seconds it joins the followers.
    Sequence Summoned(float joinDelay);
    /// Fires when a summoned unit has joined the followers.
    inline static Event<PlayerController*> onFollowerJoined;
    /// An invisible object that marks the unit's destination.
    Ref<Object> moveToPointGo;
    SummonSlot* AssignedSummonSlot() const { return life.summonSlot; }
    void AssignedSummonSlot(SummonSlot* slot);
    /// Returns the position of the unit's slot, or a position in front of the obstacle that blocks the way to the slot.
    vec3 FormationPosition() const;
    static void DisableSelectedFollower();
    /// Dismisses the unit and refunds half of the mana that it has cost.
    void DisableFollower();
    int DismissalRefund();

    // ---- levels (PlayerController.Levels.cpp)
    int Level() const { return life.level; }
    void Level(int level) { life.level = level; }
    LevelUpDelegate LevelUpEventHandler;
    /// Returns the changes that a level brings, or null if the unit has no such level. Also returns null if the stage
    /// does not allow the level, unless `ignoreStageLimit` is true.
    const LevelUp* GetLevelUpSetting(int level, bool ignoreStageLimit = false) const;
    static int ManaRequiredForLevelUp(const LevelUp& levelUp, const PlayerController* unit);
    bool CanUpgrade() const;
    /// Buys the next level for the selected unit. Then the level-up card is shown, if there is an interface.
    static void LevelUp_Player();
    /// Plays the level-up that LevelUp_Player has bought. Called by the listener of `onLevelUpStep` when it has shown
    /// the level-up card.
    void LevelUpPlayer();
    /// The steps of a level-up. Bought: the listener shows the level-up card, then calls `LevelUpPlayer`. Shows: the
    /// animation starts. Grown: the stats have changed. Settled: all changes are visible. Over: the battle continues.
    NESTED_ENUM(LevelUpStep, Bought, Shows, Grown, Settled, Over)
    inline static Event<PlayerController*, LevelUpStep> onLevelUpStep;
    /// Raises an NPC to a level at once, without cost or animation.
    void LevelUpStatic(int level);
    /// Returns the stats that the unit will have after a level, including the upgrades that the player has bought.
    CharacterDetail StatsAfterLevelUp(const LevelUp& level) const;
    /// Fires when bought upgrades have been applied to a unit. The flags in its `life`, such as `healthIsUpgraded`,
    /// tell which stats have just been raised.
    inline static Event<PlayerController*> onUpgradesApplied;

    // ---- selection and markers (PlayerController.Selection.cpp)
    /// Returns the character that a touch at this point selects, or null.
    static PlayerController* SelectPlayer(vec3 hitPoint);
    /// Measures how well a touch at this point hits the unit's figure.
    FingerHit HitByTouch(vec3 touchPoint) const;
    /// The selected unit, which waits for orders, or null. This is part of the player's intent (Intent.h).
    static PlayerController* ChosenUnit();
    static void ChosenUnit(PlayerController* unit);
    void EnableChosenUI(bool show);
    void EnableMoveTargetSprite(bool show, vec3 position = {});
    void DisableAllStateSprites();
    /// Flashes the sprite in a colour. Does nothing while another flash is running.
    void TintMainSprite(Color color, float seconds);
    void CancelTintMainSprite();
    OnEmotion onEmotion;

    // ---- the player's orders (PlayerController.Orders.cpp)
    /// Whether the player can send the unit somewhere.
    bool CanTakeOrders() const { return !IsSummoner() && !IsNPC(); }
    /// The selected unit while the player drags it to a new place, otherwise null.
    static PlayerController* ChosenToMoveUnit();
    static void SetChosenToMoveUnit(PlayerController* unit);
    /// Sends the selected unit to the free place nearest to a point. A busy unit goes there later.
    static void ChosenToMoveTo(vec3 point);
    /// Fires when a unit has started to carry out a move order.
    inline static Event<PlayerController*> onUnitSent;
    static bool IsNearOtherFollowersMoveToPoint(vec3 point);
    /// The place to which the unit will go when it is no longer busy, or null. A new order replaces the old one.
    BattlePoint* GetQueue() const { return life.queuedMovePoint; }
    void AddToChosenToMoveQueues(BattlePoint* battlePoint) { life.queuedMovePoint = battlePoint; }
    bool ForceStopMoveToTarget() const { return life.forceStopMoveToTarget; }
    void ForceStopMoveToTarget(bool stop) { life.forceStopMoveToTarget = stop; }
    /// True while the unit carries out a move order, and for some seconds after that.
    bool ManuallyMoved() const { return life.manuallyMoved; }
    void ManuallyMoved(bool moved);
    /// Moves the unit to another slot. If that slot is taken, the two units change places. They appear there at once
    /// with `moveInstantly`; otherwise they walk.
    void Reposition(SummonSlot* slot, bool moveInstantly);

    // ---- states: what happens in each frame; derived classes choose the next state (PlayerController.Movement.cpp)
    State CurrentState() const { return life.state; }
    virtual void CurrentState(State state) { life.state = state; }
    bool IsMovingAway() const { return life.state == State::MoveToMoveTarget; }
    bool IsWalkingWithSummoner() const { return life.state == State::WalkWithSummoner; }
    bool IsIdle() const;

    // ---- movement
    void Move(vec3 point, float moveSpeed);
    void UnitMove(vec3 delta);
    bool CanMove() const { return life.canMove; }
    void CanMove(bool canMove) { life.canMove = canMove; }
    vec3 MoveToTarget() const { return life.moveToTarget; }
    void MoveToTarget(vec3 point) { life.moveToTarget = point; }
    /// Whether the unit stands at this point. The tolerance is a circle, unlike attack ranges, which are ellipses.
    bool IsAt(vec3 point, float radius = Const::ColRadius) const;

    // ---- facing: 1 to the right, -1 to the left
    int CurrentDirection() const;
    void Face(vec3 point) { SetFacingScale(ViewDirection(point)); }
    void CheckFacingScale();
    int ViewDirection(vec3 point) const;
    int ViewDirection(const Object* target) const { return ViewDirection(target->Position()); }

    // ---- places to stand (PlayerController.Places.cpp)
    BattlePoint* CurBattlePoint() const { return life.battlePoint; }
    void CurBattlePoint(BattlePoint* point);
    /// Takes the nearest free place.
    void SetCurrentBattlePoint();
    const std::vector<Ref<BattlePoint>>& SurroundPoints() const final { return life.surroundPoints; }
    void SurroundPoints(const Points& points) { life.surroundPoints.assign(points.begin(), points.end()); }
    void ArrangeSurroundPoints();
    void ClearSurroundPoints();
    /// Returns the nearest free place for an enemy that wants to fight this unit, or null. If all surrounding places
    /// are taken, it may be a place one step further away.
    BattlePoint* GetNearestSurroundPos(vec3 enemyPosition) const;
    /// Adds a place to the surrounding places of the unit. Called when all of these are taken, and an enemy fights the
    /// unit from a place that is one step further away.
    void AddSurroundPoint(BattlePoint* point);
    /// Returns the free place next to an enemy from which this unit can fight it, or null.
    BattlePoint* GetNearestEnemySurroundPoint(EnemyController* enemy) const;
    /// Returns the surrounding places of the summoner and of all followers.
    static Points AllSurroundPoints();

    // ---- targeting (PlayerController.Targeting.cpp)
    Object* CurTarget() const { return life.curTarget; }
    void CurTarget(Object* target);
    EnemyController* CurEnemy() const { return life.curEnemy; }
    /// Chooses an enemy by the rules of the unit's category: warriors prefer strong enemies, for example. Returns null
    /// if there is none.
    EnemyController* FindEnemy();
    // The enemies that the unit has taken on, at most `tankability`.
    const Registry<EnemyController>& HandlingEnemies() const { return life.handlingEnemies; }
    Enemies HandlingEnemyList() const;
    bool IsHandlingEnemy(const EnemyController* enemy) const { return life.handlingEnemies.Has(enemy); }
    void AddToHandlingEnemies(EnemyController* enemy);
    void AddToHandlingEnemies_MobileAttacker(EnemyController* enemy);
    void RemoveFromHandlingEnemies(EnemyController* enemy) { life.handlingEnemies.Remove(enemy); }
    void ClearHandlingEnemies() { life.handlingEnemies.Clear(); }
    /// Removes an enemy that has left the battle from all lists of this unit. The same object may return as a different
    /// enemy.
    void ForgetEnemy(EnemyController* enemy);
    bool HaveSpaceToAttack() const;
    bool DontHaveSpaceAndNotHandlingEnemy(const EnemyController* enemy) const;
    bool EnemyIsUnreachable(const EnemyController* enemy) const;
    /// Whether the point is beyond the obstacle in the summoner's way.
    bool AtObstacleDirection(vec3 point) const;
    /// Returns the nearest enemy within the radius that can be attacked, or null. With `skipEnemiesWithoutRoom`, leaves
    /// out enemies whose surrounding places are all taken.
    EnemyController* GetNearestEnemy(const Enemies& list, float radius = UNLIMITED_RADIUS,
                                     bool skipEnemiesWithoutRoom = false) const;
    /// Returns the first enemy of the list that is in attack range, or null.
    EnemyController* GetEnemyInRange(const Enemies& list) const;

    // ---- ranges: ellipses on the ground
    float AttackRadius() const { return (attackRadius + life.modAttackRadius) * life.mtpAttackRadius; }
    /// Like AttackRadius, but returns `meleeRadius` while a unit with `dropsItsBow` fights in melee.
    float ActiveAttackRadius() const;
    /// Returns the range in which the unit attacks in melee.
    float ActiveMeleeRadius() const;
    static bool TargetIsInRange(vec3 target, vec3 center, float radius);
    bool EnemyIsInRange(const EnemyController* enemy, float radius) const;
    /// Whether the edge of the enemy's body is within the radius. EnemyIsInRange checks the enemy's position instead.
    static bool EnemyColliderIsInRange(EnemyController* enemy, vec3 center, float radius);

    // ---- the fight (PlayerController.Combat.cpp, PlayerController.Strikes.cpp)
    bool IsBattling() const { return life.isBattling; }
    void IsBattling(bool battling) { life.isBattling = battling; }
    bool IsCastingSpell() const { return life.isCastingSpell; }
    void StartBattleSequence();
    /// A shot that a unit fires, as the listeners of OnShootingProjectile see it. The damage of a miss is 0.
    struct Shot {
        static constexpr float MISS_DISTANCE = 5;  // distance from the target at which a miss lands
        LifeRef<EnemyController> enemy;
        int damage = 0;
        std::string sound;
        vec3 from{0}, to{0};
    };
    using OnShootingProjectileEvent = Event<PlayerController*, const Shot&>;
    OnShootingProjectileEvent OnShootingProjectile;
    /// Fires a projectile. Returns the seconds by which its start animation delays the hit.
    float FireProjectile(vec3 from, vec3 to, const EnemyController* enemy, float flightSeconds, bool willHit) const;
    /// Fires in each frame in which the unit can act.
    Event<PlayerController*> onActiveFrame;
    /// Fires in each frame while the unit walks with the summoner. A listener can make it attack on the way.
    Event<PlayerController*> OnFindEnemyAndAttack;
    void OnFindEnemyAndAttackEvent() { OnFindEnemyAndAttack(this); }
    /// Plays the clip in which the unit draws its weapon or puts it away. Then changes to the state `nextState`:
    /// `Start(SwordPlay(raiseWeaponAnim, State::Idle))`
    Sequence SwordPlay(std::string clip, State nextState);
    void Win();
    float GetAttackRadius() override { return AttackRadius(); }
    float GetMeleeWeaponDamage() override;
    float GetRangeWeaponDamage() override;

    // ---- health (PlayerController.Health.cpp)
    int CurrentHealth() const { return characterDetail.health; }
    void CurrentHealth(int health);
    int OriginalHealth() { return characterDetail.Health(); }
    float HealthRatio() { return static_cast<float>(CurrentHealth()) / static_cast<float>(OriginalHealth()); }
    /// Takes health from the unit. The summoner also loses a point of experience, unless `keepExp` is true.
    void DecrementHealth(int amount, bool keepExp = false);
    void DecrementHealth(int amount, EnemyController* attacker, bool isRangeAttack);
    /// Deals damage like the overload above. Also plays the hurt clip and shows the hit effect, either on the unit's
    /// body or on the ground.
    void DecrementHealth(int amount, EnemyController* attacker, bool isRangeAttack, const std::string& hitEffectName,
                         bool isEffectOnGround);
    void ReduceHealth(const DamageInfo& damageInfo) override;
    /// Returns the damage after defence, or 0 if the unit dodges. `randEvadeValue` decides whether it dodges; the
    /// overload without this parameter draws a random value.
    int AttackModifier(int amount, CombatType combatType, float randEvadeValue, bool isRangeAttack, bool canDodge);
    int AttackModifier(int amount, CombatType combatType, bool isRangeAttack, bool canDodge);
    void IncrementHealth(int amount);
    static void IncrementHealthForAll(int amount);
    void FullHeal() { CurrentHealth(OriginalHealth()); }
    /// Fully heals the summoner and all living followers.
    static void FullHealAll();
    /// Like FullHealAll, but also fills the health bars at once, without an animation, and hides them.
    static void FullHealAllDirect();
    void Healed();
    float GetCurrentHp() override { return static_cast<float>(CurrentHealth()); }

    // ---- ailments and buffs (PlayerController.Ailments.cpp)
    StatusAilment CurrentAilment() const { return life.ailment.ailmentType; }
    /// Starts an ailment; `Normal` ends the present one. If `detail` is null, the game's default values for this
    /// ailment are used.
    void SetStatusAilment(StatusAilment ailment, const AilmentDetail* detail = nullptr);
    AnimatedSprite* AilmentAnim() const { return ailmentSprite; }
    void CheckStatusAilment();
    bool CanMoveWithAilment() const { return AbleToMove() && (IsGhost() || life.ailment.canMove); }
    /// Whether enemies can choose this unit as their target.
    bool IsAttackAble() const { return life.modIsUnitAttackAble && !life.isReviving; }
    void AddStat(const StatInfo& statInfo) override;
    void RemoveStat(const StatInfo& statInfo) override;
    bool GetIsBoss() const override { return false; }

    // ---- death and revival (PlayerController.Death.cpp)
    virtual void CheckHealth();
    bool IsDead() const { return life.isDead; }
    void IsDead(bool isDead);
    bool GetIsDead() const override { return IsDead(); }
    bool IsGhost() const { return life.isGhost; }
    void IsGhost(bool isGhost) { life.isGhost = isGhost; }
    /// Turns a ghost into a living unit. `playSound` is false when the summoner revives all ghosts at once: then one
    /// sound is played for all of them.
    void Revive(bool playSound);

    // ---- components; null if the template does not have them
    BoxCollider* ColliderComp() { return CachedBoxCollider(); }
    UnitController* UnitComp() const { return parts.unit; }
    BaseStaff* PlayerStaff() const { return parts.staff; }
    ActiveSkill_Heal* HealSkill() const;
    PassiveSkill_Detection* DetectionSkill() const;
    UpgradeController* UpgradeComp() const { return parts.upgrades; }
    MobileAttackController* MobileAttack() const;

    // ---- life cycle; derived classes implement OnFrame
    void OnCreated() override;
    void OnEnabled() override;
    void OnStarted() override;
    void OnDisabled() override;
    void OnDestroyed() override;
    /// Prepares the character for a new life.
    virtual void Setup();
    virtual void CheckSpritesSortingOrder();
    /// Whether the character must not act now: during a pause, a level-up, or while a card is shown.
    bool SkipEnabled() const;

    // ---- clips that all characters have
    static constexpr const char *STR_IDLE = "Idle", *STR_SUMMON = "Summon", *STR_LEVEL_UP = "Level Up",
                                *STR_WIN = "Win", *raiseWeaponAnim = "Raise Weapon", *lowerWeaponAnim = "Keep Weapon";

    // ---- for later (spare/PlayerController.cpp)
    /// A move order that waits until its unit is no longer busy.
    struct ChosenToMoveQueue {
        PlayerController* player;
        BattlePoint* moveToPoint;
    };
    /// Returns the waiting orders of all units.
    static std::vector<ChosenToMoveQueue> chosenToMoveQueues();
    static int ClassTypeCount();
    static int FollowerAmount(ClassType type);
    static int FollowerAmount(AttackType type);
    /// Returns the first unit of this class in the pool, in battle or not. Returns null if there is none.
    static PlayerController* GetFollower(ClassType type);
    /// Returns the followers of this class, without this unit.
    std::vector<PlayerController*> GetFollowers(ClassType type) const;
    /// Whether another follower is fighting or on its way to a fight.
    bool FollowersAreEngaged() const;
    bool FollowersAreEngaged(AttackType type) const;
    bool IsNearFollower(const PlayerController* unit) const;
    /// Whether the unit is on its way to a place or an enemy. Walking with the summoner does not count.
    bool IsMoving() const;
    /// Whether another follower is attacking this enemy, or has taken it on as one of its next opponents.
    bool ComradeIsAttacking(const EnemyController* enemy) const;
    bool ComradeIsAttacking(const EnemyController* enemy, AttackType type) const;
    /// Returns the enemies that this unit has taken on and that are attacking it.
    Enemies HandlingAttackSelfEnemies() const { return GetHandlingAttackSelfEnemies(); }
    /// Returns the given list. Appends the enemy if it can be attacked and is within the radius.
    Enemies AddEnemyInEnemies(Enemies list, EnemyController* enemy, float radius) const;
    /// Returns the nearest enemy, even if it cannot be attacked now.
    EnemyController* GetNearestEnemyBasedDist(const Enemies& list) const;
    EnemyController* GetNearestEnemyTrap(Enemies list, float radius = UNLIMITED_RADIUS) const;
    /// Returns an enemy in attack range whose target is null, this unit or the summoner. Returns null if there is none.
    EnemyController* CheckForNearbyAvailableEnemy() const;
    bool HasAttackAnimFramePreset(const std::string& clip) const { return GetAttackAnimFramePreset(clip); }
    static bool hasReadiedSpells(const std::vector<Ref<BaseSpellBook>>& books) { return !books.empty(); }
    /// Casts a spell during a fight. The caller passes all spell books that are ready, and the first one is cast.
    Sequence DoCastSpell(Ref<EnemyController> enemy, std::vector<Ref<BaseSpellBook>> books,
                         CastSpellInfo castSpellInfo);
    /// Waits for the cooldown after a cast. Does not wait if no enemy is left.
    Sequence WaitForCoolDownSpeed(Ref<EnemyController> enemy);
    /// Returns where the unit's shots start, for its present direction.
    vec3 CurrentShootPos() const;
    /// Returns the horizontal part of the direction to a point, from -1 (left) to 1 (right). ViewDirectionUpSoft
    /// returns the vertical part, from -1 (down) to 1 (up).
    float ViewDirectionSoft(vec3 point) const;
    float ViewDirectionUpSoft(vec3 point) const;
    /// Whether the target is to the left or right of the unit, and not far up the screen.
    bool InViewDirection(const Object* target) const;
    bool MoveTargetSpriteIsActive() const;
    /// Resets all multipliers that levels have set.
    void ResetMultipliers();
    /// Moves the figure and its effects back to ground level.
    void ResetSpritesPos();
    // Each sets one channel of the figure's colour.
    void ChangeSpriteColor_r(float value);
    void ChangeSpriteColor_g(float value);
    void ChangeSpriteColor_b(float value);
    void ChangeSpriteColor_a(float value);

protected:
    // ---- states: what happens in each frame; derived classes choose the next state (PlayerController.Movement.cpp)
    void State_WalkWithSummoner();
    void State_Idle();
    void State_Any_Wander();
    void State_MoveToEnemy();
    void State_MoveToMoveTarget();
    void State_MoveToBattlePoint();
    /// Called in every frame of a unit, in any state. Checks its enemies, ailment, health and direction. The summoner
    /// does not call this function; she makes some of these checks herself.
    void RunCommonChecks();
    /// Updates the health bar and the level-up arrow, also while the unit must not act.
    void UpdateStatusDisplay();
    /// Plays a basic clip once it has been requested in two frames in a row. This prevents flickering when a unit
    /// cannot reach an enemy and switches between walking and standing.
    void PlayClipWithoutFlicker(std::string_view clip);
    /// Whether a sequence is running that will set the next state.
    bool IsBusy() const;
    void RecalculateSpeed();
    bool IsDashing() const;

    // ---- move orders and places (PlayerController.Orders.cpp, PlayerController.Places.cpp)
    /// Moves `moveToPointGo` to this position. If `parent` is null, the object keeps its parent.
    void SetMoveToPoint(vec3 position, Object* parent = nullptr);
    /// Starts a waiting move order. Returns false if there is none.
    bool HasChosenToMoveQueue();
    float ManualMoveTimer() const { return life.manualMoveTimer; }
    void ManualMoveTimer(float seconds);
    /// Returns a free place from which the unit can reach the target, or null. Searches in up to `searchSteps` steps:
    /// in the direction of the target, then on its side, then everywhere.
    BattlePoint* FindBattlePointAlgorithm(vec3 target, int searchSteps = 3) const;
    /// Like FindBattlePointAlgorithm, but the unit may not be able to reach the target from the returned place.
    BattlePoint* FindBattlePointAlgorithm_v2(vec3 target, int searchSteps = 3) const;

    // ---- targeting (PlayerController.Targeting.cpp)
    EnemyController* FindEnemyAlgorithm_Sub();
    /// Returns a better enemy to fight, or the given one.
    EnemyController* State_MoveToEnemy_Retarget(EnemyController* enemy);
    void CheckHandlingEnemies();
    /// Makes the unit ignore an enemy for a moment, because there is no free place next to it.
    void HoldEnemy(EnemyController* enemy);
    void CheckOnHoldEnemies();
    bool DetectionUnitDetectedTarget();

    // ---- the fight (PlayerController.Combat.cpp)
    bool CanBattle() const { return !IsBattling() && CanAttackWithAilment(); }
    void StartBattleObstacleSequence();
    void StopBattleSequence();
    void LeaveBattleState();
    void AfterBattleAnim(bool isRanged);
    /// Casts one spell, then starts a waiting move order.
    Sequence DoCastSpellSimple(Ref<BaseSpellBook> book, CastSpellInfo castSpellInfo);

    // ---- stats and effects
    /// Applies the upgrades of the present level, and after them the upgrades that the player has bought.
    void StatUp(bool ignoreStageLimit);
    /// Plays a hit effect once. Returns its length in seconds.
    float HitEffect(const std::string& effectName, bool isOnGround);
    /// Creates the range line on the first call.
    RangeLineController* RangeLine();

    // ---- behaviour that differs for NPCs
    virtual bool IsTowerNPC() const { return false; }
    virtual bool ActorIsImmortal() const { return false; }
    /// Only for NPCs: returns true while the NPC must first walk to its place before it can fight.
    virtual bool CheckCurBattlePoint() { return false; }
    /// Called when the unit is about to leave the battle.
    virtual void RemoveThisNPC() {}

private:
    struct Parts {
        Ref<UnitController> unit;
        Ref<UpgradeController> upgrades;
        Ref<BaseStaff> staff;
        Abilities abilities;
        Ref<LevelUpStarController> levelUpStars;
        Ref<AnimatedSprite> healAffected, moveTargetArrow, moveTargetCircle, upgradableSign;
        Ref<RangeLineController> rangeLine;
        int tintTween = Tween::NONE;
    };
    Parts parts;

    // ---- life cycle
    void ResetLife();
    void ResetOtherStats();
    void PrepareSummon(SummonSlot* slot);
    void EnableWithUpgrades();
    void RemoveFromBattle(bool refundMana);
    Sequence Disable_c(bool refundMana);

    // ---- levels
    /// Applies the upgrades that the player has bought. With `replacementsOnly`, applies only those that replace a
    /// value, not those that add to it or multiply it.
    void UpgradePlayer(bool replacementsOnly);
    void UpgradePlayerStats(const LevelUp::UpgradeSetting& setting, bool useUnitMultiplier, bool replacementsOnly);
    void CheckUpgradable();
    Sequence PreLevelUp();
    Sequence LevelUp_c();
    Sequence PlayLevelUpEffects();
    Sequence AnimateRangeGrowth(float oldRadius);
    void OnLevelUp();

    // ---- movement
    void ChosenToMoveTo2(BattlePoint* battlePoint);
    int ViewDirectionUp(vec3 point) const;

    // ---- targeting
    EnemyController* FindEnemyAlgorithm_Warrior();
    EnemyController* FindEnemyAlgorithm_Stealth();
    EnemyController* FindEnemyAlgorithm_Ranged();
    bool CanAddToHandlingEnemies(EnemyController* enemy);
    /// Adds an enemy to those that the unit has taken on. If the list is full, the new enemy replaces the furthest one.
    void AddToHandlingEnemiesForce(EnemyController* enemy);
    /// Clears the list of enemies that the unit has taken on. Those that attack the unit choose a new target.
    void ResetHandlingEnemiesTarget();
    bool HandlingMeleeEnemiesAreCleared() const;
    /// Returns the enemies within the radius that this unit has taken on and that are attacking it.
    Enemies GetHandlingAttackSelfEnemies(float radius = UNLIMITED_RADIUS) const;
    void CheckUnreachableEnemies();
    void AddToUnreachable(EnemyController* enemy);
    bool IsHoldingEnemy(const EnemyController* enemy) const;
    // Of equal enemies the first one is returned; null if the list is empty.
    EnemyController* GetHighestHpEnemy(const Enemies& list) const;
    EnemyController* GetLowestHpEnemy(const Enemies& list) const;
    EnemyController* GetFurthestEnemy(const Enemies& list) const;

    // ---- fights
    /// The result of a melee attack or a shot. It is decided when the attack starts, and takes effect when the attack
    /// lands.
    struct Blow {
        LifeRef<EnemyController> enemy;
        Ref<ObstacleController> obstacle;
        vec3 aimPoint{0};
        int damage = 0;
        bool isRanged = false, isAccurate = true, isCritical = false, skipsCoolDown = false;
        float coolDown = 0;
        std::string clip, sound;
    };
    Sequence Battle();
    Sequence Win_c();
    EnemyController* ChooseEnemyToFight();
    EnemyController* KeepOrReplaceEnemy(EnemyController* enemy);
    bool CannotReachAttacker(const EnemyController* enemy) const;
    static bool IsWorthFighting(const EnemyController* enemy);
    bool IsInMeleeRange(const EnemyController* enemy) const;
    bool BreakOutOfBattle(const Object* target, const EnemyController* enemy);
    bool HasLostBattlePoint(bool isFightingObstacle) const;
    bool CurBattlePointInRangeWithTarget(const EnemyController* enemy) const;
    bool CheckCanCoolDown(const EnemyController* enemy) const;
    bool CanCoolDownAfterBattle(float radius) const;
    bool TrySwitchToMelee(const EnemyController* enemy);
    Sequence Battle_Obstacle();
    bool ShouldKeepAttackingObstacle(const ObstacleController* obstacle);
    Blow PrepareBlow(EnemyController* enemy);
    Blow PrepareBlow(ObstacleController* obstacle);
    std::string ChooseAttackClip(const EnemyController* enemy, bool isRanged);
    // Return a random clip, or the first one while the unit cannot move.
    std::string Battle_SelectAttackAnim() const;
    std::string Battle_SelectAttackAnim_Ranged() const;
    /// Returns an empty string if the unit has no such clip.
    std::string Battle_SelectCriticalAttackAnim(bool isInMeleeRange) const;
    bool Battle_CanCriticalAttack(EnemyController* enemy, int amount, float randEvadeValue, bool isRangeAttack) const;
    SwingTimes StartAttackClip(const Blow& blow);
    std::vector<float> CalculateDamageTimes(const std::string& clip, float durationScale) const;
    const AnimFramePreset* GetAttackAnimFramePreset(const std::string& clip) const;
    void LandBlow(const Blow& blow);
    void Battle_MeleeAttack(const Blow& blow);
    Sequence Battle_RangeAttack(Blow blow);
    void LandShot(const Blow& blow);
    void TryCauseAilment(EnemyController* enemy) const;
    void DealDamage(const Blow& blow, const std::string& effect, bool isEffectOnGround);
    void Battle_SplashDamage(const Blow& blow);
    void Battle_MeleeAttack_Obstacle(const Blow& blow);
    Sequence Battle_RangeAttack_Obstacle(Blow blow);
    static vec3 ShotEndPosition(const Blow& blow);
    void ShowCritical(const Blow& blow) const;
    void ShowMissOrDodge(const EnemyController* enemy, bool isDodged) const;
    /// Returns where shots start when the unit faces this direction.
    vec3 GetShootPosDir(int direction) const;
    Ref<BaseSpellBook> FindReadySpellBook(CastSpellInfo& info);
    /// Called when other code has stopped all sequences of the unit's staff.
    void OnStaffStopAllSequences(BaseStaff* staff);

    // ---- health
    void StaticTriggerCheck(AttackType attackerType) const;
    void RegenerateHealthTravel();
    Sequence Hurt();
    /// Whether the unit is neither stunned nor casting a spell.
    bool AbleToMove() const { return life.stunCount == 0 && !life.isCastingSpell; }
    bool CanAttackWithAilment() const { return life.stunCount == 0 && life.ailment.canAttack; }
    void EndAilment();
    void ResetCurrentStatusAilment();
    void PlayAilmentAnim_disable(const std::string& clip, bool isOnGround, bool hideAtEnd);
    void OnAilmentClipCompleted(AnimatedSprite* sprite, const Clip* clip);
    void Entangled();
    void EntangledEffect(float factor);
    void ApplyOrRevertBuff(const StatInfo& statInfo, bool isApplied);
    void Stun(bool isStunned);
    void Died();
    Sequence DeadAndTurnToGhost();
    void AnimateGhostRising();
    void OnSpriteScaleYChanged(float scaleY);
    void OnSpritePosZChanged(float height);
    void BecomeGhost();
    Sequence PostRevive(bool playSound);

    DESCRIBE(PlayerController, (Character), unitType, classType, unitCategory, characterDetail, aggroLevel, aggroRadius,
             visionRadiusSmall, meleeDashRadius, dashSpeed, tankability, battleIdleAnim, battleIdleAnimRanged,
             battleWalkAnim, attackAnims, criticalAnims, rangeAttackAnims, rangeCriticalAnims, dropsItsBow,
             meleeHitEffect, meleeHitEffectIsFloor, attackAnimFramePresets, skills, passiveSkillAilment,
             passiveSkillChances, ClearSurroundPoints, CurrentActivity, OriginalHealth)
};
