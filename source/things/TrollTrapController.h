#pragma once

#include <string>
#include <vector>

#include "core/CachedTransformObject.h"
#include "records/EnemySpawn.h"

class PlayerController;

/// A trap in the ground. It becomes faintly visible when the summoner or a unit comes near. The trap damages the first
/// of them that steps on it, and then breaks. The player can also break the trap with several taps.
class TrollTrapController : public CachedTransformObject {
public:
    NESTED_ENUM(State, Idle, Trapping, Broke)

    float inactiveAlpha = 0.2f;  // opacity, from 0 to 1, of a trap that is only faintly visible
    float revealRadius = 20, damageRadius = 0;
    // In these three lists, the entry with index n is used when the trap has been tapped n times.
    std::vector<std::string> idleStateAnims, attackStateAnims;
    std::vector<int> damages;
    int maxUsage = -1;  // number of taps that break the trap; with 0 or less, taps cannot break it
    float coolDown = 0;
    Ref<AnimatedSprite> animator;
    Ref<AnimatedSprite> effect;           // the effect that is shown when the player taps the trap
    Ref<AnimatedSprite> targetHitEffect;  // shown on the trapped unit
    UnitSkill onTrapEffect{};

    /// The traps on the battlefield.
    static const Registry<TrollTrapController>& ActiveTraps() { return _activeTraps; }

    /// Places a trap at the position that `record` contains. Does nothing if all traps that were created for the stage
    /// are already on the battlefield.
    static void Spawn(const EnemySpawn& record);
    /// Taps the trap nearest to a touch. Returns whether a trap is there, even if the tap does nothing.
    static bool CheckHit(vec3 touchPoint, float detectRadius);
    /// Called when the player taps the trap. In spite of the function's name, adds 1 to the number of taps, `Usage()`.
    /// The trap breaks when this number reaches `maxUsage`.
    void DecrementUsage();

    const EnemySpawn& AssignedEnemySpawn() const { return _assignedEnemySpawn; }
    State CurrentState() const { return _currentState; }
    /// The number of taps so far. It is `maxUsage` when the trap is broken.
    int Usage() const { return _usage; }
    /// Whether the trap has been discovered, for example by a tap. Then it is completely visible.
    bool IsActivated() const { return _isActivated; }
    void IsActivated(bool isActivated);
    bool IsVisible() const { return _isVisible; }
    BoxCollider* CachedCollider() { return CachedBoxCollider(); }

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    void Usage(int tapCount);
    void IsVisible(bool isVisible);
    void TrapNearbyUnit();
    Sequence Trap(Ref<PlayerController> target);
    Sequence ShowHitEffect(Ref<PlayerController> target);
    Sequence ShowTapEffect();
    Sequence PlayBreaking();
    void FireTrigger(TriggerSet::Type type);
    void HideSprites();

    EnemySpawn _assignedEnemySpawn;
    State _currentState = State::Idle;
    int _usage = 0;
    bool _isActivated = false, _isVisible = false;
    float coolDownTimer = 0;
    Ref<Object> tapFingerGO;
    inline static Registry<TrollTrapController> trollTraps, _activeTraps;
    DESCRIBE(TrollTrapController, (CachedTransformObject), inactiveAlpha, revealRadius, damageRadius, idleStateAnims,
             attackStateAnims, damages, maxUsage, coolDown, animator, effect, targetHitEffect, onTrapEffect,
             _currentState, _usage, _isActivated, _isVisible)
};
