#pragma once

#include <limits>
#include <string>
#include <vector>

#include "battlefield/Character.h"
#include "enemies/EnemyLife.h"
#include "records/AnimFramePreset.h"
#include "spells/BaseAbility.h"

class ActiveSkill_Heal;
class ActiveSkill_Reinforcement;
class BaseActiveSkill;
class BaseSpellBook;
class BaseStaff;
class BushesController;
class EnemySpawnController;
class FingerHit;
class PassiveSkill_Invisibility;
class PassiveSkill_Retreat;
struct CastSpellInfo;
struct Clip;
struct EnemyBlow;
struct SwingTimes;
enum class EnemyActiveSkill;

/// A character of the other side. It comes with its group, waits in the manner of that group, hunts, fights, and falls.
///
/// Enemies are there from the start of a battle. Whoever is not needed is disabled and waits out of sight. Who needs
/// one gives it a record (`AssignedEnemySpawn`) and enables it; falling disables it again. What an enemy remembers of
/// its present life lies in `life`, which ends with it.
class EnemyController : public Character {
public:
    using State = EnemyState;
    using Life = EnemyLife;
    using Blow = EnemyBlow;
    using ActiveSkill = EnemyActiveSkill;
    NESTED_ENUM(DelayChangeStateEnum, Start, End)
    using ClassType = EnemyClassType;
    using WanderType = ::WanderType;
    using ItemToCarry = ::ItemToCarry;
    using Enemies = std::vector<EnemyController*>;
    using Players = std::vector<PlayerController*>;
    using SpellBooks = std::vector<Ref<BaseSpellBook>>;
    using OnDecrementHealth = Event<float>;
    using OnDelayChangeState = Event<DelayChangeStateEnum>;
    using OnTapColliderEventHandler = Event<EnemyController*>;

    /// What a trap does to those whom it catches.
    struct EnemySkill {
        float effect = 0, effectRadius = 0;
        AilmentDetail ailmentToCause;
        DESCRIBE(EnemySkill, (), effect, effectRadius, ailmentToCause)
    };

    // ---- what the template says
    ClassType classType{};
    bool isBoss = false;
    CharacterDetail enemyDetail;
    int scores = 0;              // in the endless mode
    float activateRadius = 0;    // how near its target must be before it wakes; 0: anywhere
    int battlePointsHeight = 1;  // how many rows of standing places it covers
    bool hideFromMobileAttacker = false;
    bool isRooted = false;  // whoever waits or has fallen still stands in the ground, and can be touched there
    bool faceLeftOnEnable = false;
    int maxNudgeHp = 3;  // taps that a disguise bears
    std::string idleAnim = "Idle", rangedIdleAnim = "Ranged Idle", walkAnim = "Walk",
                inactiveIdleAnim = "Inactive Idle", inactiveWalkAnim = "Inactive Idle", activateAnim = "Spawn",
                defeatedAnim = "Defeated", attackAnimName = "Attack", criticalAnimName = "Critical",
                rangeAttackAnimName = "Range Attack", rangeCriticalAnimName = "Range Critical";
    std::vector<std::string> wanderIdleAnims;
    std::string activateAnimSound;
    std::string attackSoundName = "Hit";
    Unread<std::string> charDescription, criticalSoundName, rangeAttackSoundName, rangeCriticalSoundName;
    std::vector<AnimFramePreset> animFramePresets;  // a clip that is missing here hits nobody

    // ---- what its abilities make of it
    bool blowsItselfUp = false;  // it wants the summoner alone, and falls when it has reached her
    float seenFrom = 0;          // paler than this it cannot be seen

    Life life;

