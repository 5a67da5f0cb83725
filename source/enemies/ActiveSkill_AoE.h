#pragma once

#include <string>
#include <vector>

#include "engine/Engine.h"

class AnimatedSprite;
class EnemyController;
class PlayerController;

/// An enemy that has it sometimes hurts all units around in place of a blow. Its two pictures lie above and below
/// everybody.
class ActiveSkill_AoE : public Behaviour {
public:
    float damageRadius = 8;
    float damageMultiplier = 1.2f;
    float initialCoolDownTime = 3;  // of a fight
    float skillTimeInterval = 6;    // from one use to the next
    float skillUseDelay = 0;        // until it hurts
    std::string skillAnimName, skillSoundName;
    std::string hitEffectName;  // on whoever is hurt
    Ref<AnimatedSprite> skillEffectSpriteTop, skillEffectSpriteBottom;
    std::string skillEffectAnimTop, skillEffectAnimBottom;

    float SkillUseDelay() const { return skillUseDelay; }
    /// Its clock only runs in a fight.
    void CanRunSkillTimer(bool canRun) { canRunSkillTimer = canRun; }
    bool SkillIsReady() const { return skillTimer <= 0; }
    void UseSkill(int damage);

    void OnCreated() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    Sequence Strike(int damage, std::vector<Ref<PlayerController>> units);
    Sequence ShowBottom();
    void Hurt(PlayerController* unit, int damage);
    void HideEffects();

    Ref<EnemyController> enemyCont;
    bool canRunSkillTimer = false;
    float skillTimer = 0;  // what is left until it is ready
    DESCRIBE(ActiveSkill_AoE, (), damageRadius, damageMultiplier, initialCoolDownTime, skillTimeInterval, skillUseDelay,
             skillAnimName, skillSoundName, hitEffectName, skillEffectSpriteTop, skillEffectSpriteBottom,
             skillEffectAnimTop, skillEffectAnimBottom)
};
