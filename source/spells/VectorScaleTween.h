#pragma once

#include "core/CachedTransformObject.h"

class BulletController;
class EnemyController;
class GameController;
class VectorLine;

/// The red ring that shows where a boss will hit. It shrinks while the attack is on its way, and disappears when the
/// boss dies.
class VectorScaleTween : public CachedTransformObject {
public:
    static constexpr float INVISIBLE_RADIUS = 0.01f;
    static constexpr float RESIZE_SECONDS = 0.3f;  // usual duration of a change of the radius

    /// Creates a ring on the ground.
    static VectorScaleTween* DrawRing(EnemyController* owner, vec3 centre, float radius);
    void Init(VectorLine* line, float initRadius, EnemyController* owner);
    /// Changes the radius smoothly. The ring is destroyed when it has shrunk to INVISIBLE_RADIUS, or when the
    /// projectile has landed.
    void TweenRadius(float toRadius, float duration, BulletController* projectile = nullptr);
    /// Shrinks the ring until it disappears.
    void Shrink();
    float Radius() const { return currentRadius; }

    void OnDisabled() override;

private:
    void SetRadius(float radius);
    void DestroyLine();
    void OnDead(Object*) { Shrink(); }
    void OnBulletTweenCompleted(BulletController*) { DestroyLine(); }
    void OnDestroyEventHandler(GameController*) { DestroyLine(); }

    float initRadius = 1;  // radius at scale 1
    float currentRadius = 1;
    int tweenId = Tween::NONE;
};
