#pragma once

#include <limits>
#include <string>
#include <string_view>
#include <vector>

#include "battlefield/BattlePoint.h"
#include "battlefield/Character.h"
#include "battlefield/OneLife.h"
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

/// A character of our own side: the base of the summoner, of the units that she summons, and of those whom the stage
/// places. It chooses enemies, walks, fights, gains levels, falls, and comes back as a ghost.
///
/// Units are there from the start of a battle. Whoever is not needed is disabled and waits out of sight; a summon takes
/// the first such one of its class. What a unit remembers of its present life lies in `life`, which the next replaces.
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
    static constexpr float ANYWHERE = std::numeric_limits<float>::infinity();
    static constexpr float moveRangeBound_inner = 5;  // so near to the edge of the summoner's range one turns back

    // ---- what the template says; levels and buffs change some of it for a life
    UnitType unitType = UnitType::Follower;
    ClassType classType{};
    UnitCategory unitCategory = UnitCategory::Warrior;
    CharacterDetail characterDetail;
    float aggroLevel = 0;         // how much enemies like to fight this one
    float aggroRadius = 0;        // how far it looks for enemies
    float visionRadiusSmall = 0;  // for slow enemies
    float meleeDashRadius = 0, dashSpeed = 0;
    int tankability = 2;  // how many enemies it takes on at once
    std::string battleIdleAnim = "Battle Idle", battleIdleAnimRanged = "Battle Ranged Idle",
                battleWalkAnim = "Battle Walk";
    std::vector<std::string> attackAnims{"Attack"}, criticalAnims{"Critical"}, rangeAttackAnims{"Range Attack"},
        rangeCriticalAnims{"Range Critical"};
    bool dropsItsBow = false;  // with its blade in hand it reaches no further than that
    std::string meleeHitEffect = "Hit";
    bool meleeHitEffectIsFloor = false;
    std::vector<AnimFramePreset> attackAnimFramePresets;
    std::vector<Skill> skills;
    AilmentDetail passiveSkillAilment;  // what its blows may cause, and how often in a hundred
    float passiveSkillChances = 100;

    /// What every life begins with.
    struct Born {
        CharacterDetail characterDetail;
        AttackType attackType = AttackType::Melee;
        float aggroLevel = 0, aggroRadius = 0, attackRadius = 0, speed = 0;
        int tankability = 0;
    };
    Born born;

    Life life;

    // ---- who there is
    /// The pool: all but the summoner, in battle or not.
    inline static Registry<PlayerController> followers;
    /// Summoned and alive.
    inline static Registry<PlayerController> enabledFollowers;
    inline static Registry<PlayerController> ghostFollowers;
    /// All who fight on our side: the summoner, the living followers, then those whom the stage has placed.
    static std::vector<PlayerController*> EnabledPlayers();
    static PlayerController* LowestHpEnabledPlayer();
    static bool HasFollower(ClassType type);
    static int EnabledFollowerCount(UnitCategory category);
    static std::vector<PlayerController*> GetDisabledFollowers(ClassType type);
    static PlayerController* UnitWithSummonSlot(const SummonSlot* slot, const PlayerController* except = nullptr);
    /// True without followers, too.
    static bool FollowersAreWalkingWithSummoner();
    static bool FollowersAreInSummonSlot();
    /// The selected one is.
    static bool FollowersAreLevellingUp();

    bool IsSummoner() const { return classType == SUMMONER; }
    bool IsNPC() const { return unitType == UnitType::NPC; }
    /// "Knight2"
    std::string ClassName() const;
    /// "Knight", and its type, for both tiers.
    static std::string ClassNameFix(ClassType type);
    static ClassType ClassTypeFix(ClassType type);
    /// For the developer overlay.
    std::string CurrentActivity();

    // ---- summons and dismissal (PlayerController.Summoning.cpp)
    /// Takes the first of the pool that the summoner can pay. Without a battle point it appears on its slot.
    static void SummonFollower(ClassType type, SummonSlot* slot, BattlePoint* battlePoint);
    /// Places one before the battle, for nothing.
    static void ManualSummonFollower(ClassType type, SummonSlot* slot);
    /// The unit's part in the summoner's show: it appears, and stands still for a while.
    Sequence Summoned(float wait);
    /// One more follows the summoner.
    inline static Event<PlayerController*> onJoined;
    /// Its own object "MoveToPoint" marks where it is to go. Without a parent it stays with the one that it has.
    Ref<Object> moveToPointGo;
    SummonSlot* AssignedSummonSlot() const { return life.summonSlot; }
    void AssignedSummonSlot(SummonSlot* slot);
    /// On its slot, or before an obstacle that bars the way there.
    vec3 PlaceInFormation() const;
    static void DisableSelectedFollower();
    /// Sends it away for a refund, half of what it has cost.
    void DisableFollower();
    int DismissalRefund();

    // ---- levels (PlayerController.Levels.cpp)
    int Level() const { return life.level; }
    void Level(int level) { life.level = level; }
    LevelUpDelegate LevelUpEventHandler;
    /// None if the unit, or the stage, has no such level.
    const LevelUp* GetLevelUpSetting(int level, bool bypassMaxUpgradeLevel = false) const;
    static int ManaRequiredForLevelUp(const LevelUp& levelUp, const PlayerController* unit);
    bool CanUpgrade() const;
    /// Buys the next level for the selected one.
    static void LevelUp_Player();
    /// Whoever shows its card has done so: now the unit shows it.
    void LevelUpPlayer();
    /// Bought: whoever listens shows the card, and calls `LevelUpPlayer`. Shows: the unit stands in the light. Grown:
    /// its stats have changed. Settled: all can be seen. Over: the battle goes on.
    NESTED_ENUM(LevelUpStep, Bought, Shows, Grown, Settled, Over)
    inline static Event<PlayerController*, LevelUpStep> onLevelUp;
    /// At once, for those whom the stage places.
    void LevelUpStatic(int level);
    /// Its stats as a level will leave them, with what the player has bought.
    CharacterDetail DetailAfter(const LevelUp& level) const;
    /// `life` tells which of its stats have just been raised.
    inline static Event<PlayerController*> onUpgraded;

    // ---- selection, and what shows on a unit (PlayerController.Selection.cpp)
    /// Whom a finger on the ground means, or none.
    static PlayerController* SelectPlayer(vec3 hitPoint);
    FingerHit HitBy(vec3 finger) const;
    /// Who waits for orders, or none (Intent.h).
    static PlayerController* ChosenUnit();
    static void ChosenUnit(PlayerController* unit);
    void EnableChosenUI(bool show);
    void EnableMoveTargetSprite(bool show, vec3 position = {});
    void DisableAllStateSprites();
    /// Flashes in a colour. One flash at a time.
    void TintMainSprite(Color color, float time);
    void CancelTintMainSprite();
    OnEmotion onEmotion;

    // ---- the player's orders (PlayerController.Orders.cpp)
    /// The player may send it somewhere.
    bool TakesOrders() const { return !IsSummoner() && !IsNPC(); }
    /// The chosen one, while a finger holds it.
    static PlayerController* ChosenToMoveUnit();
    static void SetChosenToMoveUnit(PlayerController* unit);
    /// Sends the chosen one to the nearest place there; one that is busy goes later.
    static void ChosenToMoveTo(vec3 point);
    inline static Event<PlayerController*> onSent;
    static bool IsNearOtherFollowersMoveToPoint(vec3 point);
    /// An order that waits until it is free; the latest counts.
    BattlePoint* GetQueue() const { return life.queuedMove; }
    void AddToChosenToMoveQueues(BattlePoint* battlePoint) { life.queuedMove = battlePoint; }
    bool ForceStopMoveToTarget() const { return life.forceStopMoveToTarget; }
    void ForceStopMoveToTarget(bool stop) { life.forceStopMoveToTarget = stop; }
    /// While the player has sent it somewhere, and for a while after.
    bool ManuallyMoved() const { return life.manuallyMoved; }
    void ManuallyMoved(bool moved);
    /// To another slot; who stands there comes here.
    void Reposition(SummonSlot* slot, bool directChangePos);

    // ---- states: what runs in each frame, but not who comes next (PlayerController.Movement.cpp)
    State CurrentState() const { return life.state; }
    virtual void CurrentState(State state) { life.state = state; }
    bool IsMovingAway() const { return life.state == State::MoveToMoveTarget; }
    bool IsWalkingWithSummoner() const { return life.state == State::WalkWithSummoner; }
    bool IsIdle() const;

    // ---- movement
    void Move(vec3 point, float speed);
    void UnitMove(vec3 delta);
    bool CanMove() const { return life.canMove; }
    void CanMove(bool canMove) { life.canMove = canMove; }
    vec3 MoveToTarget() const { return life.moveToTarget; }
    void MoveToTarget(vec3 point) { life.moveToTarget = point; }
    /// In a true circle.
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
    /// The nearest free one.
    void SetCurrentBattlePoint();
    const std::vector<Ref<BattlePoint>>& SurroundPoints() const final { return life.surroundPoints; }
    void SurroundPoints(const Points& points) { life.surroundPoints.assign(points.begin(), points.end()); }
    void ArrangeSurroundPoints();
    void ClearSurroundPoints();
    /// For one that comes to fight it. Where all are taken it may lie a step outside the ring.
    BattlePoint* GetNearestSurroundPos(vec3 acquirerPos) const;
    /// Somebody has taken such a place: now it belongs to the ring.
    void WidenSurroundPoints(BattlePoint* taken);
    /// Where this one stands to fight an enemy.
    BattlePoint* GetNearestEnemySurroundPoint(EnemyController* enemy) const;
    /// Those of the summoner and of all followers.
    static Points AllSurroundPoints();

    // ---- whom to fight (PlayerController.Targeting.cpp)
    Object* CurTarget() const { return life.curTarget; }
    void CurTarget(Object* target);
    EnemyController* CurEnemy() const { return life.curEnemy; }
    /// Chooses by its category.
    EnemyController* FindEnemy();
    // Those it has taken on, at most `tankability`.
    const Registry<EnemyController>& HandlingEnemies() const { return life.handlingEnemies; }
    Enemies HandledEnemies() const;
    bool IsHandlingEnemy(const EnemyController* enemy) const { return life.handlingEnemies.Has(enemy); }
    void AddToHandlingEnemies(EnemyController* enemy);
    void AddToHandlingEnemies_MobileAttacker(EnemyController* enemy);
    void RemoveFromHandlingEnemies(EnemyController* enemy) { life.handlingEnemies.Leave(enemy); }
    void ClearHandlingEnemies() { life.handlingEnemies.Clear(); }
    /// It has left the battle. In its next life it is somebody else.
    void Forget(EnemyController* enemy);
    bool HaveSpaceToAttack() const;
    bool DontHaveSpaceAndNotHandlingEnemy(const EnemyController* enemy) const;
    bool EnemyIsUnreachable(const EnemyController* enemy) const;
    /// Beyond the obstacle in the summoner's way.
    bool AtObstacleDirection(vec3 point) const;
    EnemyController* GetNearestEnemy(const Enemies& list, float radius = ANYWHERE,
                                     bool checkSurroundPoints = false) const;
    /// The first in reach.
    EnemyController* GetEnemyInRange(const Enemies& list) const;

    // ---- ranges: ellipses on the ground
    float AttackRadius() const { return (attackRadius + life.modAttackRadius) * life.mtpAttackRadius; }
    float ActiveAttackRadius() const;
    float ActiveMeleeRadius() const;
    static bool TargetIsInRange(vec3 target, vec3 middle, float range);
    bool EnemyIsInRange(const EnemyController* enemy, float range) const;
    /// Of its body, not of its feet.
    static bool EnemyColliderIsInRange(EnemyController* enemy, vec3 middle, float radius);

    // ---- the fight (PlayerController.Combat.cpp, PlayerController.Strikes.cpp)
    bool IsBattling() const { return life.isBattling; }
    void IsBattling(bool battling) { life.isBattling = battling; }
    bool IsCastingSpell() const { return life.isCastingSpell; }
    void StartBattleSequence();
    struct Shot {
        static constexpr float LANDS_BESIDE = 5;  // so far from whom it misses
        OneLife<EnemyController> enemy;
        int damage = 0;
        std::string sound;
        vec3 from{0}, to{0};
    };
    using OnShootingProjectileEvent = Event<PlayerController*, const Shot&>;
    OnShootingProjectileEvent OnShootingProjectile;
    /// Lets what it shoots fly there; answers by how much that itself delays the shot.
    float Fire(vec3 from, vec3 to, const EnemyController* enemy, float flight, bool hits) const;
    /// In each frame in which it may do something.
    Event<PlayerController*> onStep;
    /// It walks, and could shoot at somebody on the way.
    Event<PlayerController*> OnFindEnemyAndAttack;
    void OnFindEnemyAndAttackEvent() { OnFindEnemyAndAttack(this); }
    /// Takes its weapon out or puts it away, then goes on in another state: `Start(SwordPlay(raiseWeaponAnim, Idle))`
    Sequence SwordPlay(std::string clip, State next);
    void Win();
    float GetAttackRadius() override { return AttackRadius(); }
    float GetMeleeWeaponDamage() override;
    float GetRangeWeaponDamage() override;

    // ---- health (PlayerController.Health.cpp)
    int CurrentHealth() const { return characterDetail.health; }
    void CurrentHealth(int health);
    int OriginalHealth() { return characterDetail.Health(); }
    float HealthRatio() { return static_cast<float>(CurrentHealth()) / static_cast<float>(OriginalHealth()); }
    void DecrementHealth(int amount, bool isMagicAttack = false);
    void DecrementHealth(int amount, EnemyController* attacker, bool isRangeAttack);
    /// With what is seen of it.
    void DecrementHealth(int amount, EnemyController* attacker, bool isRangeAttack, const std::string& hitEffectName,
                         bool isFloorHitEffect);
    void ReduceHealth(const DamageInfo& damageInfo) override;
    /// What is left of a hit; 0 if it dodges. Without a value it rolls.
    int AttackModifier(int amount, CombatType combatType, float randEvadeValue, bool isRangeAttack, bool ableToDodge);
    int AttackModifier(int amount, CombatType combatType, bool isRangeAttack, bool ableToDodge);
    void IncrementHealth(int amount);
    static void IncrementHealthForAll(int amount);
    void FullHeal() { CurrentHealth(OriginalHealth()); }
    /// The summoner, and all who follow her.
    static void FullHealAll();
    /// And their bars don't wait.
    static void FullHealAllDirect();
    void Healed();
    float GetCurrentHp() override { return static_cast<float>(CurrentHealth()); }

    // ---- ailments and buffs (PlayerController.Ailments.cpp)
    StatusAilment CurrentAilment() const { return life.ailment.ailmentType; }
    /// Normal ends the one that is on. Without a detail it is the game's own of that kind.
    void SetStatusAilment(StatusAilment ailment, const AilmentDetail* detail = nullptr);
    AnimatedSprite* AilmentAnim() const { return ailmentSprite; }
    void CheckStatusAilment();
    bool CanMoveWithAilment() const { return AbleToMove() && (IsGhost() || life.ailment.canMove); }
    /// Whether enemies may choose it.
    bool IsAttackAble() const { return life.modIsUnitAttackAble && !life.isReviving; }
    void AddStat(const StatInfo& statInfo) override;
    void RemoveStat(const StatInfo& statInfo) override;
    bool GetIsBoss() const override { return false; }

    // ---- death, and the way back (PlayerController.Death.cpp)
    virtual void CheckHealth();
    bool IsDead() const { return life.isDead; }
    void IsDead(bool dead);
    bool GetIsDead() const override { return IsDead(); }
    bool IsGhost() const { return life.isGhost; }
    void IsGhost(bool ghost) { life.isGhost = ghost; }
    void Revive(bool byUnit);

    // ---- what lies on and below its object; none if the template has no such thing
    BoxCollider* ColliderComp() { return CachedBoxCollider(); }
    UnitController* UnitComp() const { return parts.unit; }
    BaseStaff* PlayerStaff() const { return parts.staff; }
    ActiveSkill_Heal* HealSkill() const;
    PassiveSkill_Detection* DetectionSkill() const;
    UpgradeController* UpgradeComp() const { return parts.upgrades; }
    MobileAttackController* MobileAttack() const;

    // ---- steps. What happens in each frame is for the kinds of characters to say.
    void OnCreated() override;
    void OnEnabled() override;
    void OnStarted() override;
    void OnDisabled() override;
    void OnDestroyed() override;
    /// Makes it ready for a new life.
    virtual void Setup();
    virtual void CheckSpritesSortingOrder();
    /// Nobody may do anything now: a pause, a level-up, a card that is shown.
    bool SkipEnabled() const;

    // ---- clips that all of them have
    static constexpr const char *STR_IDLE = "Idle", *STR_SUMMON = "Summon", *STR_LEVEL_UP = "Level Up",
                                *STR_WIN = "Win", *raiseWeaponAnim = "Raise Weapon", *keepWeaponAnim = "Keep Weapon";

    // ---- for later (spare/PlayerController.cpp)
    /// An order that waits until its unit is free.
    struct ChosenToMoveQueue {
        PlayerController* player;
        BattlePoint* moveToPoint;
    };
    /// One for each unit that has any.
    static std::vector<ChosenToMoveQueue> chosenToMoveQueues();
    static int ClassTypeCount();
    static int FollowerAmount(ClassType type);
    static int FollowerAmount(AttackType type);
    /// The first of the pool, in battle or not.
    static PlayerController* GetFollower(ClassType type);
    /// The others of that class who are in battle.
    std::vector<PlayerController*> GetFollowers(ClassType type) const;
    /// One of the others fights, or goes to.
    bool FollowersAreEngaged() const;
    bool FollowersAreEngaged(AttackType type) const;
    bool IsNearFollower(const PlayerController* unit) const;
    /// To a place, but not merely beside the summoner.
    bool IsMoving() const;
    /// One of the others has the enemy for a target, or has taken it on.
    bool ComradeIsAttacking(const EnemyController* enemy) const;
    bool ComradeIsAttacking(const EnemyController* enemy, AttackType type) const;
    /// Those of them who fight this one.
    Enemies HandlingAttackSelfEnemies() const { return GetHandlingAttackSelfEnemies(); }
    /// Adds the enemy if it can be fought and is so near.
    Enemies AddEnemyInEnemies(Enemies list, EnemyController* enemy, float radius) const;
    /// Whether it can be fought or not.
    EnemyController* GetNearestEnemyBasedDist(const Enemies& list) const;
    EnemyController* GetNearestEnemyTrap(Enemies list, float radius = ANYWHERE) const;
    /// One in reach that nobody but this one and the summoner keeps busy.
    EnemyController* CheckForNearbyAvailableEnemy() const;
    bool HasAttackAnimFramePreset(const std::string& clip) const { return GetAttackAnimFramePreset(clip); }
    static bool hasReadiedSpells(const std::vector<Ref<BaseSpellBook>>& books) { return !books.empty(); }
    /// The first of the books, in a fight.
    Sequence DoCastSpell(Ref<EnemyController> enemy, std::vector<Ref<BaseSpellBook>> books,
                         CastSpellInfo castSpellInfo);
    /// After it: a rest, if somebody is left to fight.
    Sequence WaitForCoolDownSpeed(Ref<EnemyController> enemy);
    /// Where its shots begin now.
    vec3 CurrentShootPos() const;
    /// How far the way there leads to the right, and away from the screen's lower edge: from -1 to 1.
    float ViewDirectionSoft(vec3 point) const;
    float ViewDirectionUpSoft(vec3 point) const;
    /// To one side, and not far behind.
    bool InViewDirection(const Object* target) const;
    bool MoveTargetSpriteIsActive() const;
    /// Forgets what levels have multiplied.
    void ResetMultipliers();
    /// All that belongs to its figure stands on the ground again.
    void ResetSpritesPos();
    // One channel of its figure's colour.
    void ChangeSpriteColor_r(float value);
    void ChangeSpriteColor_g(float value);
    void ChangeSpriteColor_b(float value);
    void ChangeSpriteColor_a(float value);

