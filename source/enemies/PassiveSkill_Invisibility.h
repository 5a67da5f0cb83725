#pragma once

#include "spells/BaseAbility.h"

/// Makes an enemy invisible shortly after it has found a target, and visible again when it is near that target. Units
/// cannot attack an invisible enemy. But a unit with the skill `PassiveSkill_Detection` detects the enemy when they are
/// near each other. Then units can attack the enemy, and their first attack makes it completely visible.
class PassiveSkill_Invisibility : public BaseAbility {
public:
    NESTED_ENUM(State, None, Normal, Invisible)  // None: the enemy stays visible for the rest of its life

    float revealRadius = 0;  // distance to the target, in world units, at which the enemy becomes visible
    float fadeOutDelay = 1;  // seconds with a target before the enemy fades out
    float fadeOutSpeed = 6;  // how much opacity the figure loses per second; 1 is all
    float fadeInSpeed = 6;
    float detectedAlpha = 0.5f;

    inline static Registry<PassiveSkill_Invisibility> invisibleEnemies;

    bool IsInvisible() const;
    /// Called when a unit attacks the enemy, even if the attack does no damage. If a unit has detected the enemy
    /// before, the enemy now becomes completely visible.
    void ReceivedDamage();
    bool IsDetected() const { return isDetected; }
    /// Called when a unit has detected the enemy. Its comrades are detected, too.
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
