#pragma once

#include <string>
#include <vector>

#include "enemies/BaseActiveSkill.h"
#include "records/AilmentDetail.h"
#include "records/CharacterDetail.h"

/// The special attacks of an enemy. Each of them replaces a plain attack, and then has to cool down.
class ActiveSkill_SpecialAttack : public BaseActiveSkill {
public:
    struct SpecialAttack {
        std::string name, sound;                    // names of the animation and of the sound
        AttackType dependency = AttackType::Melee;  // the kind of plain attack that is replaced: melee or ranged
        int damage = 0;
        AilmentDetail inflictAilment;
        /// A random time between these, in seconds, is added to each cooldown. If they are equal, nothing is added.
        float minBuffer = 0, maxBuffer = 0;
        float coolDown = 0;
        Unread<int> priority;
        Unread<bool> luckDependent;
        DESCRIBE(SpecialAttack, (), name, sound, dependency, damage, inflictAilment, minBuffer, maxBuffer, coolDown,
                 priority, luckDependent)

        float timer = 0;  // seconds until this attack is ready
    };
    std::vector<SpecialAttack> specialAttacks;

    EnemyActiveSkill Kind() const override { return EnemyActiveSkill::SpecialAttack; }
    void CanRunSkillTimer(bool canRun) override { Enabled(canRun); }
    bool TryReplaceAttack(EnemyBlow& blow) override;
    /// Returns the first special attack that is ready and can replace a plain attack of this kind (melee or ranged).
    /// Returns null if there is none.
    SpecialAttack* GetReadiedSpecialAttack(AttackType replacedAttackType);
    /// Restarts the cooldown of a special attack.
    void UseSpecialAttack(SpecialAttack& attack);
    void Reset() override;

    void OnCreated() override { Reset(); }
    void OnFrame() override;

private:
    DESCRIBE(ActiveSkill_SpecialAttack, (BaseActiveSkill), specialAttacks)
};
