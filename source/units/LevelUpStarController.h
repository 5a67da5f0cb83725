#pragma once

#include "battlefield/OneLife.h"
#include "core/CachedTransformObject.h"

class PlayerController;

/// The stars over a unit that has gained levels.
class LevelUpStarController : public CachedTransformObject {
public:
    /// What a level adds.
    void PlayAnimation(int level);
    /// What it has added.
    void SetSpriteToLevelUpLastFrame(int level);
    void Hide();
    /// Later: tells the interface to show what the unit has gained.
    Sequence WaitThenPlayParticle(float waitTime, OneLife<PlayerController> unit);

    void OnCreated() override;
    DESCRIBE(LevelUpStarController, (CachedTransformObject))

private:
    Ref<AnimatedSprite> stars;
};
