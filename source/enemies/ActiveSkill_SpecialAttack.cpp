#include "enemies/ActiveSkill_SpecialAttack.h"

DESCRIBED_BEHAVIOUR(ActiveSkill_SpecialAttack);

void ActiveSkill_SpecialAttack::OnCreated() {
    Reset();
    Enabled(false);
}

void ActiveSkill_SpecialAttack::Reset() {
    for (SpecialAttack& attack : specialAttacks) UseSpecialAttack(attack);
}

void ActiveSkill_SpecialAttack::UseSpecialAttack(SpecialAttack& attack) {
    const bool varies = attack.minBuffer < attack.maxBuffer;
    attack.timer = attack.coolDown + (varies ? Chance::Between(attack.minBuffer, attack.maxBuffer) : 0);
}

void ActiveSkill_SpecialAttack::OnFrame() {
    for (SpecialAttack& attack : specialAttacks)
        if (attack.timer > 0) attack.timer -= Time::Delta();
}

ActiveSkill_SpecialAttack::SpecialAttack* ActiveSkill_SpecialAttack::GetReadiedSpecialAttack(AttackType dependency) {
    for (SpecialAttack& attack : specialAttacks)
        if (attack.dependency == dependency && attack.timer <= 0) return &attack;
    return nullptr;
}
