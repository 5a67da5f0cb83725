#include "enemies/ActiveSkill_SpecialAttack.h"

#include "enemies/EnemyBlow.h"
#include "enemies/EnemyController.h"

DESCRIBED_BEHAVIOUR(ActiveSkill_SpecialAttack);

/// Changes the clip, damage and ailment of a plain attack.
bool ActiveSkill_SpecialAttack::TakeOver(EnemyBlow& blow) {
    SpecialAttack* special = GetReadiedSpecialAttack(blow.isRanged ? AttackType::Range : AttackType::Melee);
    if (!special) return false;
    blow.clip = Enemy()->FilterAnimName(special->name, Enemy()->attackAnimName);
    blow.sound = special->sound;
    blow.idleClip = Enemy()->idleAnim;
    blow.amount = special->damage;
    blow.ailment = special->inflictAilment;
    blow.isRanged = false;
    UseSpecialAttack(*special);
    return true;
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
