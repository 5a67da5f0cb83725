#pragma once

#include <string>

#include "spells/BaseAbility.h"

struct EnemyBlow;

/// The skills that an enemy can use instead of a plain attack, mostly used as `EnemyController::ActiveSkill`. If
/// several skills are ready, the enemy uses the one that is last in this list.
ENUM(EnemyActiveSkill, AoE, Reinforcement, SpecialAttack, Buff)

/// An ability that an enemy sometimes uses instead of a plain attack.
class BaseActiveSkill : public BaseAbility {
public:
    virtual EnemyActiveSkill Kind() const = 0;
    /// Called in every frame. Lets the cooldown run or stops it. It only runs while the enemy fights.
    virtual void CanRunSkillTimer(bool canRun) = 0;
    /// Replaces the next attack with this skill if it is ready. Returns false if it is not.
    virtual bool TryReplaceAttack(EnemyBlow& blow) = 0;
    /// Applies the effect of the skill. Called each time its clip reaches a hit.
    virtual void UseSkill(int /*damage*/) {}
    /// Returns the seconds that the skill still needs after its clip.
    virtual float SkillUseDelay() const { return 0; }
    /// Resets the skill for the enemy's next life.
    virtual void Reset() {}

    void SetOwnerInBattle(bool isOn) override;
    DESCRIBE(BaseActiveSkill, (BaseAbility))
};

/// A skill with its own clip and cooldown. Derived classes implement the effect in `UseSkill`.
class TimedActiveSkill : public BaseActiveSkill {
public:
    float initialCoolDownTime = 3;  // seconds in a fight before the first use
    float skillTimeInterval = 6;    // seconds from one use to the next
    std::string skillAnimName, skillSoundName;

    virtual bool SkillIsReady() const { return skillTimer <= 0; }
    void CanRunSkillTimer(bool canRun) override;
    bool TryReplaceAttack(EnemyBlow& blow) override;

    void OnCreated() override { skillTimer = initialCoolDownTime; }
    void OnFrame() override;
    void OnDisabled() override { skillTimer = initialCoolDownTime; }

protected:
    /// Restarts the cooldown after a use.
    void RestartCooldown() { skillTimer = skillTimeInterval; }

private:
    bool canRunSkillTimer = false;
    float skillTimer = 0;  // seconds until the skill is ready
    DESCRIBE(TimedActiveSkill, (BaseActiveSkill), initialCoolDownTime, skillTimeInterval, skillAnimName, skillSoundName)
};
