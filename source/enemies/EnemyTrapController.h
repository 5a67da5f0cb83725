#pragma once

#include <string>
#include <vector>

#include "enemies/EnemyController.h"

/// An enemy that hides and does not move. When the summoner, the player's main character, comes near, the trap seizes
/// all characters on the player's side, even those far away. They are free again after a while. With `canTapUntangle`,
/// taps on the trap free them earlier.
class EnemyTrapController : public EnemyController {
public:
    EnemySkill trapSkill;
    bool canTapUntangle = true;  // whether taps on the trap free the units that it holds
    /// Seconds from the activation of the trap's group until the trap can seize characters for the first time.
    float initCoolDownTime = 0;
    std::string inactiveAttackAnim;  // clip of the attack while the trap is still hidden

    inline static Registry<EnemyTrapController> activeEnemyTraps;
    static const Registry<EnemyTrapController>& GetEnemyTraps() { return activeEnemyTraps; }
    /// Fires every second while a trap holds units that the player can free with taps.
    inline static Event<> onWaitingForTaps;
    /// Fires when a trap no longer holds any units. Does not fire if the trap dies. Also fires when a trap enters the
    /// battle, although the trap has not held any units yet.
    inline static Event<> onUnitsReleased;

    /// Returns the touched trap if it waits for taps that free the seized units, otherwise null.
    static EnemyTrapController* FindHoldingTrapAt(vec3 touchPoint);
    /// Counts a tap on the trap while it holds units. The last of the needed taps frees the units.
    void OnTapEnemyTrap();

    using EnemyController::CurrentState;
    /// Changes the state. Ignores states that only other enemies have, such as walking.
    void CurrentState(State state) override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

protected:
    void State_Update() override;
    void PlayHurtAnim() override;
    void ClearTrappedPlayers() override;

private:
    /// The state of the trap. It is reset when the trap leaves the battle.
    struct TrapLife {
        float timer = 0, trapDelayTime = 0;
        std::vector<LifeRef<PlayerController>> trappedPlayers;
        SequenceHandle reaction;
        Flag isReacting, isPlayingAttackAnim;
    };
    void BasicAnimate_EnemyTrap();
    void Prepare();  // called in each frame; seizes the characters soon after the summoner has come near
    void RemoveHintsAfterEscape();
    void ReleaseUnits();
    Sequence SeizeUnits();
    void AttackTrappedPlayers();
    bool IsHoldingUnits() const;
    void PlayReaction(const std::string& clip, float duration);
    Sequence PlayReactionClip(std::string clip, float duration);

    TrapLife trap;
    DESCRIBE(EnemyTrapController, (EnemyController), trapSkill, canTapUntangle, initCoolDownTime, inactiveAttackAnim,
             OnTapEnemyTrap)
};