    // ---- who there is. Ranges are ellipses on the ground.
    /// The pool: all of them, in battle or not.
    inline static Registry<EnemyController> enemies;
    inline static Registry<EnemyController> enabledEnemies;
    /// Those who fight, or go to.
    inline static Registry<EnemyController> activeEnemies;
    /// Captains whose groups wait before they hunt.
    static const Registry<EnemyController>& WanderEnemies() { return _wanderEnemies; }
    static Enemies GetEnemies(vec3 midPoint, float radius, bool activeOnly, const Enemies& avoid = {});
    static Enemies GetActiveEnemies(vec3 midPoint, float radius, const Enemies& avoid = {});
    static Enemies GetActiveEnemiesExceptTrap(vec3 midPoint, float radius);
    static Enemies GetEnabledEnemies(vec3 midPoint, float radius, const Enemies& avoid = {});
    static Enemies GetEnabledEnemies(vec3 midPoint, float minRadius, float maxRadius);
    static Enemies GetEnabledEnemies(EnemySpawnMode spawnMode);
    /// Towers that a unit can fight.
    static Enemies TowerEnemies(PlayerController* retriever, vec3 midPoint, float radius);
    /// Those who wait in the pool.
    static Enemies GetAvailableEnemies(ClassType classType, int amount);
    /// Whom the scripted events of a stage mean, or none.
    static EnemyController* GetActor(const std::string& spawnName);
    /// Whom a finger on the ground means, or none.
    static EnemyController* SelectEnemy(vec3 hitPoint);
    FingerHit HitBy(vec3 finger) const;
    void AddToActiveEnemies();

    // ---- states: what each begins with and does in every frame is a table in the source
    virtual State CurrentState() const { return life.state; }
    virtual void CurrentState(State state);
    void DelayChangeState(State newState, float delay);
    OnDelayChangeState onDelayChangeState;

    // ---- its group (EnemyController.Spawn.cpp, EnemyController.Group.cpp)
    /// None while it waits in the pool.
    EnemySpawn* AssignedEnemySpawn() const { return life.spawn.get(); }
    /// Takes a copy, and begins as it says.
    void AssignedEnemySpawn(const EnemySpawn& spawn);
    ItemToCarry CurrentItemToCarry() const { return life.itemToCarry; }
    void CurrentItemToCarry(const ItemToCarry& item) { life.itemToCarry = item; }
    bool IsCaptain() const { return life.isCaptain; }
    void IsCaptain(bool isCaptain);
    /// None for a captain.
    EnemyController* Captain();
    void Captain(EnemyController* captain);
    /// The others of its group who still live.
    Enemies Comrades();
    /// Of groups that wait out of the camera's sight.
    static Enemies GetWaitingCaptains();
    /// False without a record.
    bool HasSpawnMode(EnemySpawnMode mode) const { return life.spawn && life.spawn->spawnMode == mode; }
    bool HasRole(EnemySpecialRole role) const { return life.spawn && life.spawn->specialRole == role; }
    bool IsTowering() const { return HasSpawnMode(EnemySpawnMode::Tower); }

    // ---- what can be seen of it
    /// Its group comes in disguise, and stands or walks in it.
    bool ComesDisguised() const {
        return HasSpawnMode(EnemySpawnMode::Disguised) || HasSpawnMode(EnemySpawnMode::Disguised_Move);
    }
    /// In its disguise.
    bool IsHidden() const;
    bool IsFadeOut() const;
    bool IsInvisible() const;
    bool IsEngaged() const { return life.state == State::MoveToTarget || life.isBattling; }
    /// It plays its part in a scripted scene.
    bool ActorIsActing() const;
    AnimEventTargetController* GetAnimEventTargetComp() const { return life.animEventTargetComp; }
    /// It may do nothing now.
    bool SkipEnabled();
    void FadeIn(float fadeTime, bool findTargetOnFaded);
    void EnableChosenUI(bool isEnable);

    // ---- disguises (EnemyController.Disguise.cpp)
    void RevealDisguisedEnemy(bool manualReveal);
    void RevealDisguisedEnemy();
    /// After the delay that its record asks for.
    Sequence RevealDelayFindTarget();
    void RetreatRevealFindTarget();
    /// One tap.
    void NudgeDisguisedEnemy();
    int NudgeHp();
    void NudgeHp(int taps);
    Event<EnemyController*> OnNudgeHpChanged;

    // ---- what concerns the player
    /// A group waits in a ring of light that can be tapped; it comes; somebody in disguise has been found; a group was
    /// called early, and pays more experience.
    inline static Event<const std::string&> onWaitsInRing;
    inline static Event<> onWaveCame, onFoundDisguised;
    inline static Event<vec3> onExtraExp;

