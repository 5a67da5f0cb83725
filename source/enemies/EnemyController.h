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

/// An enemy. The record of its group, an `EnemySpawn`, says how the enemy appears, waits and attacks.
///
/// All enemies are created at the start of a battle, but stay disabled and out of sight until they are needed. To bring
/// an enemy into the battle, pass the record of a group to `AssignedEnemySpawn`, then enable the enemy. When it falls,
/// it is disabled and can be used again. This also resets `life`, which holds the data of one life.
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

    /// The harm that a trap does to the units that it catches. Only enemies that are traps use this.
    struct EnemySkill {
        float effect = 0, effectRadius = 0;
        AilmentDetail ailmentToCause;
        DESCRIBE(EnemySkill, (), effect, effectRadius, ailmentToCause)
    };

    // ---- values from the template
    ClassType classType{};
    bool isBoss = false;
    CharacterDetail enemyDetail;
    int scores = 0;  // points that the player gets for this enemy in endless mode
    /// Distance to the target, in world units, at which the enemy becomes able to fight. If the enemy has reserved a
    /// place next to the target, it must reach that place instead. 0: the enemy need not come near.
    float activateRadius = 0;
    /// How tall the enemy's body is; 1 is normal. For each step above 1, the body covers three more battle points
    /// (places for fighters), so that no unit can stand there.
    int battlePointsHeight = 1;
    bool hideFromMobileAttacker = false;  // units that shoot while they walk ignore this enemy
    bool isRooted = false;  // true: the enemy's collider is never switched off; for living trees, for example
    bool faceLeftOnEnable = false;
    int maxNudgeHp = 3;  // how many taps reveal a disguised enemy
    std::string idleAnim = "Idle", rangedIdleAnim = "Ranged Idle", walkAnim = "Walk",
                inactiveIdleAnim = "Inactive Idle", inactiveWalkAnim = "Inactive Idle", activateAnim = "Spawn",
                defeatedAnim = "Defeated", attackAnimName = "Attack", criticalAnimName = "Critical",
                rangeAttackAnimName = "Range Attack", rangeCriticalAnimName = "Range Critical";
    std::vector<std::string> wanderIdleAnims;
    std::string activateAnimSound;
    std::string attackSoundName = "Hit";
    Unread<std::string> charDescription, criticalSoundName, rangeAttackSoundName, rangeCriticalSoundName;
    /// The frames in which each attack clip (animation) hits. An attack whose clip has no entry never hits. Only a
    /// timed skill (`TimedActiveSkill`) then takes effect at the end of its clip.
    std::vector<AnimFramePreset> animFramePresets;

    // ---- set by abilities
    /// True: attacks only the summoner, the player's main character, and dies when it reaches her.
    bool blowsItselfUp = false;
    float minVisibleAlpha = 0;  // opacity below which the enemy counts as invisible; 0: it never does

    Life life;

    // ---- lists of enemies; ranges are ellipses on the ground
    /// All enemies, whether they are in the battle or unused.
    inline static Registry<EnemyController> enemies;
    inline static Registry<EnemyController> enabledEnemies;
    /// Enemies that are fighting or on their way to a fight.
    inline static Registry<EnemyController> activeEnemies;
    /// Returns the captains (leaders) of all enemy groups that count down to their attack. The list can also contain
    /// captains whose groups have no countdown.
    static const Registry<EnemyController>& WanderEnemies() { return _wanderEnemies; }
    static Enemies GetEnemies(vec3 midPoint, float radius, bool activeOnly, const Enemies& excluded = {});
    static Enemies GetActiveEnemies(vec3 midPoint, float radius, const Enemies& excluded = {});
    static Enemies GetActiveEnemiesExceptTrap(vec3 midPoint, float radius);
    static Enemies GetEnabledEnemies(vec3 midPoint, float radius, const Enemies& excluded = {});
    static Enemies GetEnabledEnemies(vec3 midPoint, float minRadius, float maxRadius);
    static Enemies GetEnabledEnemies(EnemySpawnMode spawnMode);
    /// Returns the towers in this range that `attacker` can attack. Towers are enemies that fight without moving.
    static Enemies TowerEnemies(PlayerController* attacker, vec3 midPoint, float radius);
    /// Returns up to `amount` unused enemies of this class.
    static Enemies GetAvailableEnemies(ClassType classType, int amount);
    /// Returns the enemy that plays a part in scripted events. `spawnName` is the name of its group. Returns null if
    /// there is none.
    static EnemyController* GetActor(const std::string& spawnName);
    /// Returns the enemy that a touch at this point selects, or null.
    static EnemyController* SelectEnemy(vec3 hitPoint);
    /// Returns whether a touch at this point hits the enemy's sprite, and how near the touch is to the sprite. If the
    /// enemy hides in a bush, the sprite of the bush counts instead.
    FingerHit HitByTouch(vec3 touchPoint) const;
    void AddToActiveEnemies();

    // ---- states; a table in the source lists what each of them does
    virtual State CurrentState() const { return life.state; }
    virtual void CurrentState(State state);
    void DelayChangeState(State newState, float delay);
    OnDelayChangeState onDelayChangeState;

    // ---- group (EnemyController.Spawn.cpp, EnemyController.Group.cpp)
    /// Returns the record of the enemy's group, or null while the enemy is unused.
    EnemySpawn* AssignedEnemySpawn() const { return life.spawn.get(); }
    /// Makes the enemy a member of a group. The enemy keeps a copy of the record and starts to behave as it describes.
    void AssignedEnemySpawn(const EnemySpawn& spawn);
    ItemToCarry CurrentItemToCarry() const { return life.itemToCarry; }
    void CurrentItemToCarry(const ItemToCarry& item) { life.itemToCarry = item; }
    bool IsCaptain() const { return life.isCaptain; }
    void IsCaptain(bool isCaptain);
    /// Returns the captain, the enemy that leads this enemy's group. Returns null if this enemy is the captain itself,
    /// or the only one left.
    EnemyController* Captain();
    void Captain(EnemyController* captain);
    /// Returns the other living members of the group.
    Enemies Comrades();
    /// Returns the captains (leaders) of the waiting enemy groups that are off the screen and that the player can make
    /// attack early.
    static Enemies GetWaitingCaptains();
    /// Whether the enemy's group has this spawn mode, which says how the group appears and behaves. False while the
    /// enemy is unused.
    bool HasSpawnMode(EnemySpawnMode mode) const { return life.spawn && life.spawn->spawnMode == mode; }
    bool HasRole(EnemySpecialRole role) const { return life.spawn && life.spawn->specialRole == role; }
    bool IsTowering() const { return HasSpawnMode(EnemySpawnMode::Tower); }

    // ---- visibility and activity
    /// Whether the enemy's group comes in disguise.
    bool ComesDisguised() const {
        return HasSpawnMode(EnemySpawnMode::Disguised) || HasSpawnMode(EnemySpawnMode::Disguised_Move);
    }
    /// Whether the enemy is in its disguise now.
    bool IsHidden() const;
    bool IsFadeOut() const;
    bool IsInvisible() const;
    bool IsEngaged() const { return life.state == State::MoveToTarget || life.isBattling; }
    /// Whether the enemy is taking part in a scripted event.
    bool ActorIsActing() const;
    AnimEventTargetController* GetAnimEventTargetComp() const { return life.animEventTargetComp; }
    /// Returns true if the enemy must not act in this frame, for example because the battle is paused. In this case,
    /// also ends the enemy's present fight.
    bool SkipEnabled();
    void FadeIn(float fadeTime, bool findTargetOnFaded);
    void EnableChosenUI(bool isVisible);

    // ---- disguises (EnemyController.Disguise.cpp)
    /// Makes the enemy's group come out of hiding and attack `revealDelay` seconds later. If `isForced` is false, this
    /// only works after the group has been activated, for example by an event of the stage.
    void RevealDisguisedEnemy(bool isForced);
    /// Reveals the enemy's group without any condition, and lets it attack at once.
    void RevealDisguisedEnemy();
    /// Reveals the enemy's group without any condition, and lets it attack after its `revealDelay`.
    Sequence RevealDelayFindTarget();
    /// Makes this hidden enemy appear and attack. Called when a retreating enemy calls it for help.
    void RetreatRevealFindTarget();
    /// Counts one tap on the disguise. The last tap reveals the group.
    void NudgeDisguisedEnemy();
    /// Returns how many more taps the player needs to reveal this enemy. If the enemy is a trap, returns how many taps
    /// free the units that it holds.
    int NudgeHp();
    void NudgeHp(int remainingTaps);
    Event<EnemyController*> OnNudgeHpChanged;

    // ---- events for the interface
    /// Fires with the name of a group when a ring begins to count down until the group attacks. The player can tap the
    /// ring to call the group early.
    inline static Event<const std::string&> onCountdownRingShown;
    /// Fires when an enemy group attacks and the ring that has counted down to this attack disappears.
    inline static Event<> onCountdownRingEnded;
    /// Fires when a disguised group is revealed and attacks at once, without a `revealDelay`.
    inline static Event<> onDisguiseRevealed;
    /// Fires when the player has cut short the countdown to the attack of an enemy group, and gets experience for it.
    /// The parameter is the position of the group.
    inline static Event<vec3> onBonusExp;

    // ---- triggers of the stage (EnemyController.Triggers.cpp)
    /// Gives a new spawn mode, and so another behaviour, to the activated towers that wait for this trigger (an event
    /// of the stage). Towers are enemies that fight without moving.
    static void SwitchModes(const std::string& triggerName);
    /// Makes the idle groups with this spawn mode attack if they have waited for this trigger (an event of the stage).
    /// Groups with the mode Wander do not attack at once, but start a countdown to their attack.
    static void FindTargetForEnemy(const std::string& triggerName, EnemySpawnMode spawnMode);
    /// Makes the enemies that have waited for this trigger (an event of the stage) begin to call reinforcements.
    static void ActivateReinforcers(const std::string& triggerName);
    /// Called when a trigger, a named event of the stage, has fired. Activates the groups with this spawn mode that
    /// have waited for the trigger: Buffer groups start to walk along their route, and Disguised groups attack.
    ///
    /// A Disguised group can also have a second trigger, `assignedTriggerName2`. After that one, the group does not
    /// attack yet, but the player can reveal it with taps.
    static void ActivateSpawn(const std::string& triggerName, EnemySpawnMode spawnMode);
    /// Sends the enemy group `groupName` to `destination`, if an enemy of the group `reinforcerName` has called this
    /// group for help.
    static void MoveReinforcements(const std::string& reinforcerName, const std::string& groupName, vec3 destination);
    /// Fires the `OnWaveTriggeredEvent` of each boss that waits for this trigger (an event of the stage).
    static void CheckBossTriggerCall(const std::string& triggerName);
    /// Casts the spells that enemy groups have planned for this trigger (an event of the stage). Each spell affects all
    /// members of its group.
    static void CheckManualSpellCast(const std::string& triggerName);
    /// Records that a trigger has fired. Returns whether this ends the wait of the enemy's group.
    bool MatchEnemySpawnTrigger(const std::string& triggerName);
    Event<EnemyController*, const std::string&> OnWaveTriggeredEvent;
    /// Fires a trigger of this boss. Puts the id of the boss's group before `triggerName`, because other bosses can
    /// have triggers with the same name.
    void CallBossTrigger(const std::string& triggerName);
    /// Fires the trigger with this index in the boss's record. Does nothing if there is none.
    void CallBossTrigger(int triggerIndex);
    /// Cuts short the countdown of the enemy's group, so that the group attacks now. Called when the player has tapped
    /// the ring around the group often enough.
    void FindTargetForEnemy_Wander_CancelDelay();

    // ---- activation
    bool IsActivated() const { return life.isActivated; }
    void IsActivated(bool isActivated) { life.isActivated = isActivated; }
    /// Makes the enemy able to fight. With `playActivateAnim`, the enemy first plays its activation clip. Enemies
    /// without such a clip can fight at once.
    void ActivateEnemy(bool playActivateAnim) { ActivateEnemy(State::None, playActivateAnim); }
    /// Makes the enemy able to fight. If the activation clip is played, the enemy changes to `changeToState` after it.
    void ActivateEnemy(State changeToState, bool playActivateAnim);

    // ---- movement (EnemyController.Movement.cpp, EnemyController.Idle.cpp)
    void Move(vec3 targetPos);
    bool CanMove() const { return life.canMove; }
    void CanMove(bool canMove) { life.canMove = canMove; }
    vec3 MoveTarget() const { return life.moveTarget; }
    void MoveTarget(vec3 point);
    /// Returns the enemy's place in its group, relative to the captain or to the point to which the group walks.
    vec3 OffsetPos() const { return life.offsetPos; }
    void OffsetPos(vec3 offset) { life.offsetPos = offset; }
    void AssignPosition(vec3 position, vec3 offset);
    /// Sets the point to which the enemy walks. With `withRandomDelay`, the enemy starts up to a second later, so that
    /// the members of a group do not walk in step.
    void ChangeMoveToTarget(vec3 position, bool withRandomDelay);
    /// Moves the enemy towards the point that `MoveTarget` returns, as far as it walks in one frame.
    void MoveToMoveTarget();
    TerrainType curTerrainType() const { return life.terrainType; }
    void curTerrainType(TerrainType type) { life.terrainType = type; }
    float WaitTimer() const { return life.waitTimer; }
    void WaitTimer(float seconds) { life.waitTimer = seconds; }

    // ---- facing
    using Character::SetFacingScale;
    /// Turns the enemy to the left if `faceLeftOnEnable` is true, otherwise to the right.
    void SetFacingScale();
    void SetFacingScale(vec3 position);

    // ---- targeting (EnemyController.Targeting.cpp)
    Object* CurTarget() const { return life.curTarget; }
    void CurTarget(Object* target);
    /// Returns the character that is the enemy's target. Returns null if the enemy has no target, or if its target is
    /// an obstacle.
    PlayerController* Target() const { return life.target; }
    void FindTarget();
    /// Makes the enemy attack this target. Returns false if the enemy cannot change its target now.
    bool ChangeTarget(PlayerController* target);
    void ResetTarget();
    /// Whether units can attack the enemy now.
    bool IsAttackable() const;
    bool ModIsUnitAttackAble() const { return life.modIsUnitAttackAble; }
    void ModIsUnitAttackAble(bool isAttackable);
    bool HideFromMobileAttacker() const {
        return hideFromMobileAttacker || (life.spawn && life.spawn->hideFromMobileAttacker);
    }

    // ---- places to stand (EnemyController.Places.cpp)
    BattlePoint* CurBattlePoint() const { return life.ownBattlePoint; }
    void CurBattlePoint(BattlePoint* battlePoint);
    void SetBattlePoint(BattlePoint* point) { CurBattlePoint(point); }
    bool InRangeWithCurBattlePoint() const;
    /// Returns the battle point, a place for a fighter, that the enemy has reserved next to its target, or null.
    BattlePoint* TargetSurroundPos() const { return life.targetSurroundPos; }
    void TargetSurroundPos(BattlePoint* battlePoint);
    const std::vector<Ref<BattlePoint>>& SurroundPoints() const final { return life.surroundPoints; }
    /// Chooses the battle points around the enemy, the places where units stand when they attack it.
    /// `currentBattlePoint` is the point on which the enemy itself stands. It is only used for the boss General Novak.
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
    /// Returns the damage after defence, or 0 if the enemy dodges. The enemy dodges if `evadeRoll`, a random value from
    /// 0 to 1, is at most its evade rate. If `canDodge` is false, the enemy never dodges. An activated enemy never
    /// dodges a trap.
    int AttackModifier(int amount, CombatType attackerCombatType, float evadeRoll, bool isRangeAttack, bool canDodge);
    /// Returns the damage after defence, or 0 if the enemy dodges, which is decided by chance.
    int AttackModifier(int amount, CombatType attackerCombatType, bool isRangeAttack, bool canDodge);
    float GetAttackRadius() override { return attackRadius; }
    float GetMeleeWeaponDamage() override;
    float GetRangeWeaponDamage() override;

    // ---- events for abilities, besides those of `IUnitWithWeapon` and `onDecrementHealth`
    /// Fires when the enemy joins a group.
    Event<const EnemySpawn&> onJoinedGroup;
    /// Fires when an attack of this enemy reaches its target. Abilities can still change the attack.
    Event<Blow&> onBlow;
    /// Fires when a unit attacks the enemy, even without damage.
    Event<> onAttacked;
    /// Fires when the enemy has reached the point to which it retreats.
    Event<vec3> onReachedRetreatPoint;
    /// Fires when the enemy dies, for abilities that strike at that moment.
    Event<> onUseDeathSkills;

    // ---- skills (EnemyController.Skills.cpp)
    bool HasSkill(ActiveSkill activeSkill) const;
    ActiveSkill_Reinforcement* GetActiveSkill_Reinforcement() const;
    PassiveSkill_Invisibility* InvisibilitySkill() const;
    PassiveSkill_Retreat* RetreatSkill() const;
    ActiveSkill_Heal* HealSkill() const;
    /// Casts one of these spells, chosen at random. Start this sequence with `Staff()->Start`. Then `Staff()->StopAll`
    /// can interrupt the spell.
    Sequence DoNewSkill(SpellBooks readySpellBooks, CastSpellInfo info);

    // ---- health, ailments and buffs (EnemyController.Health.cpp, EnemyController.Ailments.cpp)
    /// Reduces the enemy's health by this amount, regardless of its defence. If the amount is 0, the enemy loses no
    /// health, but it notices who attacks it.
    void DecrementHealth(int amount, PlayerController* attacker, bool isRangeAttack,
                         const std::string& effectName = "Hit", bool isFloorEffect = false);
    /// Fires when the enemy has lost health, with the share that is left: 1 is full health, 0 or less means death.
    OnDecrementHealth onDecrementHealth;
    /// Applies the damage of a spell or a weapon. The enemy can dodge it, and its defence lessens it. Negative damage
    /// heals.
    void ReduceHealth(const DamageInfo& damageInfo) override;
    void IncrementHealth(int amount);
    float GetCurrentHp() override { return static_cast<float>(enemyDetail.health); }
    /// While the enemy is immortal, its health does not fall below 1.
    void SetImmortal(bool isImmortal) { life.immortal = isImmortal; }
    StatusAilment GetStatusAilment() const { return life.ailment.ailmentType; }
    /// Gives the enemy an ailment, such as being poisoned, unless it already has one. `StatusAilment::Normal` ends the
    /// present ailment instead. If `detail` is null, the ailment has the game's default values.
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

    // ---- components and clips; null if the template does not have them
    BaseStaff* Staff() const { return components.spellStaff; }
    BushesController* BushDisguise() const { return components.bushDisguise; }
    BoxCollider* GetBoxCollider() { return CachedBoxCollider(); }
    /// Makes it possible to play the same clip twice in a row. Without this call, `PlayAnim` ignores the clip that was
    /// started last, even if that clip has ended.
    void ForceClearAnimName() { life.currentAnimName.clear(); }
    void StayInvisibleUntilActivated();
    bool HasClip(const std::string& animName) const;
    /// Returns `preferred` if the enemy has this clip, otherwise `fallback`.
    std::string FilterAnimName(const std::string& preferred, const std::string& fallback) const;

    /// Called when the player taps the enemy.
    void OnTap() { OnTapCollider(this); }
    OnTapColliderEventHandler OnTapCollider;

    // ---- life cycle
    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

    // ---- for later (spare/EnemyController.cpp)
    static int ClassTypeCount();
    static int WanderTypeCount();
    /// Answers two different questions. Melee: is any enemy fighting, with any weapon? Range: is there any ranged enemy
    /// in the battle, even if it is not fighting?
    static bool IsAttacking(AttackType attackType);
    /// Returns whether another member of the group is within `radius` around this enemy. `pos` is not used.
    bool PosIsCloseToComrades(vec3 pos, float radius);
    Players FollowersWithAggro(bool availableOnly) const;
    void PlayAilmentAnim(const std::string& animeName);
    void EnableAilmentSprite(bool isVisible);
    // These two show a hit effect until its clip ends: over the body, and on the ground.
    Sequence EffectSequence(std::string effectName, bool rotationIsFixed);
    Sequence FloorEffectSequence(std::string effectName);
    /// Carries out a single attack outside a fight.
    Sequence Attack(Blow blow);
    /// Carries out a single attack with a skill of this kind, or a plain attack if the enemy has no such skill. Then
    /// plays the clip `idleAnimName`.
    Sequence UseActiveSkill(ActiveSkill activeSkill, int damage, std::string idleAnimName);
    void ResetSkills();
    /// Enables or disables the enemy's ability to become invisible. Despite the function's name, does not stop the
    /// abilities that harm units when the enemy dies.
    void EnablePassiveSkills(bool isEnabled);
    void SetPatrolPointAsMoveTarget();
    /// Shakes an object for `duration` seconds, then puts it back in its place. Moves the object by up to `maxOffset`
    /// world units along x and along z.
    static Sequence ShakeObject(Ref<Object> obj, float maxOffset, float duration);

