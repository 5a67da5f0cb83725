#pragma once

#include <string>
#include <vector>

#include "enemies/BaseActiveSkill.h"

class AnimatedSprite;

/// An enemy that has it sometimes hurts all units around in place of a blow. Its two pictures lie above and below
/// everybody.
class ActiveSkill_AoE : public TimedActiveSkill {
public:
    float damageRadius = 8;
    float damageMultiplier = 1.2f;
    float skillUseDelay = 0;    // until it hurts
    std::string hitEffectName;  // on whoever is hurt
    Ref<AnimatedSprite> skillEffectSpriteTop, skillEffectSpriteBottom;
    std::string skillEffectAnimTop, skillEffectAnimBottom;

    EnemyActiveSkill Kind() const override { return EnemyActiveSkill::AoE; }
    float SkillUseDelay() const override { return skillUseDelay; }
    void UseSkill(int damage) override;

    void OnCreated() override;
    void OnDisabled() override;

private:
    Sequence Strike(int damage, std::vector<Ref<PlayerController>> units);
    Sequence ShowBottom();
    void Hurt(PlayerController* unit, int damage);
    void HideEffects();

    DESCRIBE(ActiveSkill_AoE, (TimedActiveSkill), damageRadius, damageMultiplier, skillUseDelay, hitEffectName,
             skillEffectSpriteTop, skillEffectSpriteBottom, skillEffectAnimTop, skillEffectAnimBottom)
};
