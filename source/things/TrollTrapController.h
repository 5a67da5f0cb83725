#pragma once

#include <string>
#include <vector>

#include "core/CachedTransformObject.h"
#include "records/EnemySpawn.h"

class PlayerController;

/// A trap in the ground. Units that come near see a little of it; the first that steps on it pays for all. Taps make it
/// weaker, and break it in the end. It is free while it is disabled.
class TrollTrapController : public CachedTransformObject {
public:
    NESTED_ENUM(State, Idle, Trapping, Broke)

    float inactiveAlpha = 0.2f;  // as long as nobody has really found it
    float revealRadius = 20, damageRadius = 0;
    // Each has an entry for every tap that it has borne.
    std::vector<std::string> idleStateAnims, attackStateAnims;
    std::vector<int> damages;
    int maxUsage = -1;  // taps that break it; below 0 taps do nothing
    float coolDown = 0;
    Ref<AnimatedSprite> animator;
    Ref<AnimatedSprite> effect;           // of a tap
    Ref<AnimatedSprite> targetHitEffect;  // on whoever is caught
    UnitSkill onTrapEffect{};

    /// In the ground now.
    static const Registry<TrollTrapController>& ActiveTraps() { return _activeTraps; }

    /// The first that is free takes the record's place.
    static void Spawn(const EnemySpawn& record);
    /// Taps the nearest one. True if it lies there, also when a tap does nothing.
    static bool CheckHit(vec3 hitPoint, float detectRadius);
    /// One tap.
    void DecrementUsage();

    const EnemySpawn& AssignedEnemySpawn() const { return _assignedEnemySpawn; }
    State CurrentState() const { return _currentState; }
    int Usage() const { return _usage; }
    /// Somebody knows that it is there.
    bool IsActivated() const { return _isActivated; }
    void IsActivated(bool isActivated);
    bool IsVisible() const { return _isVisible; }
    BoxCollider* CachedCollider() { return CachedBoxCollider(); }

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    void Usage(int usage);
    void IsVisible(bool isVisible);
    void SetOff();
    Sequence Trap(Ref<PlayerController> target);
    Sequence HitTarget(Ref<PlayerController> target);
    Sequence ShowTap();
    Sequence Break();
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
