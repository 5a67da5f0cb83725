#pragma once

#include <string>
#include <vector>

#include "enemies/EnemyController.h"

/// An enemy that lies in wait and does not move. When the summoner comes near it seizes everybody, and holds them until
/// the player has tapped it often enough.
class EnemyTrapController : public EnemyController {
public:
    EnemySkill trapSkill;
    bool canTapUntangle = true;      // otherwise it lets go by itself
    float initCoolDownTime = 0;      // before its first grip
    std::string inactiveAttackAnim;  // as long as nobody has found it

    inline static Registry<EnemyTrapController> activeEnemyTraps;
    static const Registry<EnemyTrapController>& GetEnemyTraps() { return activeEnemyTraps; }
    /// It has held them for a while, and still does: again and again until somebody taps it.
    inline static Event<> onHolds;
    inline static Event<> onLetGo;

    /// The one under a finger that holds somebody, or none.
    static EnemyTrapController* Holding(vec3 finger);
    /// The player has tapped it.
    void OnTapEnemyTrap();

    using EnemyController::CurrentState;
    /// Whatever else others want of it, it only lies there.
    void CurrentState(State state) override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

protected:
    void State_Update() override;
    void PlayHurtAnim() override;
    void ClearTrappedPlayers() override;

private:
    /// All that belongs to one life.
    struct TrapLife {
        float timer = 0, trapDelayTime = 0;
        std::vector<OneLife<PlayerController>> trappedPlayers;
        Running reaction;
        Flag isReacting, isPlayingAttackAnim;
    };
    void BasicAnimate_EnemyTrap();
    void Prepare();
    void Tire();
    void LetGo();
    Sequence Strike();
    void AttackTrappedPlayers();
    bool HoldsSomebody() const;
    void React(const std::string& clip, float seconds);
    Sequence ShowReaction(std::string clip, float seconds);

    TrapLife trap;
    DESCRIBE(EnemyTrapController, (EnemyController), trapSkill, canTapUntangle, initCoolDownTime, inactiveAttackAnim,
             OnTapEnemyTrap)
};
