#pragma once

#include <memory>
#include <string>
#include <vector>

#include "units/PlayerController.h"

class AnimEventTargetController;
class SwitchController;
struct NPCSpawn;

/// A unit: every character on the player's side except the summoner. There are two kinds. Followers have been summoned.
/// They walk beside the summoner. When she stops to fight, each of them draws its weapon, chooses an enemy and fights
/// from a place near it. Healers heal instead. NPCs have been placed by the stage. They stay where they are, and join
/// the summoner's fight if it takes place near them.
///
/// `PlayerController` implements what a unit does in each state. This class decides when the state changes.
class UnitController final : public PlayerController {
public:
    // ---- NPCs: units that the stage places (UnitController.NPC.cpp)
    /// Returns the NPCs on the battlefield. `withoutTowers` leaves out towers, which enemies never attack.
    static std::vector<PlayerController*> GetNPCs(bool withoutTowers);
    /// Spawns the NPCs that are on the battlefield from the start.
    static void SpawnNPC();
    /// Spawns the NPCs that appear when this trigger, a named event of the stage, fires.
    static void SpawnNPC(const std::string& triggerName);
    /// Spawns the NPC that this record of the stage describes. Does nothing if no unused unit object of its class is
    /// left.
    static void SpawnNPC(const std::shared_ptr<NPCSpawn>& spawn);
    /// Places an unused unit object of this class on the battlefield as an NPC. Returns null if none is left.
    static UnitController* SummonNPC(ClassType type, vec3 position);
    /// Returns the NPC whose record in the stage has this name, or null. Scripted events use this to find their actors.
    static UnitController* GetActor(const std::string& npcSpawnName);
    /// Removes this unit from the lists of NPCs.
    void RemoveThisNPC() override;
    /// Returns the stage's record of this NPC, or null for a follower.
    const NPCSpawn* AssignedNPCSpawn() const { return npc.spawn.get(); }
    /// Whether the NPC can fight. Until it is activated, it only stands there or takes part in a scripted event.
    bool GetNPCIsActivated() const { return npc.isActivated; }
    void SetNPCIsActivated(bool isActivated);
    AnimEventTargetController* GetAnimEventTargetComp() const { return npc.animEventTarget; }
    /// Whether scripted events can use this NPC.
    bool IsActor() const;
    /// Whether the NPC takes part in a scripted event now.
    bool ActorIsActing() const;
    bool ActorIsImmortal() const override;
    bool IsTowerNPC() const override;
    /// Chooses where this NPC fights. If the summoner fights nearby, the NPC gets a free position near her, otherwise
    /// it fights where it stands. Returns true while the NPC still has to walk to its position.
    bool CheckCurBattlePoint() override;

    // ---- states
    using PlayerController::CurrentState;
    /// Changes the state. Ignores MoveToEnemy if the unit has no enemy to which it can walk.
    void CurrentState(State state) override;
    /// Whether the unit has to stand next to an obstacle to attack it. Other units shoot at it. Not used yet.
    bool HasToAttackObstacle() const { return attackType == AttackType::Melee; }

    void Disable() { Enabled(false); }
    void OnEnabled() override;
    void OnStarted() override;
    void OnFrame() override;
    void OnDisabled() override;

    // ---- for later (spare/UnitController.cpp)
    /// Whether one of the enemies that the unit has chosen to fight is in attack range.
    bool EnemyIsNear() const { return GetEnemyInRange(HandlingEnemyList()); }
    /// Searches the enemies that the unit has chosen to fight, and removes the first one that is out of reach. The
    /// search ends at the first trap in the list.
    void FilterHandlingEnemies();

private:
    /// The functions of one state. `onBegin` runs once when the state begins. After that, `updateFollower` or
    /// `updateNPC` runs in each frame.
    struct StateFunctions {
        void (UnitController::*onBegin)() = nullptr;
        void (UnitController::*updateFollower)() = nullptr;
        void (UnitController::*updateNPC)() = nullptr;
    };
    static const StateFunctions& FunctionsOf(State state);
    void BeginWalkWithSummoner();
    void BeginIdle();
    void BeginMoveToEnemy();
    void BeginMoveToMoveTarget();
    bool CanMoveToEnemy() const;

    // ---- followers (UnitController.cpp)
    void UpdateFollower_None();
    void UpdateFollower_WalkWithSummoner();
    void UpdateFollower_Idle();
    void UpdateFollower_MoveToEnemy();
    void UpdateFollower_MoveToMoveTarget();
    void UpdateFollower_MoveToBattlePoint();
    /// Returns true if a follower must keep its state in this frame. Also updates the follower's speed, and turns a
    /// dead follower into a ghost. With `allowDeadUnit`, treats a dead follower like a living one.
    bool InitFollowerStateSwitch(bool allowDeadUnit = false);
    void PostFollowerState();
    void FollowSummonerAfterFight();
    bool CanIdleToWalk() const;
    void HideRepositionMarks();
    void CheckSwitch();

