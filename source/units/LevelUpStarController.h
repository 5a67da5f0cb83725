#pragma once

#include "battlefield/LifeRef.h"
#include "core/CachedTransformObject.h"

class PlayerController;

/// The stars above a unit that has gained levels: one at level 2, two at level 3, and so on. Despite its name, the
/// parameter `level` is the number of stars.
class LevelUpStarController : public CachedTransformObject {
public:
    /// Plays the clip in which the last of the stars appears.
    void PlayAnimation(int level);
    /// Shows the stars at once, without the clip in which they appear.
    void SetSpriteToLevelUpLastFrame(int level);
    void Hide();
    /// After `waitTime` seconds, tells the interface to show the unit's new stats. Not used yet.
    Sequence WaitThenPlayParticle(float waitTime, LifeRef<PlayerController> unit);

    void OnCreated() override;
    DESCRIBE(LevelUpStarController, (CachedTransformObject))

private:
    Ref<AnimatedSprite> stars;
};
