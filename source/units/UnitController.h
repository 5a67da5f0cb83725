#pragma once

#include <memory>
#include <string>
#include <vector>

#include "units/PlayerController.h"

class AnimEventTargetController;
class SwitchController;
struct NPCSpawn;

/// Every unit but the summoner. A follower walks in its slot beside her; when she stops to fight it takes its weapon
/// out, chooses an enemy, takes a place to reach it from, and fights; afterwards it comes back. Healers take a place
/// and heal. Whom the stage places (an NPC) stays where it was put, and joins the summoner's fight if that comes near.
///
/// `PlayerController` says what it does in a state, this class when the next state comes.
class UnitController final : public PlayerController {
public:
    // ---- those whom the stage places (UnitController.NPC.cpp)
    /// Towers are there, but not active: enemies leave them alone.
    static std::vector<PlayerController*> GetNPCs(bool activeOnly);
    /// All that stand there from the start.
    static void SpawnNPC();
    /// Those that a trigger calls.
    static void SpawnNPC(const std::string& triggerName);
    static void SpawnNPC(const std::shared_ptr<NPCSpawn>& spawn);
    /// None if the pool has no more of that class.
    static UnitController* SummonNPC(ClassType type, vec3 position);
    /// Whom the scripted events of a stage mean, or none.
    static UnitController* GetActor(const std::string& npcSpawnName);
    void RemoveThisNPC() override;
    const NPCSpawn* AssignedNPCSpawn() const { return npc.spawn.get(); }
    /// Until then it only stands there.
    bool GetNPCIsActivated() const { return npc.isActivated; }
    void SetNPCIsActivated(bool isActivated);
    AnimEventTargetController* GetAnimEventTargetComp() const { return npc.animEventTarget; }
    bool IsActor() const;
    bool ActorIsActing() const;
    bool ActorIsImmortal() const override;
    bool IsTowerNPC() const override;
    /// Joins or leaves the summoner's lattice. True while it must walk to its place.
    bool CheckCurBattlePoint() override;

    // ---- states
    using PlayerController::CurrentState;
    /// MoveToEnemy is refused where it makes no sense.
    void CurrentState(State state) override;
    /// A melee unit goes there, one that shoots need not.
    bool HasToAttackObstacle() const { return attackType == AttackType::Melee; }

    void Disable() { Enabled(false); }
    void OnEnabled() override;
    void OnStarted() override;
    void OnFrame() override;
    void OnDisabled() override;

    // ---- for later (spare/UnitController.cpp)
    /// One that it has taken on is in reach.
    bool EnemyIsNear() const { return GetEnemyInRange(HandledEnemies()); }
    /// Lets one go that is out of everybody's reach; none while a trap comes before it.
    void FilterHandlingEnemies();

private:
    /// How a state begins, and what it does in each frame.
    struct StateSteps {
        void (UnitController::*begin)() = nullptr;
        void (UnitController::*asFollower)() = nullptr;
        void (UnitController::*asNPC)() = nullptr;
    };
    static const StateSteps& StepsOf(State state);
    void BeginWalkWithSummoner();
    void BeginIdle();
    void BeginMoveToEnemy();
    void BeginMoveToMoveTarget();
    bool CanMoveToEnemy() const;

    // ---- followers (UnitController.cpp)
    void FollowNone();
    void FollowWalkWithSummoner();
    void FollowIdle();
    void FollowMoveToEnemy();
    void FollowMoveToMoveTarget();
    void FollowMoveToBattlePoint();
    bool InitFollowerStateSwitch(bool pardonDeadUnit = false);
    void PostFollowerState();
    void CheckEngaged();
    bool CanIdleToWalk() const;
    void HideReposPoints();
    void CheckSwitch();

    // ---- who comes next (UnitController.Switches.cpp)
    void StateSwitch_Unit_Idle();
    EnemyController* ChooseHandledEnemy() const;
    Enemies FilteredHandlingEnemies() const;
    /// From where to fight it. False if there is nothing more to do in this frame.
    bool TakePlace_Ranged(EnemyController* enemy);
    bool TakePlace_Melee(EnemyController* enemy);
    void CheckAndReplaceBattlePoint(BattlePoint* point);
    bool DropsRetreatingEnemy(EnemyController* enemy);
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
    BaseSpellBook* ReadiedSpellBook(CastSpellInfo& info, bool byPassTargetCheck);
    Sequence IdleCastSpell();
    void CastFromIdle();
    void PreBattleCastSpell(EnemyController* enemy);
    Sequence CoCastSpell(Ref<BaseSpellBook> book, CastSpellInfo info);
    Sequence Heal();

    // ---- NPCs
    void StandNone();
    void StandIdle();
    void StandMoveToBattlePoint();
    bool InitNPCState();
    EnemyController* EnemyAtHand() const;
    void UseLocalSurroundPoints();

    // ---- clips (UnitController.Clips.cpp)
    void PlayBasicAnimation();
    std::string_view BasicClip() const;
    static bool SummonerWalks();
    bool WalksWithSummoner() const;
    void CheckContainAnimations();
    /// Those that it has, found once.
    struct Clips {
        std::string battleIdle, battleWalk, dash;
    };
    Clips clips;
    bool isHeldStill = false;

    inline static Registry<PlayerController> enabledNPCs, activeNPCs;

    /// What the stage says of an NPC; nothing for a follower.
    struct Npc {
        std::shared_ptr<const NPCSpawn> spawn;
        bool isActivated = false;
        Ref<AnimEventTargetController> animEventTarget;
    };
    Npc npc;
    std::vector<std::unique_ptr<BattlePoint>> localSurroundPoints;  // round an NPC that keeps to itself

    Running idleCast, healing;
    Flag isHealing;
    float mtmtTimer = 0;                   // it walks where it was sent, but is busy: then it gives up
    Ref<BattlePoint> obstacleBattlePoint;  // from which it strikes the obstacle, or did before a fight
    Ref<SwitchController> activeSwitch;    // on which it stands

    DESCRIBE(UnitController, (PlayerController), Disable)
};