    // ---- triggers of the stage (EnemyController.Triggers.cpp)
    static void SwitchModes(const std::string& name);
    static void FindTargetForEnemy(const std::string& name, EnemySpawnMode spawnMode);
    static void ActivateReinforcers(const std::string& reinforcementTriggerName);
    static void ActivateSpawn(const std::string& name, EnemySpawnMode spawnMode);
    static void MoveReinforcements(const std::string& reinforcementTriggerName, const std::string& reinforcementName,
                                   vec3 newPos);
    static void CheckBossTriggerCall(const std::string& triggerName);
    static void CheckManualSpellCast(const std::string& triggerName);
    /// Whether the name releases it. Remembers names that release it only together.
    bool MatchEnemySpawnTrigger(const std::string& triggerName);
    Event<EnemyController*, const std::string&> OnWaveTriggeredEvent;
    void CallBossTrigger(const std::string& trigger);
    void CallBossTrigger(int triggerIndex);
    /// The player does not want to wait for them.
    void FindTargetForEnemy_Wander_CancelDelay();

    // ---- it wakes
    bool IsActivated() const { return life.isActivated; }
    void IsActivated(bool isActivated) { life.isActivated = isActivated; }
    void ActivateEnemy(bool playActivateAnim) { ActivateEnemy(State::None, playActivateAnim); }
    void ActivateEnemy(State changeToState, bool playActivateAnim);

    // ---- on its way (EnemyController.Movement.cpp, EnemyController.Idle.cpp)
    void Move(vec3 targetPos);
    bool CanMove() const { return life.canMove; }
    void CanMove(bool canMove) { life.canMove = canMove; }
    vec3 MoveTarget() const { return life.moveTarget; }
    void MoveTarget(vec3 point);
    /// Its place in the group's formation.
    vec3 OffsetPos() const { return life.offsetPos; }
    void OffsetPos(vec3 offset) { life.offsetPos = offset; }
    void AssignPosition(vec3 position, vec3 offset);
    void ChangeMoveToTarget(vec3 pos, bool delay);
    void MoveToMoveTarget();
    TerrainType curTerrainType() const { return life.terrainType; }
    void curTerrainType(TerrainType type) { life.terrainType = type; }
    float WaitTimer() const { return life.waitTimer; }
    void WaitTimer(float seconds) { life.waitTimer = seconds; }

    // ---- facing
    using Character::SetFacingScale;
    /// To its own side.
    void SetFacingScale();
    void SetFacingScale(vec3 place);

    // ---- whom it fights (EnemyController.Targeting.cpp)
    Object* CurTarget() const { return life.curTarget; }
    void CurTarget(Object* target);
    /// None if it is no unit.
    PlayerController* Target() const { return life.target; }
    void FindTarget();
    /// The only way to get a target. False if it refuses.
    bool ChangeTarget(PlayerController* targetToChange);
    void ResetTarget();
    /// Whether units can fight it now.
    bool IsAttackable() const;
    bool ModIsUnitAttackAble() const { return life.modIsUnitAttackAble; }
    void ModIsUnitAttackAble(bool isAttackable);
    bool HideFromMobileAttacker() const {
        return hideFromMobileAttacker || (life.spawn && life.spawn->hideFromMobileAttacker);
    }

    // ---- places to stand (EnemyController.Places.cpp)
    BattlePoint* CurBattlePoint() const { return life.battlePoint; }
    void CurBattlePoint(BattlePoint* point);
    void SetBattlePoint(BattlePoint* point) { CurBattlePoint(point); }
    bool InRangeWithCurBattlePoint() const;
    /// Its place at the target.
    BattlePoint* TargetSurroundPos() const { return life.targetSurroundPos; }
    void TargetSurroundPos(BattlePoint* point);
    const std::vector<Ref<BattlePoint>>& SurroundPoints() const final { return life.surroundPoints; }
    void ArrangeSurroundPoints(BattlePoint* currentBattlePoint);
    void ClearSurroundPoints();
    bool HaveSpaceToAttack() const;
    bool TargetInRadius(vec3 targetPos, float radius) const;