protected:
    // ---- states: what runs in each frame, but not who comes next (PlayerController.Movement.cpp)
    void State_WalkWithSummoner();
    void State_Idle();
    void State_Any_Wander();
    void State_MoveToEnemy();
    void State_MoveToMoveTarget();
    void State_MoveToBattlePoint();
    /// What every unit sees to in every frame, whatever it does. The summoner has a choice of her own.
    void LookAfterItself();
    /// Also while all hold still for somebody's new level.
    void ShowItself();
    /// Its clip while nothing special happens, from the second frame on that wants it. Whoever finds no way to an enemy
    /// wants to go and to stand in turn, and must not tremble.
    void ShowSteadily(std::string_view clip);
    /// Something runs that will set the next state.
    bool IsBusy() const;
    /// Its speed with all that speeds it up or down.
    void ResetSpeed();
    bool Dashes() const;

    // ---- where it is to go (PlayerController.Orders.cpp, PlayerController.Places.cpp)
    void PlaceMoveToPoint(vec3 position, Object* parent = nullptr);
    /// Carries out an order that has waited; true if there was one.
    bool HasChosenToMoveQueue();
    float ManualMoveTimer() const { return life.manualMoveTimer; }
    void ManualMoveTimer(float seconds);
    /// From where it reaches the target.
    BattlePoint* FindBattlePointAlgorithm(vec3 target, int maxSearch = 3) const;
    /// Merely in its direction.
    BattlePoint* FindBattlePointAlgorithm_v2(vec3 target, int maxSearch = 3) const;

    // ---- whom to fight (PlayerController.Targeting.cpp)
    EnemyController* FindEnemyAlgorithm_Sub();
    /// A better one on the way there, or the same.
    EnemyController* State_MoveToEnemy_Retarget(EnemyController* enemy);
    void CheckHandlingEnemies();
    /// Puts one aside that it has no room to surround.
    void HoldEnemy(EnemyController* enemy);
    void CheckOnHoldEnemies();
    bool DetectionUnitDetectedTarget();

    // ---- the fight (PlayerController.Combat.cpp)
    bool CanBattle() const { return !IsBattling() && CanAttackWithAilment(); }
    void StartBattleObstacleSequence();
    void StopBattleSequence();
    void LeaveBattleState();
    void AfterBattleAnim(bool isRanged);
    /// One cast; an order that has waited is carried out at its end.
    Sequence DoCastSpellSimple(Ref<BaseSpellBook> book, CastSpellInfo castSpellInfo);

    // ---- what it has, and what is seen of it
    /// What the present level changes.
    void StatUp(bool bypassMaxUpgradeLevel);
    /// Shows a clip once. Answers its length.
    float HitEffect(const std::string& effectName, bool floorHitEffect);
    /// Made when it is first asked for.
    RangeLineController* RangeLine();

    // ---- what only those whom the stage places do otherwise
    virtual bool IsTowerNPC() const { return false; }
    virtual bool ActorIsImmortal() const { return false; }
    /// It must go to its place before it can fight.
    virtual bool CheckCurBattlePoint() { return false; }
    /// It is about to go.
    virtual void RemoveThisNPC() {}