    // ---- state changes (UnitController.Switches.cpp)
    void StateSwitch_Unit_Idle();
    EnemyController* ChooseNextEnemy() const;
    Enemies FilteredHandlingEnemies() const;
    /// Gives the unit a place from which it can shoot at the enemy. Returns false if the unit no longer fights this
    /// enemy.
    bool TakeBattlePoint_Ranged(EnemyController* enemy);
    /// Gives the unit a place where it can fight the enemy in melee. Returns false if that is impossible in this frame.
    bool TakeBattlePoint_Melee(EnemyController* enemy);
    void CheckAndReplaceBattlePoint(BattlePoint* point);
    bool DropRetreatingEnemy(EnemyController* enemy);
    void StateSwitch_Unit_Idle_MoveToBattlePointOrBattle();
    /// Whether the unit can begin to fight from its place. A melee unit waits until one of its enemies is in reach, and
    /// makes this enemy its target.
    bool CheckCanBattleExtra();
    void StateSwitch_Unit_MoveToEnemy();
    void StateSwitch_Unit_MoveToMoveTarget();
    bool HasArrived() const;
    void StateSwitch_Unit_MoveToBattlePoint();

    // ---- healers
    void State_Idle_Healer();
    void StateSwitch_Healer_MoveToMoveTarget();
    void StateSwitch_Healer_MoveToBattlePoint();

    // ---- the obstacle in the summoner's way
    bool IsObstacle(const Object* target) const;
    bool SetObstacleAsTarget();
    bool AttackOnObstacle();
    void ClearObstacleBattlePoint();
    void StateSwitch_Unit_MoveToObstacle();

    // ---- casts and heals outside a fight (UnitController.Casting.cpp)
    BaseSpellBook* FindReadySpellBook(CastSpellInfo& info, bool isTargetOptional);
    Sequence IdleCastSpell();
    void TryCastWhileIdle();
    void PreBattleCastSpell(EnemyController* enemy);
    Sequence CoCastSpell(Ref<BaseSpellBook> book, CastSpellInfo info);
    Sequence Heal();

    // ---- NPCs
    void UpdateNPC_None();
    void UpdateNPC_Idle();
    void UpdateNPC_MoveToBattlePoint();
    /// Activates the NPC if it may fight now. Returns true if the NPC must do nothing in this frame, for example
    /// because the battle has not started.
    bool InitNPCState();
    EnemyController* EnemyAtSurroundPoint() const;
    void UseLocalSurroundPoints();

    // ---- clips (UnitController.Clips.cpp)
    void PlayBasicAnimation();
    std::string_view ChooseBasicClip() const;
    static bool SummonerIsWalking();
    bool ShouldPlayWalkClip() const;
    void CheckContainAnimations();
    /// The names of the clips that this unit plays in a fight. If the unit's figure does not have such a clip, the name
    /// of a similar one is stored here.
    struct Clips {
        std::string battleIdle, battleWalk, dash;
    };
    Clips clips;
    bool isFigurePaused = false;  // true while the animation is paused, because the player is shown a new unit's card

    inline static Registry<PlayerController> enabledNPCs, nonTowerNPCs;

    /// The stage's data for an NPC. Empty for a follower.
    struct Npc {
        std::shared_ptr<const NPCSpawn> spawn;
        bool isActivated = false;
        Ref<AnimEventTargetController> animEventTarget;
    };
    Npc npc;
    /// Places from which enemies can attack this NPC when it does not take part in the summoner's fight.
    std::vector<std::unique_ptr<BattlePoint>> localSurroundPoints;

    SequenceHandle idleCasting, healing;
    Flag isHealing;
    /// Seconds for which the unit can still be busy, for example with a spell, before it gives up the player's order to
    /// move. `mtmt` stands for the state MoveToMoveTarget.
    float mtmtTimer = 0;
    /// The place from which the unit attacks the obstacle in the summoner's way, or null. The unit returns there after
    /// a fight with an enemy.
    Ref<BattlePoint> obstacleBattlePoint;
    /// The switch on which the unit stands, or null. Some switches on the battlefield fire a trigger, a named event of
    /// the stage, when units step on them.
    Ref<SwitchController> activeSwitch;

    DESCRIBE(UnitController, (PlayerController), Disable)
};
