#pragma once

#include <memory>
#include <string>
#include <vector>

#include "units/PlayerController.h"

class AnimEventTargetController;
class SwitchController;
struct NPCSpawn;

/// A unit: every character on the player's side except the summoner. A follower walks in its slot beside her. When she
/// stops to fight, the follower draws its weapon, chooses an enemy, takes a place from which it can reach that enemy,
/// and fights. Afterwards it returns to its slot. Healers take a place and heal. Units that the stage places (NPCs)
/// stay where they are, and join the summoner's fight if it takes place near them.
///
/// `PlayerController` implements what a unit does in each state. This class decides when the state changes.
class UnitController final : public PlayerController {
public:
    // ---- NPCs: units that the stage places (UnitController.NPC.cpp)
    /// Returns the NPCs on the battlefield. With `withoutTowers`, leaves out towers, because enemies do not attack
    /// them.
    static std::vector<PlayerController*> GetNPCs(bool withoutTowers);
    /// Spawns the NPCs that are on the battlefield from the start.
    static void SpawnNPC();
    /// Spawns the NPCs that a trigger calls.
    static void SpawnNPC(const std::string& triggerName);
    static void SpawnNPC(const std::shared_ptr<NPCSpawn>& spawn);
    /// Returns null if the pool has no unused unit of this class.
    static UnitController* SummonNPC(ClassType type, vec3 position);
    /// Returns the NPC with this spawn name, for scripted events, or null.
    static UnitController* GetActor(const std::string& npcSpawnName);
    void RemoveThisNPC() override;
    const NPCSpawn* AssignedNPCSpawn() const { return npc.spawn.get(); }
    /// Whether the NPC takes part in the battle. Until it is activated, it only stands there.
    bool GetNPCIsActivated() const { return npc.isActivated; }
    void SetNPCIsActivated(bool isActivated);
    AnimEventTargetController* GetAnimEventTargetComp() const { return npc.animEventTarget; }
    bool IsActor() const;
    bool ActorIsActing() const;
    bool ActorIsImmortal() const override;
    bool IsTowerNPC() const override;
    /// Lets an NPC take a place in the summoner's fight, or leave it. Returns true while the NPC must first walk to its
    /// place.
    bool CheckCurBattlePoint() override;

    // ---- states
    using PlayerController::CurrentState;
    /// Changes the state. MoveToEnemy is ignored if the unit cannot reach an enemy.
    void CurrentState(State state) override;
    /// Whether the unit must walk to an obstacle to attack it. Only melee units must.
    bool HasToAttackObstacle() const { return attackType == AttackType::Melee; }

    void Disable() { Enabled(false); }
    void OnEnabled() override;
    void OnStarted() override;
    void OnFrame() override;
    void OnDisabled() override;

    // ---- for later (spare/UnitController.cpp)
    /// Whether an enemy that the unit has taken on is in attack range.
    bool EnemyIsNear() const { return GetEnemyInRange(HandlingEnemyList()); }
    /// Removes the first enemy that is out of reach from those that the unit has taken on. Removes at most one enemy
    /// for each call. Enemies after a trap in the list are not checked.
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
    bool InitFollowerStateSwitch(bool allowDeadUnit = false);
    void PostFollowerState();
    void FollowSummonerAfterFight();
    bool CanIdleToWalk() const;
    void HideRepositionHints();
    void CheckSwitch();

    // ---- state changes (UnitController.Switches.cpp)
    void StateSwitch_Unit_Idle();
    EnemyController* ChooseNextEnemy() const;
    Enemies FilteredHandlingEnemies() const;
    /// Takes a place from which the unit can fight the enemy. Returns false if the fight cannot begin in this frame.
    bool TakeBattlePoint_Ranged(EnemyController* enemy);
    bool TakeBattlePoint_Melee(EnemyController* enemy);
    void CheckAndReplaceBattlePoint(BattlePoint* point);
    bool DropIfRetreating(EnemyController* enemy);
    void StateSwitch_Unit_Idle_MoveToBattlePointOrBattle();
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
    BaseSpellBook* FindReadySpellBook(CastSpellInfo& info, bool allowWithoutTarget);
    Sequence IdleCastSpell();
    void TryCastWhileIdle();
    void PreBattleCastSpell(EnemyController* enemy);
    Sequence CoCastSpell(Ref<BaseSpellBook> book, CastSpellInfo info);
    Sequence Heal();

    // ---- NPCs
    void UpdateNPC_None();
    void UpdateNPC_Idle();
    void UpdateNPC_MoveToBattlePoint();
    bool InitNPCState();
    EnemyController* EnemyAtSurroundPoint() const;
    void UseLocalSurroundPoints();

    // ---- clips (UnitController.Clips.cpp)
    void PlayBasicAnimation();
    std::string_view ChooseBasicClip() const;
    static bool SummonerIsWalking();
    bool ShouldPlayWalkClip() const;
    void CheckContainAnimations();
    /// The clips that this unit uses. They are chosen once, because not every figure has all clips.
    struct Clips {
        std::string battleIdle, battleWalk, dash;
    };
    Clips clips;
    bool isFigurePaused = false;  // while a card is being revealed

    inline static Registry<PlayerController> enabledNPCs, nonTowerNPCs;

    /// The stage's data for an NPC. Empty for a follower.
    struct Npc {
        std::shared_ptr<const NPCSpawn> spawn;
        bool isActivated = false;
        Ref<AnimEventTargetController> animEventTarget;
    };
    Npc npc;
    std::vector<std::unique_ptr<BattlePoint>> localSurroundPoints;  // places around an NPC that fights on its own

    SequenceHandle idleCasting, healing;
    Flag isHealing;
    float mtmtTimer = 0;                   // seconds until a busy unit gives up its move order
    Ref<BattlePoint> obstacleBattlePoint;  // place from which the unit attacks the obstacle; kept during interruptions
    Ref<SwitchController> activeSwitch;    // the switch on which the unit stands

    DESCRIBE(UnitController, (PlayerController), Disable)
};
