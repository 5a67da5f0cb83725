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

/// A character on the player's side: the summoner, a unit that she has summoned, or an NPC that the stage places. This
/// base class lets the character choose enemies, walk, fight and gain levels. In most game modes, a unit that falls
/// follows the summoner as a ghost until it is revived.
///
/// All units are created at the start of a battle, and stay disabled until they are needed. `life` contains the state
/// of a unit in the battle. It is reset when the unit leaves the battle.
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
    /// A unit that walks to an enemy stops this many world units before the edge of the summoner's move range. The move
    /// range is the area around her into which the player can send units.
    static constexpr float MOVE_RANGE_MARGIN = 5;

    // ---- values from the template; levels and buffs change some of them for one life
    UnitType unitType = UnitType::Follower;
    ClassType classType{};
    UnitCategory unitCategory = UnitCategory::Warrior;
    CharacterDetail characterDetail;
    float aggroLevel = 0;   // melee enemies prefer the unit with the highest value
    float aggroRadius = 0;  // world units; the unit prefers enemies that are nearer than this
    /// When a melee unit and a slow enemy walk towards each other, the unit stops at this distance, in world units, and
    /// lets the enemy come. For fast enemies, `visionRadius` is used instead.
    float visionRadiusSmall = 0;
    float meleeDashRadius = 0;  // world units; the unit dashes to a place or an enemy that is nearer than this
    float dashSpeed = 0;        // world units per second; 0: the unit never dashes
    int tankability = 2;        // how many enemies the unit can take on at the same time
    std::string battleIdleAnim = "Battle Idle", battleIdleAnimRanged = "Battle Ranged Idle",
                battleWalkAnim = "Battle Walk";
    std::vector<std::string> attackAnims{"Attack"}, criticalAnims{"Critical"}, rangeAttackAnims{"Range Attack"},
        rangeCriticalAnims{"Range Critical"};
    bool dropsItsBow = false;  // the unit puts its bow away for melee; its attack range is then `meleeRadius`
    std::string meleeHitEffect = "Hit";
    bool meleeHitEffectIsFloor = false;
    std::vector<AnimFramePreset> attackAnimFramePresets;
    std::vector<Skill> skills;
    AilmentDetail passiveSkillAilment;  // an ailment that the unit's attacks can cause
    float passiveSkillChances = 100;    // the chance, in percent, that an attack causes `passiveSkillAilment`

    /// The values that a unit has when it enters the battle. Levels and buffs can change them later.
    struct InitialValues {
        CharacterDetail characterDetail;
        AttackType attackType = AttackType::Melee;
        float aggroLevel = 0, aggroRadius = 0, attackRadius = 0, speed = 0;
        int tankability = 0;
    };
    InitialValues initialValues;

    Life life;

    // ---- lists of units
    /// All units except the summoner: those on the battlefield, including NPCs, and those that can still be summoned.
    inline static Registry<PlayerController> followers;
    /// The summoned units that are alive.
    inline static Registry<PlayerController> enabledFollowers;
    inline static Registry<PlayerController> ghostFollowers;
    /// Returns the fighters of the player's side: the summoner, her living followers, and the NPCs that can fight now.
    /// NPCs that are towers are left out, because enemies never attack them.
    static std::vector<PlayerController*> EnabledPlayers();
    static PlayerController* LowestHpEnabledPlayer();
    static bool HasFollower(ClassType type);
    static int EnabledFollowerCount(UnitCategory category);
    static std::vector<PlayerController*> GetDisabledFollowers(ClassType type);
    static PlayerController* UnitWithSummonSlot(const SummonSlot* slot, const PlayerController* except = nullptr);
    /// Whether all followers walk with the summoner. Also true if there are no followers.
    static bool FollowersAreWalkingWithSummoner();
    static bool FollowersAreInSummonSlot();
    /// Despite its name, tells whether the selected character is gaining a level. This can also be the summoner.
    static bool FollowersAreLevellingUp();

    bool IsSummoner() const { return classType == SUMMONER; }
    bool IsNPC() const { return unitType == UnitType::NPC; }
    /// Returns the name of the class, such as "Knight2".
    std::string ClassName() const;
    /// Returns the class without its tier: "Knight" for both Knight and Knight2.
    static std::string ClassNameFix(ClassType type);
    /// Returns the lowest tier of the class: Knight for both Knight and Knight2.
    static ClassType ClassTypeFix(ClassType type);
    /// Describes what the unit is doing, for the developer overlay.
    std::string CurrentActivity();

    // ---- summons and dismissal (PlayerController.Summoning.cpp)
    /// Summons a unit of this class, if the summoner has enough mana. `slot` is the unit's place beside the summoner.
    /// The unit appears at `battlePoint`, or in its slot if `battlePoint` is null.
    static void SummonFollower(ClassType type, SummonSlot* slot, BattlePoint* battlePoint);
    /// Places a unit in this slot beside the summoner before the battle starts. This costs no mana.
    static void ManualSummonFollower(ClassType type, SummonSlot* slot);
    /// Makes a summoned unit appear. After `joinDelay` seconds the unit begins to act: it walks with the summoner, or
    /// joins her fight.
    Sequence Summoned(float joinDelay);
    /// Fires when a summoned unit has appeared and begins to walk or fight.
    inline static Event<PlayerController*> onFollowerJoined;
    /// An invisible object that marks the unit's destination.
    Ref<Object> moveToPointGo;
    SummonSlot* AssignedSummonSlot() const { return life.summonSlot; }
    void AssignedSummonSlot(SummonSlot* slot);
    /// Returns the position of the unit's slot, which is its place beside the summoner. If that place is inside or just
    /// behind an obstacle, returns a position in front of the obstacle.
    vec3 FormationPosition() const;
    static void DisableSelectedFollower();
    /// Removes the unit from the battle, and gives the player half of its price in mana. Called when the player
    /// dismisses the unit. In game modes where fallen units cannot be revived, also called when the unit falls.
    void DisableFollower();
    /// Returns the mana that the player gets back when he dismisses the unit.
    int DismissalRefund();

    // ---- levels (PlayerController.Levels.cpp)
    int Level() const { return life.level; }
    void Level(int level) { life.level = level; }
    /// An event that fires when this unit has gained a level. `LevelUpListener` then teaches the unit the skills of
    /// that level.
    LevelUpDelegate LevelUpEventHandler;
    /// Returns the cost and the upgrades of a level. Returns null if the unit has no such level, or if the stage does
    /// not allow it. With `ignoreStageLimit`, levels that the stage does not allow are returned, too.
    const LevelUp* GetLevelUpSetting(int level, bool ignoreStageLimit = false) const;
    static int ManaRequiredForLevelUp(const LevelUp& levelUp, const PlayerController* unit);
    bool CanUpgrade() const;
    /// Pays for the next level of the selected unit, but does not raise the level yet. The interface first shows a card
    /// with the new level. Then the other function, `LevelUpPlayer`, raises the level.
    static void LevelUp_Player();
    /// Raises the unit's level and stats, with an animation. Does not cost mana: LevelUp_Player has already paid for
    /// the level.
    void LevelUpPlayer();
    /// The steps of a level-up, in their order. Bought: the player has paid. Shows: the animation starts. Grown: the
    /// stats have changed. Settled: the player can see the new stats. Over: the battle continues.
    NESTED_ENUM(LevelUpStep, Bought, Shows, Grown, Settled, Over)
    inline static Event<PlayerController*, LevelUpStep> onLevelUpStep;
    /// Raises an NPC to a level at once, without cost or animation.
    void LevelUpStatic(int level);
    /// Returns the stats that the unit would have with the upgrades of this level. Used to show them before the player
    /// buys the level.
    CharacterDetail StatsAfterLevelUp(const LevelUp& level) const;
    /// Fires when bought upgrades have been applied to a unit. The flags in its `life`, such as `healthIsUpgraded`,
    /// tell which stats have just been raised.
    inline static Event<PlayerController*> onUpgradesApplied;

    // ---- selection and markers (PlayerController.Selection.cpp)
    /// Returns the character that a touch at this point selects, or null.
    static PlayerController* SelectPlayer(vec3 hitPoint);
    /// Returns how near a touch at this point is to the unit's figure. Used to select the nearest of several units.
    FingerHit HitByTouch(vec3 touchPoint) const;
    /// Returns the selected unit, which waits for an order of the player, or null.
    static PlayerController* ChosenUnit();
    static void ChosenUnit(PlayerController* unit);
    void EnableChosenUI(bool show);
    void EnableMoveTargetSprite(bool show, vec3 position = {});
    void DisableAllStateSprites();
    /// Flashes the unit's figure in this colour, which fades away within `seconds`. Does nothing while another flash is
    /// running.
    void TintMainSprite(Color color, float seconds);
    void CancelTintMainSprite();
    OnEmotion onEmotion;

    // ---- the player's orders (PlayerController.Orders.cpp)
    /// Whether the player can select the unit and send it to another place.
    bool CanTakeOrders() const { return !IsSummoner() && !IsNPC(); }
    /// Returns the unit that the player is dragging to a new place, or null.
    static PlayerController* ChosenToMoveUnit();
    /// Called when the player begins to drag this unit. Null ends the drag.
    static void SetChosenToMoveUnit(PlayerController* unit);
    /// Sends the selected unit to the free point of the battlefield nearest to `point`. If the unit is busy, it goes
    /// there later.
    static void ChosenToMoveTo(vec3 point);
    /// Fires when a unit has started to carry out a move order.
    inline static Event<PlayerController*> onUnitSent;
    /// Whether a follower is carrying out an order to move to this point, or close to it. The selected unit does not
    /// count.
    static bool IsNearOtherFollowersMoveToPoint(vec3 point);
    /// Returns the place to which the unit will go when it is no longer busy, or null if no move order is waiting.
    BattlePoint* GetQueue() const { return life.queuedMovePoint; }
    /// Remembers a move order until the unit is no longer busy. An older order that still waits is forgotten.
    void AddToChosenToMoveQueues(BattlePoint* battlePoint) { life.queuedMovePoint = battlePoint; }
    /// Whether the player has cancelled the move order that the unit is carrying out. The unit then stops where it is.
    bool ForceStopMoveToTarget() const { return life.forceStopMoveToTarget; }
    void ForceStopMoveToTarget(bool stop) { life.forceStopMoveToTarget = stop; }
    /// True while the unit carries out a move order, and for some seconds after that.
    bool ManuallyMoved() const { return life.manuallyMoved; }
    void ManuallyMoved(bool moved);
    /// Gives the unit another slot, which is a place beside the summoner. If another unit has this slot, the two units
    /// change places. With `moveInstantly`, units appear in their new slots at once instead of walking there.
    void Reposition(SummonSlot* slot, bool moveInstantly);

    // ---- states: what happens in each frame; derived classes choose the next state (PlayerController.Movement.cpp)
    State CurrentState() const { return life.state; }
    virtual void CurrentState(State state) { life.state = state; }
    bool IsMovingAway() const { return life.state == State::MoveToMoveTarget; }
    bool IsWalkingWithSummoner() const { return life.state == State::WalkWithSummoner; }
    bool IsIdle() const;

    // ---- movement
    /// Moves the unit towards `point`, as far as it gets in one frame. `moveSpeed` is in world units per second.
    void Move(vec3 point, float moveSpeed);
    void UnitMove(vec3 delta);
    bool CanMove() const { return life.canMove; }
    void CanMove(bool canMove) { life.canMove = canMove; }
    vec3 MoveToTarget() const { return life.moveToTarget; }
    void MoveToTarget(vec3 point) { life.moveToTarget = point; }
    /// Whether the unit is at most `radius` world units away from this point. Do not use this for attack ranges, which
    /// are ellipses: see `TargetIsInRange`.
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
    /// Reserves the nearest free point of the battlefield for the unit.
    void SetCurrentBattlePoint();
    const std::vector<Ref<BattlePoint>>& SurroundPoints() const final { return life.surroundPoints; }
    void SurroundPoints(const Points& points) { life.surroundPoints.assign(points.begin(), points.end()); }
    /// Reserves the points around the unit. Enemies stand there when they attack it.
    void ArrangeSurroundPoints();
    /// Frees the points around the unit that are reserved for enemies that attack it.
    void ClearSurroundPoints();
    /// Returns a free point near this unit where an enemy can stand to attack it, or null. Prefers the points right
    /// next to the unit.
    BattlePoint* GetNearestSurroundPos(vec3 enemyPosition) const;
    /// Adds a point where an enemy can stand to attack this unit. Does nothing if `point` is null.
    void AddSurroundPoint(BattlePoint* point);
    /// Returns a free point next to the enemy where this unit can stand to attack it, or null.
    BattlePoint* GetNearestEnemySurroundPoint(EnemyController* enemy) const;
    /// Returns all points where enemies can stand to attack the summoner or her followers.
    static Points AllSurroundPoints();

    // ---- targeting (PlayerController.Targeting.cpp)
    /// Returns what the unit attacks or walks to: an enemy, an obstacle, its place beside the summoner, or the
    /// destination of a move order. Returns null if there is nothing.
    Object* CurTarget() const { return life.curTarget; }
    void CurTarget(Object* target);
    EnemyController* CurEnemy() const { return life.curEnemy; }
    /// Chooses an enemy by the rules of the unit's category: warriors prefer strong enemies, for example. Returns null
    /// if there is none.
    EnemyController* FindEnemy();
    /// Returns the enemies that the unit has chosen to fight, one after the other. There are at most `tankability` of
    /// them.
    const Registry<EnemyController>& HandlingEnemies() const { return life.handlingEnemies; }
    Enemies HandlingEnemyList() const;
    bool IsHandlingEnemy(const EnemyController* enemy) const { return life.handlingEnemies.Has(enemy); }
    /// Adds an enemy to HandlingEnemies, the enemies that the unit has chosen to fight. Does nothing if the unit cannot
    /// fight this enemy, or if the list is full.
    void AddToHandlingEnemies(EnemyController* enemy);
    /// Like AddToHandlingEnemies, but does not check whether the unit can fight this enemy. Used for units that shoot
    /// while they walk.
    void AddToHandlingEnemies_MobileAttacker(EnemyController* enemy);
    void RemoveFromHandlingEnemies(EnemyController* enemy) { life.handlingEnemies.Remove(enemy); }
    void ClearHandlingEnemies() { life.handlingEnemies.Clear(); }
    /// Called when an enemy leaves the battle. Removes it from all lists of this unit, because its object will be used
    /// again for another enemy.
    void ForgetEnemy(EnemyController* enemy);
    /// Whether the unit can take on one more enemy.
    bool HaveSpaceToAttack() const;
    bool DontHaveSpaceAndNotHandlingEnemy(const EnemyController* enemy) const;
    bool EnemyIsUnreachable(const EnemyController* enemy) const;
    /// Whether the point is on the enemies' side of the obstacle that blocks the summoner's way. False if there is no
    /// such obstacle.
    bool AtObstacleDirection(vec3 point) const;
    /// Returns the nearest enemy of the list that can be attacked and is at most `radius` world units away, or null.
    /// `skipEnemiesWithoutRoom` leaves out enemies that are so crowded that the unit has found no free place next to
    /// them.
    EnemyController* GetNearestEnemy(const Enemies& list, float radius = UNLIMITED_RADIUS,
                                     bool skipEnemiesWithoutRoom = false) const;
    /// Returns the first enemy of the list that is in attack range, or null.
    EnemyController* GetEnemyInRange(const Enemies& list) const;

    // ---- ranges: ellipses on the ground
    float AttackRadius() const { return (attackRadius + life.modAttackRadius) * life.mtpAttackRadius; }
    /// Returns the unit's present attack range: `meleeRadius` if it has put its bow away to fight in melee, otherwise
    /// `AttackRadius`.
    float ActiveAttackRadius() const;
    /// Returns the range within which the unit attacks in melee: `meleeRadius` for a ranged unit, `AttackRadius` for a
    /// melee unit.
    float ActiveMeleeRadius() const;
    static bool TargetIsInRange(vec3 target, vec3 center, float radius);
    bool EnemyIsInRange(const EnemyController* enemy, float radius) const;
    /// Whether the enemy's body reaches into the range around `center`. `radius` is in world units. EnemyIsInRange only
    /// checks where the enemy's feet are.
    static bool EnemyColliderIsInRange(EnemyController* enemy, vec3 center, float radius);

    // ---- the fight (PlayerController.Combat.cpp, PlayerController.Strikes.cpp)
    bool IsBattling() const { return life.isBattling; }
    void IsBattling(bool battling) { life.isBattling = battling; }
    bool IsCastingSpell() const { return life.isCastingSpell; }
    void StartBattleSequence();
    /// A shot of a unit, as the event OnShootingProjectile reports it. Its damage is 0 if it misses or the enemy
    /// dodges.
    struct Shot {
        static constexpr float MISS_DISTANCE = 5;  // a shot that misses lands this many world units beside its target
        LifeRef<EnemyController> enemy;
        int damage = 0;
        std::string sound;
        vec3 from{0}, to{0};
    };
    using OnShootingProjectileEvent = Event<PlayerController*, const Shot&>;
    OnShootingProjectileEvent OnShootingProjectile;
    /// Fires a projectile at an enemy, or at the point `to` if `enemy` is null. If `willHit` is false, an arrow sticks
    /// in the ground. Returns the delay of the shot in seconds: with a muzzle flash, the projectile starts later.
    float FireProjectile(vec3 from, vec3 to, const EnemyController* enemy, float flightSeconds, bool willHit) const;
    /// Fires in each frame, except while the unit must do nothing, for example because the battle is paused.
    Event<PlayerController*> onActiveFrame;
    /// Fires in each frame while the unit walks with the summoner. Abilities use this to let the unit attack while it
    /// walks.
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
    /// Takes health from the unit. If the unit is the summoner, she also loses a point of experience, unless `keepExp`
    /// is true.
    void DecrementHealth(int amount, bool keepExp = false);
    /// Takes health from the unit, and reports the attack to abilities. `attacker` may be null.
    void DecrementHealth(int amount, EnemyController* attacker, bool isRangeAttack);
    /// Takes health from the unit, and shows the attack: the unit plays the clip in which it is hurt, and the hit
    /// effect appears on its body or on the ground. For the summoner, SummonerController::DamageShield shows the attack
    /// instead.
    void DecrementHealth(int amount, EnemyController* attacker, bool isRangeAttack, const std::string& hitEffectName,
                         bool isEffectOnGround);
    void ReduceHealth(const DamageInfo& damageInfo) override;
    /// Returns how much of the damage `amount` is left after the unit's defence. Returns 0 if the unit dodges. If
    /// `canDodge` is true, the unit dodges when `randEvadeValue`, a random number from 0 to 1, is not above its evade
    /// rate.
    int AttackModifier(int amount, CombatType combatType, float randEvadeValue, bool isRangeAttack, bool canDodge);
    /// Returns how much of the damage `amount` is left after the unit's defence. If `canDodge` is true, the unit may
    /// dodge by chance, and the result is 0. Does not change the unit's health.
    int AttackModifier(int amount, CombatType combatType, bool isRangeAttack, bool canDodge);
    void IncrementHealth(int amount);
    static void IncrementHealthForAll(int amount);
    void FullHeal() { CurrentHealth(OriginalHealth()); }
    /// Fully heals the summoner and all living followers.
    static void FullHealAll();
    /// Fully heals the summoner and all living followers, and hides their health bars at once.
    static void FullHealAllDirect();
    /// Plays the effect of a heal. The health does not change.
    void Healed();
    float GetCurrentHp() override { return static_cast<float>(CurrentHealth()); }

    // ---- ailments and buffs (PlayerController.Ailments.cpp)
    StatusAilment CurrentAilment() const { return life.ailment.ailmentType; }
    /// Starts an ailment, unless the unit has another one already. `Normal` ends the present one. If `detail` is null,
    /// the game's default values for this ailment are used.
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
    /// Brings a fallen unit, which is a ghost until then, back to life. `playSound` is false when the summoner revives
    /// all ghosts at once, because one sound is then played for all of them.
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
    /// Resets the character when it enters the battle.
    virtual void Setup();
    virtual void CheckSpritesSortingOrder();
    /// Whether the character must stand still and do nothing now, for example because the battle is paused.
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
    /// Returns the move orders that have not begun yet, because their units are still busy.
    static std::vector<ChosenToMoveQueue> chosenToMoveQueues();
    static int ClassTypeCount();
    static int FollowerAmount(ClassType type);
    static int FollowerAmount(AttackType type);
    /// Returns the first unit of this class, even if it has not been summoned. Returns null if there is none.
    static PlayerController* GetFollower(ClassType type);
    /// Returns all of the player's units in the battle whose class is `type`, except this unit.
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
    /// Returns the enemies that this unit has chosen to fight and that are attacking it now.
    Enemies HandlingAttackSelfEnemies() const { return GetHandlingAttackSelfEnemies(); }
    /// Returns a copy of `list`. Adds `enemy` to the copy if this enemy can be attacked and is at most `radius` world
    /// units away from the unit.
    Enemies AddEnemyInEnemies(Enemies list, EnemyController* enemy, float radius) const;
    /// Returns the nearest enemy of the list, even if it cannot be attacked now, or null.
    EnemyController* GetNearestEnemyBasedDist(const Enemies& list) const;
    EnemyController* GetNearestEnemyTrap(Enemies list, float radius = UNLIMITED_RADIUS) const;
    /// Returns an enemy in attack range that the unit could fight next, or null. Leaves out enemies that the unit has
    /// already chosen to fight, and enemies that attack another unit.
    EnemyController* CheckForNearbyAvailableEnemy() const;
    bool HasAttackAnimFramePreset(const std::string& clip) const { return GetAttackAnimFramePreset(clip); }
    static bool hasReadiedSpells(const std::vector<Ref<BaseSpellBook>>& books) { return !books.empty(); }
    /// Casts the first spell of `books`, a list of spells that are ready. The target is in `castSpellInfo`. `enemy` is
    /// not used.
    Sequence DoCastSpell(Ref<EnemyController> enemy, std::vector<Ref<BaseSpellBook>> books,
                         CastSpellInfo castSpellInfo);
    /// Waits for the cooldown after a cast. Does not wait if no enemy is left.
    Sequence WaitForCoolDownSpeed(Ref<EnemyController> enemy);
    /// Returns where the unit's shots start, for its present direction.
    vec3 CurrentShootPos() const;
    /// Returns the horizontal part of the direction to a point, from -1 (left) to 1 (right).
    float ViewDirectionSoft(vec3 point) const;
    /// Returns the vertical part of the direction to a point, from -1 (down) to 1 (up).
    float ViewDirectionUpSoft(vec3 point) const;
    /// Whether the unit can see the target. The unit cannot look steeply upwards or straight down on the screen.
    bool InViewDirection(const Object* target) const;
    bool MoveTargetSpriteIsActive() const;
    /// Resets all factors by which upgrades change the unit's stats, such as its speed.
    void ResetMultipliers();
    /// Moves the unit's sprites down to the ground. Hides the arrow above the unit, which tells the player that he can
    /// upgrade it.
    void ResetSpritesPos();
    // These four functions set one channel of the figure's colour each.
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
    /// Called in every frame in which a unit may act, in any state. Checks its enemies, its ailment, its health and its
    /// direction. Not called for the summoner, who makes some of these checks herself.
    void RunCommonChecks();
    /// Updates the health bar, and the arrow beside it that offers the next level. Also called while the unit must not
    /// act.
    void UpdateStatusDisplay();
    /// Plays a clip for walking or standing, but only if the previous frame has requested the same clip. Without this
    /// rule, the figure would flicker when the unit changes between walking and standing in each frame.
    void PlayClipWithoutFlicker(std::string_view clip);
    /// Whether the unit is busy, for example with a fight or a cast. When it has finished, its state changes by itself.
    bool IsBusy() const;
    void RecalculateSpeed();
    bool IsDashing() const;

    // ---- move orders and places (PlayerController.Orders.cpp, PlayerController.Places.cpp)
    /// Moves the invisible object that marks the unit's destination to this position. If `parent` is null, the object
    /// keeps its parent.
    void SetMoveToPoint(vec3 position, Object* parent = nullptr);
    /// Despite its name, sends the unit to the destination of its waiting move order. Returns false if no order is
    /// waiting, or if the unit finds no free place.
    bool HasChosenToMoveQueue();
    /// Returns the seconds for which the unit still holds its position after a move order.
    float ManualMoveTimer() const { return life.manualMoveTimer; }
    void ManualMoveTimer(float seconds);
    /// Returns a free place from which the unit can attack the target, or null. If an obstacle is in the way, the place
    /// can be too far from the target. `searchSteps` limits the search: 1 allows only places towards the target, 2 also
    /// the rest of that side (left or right), and 3 all places.
    BattlePoint* FindBattlePointAlgorithm(vec3 target, int searchSteps = 3) const;
    /// Returns the nearest free place, if possible towards the target, or null. Does not check whether the unit can
    /// attack the target from there. `searchSteps` limits the search: 1 allows only places towards the target, 2 also
    /// the rest of that side (left or right), and 3 all places.
    BattlePoint* FindBattlePointAlgorithm_v2(vec3 target, int searchSteps = 3) const;

    // ---- targeting (PlayerController.Targeting.cpp)
    /// Used when there is no other enemy to fight. Returns the nearest tower that this unit can attack, or null. Towers
    /// are enemies that fight without moving.
    EnemyController* FindEnemyAlgorithm_Sub();
    /// Called while the unit walks to its place in a fight with `enemy`. A ranged or magic unit may choose another
    /// target now. Returns the new target, or `enemy` if the target does not change.
    EnemyController* State_MoveToEnemy_Retarget(EnemyController* enemy);
    /// Updates HandlingEnemies, the enemies that the unit has chosen to fight. Removes those that take no part in its
    /// fight or cannot be attacked now.
    void CheckHandlingEnemies();
    /// Called when the unit finds no free place next to this enemy. The unit gives up the enemy, and ignores it until
    /// CheckOnHoldEnemies ends this.
    void HoldEnemy(EnemyController* enemy);
    /// Called in each frame, after the unit has acted. Lets the unit choose an enemy again that it has ignored since
    /// HoldEnemy. At present, an enemy is ignored for less than a frame.
    void CheckOnHoldEnemies();
    /// Whether the unit must stay when the summoner walks on. Only units that can detect traps and invisible enemies
    /// stay: while they are busy, or while such an enemy is near.
    bool DetectionUnitDetectedTarget();

    // ---- the fight (PlayerController.Combat.cpp)
    bool CanBattle() const { return !IsBattling() && CanAttackWithAilment(); }
    void StartBattleObstacleSequence();
    void StopBattleSequence();
    void LeaveBattleState();
    /// Plays the clip in which the unit waits for its next attack.
    void AfterBattleAnim(bool isRanged);
    /// Casts one spell, then carries out a move order that the player has given meanwhile.
    Sequence DoCastSpellSimple(Ref<BaseSpellBook> book, CastSpellInfo castSpellInfo);

    // ---- stats and effects
    /// Changes the unit's stats to those of its present level. Does nothing if the stage does not allow this level,
    /// unless `ignoreStageLimit` is true.
    void StatUp(bool ignoreStageLimit);
    /// Plays a hit effect once. Returns its length in seconds.
    float HitEffect(const std::string& effectName, bool isOnGround);
    /// Returns the ellipse that shows a range around the unit, such as its attack range. Creates it on the first call.
    RangeLineController* RangeLine();

    // ---- behaviour that differs for NPCs
    virtual bool IsTowerNPC() const { return false; }
    virtual bool ActorIsImmortal() const { return false; }
    /// Only called for NPCs. If the summoner fights near the NPC, sends the NPC to a free place in her fight. Returns
    /// true until the NPC has arrived there.
    virtual bool CheckCurBattlePoint() { return false; }
    /// Removes an NPC from the lists of NPCs when it leaves the battle. Other units do nothing here.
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
    /// Applies the upgrades that the player has bought for this unit's category. Some upgrades replace a stat of the
    /// unit, others add to it or multiply it. With `replacementsOnly`, applies only the first kind.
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
    /// Adds an enemy to HandlingEnemies, the enemies that the unit has chosen to fight, if the unit can fight this
    /// enemy. If the list is full, the furthest enemy is removed first.
    void AddToHandlingEnemiesForce(EnemyController* enemy);
    /// Clears HandlingEnemies, the enemies that the unit has chosen to fight. Those that attack the unit choose a new
    /// target.
    void ResetHandlingEnemiesTarget();
    bool HandlingMeleeEnemiesAreCleared() const;
    /// Returns the enemies that this unit has chosen to fight and that are attacking it now. Leaves out those that are
    /// more than `radius` world units away.
    Enemies GetHandlingAttackSelfEnemies(float radius = UNLIMITED_RADIUS) const;
    void CheckUnreachableEnemies();
    void AddToUnreachable(EnemyController* enemy);
    bool IsHoldingEnemy(const EnemyController* enemy) const;
    // These three return null if the list is empty. Of equal enemies, they return the first.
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
    // These two return a random attack clip, or the first one if the unit cannot walk now, for example when entangled.
    std::string Battle_SelectAttackAnim() const;
    std::string Battle_SelectAttackAnim_Ranged() const;
    /// Returns the clip of a critical attack, or an empty string if the unit has none.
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
    /// Returns the position where shots start when the unit faces this direction: 1 for right, -1 for left.
    vec3 GetShootPosDir(int direction) const;
    Ref<BaseSpellBook> FindReadySpellBook(CastSpellInfo& info);
    /// Called when `staff`, the component that casts the unit's spells, has cancelled all casts. The unit then stops
    /// waiting for its cast.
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