protected:
    // ---- for derived classes, such as traps
    /// Lets the enemy act for one frame, as its present state demands.
    virtual void State_Update();
    virtual void PlayHurtAnim() {}
    virtual void ClearTrappedPlayers() {}
    void CheckFacingScale();
    /// Plays a clip, unless it is the one that was started last.
    void PlayAnim(const std::string& animName, bool startsAtRandomFrame);
    void RemoveTapHints();
    /// Counts an event that has happened to the group, such as a hit. After enough events, the group fires a trigger,
    /// which can start something else in the stage.
    void CheckEnemySpawnTrigger(TriggerSet::Type eventType);

private:
    static constexpr int FRAMES_BETWEEN_TARGET_SEARCHES = 5;

    struct Components {
        Ref<AnimatedSprite> banner;
        Ref<BaseStaff> spellStaff;
        Ref<BushesController> bushDisguise;
        /// The points between which the group wanders. Only used while this enemy is the captain, the group's leader.
        Ref<EnemySpawnController> wanderArea;
        Abilities abilities;
        std::vector<Ref<BaseActiveSkill>> activeSkills;  // the enemy uses the first of these skills that is ready
    };
    Components components;
    /// The values with which the enemy was created. Abilities and spells can change the enemy's values during a battle.
    /// When the enemy leaves the battle, it gets these values back, because the same object will be used again.
    struct InitialValues {
        std::string attackAnimName, attackSoundName;
        bool isBoss = false, faceLeftOnEnable = false;
        CharacterDetail enemyDetail;
    };
    InitialValues initialValues;
    inline static Registry<EnemyController> _wanderEnemies, _towerEnemies;

    // ---- states
    struct StateFunctions;
    static const StateFunctions& FunctionsOf(State state);
    void Begin_Idle(State previousState);
    void Begin_Fight(State previousState);
    void Begin_MoveToTarget(State previousState);
    void Begin_Retreat(State previousState);
    void Begin_Stun(State previousState);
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
    /// Whether the enemy is occupied, for example with a fight, a cast or an ailment.
    bool IsBusy() const;

    // ---- life cycle
    void FindComponents();
    void CheckSpritesSortingOrder();
    void HideAndReset();
    void DisableAllSprites();
    void ResetEnemySpawnTriggerSets();
    void EnableCollider(bool isEnabled);
    void ActWhilePaused();
    void ShowFigure();
    void UpdateFight();
    void RemoveFromActiveEnemies();
    void RemoveCountdownRing();
    void RemoveAnimEventTarget();

    // ---- group
    /// Called when the enemy joins a group. Places the enemy, shows or hides it, and sets its first state, as the
    /// group's record says.
    void CheckAssignedEnemySpawn();
    void InitVisibility();
    void ChooseInitialState();
    void FadeInDelay(float delay, bool findTargetOnFaded);
    Sequence FadeIn_c(float fadeTime, float delay, bool findTargetOnFaded);
    void ConvertToNewSpawn();
    static int TotalAmountOfEnemyToSpawn(const EnemySpawn* spawn);
    /// Removes fallen members from `life.comrades`. Returns false if the enemy has no group.
    bool CheckComradesStatus();
    void GetComrades();
    bool BelongsTo(const EnemySpawn& group) const;
    /// Called when the enemy dies. If it is the captain of its group, makes its first comrade the new one.
    void ReassignNewCaptain();
    /// Whether the enemy's group has this spawn mode (kind of behaviour), either now or after it has faded in.
    bool BehavesLike(EnemySpawnMode mode) const {
        return life.spawn && (life.spawn->spawnMode == mode ||
                              (life.spawn->spawnMode == EnemySpawnMode::Fade_In && life.spawn->spawnMode2 == mode));
    }
    bool IsWanderSpawn() const { return BehavesLike(EnemySpawnMode::Wander); }
    bool IsBlockage() const { return BehavesLike(EnemySpawnMode::Blockage); }
    bool HasTargetLocs() const { return life.spawn && !life.spawn->targetLocations.empty(); }
    bool HasSpawnEffect() const { return life.spawn && !life.spawn->onSpawnEffect.empty(); }

    // ---- disguise and activation
    bool IsAmbushing() const;
    static void ArrangeInCircle(Enemies group);
    void ComeOutOfDisguise();
    void HideDisguise();
    void ResetDisguisedUnit();
    Sequence RetreatRevealFindTarget_c();
    void ShakeBush(bool withFallingLeaves);
    void ShowTapHints();
    void ActivateOwnSpawn(float delay);
    Sequence DelayEnemySpawnActivation(float delay);
    Sequence Activate(State changeToState);
    void CheckEnemyActivation();

    // ---- groups that wait before they attack
    void FindTargetForEnemy_Wander();
    void FindTargetForEnemy_Wander_RemindComrades();
    bool IsWandering();
    void UpdateCountdownRing();
    Sequence InitEnemyWaveTut();
    void LeaveHiding();
    /// Some enemies hide in an object of the stage before they attack. Returns for how many seconds this enemy does so:
    /// a random time, or 0 if it does not hide.
    float RandomHidingDelay() const;
    void CheckSkipDelayBonus(float skippedShare);

    // ---- triggers that the group fires
    /// Fires the group's triggers that depend on hits, lost health or fallen members, if their conditions are met.
    void CheckHealthAndDeathTriggers();
    void OnWaveTriggered(const std::string& triggerName) { OnWaveTriggeredEvent(this, triggerName); }
    Sequence GetManualSpellCast_c(ManualSpellCast cast);

    // ---- movement
    Sequence ChangeMoveTargetLater(vec3 position);
    bool InRangeWithMoveToTarget() const;
    bool HasArrived() const;
    bool ComradesInRangeWithMoveToTarget();
    void Face(const Behaviour* character);
    void FaceBattlePoint(const BattlePoint* battlePoint);
    void ChangeTerrainType(TerrainType type, State stateOnDone);
    Sequence ChangeTerrainAnim(State stateOnDone);
    bool TerrainTypeChanged();
    bool AdaptToTerrainAt(int locationIndex);

    // ---- idle behaviour
    bool IsWaitingInDisguise() const;
    void AttackNearbyUnits();
    bool Update_Idle_WanderCheck();
    void Update_Idle_Wandering();
    WanderType currentWanderType() const { return life.wanderType; }
    void currentWanderType(WanderType type) { life.wanderType = type; }
    std::vector<WanderType> PossibleWanderTypes() const;
    vec3 ChooseWanderPoint();
    vec3 GetRandomWanderPoint(Object* caller);
    Sequence WakeUp();
    void Update_Idle_Reinforcer();
    void Update_Idle_Patrol();
    bool BuildPatrolRoute();
    bool HasPassedLastPatrolPoint() const;
    bool IsHeldAtPatrolPoint() const;
    const TargetLocation* PatrolLocation() const;
    bool ChooseNextPatrolPoint(bool withRandomDelay);
    vec3 PatrolPosition() const;
    void GetPatrolTime();
    float PatrolTimer() const { return life.patrolTimer; }
    void PatrolTimer(float seconds) { life.patrolTimer = seconds; }
    void GetChaserPoints();
    void ResetChaserPoints();

    // ---- targeting
    void FindTargetDelay();
    Sequence DelayFindTarget(float delay);
    PlayerController* FindTargetAlgorithm();
    PlayerController* FindTargetAlgorithm_Tower();
    PlayerController* FindNPCTarget();
    bool CanChangeTarget(PlayerController* target);
    void CastReadiedSkillThenMoveToTarget();
    void LeaveTarget();
    Sequence PauseWithoutTarget(float duration);
    void AttackUnitInMeleeRange();
    bool IsToweringHideFromMelee() const { return IsTowering() && life.spawn->hideFromMelee; }
    bool IsToweringHideFromTarget(const PlayerController* target) const;
    // These functions choose among the characters on the player's side. `availableOnly` leaves out characters that
    // already fight enough other enemies. Functions that return one character return null if there is none, and the
    // first one if several are equal.
    Players PlayersWithAggro(bool availableOnly) const;
    Players WithinRangePlayers(float rangeRadius, bool availableOnly) const;
    static Players FindHighestAggroUnits(const Players& list);
    static PlayerController* FindHighestAggroUnit(const Players& list);
    PlayerController* FindNearestUnit(const Players& list) const;
    PlayerController* FindNearestAvailableUnit() const;
    PlayerController* FindNearestAvailableUnit(const Players& list) const;
    PlayerController* FindNearestAvailableUnit(const Players& list, float radius) const;
    bool NeedFindNearestAvailableUnit(const PlayerController* unit) const;

    // ---- walking to a fight
    static bool HasObstacle();
    void Update_MoveToTarget_Main();
    bool MustGiveUp(const PlayerController* target) const;
    vec3 Destination(const PlayerController* target);
    bool ApproachTarget(PlayerController* target, vec3 aimPosition, bool usesMelee, bool isInAttackRange);
    void TakeAttackPosition(vec3 aimPosition, bool usesMelee);
    Sequence WaitThenRangeCheck(float delay);
    /// Reserves a place next to `unit` where this enemy can stand and fight. `TargetSurroundPos` then returns this
    /// place, or null if none is free.
    void GetTargetSurroundPos(PlayerController* unit);
    /// Reserves a battle point, a place for a fighter, from which the enemy can shoot. `CurBattlePoint` then returns
    /// this point.
    void AssignCurBattlePoint();
    bool IsAt(vec3 point) const;
    bool IsAt(const BattlePoint* point) const;

    // ---- fights
    void StartBattle();
    void StopBattle();
    Sequence Battle();
    bool CanGoOnFighting(const PlayerController* target) const;
    bool ReadyToUseNewSkill(Object* target, SpellBooks& readySpellBooks, CastSpellInfo& info);
    bool ChooseMeleeOrRanged(Blow& blow, bool isAtObstacle);
    void PrepareBlow(Blow& blow);
    void ReplaceWithReadySkill(Blow& blow);
    SwingTimes StartAttackClip(const Blow& blow);
    void EndSwing(const Blow& blow);
    void LeaveBattle(const Ref<PlayerController>& target);
    void RevertMultipliers();
    std::vector<float> GetDamageTimes(const std::string& animName) const;
    const AnimFramePreset* GetAttackAnimFramePreset(const std::string& attackAnimName) const;
    void LandBlow(const Blow& blow);
    float FireProjectile(const Blow& blow);
    Sequence AttackTargetWait(Blow blow, float flightSeconds);
    void AttackTarget(Blow blow);
    void DealDamage(const Blow& blow);
    void ShowMissOrDodge(const Blow& blow);
    void GatherActiveAndPassiveSkills();
    void EnableActiveSkills(bool isFighting);

    // ---- health
    void NoticeAttacker(PlayerController* attacker);
    void LetChasersAttack();
    float HealthRatio();
    void ShowHealth();
    void ShowHurtFace();
    Sequence HurtFace();
    void PlayHitEffect(int attackerSide, const std::string& effectName, bool isFloorEffect);
    void EndAilment();
    void CheckStatusAilment();
    void ShowAilment();
    void ApplyOrRevertBuff(const StatInfo& statInfo, bool isApplied);
    void ApplyStunStatBuff();
    void ApplyRemoveStunStat();
    void Freeze(bool isFrozen);
    bool IsPlayingCustomAnimation() const { return life.isPlayingCustomAnimation; }
    void IsPlayingCustomAnimation(bool isPlaying) { life.isPlayingCustomAnimation = isPlaying; }
    Sequence SetIsPlayingCustomAnimation(float duration);

    // ---- death
    void KillThisEnemy();
    void GiveRewards();
    void CheckAndSpawnItem(const PlayerController* attacker);
    Sequence Defeated();
    Sequence ClearSpellEffects();

    // ---- clips
    void BasicAnimate();
    bool CanPlayMoveAnim() const;
    bool IsWaitingToAppear() const;
    void ShowEmptyFrame();
    void ShowWalk();
    void ShowIdle();
    void PlayClipWithoutFlicker(const std::string& clipName);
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
