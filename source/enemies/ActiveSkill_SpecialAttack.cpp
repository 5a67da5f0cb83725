#include "enemies/ActiveSkill_SpecialAttack.h"

#include "enemies/EnemyBlow.h"
#include "enemies/EnemyController.h"

DESCRIBED_BEHAVIOUR(ActiveSkill_SpecialAttack);

/// Replaces a plain attack with a special attack, which has its own clip, damage and ailment. Some special attacks
/// replace melee attacks, others replace shots, but none of them is a shot itself. Returns false if no special attack
/// is ready.
bool ActiveSkill_SpecialAttack::TryReplaceAttack(EnemyBlow& blow) {
    const AttackType replacedType = blow.isRanged ? AttackType::Range : AttackType::Melee;
    SpecialAttack* specialAttack = GetReadiedSpecialAttack(replacedType);
    if (!specialAttack) return false;

    blow.clip = Enemy()->FilterAnimName(specialAttack->name, /*fallback=*/Enemy()->attackAnimName);
    blow.sound = specialAttack->sound;
    blow.idleClip = Enemy()->idleAnim;  // shown after the attack
    blow.damage = specialAttack->damage;
    blow.ailment = specialAttack->inflictAilment;
    blow.isRanged = false;
    UseSpecialAttack(*specialAttack);  // restarts its cooldown
    return true;
}

void ActiveSkill_SpecialAttack::Reset() {
    for (SpecialAttack& attack : specialAttacks) UseSpecialAttack(attack);
}

void ActiveSkill_SpecialAttack::UseSpecialAttack(SpecialAttack& attack) {
    const bool hasRandomPart = attack.minBuffer < attack.maxBuffer;
    attack.timer = attack.coolDown + (hasRandomPart ? Chance::Between(attack.minBuffer, attack.maxBuffer) : 0);
}

void ActiveSkill_SpecialAttack::OnFrame() {
    for (SpecialAttack& attack : specialAttacks)
        if (attack.timer > 0) attack.timer -= Time::Delta();
}

ActiveSkill_SpecialAttack::SpecialAttack* ActiveSkill_SpecialAttack::GetReadiedSpecialAttack(
    AttackType replacedAttackType) {
    for (SpecialAttack& attack : specialAttacks)
        if (attack.dependency == replacedAttackType && attack.timer <= 0) return &attack;
    return nullptr;
}
