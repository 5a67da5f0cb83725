#pragma once

#include <string>
#include <vector>

#include "enemies/BaseActiveSkill.h"

class AnimatedSprite;

/// Lets an enemy sometimes hurt all units around it, instead of making a plain attack. The effect consists of two
/// sprites: one in front of the enemy, and one on the ground below all characters.
class ActiveSkill_AoE : public TimedActiveSkill {
public:
    float damageRadius = 8;
    float damageMultiplier = 1.2f;
    float skillUseDelay = 0;    // seconds from the use of the skill to the damage
    std::string hitEffectName;  // the effect that is shown on each unit that is hit
    Ref<AnimatedSprite> skillEffectSpriteTop, skillEffectSpriteBottom;
    std::string skillEffectAnimTop, skillEffectAnimBottom;

    EnemyActiveSkill Kind() const override { return EnemyActiveSkill::AoE; }
    float SkillUseDelay() const override { return skillUseDelay; }
    void UseSkill(int damage) override;

    void OnCreated() override;
    void OnDisabled() override;

private:
    Sequence DamageUnitsInRange(int plainAttackDamage, std::vector<Ref<PlayerController>> units);
    Sequence ShowBottomEffect();
    void Hurt(PlayerController* unit, int damage);
    void HideEffects();

    DESCRIBE(ActiveSkill_AoE, (TimedActiveSkill), damageRadius, damageMultiplier, skillUseDelay, hitEffectName,
             skillEffectSpriteTop, skillEffectSpriteBottom, skillEffectAnimTop, skillEffectAnimBottom)
};