    // ---- the fight (EnemyController.Combat.cpp, EnemyController.Strikes.cpp)
    bool IsBattling() const { return life.isBattling; }
    void IsBattling(bool isBattling);
    bool IsCastingSpell() const { return life.isCastingSpell; }
    void IsCastingSpell(bool isCasting) { life.isCastingSpell = isCasting; }
    float ActiveAttackRadius() const { return attackRadius * life.attackRangeMultiplier; }
    float ActiveMeleeRadius() const;
    /// What is left of a hit; 0 if it dodges. Without a value it rolls.
    int AttackModifier(int amount, CombatType combatType, float randEvadeValue, bool isRangeAttack, bool ableToDodge);
    int AttackModifier(int amount, CombatType combatType, bool isRangeAttack, bool ableToDodge);
    float GetAttackRadius() override { return attackRadius; }
    float GetMeleeWeaponDamage() override;
    float GetRangeWeaponDamage() override;

    // ---- what its abilities hear of, besides the events of `IUnitWithWeapon` and of its health
    /// It joins a group.
    Event<const EnemySpawn&> onAssigned;
    /// A blow of its own arrives.
    Event<Blow&> onBlow;
    /// A unit strikes it, even if that does no harm.
    Event<> onStruck;
    /// It has drawn back, and stands there.
    Event<vec3> onRetreated;
    /// It falls, and does not go alone.
    Event<> onLastStrike;

    // ---- skills (EnemyController.Skills.cpp)
    bool HasSkill(ActiveSkill activeSkill) const;
    ActiveSkill_Reinforcement* GetActiveSkill_Reinforcement() const;
    PassiveSkill_Invisibility* InvisibilitySkill() const;
    PassiveSkill_Retreat* RetreatSkill() const;
    ActiveSkill_Heal* HealSkill() const;
    /// Casts one of the books. Run it on the staff: it ends with what the staff does.
    Sequence DoNewSkill(SpellBooks readiedSpellBooks, CastSpellInfo info);

    // ---- health, ailments and buffs (EnemyController.Health.cpp, EnemyController.Ailments.cpp)
    void DecrementHealth(int amount, PlayerController* attacker, bool isRangeAttack,
                         const std::string& effectName = "Hit", bool isFloorEffect = false);
    /// Of what is left, from 0 to 1.
    OnDecrementHealth onDecrementHealth;
    void ReduceHealth(const DamageInfo& damageInfo) override;
    void IncrementHealth(int amount);
    float GetCurrentHp() override { return static_cast<float>(enemyDetail.health); }
    /// Nothing brings it below 1.
    void SetImmortal(bool isImmortal) { life.immortal = isImmortal; }
    StatusAilment GetStatusAilment() const { return life.ailment.ailmentType; }
    /// Normal ends the one that is on. Without a detail it is the game's own of that kind.
    void SetStatusAilment(StatusAilment ailmentType, const AilmentDetail* detail = nullptr);
    void AddStat(const StatInfo& statInfo) override;
    void RemoveStat(const StatInfo& statInfo) override;
    bool IsBoss() const { return isBoss; }
    void IsBoss(bool boss) { isBoss = boss; }
    bool GetIsBoss() const override { return isBoss; }

    // ---- death (EnemyController.Death.cpp)
    bool IsDead() const { return life.isDead; }
    void IsDead(bool isDead);
    bool GetIsDead() const override { return IsDead(); }

    // ---- what lies on and below its object; none if the template has no such thing
    BaseStaff* Staff() const { return parts.staff; }
    BushesController* BushDisguise() const { return parts.bush; }
    BoxCollider* GetBoxCollider() { return CachedBoxCollider(); }
    /// The next clip begins anew, even if it is the same.
    void ForceClearAnimName() { life.currentAnimName.clear(); }
    /// Nothing is seen of it before the clip with which it comes.
    void ComeFromNowhere();
    bool HasClip(const std::string& animName) const;
    /// The first if it has such a clip.
    std::string FilterAnimName(const std::string& preferable, const std::string& replacement) const;

    /// The player has tapped it.
    void OnTap() { OnTapCollider(this); }
    OnTapColliderEventHandler OnTapCollider;

    // ---- steps
    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

