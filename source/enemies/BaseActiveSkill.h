#pragma once

#include <string>

#include "spells/BaseAbility.h"

struct EnemyBlow;

/// What an enemy can do in place of a plain blow; `EnemyController::ActiveSkill` to most. Of several skills that are
/// ready it uses the last in this order.
ENUM(EnemyActiveSkill, AoE, Reinforcement, SpecialAttack, Buff)

/// An ability that an enemy uses now and then in place of a plain blow.
class BaseActiveSkill : public BaseAbility {
public:
    virtual EnemyActiveSkill Kind() const = 0;
    /// In each frame of its enemy: its clocks only run while that one fights.
    virtual void CanRunSkillTimer(bool canRun) = 0;
    /// If it is ready, it makes the next blow its own.
    virtual bool TakeOver(EnemyBlow& blow) = 0;
    /// Each time when the clip of such a blow hits.
    virtual void UseSkill(int /*damage*/) {}
    /// What it needs after the clip.
    virtual float SkillUseDelay() const { return 0; }
    /// For the enemy's next life.
    virtual void Reset() {}

    void OwnerIsOn(bool isOn) override;
    DESCRIBE(BaseActiveSkill, (BaseAbility))
};

/// One with a clip and a clock of its own. Whoever derives from it says in `UseSkill` what it does.
class TimedActiveSkill : public BaseActiveSkill {
public:
    float initialCoolDownTime = 3;  // of a fight
    float skillTimeInterval = 6;    // from one use to the next
    std::string skillAnimName, skillSoundName;

    virtual bool SkillIsReady() const { return skillTimer <= 0; }
    void CanRunSkillTimer(bool canRun) override;
    bool TakeOver(EnemyBlow& blow) override;

    void OnCreated() override { skillTimer = initialCoolDownTime; }
    void OnFrame() override;
    void OnDisabled() override { skillTimer = initialCoolDownTime; }

protected:
    /// It has been used.
    void Recharge() { skillTimer = skillTimeInterval; }

private:
    bool canRunSkillTimer = false;
    float skillTimer = 0;  // what is left until it is ready
    DESCRIBE(TimedActiveSkill, (BaseActiveSkill), initialCoolDownTime, skillTimeInterval, skillAnimName, skillSoundName)
};
