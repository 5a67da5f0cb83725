#pragma once

#include "core/CachedTransformObject.h"

class BulletController;
class EnemyController;
class GameController;
class VectorLine;

/// A red ring on the ground that warns the player where a boss will hit. The ring disappears when the boss dies, and
/// after about ten seconds at the latest.
class VectorScaleTween : public CachedTransformObject {
public:
    static constexpr float INVISIBLE_RADIUS = 0.01f;
    static constexpr float RESIZE_SECONDS = 0.3f;  // how long the warning ring usually takes to grow or to shrink

    /// Creates a ring on the ground. `owner` is the boss whose attack the ring announces.
    static VectorScaleTween* DrawRing(EnemyController* owner, vec3 centre, float radius);
    void Init(VectorLine* line, float initRadius, EnemyController* owner);
    /// Lets the ring grow or shrink to this radius within `duration` seconds. The ring is destroyed when it has shrunk
    /// to INVISIBLE_RADIUS. If a projectile is given, the ring is also destroyed when this projectile lands.
    void TweenRadius(float toRadius, float duration, BulletController* projectile = nullptr);
    /// Shrinks the warning ring on the ground until it disappears.
    void Shrink();
    float Radius() const { return currentRadius; }

    void OnDisabled() override;

private:
    void SetRadius(float radius);
    void DestroyLine();
    void OnDead(Object*) { Shrink(); }
    void OnBulletTweenCompleted(BulletController*) { DestroyLine(); }
    void OnDestroyEventHandler(GameController*) { DestroyLine(); }

    float initRadius = 1;  // radius of the ring when it was created, in world units
    float currentRadius = 1;
    int tweenId = Tween::NONE;
};