    // ---- for later (spare/EnemyController.cpp)
    static int ClassTypeCount();
    static int WanderTypeCount();
    /// Does anybody strike, or shoot?
    static bool IsAttacking(AttackType attackType);
    /// One of its group stands so near to it.
    bool PosIsCloseToComrades(vec3 pos, float radius);
    Players FollowersWithAggro(bool checkAvailability) const;
    void PlayAilmentAnim(const std::string& animeName);
    void EnableAilmentSprite(bool isEnable);
    // What a hit shows, to its end: over its body, or on the ground.
    Sequence EffectSequence(std::string effectName, bool rotationIsFixed);
    Sequence FloorEffectSequence(std::string effectName);
    /// One swing by itself, outside a fight.
    Sequence Attack(Blow blow);
    /// The same with a skill, if that is ready.
    Sequence UseActiveSkill(ActiveSkill activeSkill, int damage, std::string idleAnimName);
    void ResetSkills();
    /// Those that hide it, or take others along as it falls.
    void EnablePassiveSkills(bool isEnable);
    void SetPatrolPointAsMoveTarget();
    /// Trembles on the ground, and stands again where it stood.
    static Sequence ShakeObject(Ref<Object> obj, float size, float time);

protected:
    // ---- for kinds of enemies that behave otherwise, such as traps
    /// What its state does in every frame.
    virtual void State_Update();
    virtual void PlayHurtAnim() {}
    virtual void ClearTrappedPlayers() {}
    void CheckFacingScale();
    /// Leaves a clip alone that it has been told to play already.
    void PlayAnim(const std::string& animName, bool playRandFrame);
    void RemoveTapHints();
    /// Something has happened to the group: it may fire triggers of its own.
    void CheckEnemySpawnTrigger(TriggerSet::Type happened);

private:
    static constexpr int LOOKS_AROUND_EVERY = 5;  // frames

    struct Parts {
        Ref<AnimatedSprite> banner;
        Ref<BaseStaff> staff;
        Ref<BushesController> bush;
        Ref<EnemySpawnController> wanderPoints;
        Abilities abilities;
        std::vector<Ref<BaseActiveSkill>> activeSkills;  // those of them that take the place of a blow, the best first
    };
    Parts parts;
    /// What others may change during a life, and the next begins with.
    struct Born {
        std::string attackAnimName, attackSoundName;
        bool isBoss = false, faceLeftOnEnable = false;
        CharacterDetail enemyDetail;
    };
    Born born;
    inline static Registry<EnemyController> _wanderEnemies, _towerEnemies;

    // ---- states
    struct StateSteps;
    static const StateSteps& Steps(State state);
    void Begin_Idle(State before);
    void Begin_Fight(State before);
    void Begin_MoveToTarget(State before);
    void Begin_Retreat(State before);
    void Begin_Stun(State before);
    void Update_Idle();
    void Update_WaitThenFindTarget();
    void Update_MoveToTarget();
    void Update_MoveToBattlePoint();
    void Update_Retreat();
    void Update_Chaser();
    void Update_MoveToObstacle();
    void Update_FindTargetAtObstacle();
    void Update_WaitAtObstacle();
    Sequence ChangeStateLater(State newState, float delay);
    /// Something runs that will set the next state.
    bool IsBusy() const;

    // ---- its lives
    void GatherParts();
    void CheckSpritesSortingOrder();
    void PutAway();
    void DisableAllSprites();
    void ResetEnemySpawnTriggerSets();
    void SwitchCollider(bool isOn);
    void HoldStill();
    void ShowFigure();
    void KeepFighting();
    void RemoveFromActiveEnemies();
    void RemoveWaveLine();
    void RemoveAnimEventTarget();

    // ---- its group
    void CheckAssignedEnemySpawn();
    void ShowAsItComes();
    void ChaseOrWait();
    void FadeInDelay(float delay, bool findTargetOnFaded);
    Sequence FadeIn_c(float fadeTime, float delay, bool findTargetOnFaded);
    void ConvertToNewSpawn();
    static int TotalAmountOfEnemyToSpawn(const EnemySpawn* spawn);
    /// Forgets those who have gone. False without a group.
    bool CheckComradesStatus();
    void GetComrades();
    bool BelongsTo(const EnemySpawn& group) const;
    /// The first comrade takes its place.
    void ReassignNewCaptain();
    /// Now, or once it has faded in.
    bool BehavesLike(EnemySpawnMode mode) const {
        return life.spawn && (life.spawn->spawnMode == mode ||
                              (life.spawn->spawnMode == EnemySpawnMode::Fade_In && life.spawn->spawnMode2 == mode));
    }
    bool IsWanderSpawn() const { return BehavesLike(EnemySpawnMode::Wander); }
    bool IsBlockage() const { return BehavesLike(EnemySpawnMode::Blockage); }
    bool HasTargetLocs() const { return life.spawn && !life.spawn->targetLocations.empty(); }
    bool HasSpawnEffect() const { return life.spawn && !life.spawn->onSpawnEffect.empty(); }

