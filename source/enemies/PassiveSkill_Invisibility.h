#pragma once

#include "spells/BaseAbility.h"

/// Makes an enemy invisible on its way to its target, so that units cannot attack the enemy. Near the target, the enemy
/// becomes visible again.
///
/// A unit with the skill `PassiveSkill_Detection` detects the invisible enemy when the two are near each other. From
/// then on, all units can attack the enemy.
class PassiveSkill_Invisibility : public BaseAbility {
public:
    NESTED_ENUM(State, None, Normal, Invisible)  // None: the enemy stays visible for the rest of its life

    float revealRadius = 0;  // distance to the target, in world units, at which the enemy becomes visible
    float fadeOutDelay = 1;  // seconds with a target before the enemy fades out
    float fadeOutSpeed = 6;  // opacity that the enemy loses per second; 1 is fully opaque
    float fadeInSpeed = 6;
    float detectedAlpha = 0.5f;

    inline static Registry<PassiveSkill_Invisibility> invisibleEnemies;

    bool IsInvisible() const;
    /// Makes the enemy completely visible if a unit has detected it. Called when a unit attacks the enemy, even if the
    /// attack does no damage.
    void ReceivedDamage();
    bool IsDetected() const { return isDetected; }
    /// Makes the enemy half visible, so that units can attack it. Does the same for all enemies of its group that have
    /// this ability. Called when a unit has detected the enemy.
    void Detected();
    /// Fires when the enemy becomes visible again.
    Event<PassiveSkill_Invisibility*> OnRevealEvent;

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    Sequence FadeOut();
    Sequence ShowDetected();
    void Reveal();
    Sequence FadeIn();
    void FadeTo(float targetAlpha);
    void RegisterAsAttacker();

    State state = State::Normal;
    bool isDetected = false, isRevealing = false;
    Flag isFadingOut;
    float timer = 0;
    int fadeTween = Tween::NONE;
    DESCRIBE(PassiveSkill_Invisibility, (BaseAbility), revealRadius, fadeOutDelay, fadeOutSpeed, fadeInSpeed,
             detectedAlpha)
};