private:
    struct Parts {
        Ref<UnitController> unit;
        Ref<UpgradeController> upgrades;
        Ref<BaseStaff> staff;
        Abilities abilities;
        Ref<LevelUpStarController> levelUpStars;
        Ref<AnimatedSprite> healAffected, moveTargetArrow, moveTargetCircle, upgradable;
        Ref<RangeLineController> rangeLine;
        int tint = Tween::NONE;
    };
    Parts parts;

    // ---- its lives
    void BeBornAgain();
    void ResetOtherStats();
    void GetReady(SummonSlot* slot);
    void Appear();
    void SendAway(bool refund);
    Sequence Disable_c(bool refund);

    // ---- levels
    /// What the player has bought.
    void UpgradePlayer(bool ignoreCertainValueType);
    void UpgradePlayerStats(const LevelUp::UpgradeSetting& setting, bool useMultiplier, bool ignoreCertainValueType);
    void CheckUpgradable();
    Sequence PreLevelUp();
    Sequence LevelUp_c();
    Sequence ShowNewLevel();
    Sequence ShowRangeGrow(float oldRadius);
    void OnLevelUp();

    // ---- on its way
    void ChosenToMoveTo2(BattlePoint* battlePoint);
    int ViewDirectionUp(vec3 point) const;

    // ---- whom to fight
    EnemyController* FindEnemyAlgorithm_Warrior();
    EnemyController* FindEnemyAlgorithm_Stealth();
    EnemyController* FindEnemyAlgorithm_Ranged();
    bool CanAddToHandlingEnemies(EnemyController* enemy);
    /// In the place of the furthest.
    void AddToHandlingEnemiesForce(EnemyController* enemy);
    /// And they look for somebody else.
    void ResetHandlingEnemiesTarget();
    bool HandlingMeleeEnemiesAreCleared() const;
    /// Those of them who fight this one.
    Enemies GetHandlingAttackSelfEnemies(float radius = ANYWHERE) const;
    void CheckUnreachableEnemies();
    void AddToUnreachable(EnemyController* enemy);
    bool IsHoldingEnemy(const EnemyController* enemy) const;
    // Of equals the first wins; none from an empty list.
    EnemyController* GetHighestHpEnemy(const Enemies& list) const;
    EnemyController* GetLowestHpEnemy(const Enemies& list) const;
    EnemyController* GetFurthestEnemy(const Enemies& list) const;

    // ---- fights
    /// What a swing of its weapon, a shot, or a spell's touch does to somebody. Ready when it begins.
    struct Blow {
        OneLife<EnemyController> enemy;
        Ref<ObstacleController> obstacle;
        vec3 aim{0};
        int amount = 0;
        bool isRanged = false, isAccurate = true, isCritical = false, strikesTwice = false;
        float coolDown = 0;
        std::string clip, sound;
    };
    Sequence Battle();
    Sequence Win_c();
    EnemyController* ChooseOpponent();
    EnemyController* ThisOrBetter(EnemyController* enemy);
    bool CannotStrikeBack(const EnemyController* enemy) const;
    static bool IsWorthFighting(const EnemyController* enemy);
    bool IsInMeleeRange(const EnemyController* enemy) const;
    bool BreakOutOfBattle(const Object* target, const EnemyController* enemy);
    bool HasLostItsPlace(bool fightsObstacle) const;
    bool CurBattlePointInRangeWithTarget(const EnemyController* enemy) const;
    bool CheckCanCoolDown(const EnemyController* enemy) const;
    bool CanCoolDownAfterBattle(float radius) const;
    bool DrawsItsBlade(const EnemyController* enemy);
    Sequence Battle_Obstacle();
    bool KeepsAtObstacle(const ObstacleController* obstacle);
    Blow PrepareBlow(EnemyController* enemy);
    Blow PrepareBlow(ObstacleController* obstacle);
    std::string AttackClip(const EnemyController* enemy, bool isRanged);
    // Any of its clips; the first while it cannot move.
    std::string Battle_SelectAttackAnim() const;
    std::string Battle_SelectAttackAnim_Ranged() const;
    /// None if it has no such clip.
    std::string Battle_SelectCriticalAttackAnim(bool inMeleeRange) const;
    bool Battle_CanCriticalAttack(EnemyController* enemy, int amount, float randEvadeValue, bool isRangeAttack) const;
    SwingTimes BeginSwing(const Blow& blow);
    std::vector<float> CalculateDamageTimes(const std::string& clip, float factor) const;
    const AnimFramePreset* GetAttackAnimFramePreset(const std::string& clip) const;
    void Land(const Blow& blow);
    void Battle_MeleeAttack(const Blow& blow);
    Sequence Battle_RangeAttack(Blow blow);
    void HitByShot(const Blow& blow);
    void CauseAilment(EnemyController* enemy) const;
    void Wound(const Blow& blow, const std::string& effect, bool isFloor);
    void Battle_SplashDamage(const Blow& blow);
    void Battle_MeleeAttack_Obstacle(const Blow& blow);
    Sequence Battle_RangeAttack_Obstacle(Blow blow);
    static vec3 EndOfShot(const Blow& blow);
    void ShowCritical(const Blow& blow) const;
    void ShowMiss(const EnemyController* enemy, bool hasDodged) const;
    /// Where shots begin, for the side it looks to.
    vec3 GetShootPosDir(int direction) const;
    Ref<BaseSpellBook> ReadiedSpellBook(CastSpellInfo& info);
    /// Somebody has ended all that its staff was doing.
    void OnStaffStopAllSequences(BaseStaff* staff);

    // ---- health
    void StaticTriggerCheck(AttackType attackerType) const;
    void RegenerateHealthTravel();
    Sequence Hurt();
    /// Not stunned, and not in the middle of a spell.
    bool AbleToMove() const { return life.stunCount == 0 && !life.isCastingSpell; }
    bool CanAttackWithAilment() const { return life.stunCount == 0 && life.ailment.canAttack; }
    void EndAilment();
    void ResetCurrentStatusAilment();
    void PlayAilmentAnim_disable(const std::string& clip, bool isFloor, bool disableOnEnd);
    void OnAilmentClipCompleted(AnimatedSprite* sprite, const Clip* clip);
    void Entangled();
    void EntangledEffect(float factor);
    void ChangeStat(const StatInfo& statInfo, bool isGiven);
    void Stun(bool isStunned);
    void Died();
    Sequence DeadAndTurnToGhost();
    void Rise();
    void OnSpriteScaleYChanged(float height);
    void OnSpritePosZChanged(float height);
    void BecomeGhost();
    Sequence PostRevive(bool byUnit);

    DESCRIBE(PlayerController, (Character), unitType, classType, unitCategory, characterDetail, aggroLevel, aggroRadius,
             visionRadiusSmall, meleeDashRadius, dashSpeed, tankability, battleIdleAnim, battleIdleAnimRanged,
             battleWalkAnim, attackAnims, criticalAnims, rangeAttackAnims, rangeCriticalAnims, dropsItsBow,
             meleeHitEffect, meleeHitEffectIsFloor, attackAnimFramePresets, skills, passiveSkillAilment,
             passiveSkillChances, ClearSurroundPoints, CurrentActivity, OriginalHealth)
};
