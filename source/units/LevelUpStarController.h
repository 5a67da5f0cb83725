#pragma once

#include "battlefield/LifeRef.h"
#include "core/CachedTransformObject.h"

class PlayerController;

/// The stars above a unit that has gained levels.
class LevelUpStarController : public CachedTransformObject {
public:
    /// Plays the clip in which the stars of a level appear.
    void PlayAnimation(int level);
    /// Shows the stars of a level without the clip.
    void SetSpriteToLevelUpLastFrame(int level);
    void Hide();
    /// Plays no particles, despite its name. After `waitTime` seconds it fires `onLevelUpStep` with `Settled`, so that
    /// the interface shows the unit's new stats.
    Sequence WaitThenPlayParticle(float waitTime, LifeRef<PlayerController> unit);

    void OnCreated() override;
    DESCRIBE(LevelUpStarController, (CachedTransformObject))

private:
    Ref<AnimatedSprite> stars;
};
