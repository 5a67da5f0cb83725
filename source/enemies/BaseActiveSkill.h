#pragma once

#include <string>

#include "spells/BaseAbility.h"

struct EnemyBlow;

/// The kinds of skills that an enemy can use instead of a plain attack. If several skills are ready, the enemy uses the
/// one whose kind is last in this list.
ENUM(EnemyActiveSkill, AoE, Reinforcement, SpecialAttack, Buff)

/// An ability that an enemy sometimes uses instead of a plain attack.
class BaseActiveSkill : public BaseAbility {
public:
    virtual EnemyActiveSkill Kind() const = 0;
    /// Lets the cooldown of the skill run, or pauses it. `canRun` is true while the enemy fights.
    virtual void CanRunSkillTimer(bool canRun) = 0;
    /// Turns a plain attack into this skill. Returns false if the skill is not ready.
    virtual bool TryReplaceAttack(EnemyBlow& blow) = 0;
    /// Applies the effect of the skill. Called whenever the skill's animation reaches a frame that is marked as a hit.
    /// If no frame is marked, called at the end of the animation.
    virtual void UseSkill(int /*damage*/) {}
    /// Returns how many seconds pass between the call of `UseSkill` and the effect of the skill.
    virtual float SkillUseDelay() const { return 0; }
    /// Resets the skill when the enemy leaves the battle, because the same object will be used for another enemy.
    virtual void Reset() {}

    void SetOwnerInBattle(bool isOn) override;
    DESCRIBE(BaseActiveSkill, (BaseAbility))
};

/// A skill with its own clip and cooldown. Derived classes implement the effect in `UseSkill`.
class TimedActiveSkill : public BaseActiveSkill {
public:
    float initialCoolDownTime = 3;  // seconds of fighting before the first use
    float skillTimeInterval = 6;    // seconds of fighting from one use to the next
    std::string skillAnimName, skillSoundName;

    virtual bool SkillIsReady() const { return skillTimer <= 0; }
    void CanRunSkillTimer(bool canRun) override;
    bool TryReplaceAttack(EnemyBlow& blow) override;

    void OnCreated() override { skillTimer = initialCoolDownTime; }
    void OnFrame() override;
    void OnDisabled() override { skillTimer = initialCoolDownTime; }

protected:
    void RestartCooldown() { skillTimer = skillTimeInterval; }

private:
    bool canRunSkillTimer = false;
    float skillTimer = 0;  // seconds until the skill is ready
    DESCRIBE(TimedActiveSkill, (BaseActiveSkill), initialCoolDownTime, skillTimeInterval, skillAnimName, skillSoundName)
};
