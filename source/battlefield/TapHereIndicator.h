#pragma once

#include "engine/Engine.h"

class AnimatedSprite;
class EnemyController;
class Sprite;

/// An animated finger that shows the player where to tap. Without a call of `Init`, the finger is always visible. After
/// `Init`, it appears only now and then, until the player has tapped the given enemy often enough.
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
    float durationToRevertBack = 6;  // after its clip, the finger pauses for this many seconds; a tap ends the pause
    DESCRIBE(TapHereIndicator, (), tapSprite, animator, durationToRevertBack, ResetTapHere)
};