    // ---- hiding and waking
    bool IsAmbushing() const;
    static void StandInCircle(Enemies group);
    void ComeOutOfDisguise();
    void HideDisguise();
    void ResetDisguisedUnit();
    Sequence RetreatRevealFindTarget_c();
    void ShakeBush(bool leavesFall);
    void ShowTapHints();
    void ActivateRecord(float delay);
    Sequence DelayEnemySpawnActivation(float delay);
    Sequence Activate(State changeToState);
    void CheckEnemyActivation();

    // ---- a group that waits before it hunts
    void FindTargetForEnemy_Wander();
    void FindTargetForEnemy_Wander_RemindComrades();
    bool IsWandering();
    void ShowWaveLine();
    Sequence InitEnemyWaveTut();
    void ComeOut();
    /// Whoever comes out of a prop takes some moments more.
    float Hesitation() const;
    void CheckSkipDelayBonus(float perc);

    // ---- triggers that it fires
    /// It has lost health, or falls.
    void CheckTriggersOfLoss();
    void OnWaveTriggered(const std::string& triggerName) { OnWaveTriggeredEvent(this, triggerName); }
    Sequence GetManualSpellCast_c(ManualSpellCast cast);

    // ---- on its way
    Sequence SetOffLater(vec3 pos);
    bool InRangeWithMoveToTarget() const;
    bool HasArrived() const;
    bool ComradesInRangeWithMoveToTarget();
    void Face(const Behaviour* character);
    void FaceItsPlace(const BattlePoint* place);
    void ChangeTerrainType(TerrainType type, State stateOnDone);
    Sequence ChangeTerrainAnim(State stateOnDone);
    bool TerrainTypeChanged();
    bool AdaptToLocation(int location);

    // ---- it has nobody to fight
    bool IsDisguisedAndWaits() const;
    void LookForUnits();
    bool Update_Idle_WanderCheck();
    void Update_Idle_Wandering();
    WanderType currentWanderType() const { return life.wanderType; }
    void currentWanderType(WanderType type) { life.wanderType = type; }
    std::vector<WanderType> PossibleWanderTypes() const;
    vec3 NextWanderPoint();
    vec3 GetRandomWanderPoint(Object* caller);
    Sequence WakeUp();
    void Update_Idle_Reinforcer();
    void Update_Idle_Patrol();
    bool BuildRoute();
    bool HasPassedLastPatrolPoint() const;
    bool IsHeldAtPatrolPoint() const;
    const TargetLocation* PatrolLocation() const;
    bool ChooseNextPatrolPoint(bool pauses);
    vec3 PatrolPlace() const;
    void GetPatrolTime();
    float PatrolTimer() const { return life.patrolTimer; }
    void PatrolTimer(float seconds) { life.patrolTimer = seconds; }
    void GetChaserPoints();
    void ResetChaserPoints();

    // ---- whom it fights
    void FindTargetDelay();
    Sequence DelayFindTarget(float delay);
    PlayerController* FindTargetAlgorithm();
    PlayerController* FindTargetAlgorithm_Tower();
    PlayerController* FindNPCTarget();
    bool CanChangeTarget(PlayerController* targetToChange);
    void CastReadiedSkillThenMoveToTarget();
    void LeaveTarget();
    Sequence LoseTarget(float time);
    void TurnToWhoeverIsNear();
    bool IsToweringHideFromMelee() const { return IsTowering() && life.spawn->hideFromMelee; }
    bool IsToweringHideFromTarget(const PlayerController* target) const;
    // Of units; none for an empty list, and of equals the first wins.
    Players PlayersWithAggro(bool checkAvailability) const;
    Players WithinRangePlayers(float rangeRadius, bool checkAvailability) const;
    static Players FindHighestAggroUnits(const Players& list);
    static PlayerController* FindHighestAggroUnit(const Players& list);
    PlayerController* FindNearestUnit(const Players& list) const;
    PlayerController* FindNearestAvailableUnit() const;
    PlayerController* FindNearestAvailableUnit(const Players& list) const;
    PlayerController* FindNearestAvailableUnit(const Players& list, float radius) const;
    bool NeedFindNearestAvailableUnit(const PlayerController* unit) const;

