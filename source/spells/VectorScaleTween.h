#pragma once

#include "core/CachedTransformObject.h"

class BulletController;
class EnemyController;
class GameController;
class VectorLine;

/// The red ring where a boss will strike. It grows, shrinks while the blow is on its way, and goes with its boss.
class VectorScaleTween : public CachedTransformObject {
public:
    static constexpr float NOTHING = 0.01f;  // a radius that cannot be seen
    static constexpr float USUAL_TIME = 0.3f;

    /// A new ring on the ground.
    static VectorScaleTween* Draw(EnemyController* owner, vec3 place, float radius);
    void Init(VectorLine* line, float initRadius, EnemyController* owner);
    /// From what it is by now. A ring that ends as nothing is gone; so is one whose projectile has landed.
    void TweenRadius(float toRadius, float duration, BulletController* projectile = nullptr);
    /// From what it is to nothing.
    void Shrink();
    float Radius() const { return currentRadius; }

    void OnDisabled() override;

private:
    void ShowRadius(float radius);
    void DestroyLine();
    void OnDead(Object*) { Shrink(); }
    void OnBulletTweenCompleted(BulletController*) { DestroyLine(); }
    void OnDestroyEventHandler(GameController*) { DestroyLine(); }

    float initRadius = 1;  // as it was drawn
    float currentRadius = 1;
    int tweenId = Tween::NONE;
};
