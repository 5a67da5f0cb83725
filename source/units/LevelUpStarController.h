#pragma once

#include "core/CachedTransformObject.h"

/// The stars over a unit that has gained levels.
class LevelUpStarController : public CachedTransformObject {
public:
    /// What a level adds.
    void PlayAnimation(int level);
    /// What it has added.
    void SetSpriteToLevelUpLastFrame(int level);
    void Hide();

    void OnCreated() override;
    DESCRIBE(LevelUpStarController, (CachedTransformObject))

private:
    Ref<AnimatedSprite> stars;
};
