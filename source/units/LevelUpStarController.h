#pragma once

#include "battlefield/LifeRef.h"
#include "core/CachedTransformObject.h"

class PlayerController;

/// The stars above a unit. They show its level: one star at level 2, two stars at level 3, and so on.
class LevelUpStarController : public CachedTransformObject {
public:
    /// Shows the stars, and plays the clip in which the last star appears. Despite its name, `level` is the number of
    /// stars.
    void PlayAnimation(int level);
    /// Shows the stars at once, without a clip. Despite its name, `level` is the number of stars.
    void SetSpriteToLevelUpLastFrame(int level);
    void Hide();
    /// After `waitTime` seconds, tells the interface to show the unit's new stats. Not used yet.
    Sequence WaitThenPlayParticle(float waitTime, LifeRef<PlayerController> unit);

    void OnCreated() override;
    DESCRIBE(LevelUpStarController, (CachedTransformObject))

private:
    Ref<AnimatedSprite> stars;
};