    // ---- to a fight
    static bool HasObstacle();
    void Update_MoveToTarget_Main();
    bool IsLost(const PlayerController* target) const;
    vec3 WayPoint(const PlayerController* target);
    bool CloseIn(PlayerController* target, vec3 aim, bool strikes, bool isInReach);
    void TakePlace(vec3 aim, bool strikes);
    Sequence WaitThenRangeCheck(float wait);
    void GetTargetSurroundPos(PlayerController* unit);
    void AssignCurBattlePoint();
    bool IsAt(vec3 place) const;
    bool IsAt(const BattlePoint* place) const;

    // ---- fights
    void StartBattle();
    void StopBattle();
    Sequence Battle();
    bool CanGoOnFighting(const PlayerController* target) const;
    bool ReadyToUseNewSkill(Object* target, SpellBooks& readiedSpellBooks, CastSpellInfo& info);
    bool ChooseReach(Blow& blow, bool isAtObstacle);
    void PrepareBlow(Blow& blow);
    void ChooseSkill(Blow& blow);
    SwingTimes BeginSwing(const Blow& blow);
    void EndSwing(const Blow& blow);
    void LeaveBattle(const Ref<PlayerController>& target);
    void RevertMultipliers();
    std::vector<float> GetDamageTimes(const std::string& animName) const;
    const AnimFramePreset* GetAttackAnimFramePreset(const std::string& attackAnimName) const;
    void Land(const Blow& blow);
    float Fire(const Blow& blow);
    Sequence AttackTargetWait(Blow blow, float flight);
    void AttackTarget(Blow blow);
    void Wound(const Blow& blow);
    void ShowMiss(const Blow& blow);
    void GatherActiveAndPassiveSkills();
    void EnableActiveSkills(bool isEnable);

    // ---- health
    void NoticeAttacker(PlayerController* attacker);
    void WakeChasers();
    float HealthRatio();
    void ShowHealth();
    void ShowHurtFace();
    Sequence HurtFace();
    void PlayHitEffect(int attackerDir, const std::string& effectName, bool isFloorEffect);
    void EndAilment();
    void CheckStatusAilment();
    void ShowAilment();
    void ChangeStat(const StatInfo& statInfo, bool isGiven);
    void ApplyStunStatBuff();
    void ApplyRemoveStunStat();
    void Freeze(bool isFrozen);
    bool IsPlayingCustomAnimation() const { return life.isPlayingCustomAnimation; }
    void IsPlayingCustomAnimation(bool isPlaying) { life.isPlayingCustomAnimation = isPlaying; }
    Sequence SetIsPlayingCustomAnimation(float delay);

    // ---- death
    void KillThisEnemy();
    void GiveRewards();
    void CheckAndSpawnItem(const PlayerController* attacker);
    Sequence Defeated();
    Sequence ClearSpellEffects();

    // ---- clips
    void BasicAnimate();
    bool CanPlayMoveAnim() const;
    bool IsYetToCome() const;
    void ShowNothingYet();
    void ShowWalk();
    void ShowIdle();
    void ShowSteadily(const std::string& clip);
    Sequence PlayRetreatAnim();
    float ClipLength(const std::string& animName) const;
    const std::string& IdleAnim() const;
    const std::string& WalkAnim() const;
    Object* AnimTransform() const;

    DESCRIBE(EnemyController, (Character), classType, isBoss, enemyDetail, scores, activateRadius, battlePointsHeight,
             hideFromMobileAttacker, isRooted, faceLeftOnEnable, maxNudgeHp, idleAnim, rangedIdleAnim, walkAnim,
             inactiveIdleAnim, inactiveWalkAnim, activateAnim, defeatedAnim, attackAnimName, criticalAnimName,
             rangeAttackAnimName, rangeCriticalAnimName, wanderIdleAnims, activateAnimSound, attackSoundName,
             charDescription, criticalSoundName, rangeAttackSoundName, rangeCriticalSoundName, animFramePresets,
             FindTarget, ClearSurroundPoints, OnTap)
};
