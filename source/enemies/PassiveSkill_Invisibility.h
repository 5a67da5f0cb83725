#pragma once

#include "spells/BaseAbility.h"

/// An enemy that has it vanishes as soon as it has a target, and shows itself when it is there. Units that detect it
/// can fight it before; their first blow brings it out.
class PassiveSkill_Invisibility : public BaseAbility {
public:
    NESTED_ENUM(State, None, Normal, Invisible)  // None: it has shown itself for good

    float revealRadius = 0;  // to its target
    float fadeOutDelay = 1;  // seconds with a target
    float fadeOutSpeed = 6;  // alpha a second
    float fadeInSpeed = 6;
    float detectedAlpha = 0.5f;

    inline static Registry<PassiveSkill_Invisibility> invisibleEnemies;

    bool IsInvisible() const;
    void ReceivedDamage();
    bool IsDetected() const { return isDetected; }
    /// Somebody has detected it, and so its comrades.
    void Detected();
    /// It becomes visible again.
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
    void FadeTo(float to);
    void JoinTheFight();

    State state = State::Normal;
    bool isDetected = false, isRevealing = false;
    Flag isFadingOut;
    float timer = 0;
    int fadeTween = Tween::NONE;
    DESCRIBE(PassiveSkill_Invisibility, (BaseAbility), revealRadius, fadeOutDelay, fadeOutSpeed, fadeInSpeed,
             detectedAlpha)
};
