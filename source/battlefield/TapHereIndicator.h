#pragma once

#include "engine/Engine.h"

class AnimatedSprite;
class EnemyController;
class Sprite;

/// An animated finger that shows the player where to tap. The finger is always visible, unless `Init` has been called:
/// then it only appears now and then, and disappears for good when the enemy needs no more taps.
class TapHereIndicator : public Behaviour {
public:
    void Init(EnemyController* enemy);
    /// Hides the finger and rewinds its clip.
    void ResetTapHere();

    void OnStarted() override;

private:
    /// Shows the finger while its clip plays once, then hides it for a while, again and again.
    Sequence ShowRepeatedly();
    Sequence ShowAlways();
    void ShowSprite(bool isVisible);
    void OnNudgeHpChanged(EnemyController* enemy);

    Ref<Sprite> tapSprite;  // marks the point to tap
    Ref<AnimatedSprite> animator;
    float durationToRevertBack = 6;  // seconds between the end of a clip and the next round
    DESCRIBE(TapHereIndicator, (), tapSprite, animator, durationToRevertBack, ResetTapHere)
};
