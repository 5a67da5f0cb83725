#pragma once

#include <string>
#include <vector>

#include "enemies/BaseActiveSkill.h"
#include "records/AilmentDetail.h"
#include "records/CharacterDetail.h"

/// Blows of an enemy that are out of the ordinary. Each comes back a while after it was used.
class ActiveSkill_SpecialAttack : public BaseActiveSkill {
public:
    struct SpecialAttack {
        std::string name, sound;                    // its clip and its cue
        AttackType dependency = AttackType::Melee;  // in place of which blows
        int damage = 0;
        AilmentDetail inflictAilment;
        float minBuffer = 0, maxBuffer = 0;  // any time between them comes before the cool-down
        float coolDown = 0;
        Unread<int> priority;
        Unread<bool> luckDependent;
        DESCRIBE(SpecialAttack, (), name, sound, dependency, damage, inflictAilment, minBuffer, maxBuffer, coolDown,
                 priority, luckDependent)

        float timer = 0;  // what is left until it is ready
    };
    std::vector<SpecialAttack> specialAttacks;

    EnemyActiveSkill Kind() const override { return EnemyActiveSkill::SpecialAttack; }
    void CanRunSkillTimer(bool canRun) override { Enabled(canRun); }
    bool TakeOver(EnemyBlow& blow) override;
    /// The first that is ready; none if there is none of that kind.
    SpecialAttack* GetReadiedSpecialAttack(AttackType dependency);
    void UseSpecialAttack(SpecialAttack& attack);
    void Reset() override;

    void OnCreated() override { Reset(); }
    void OnFrame() override;

private:
    DESCRIBE(ActiveSkill_SpecialAttack, (BaseActiveSkill), specialAttacks)
};
