#include "enemies/BaseActiveSkill.h"

#include "enemies/EnemyBlow.h"
#include "enemies/EnemyController.h"

DESCRIBED_BEHAVIOUR(BaseActiveSkill);
DESCRIBED_BEHAVIOUR(TimedActiveSkill);

/// Only switches the skill off. The enemy enables the skill with `CanRunSkillTimer`.
void BaseActiveSkill::SetOwnerInBattle(bool isOn) {
    if (isOn) return;
    Reset();
    Enabled(false);
}

/// Lets the cooldown run or stops it.
void TimedActiveSkill::CanRunSkillTimer(bool canRun) {
    Enabled(true);
    canRunSkillTimer = canRun;
}

void TimedActiveSkill::OnFrame() {
    if (canRunSkillTimer && skillTimer > 0) skillTimer -= Time::Delta();
}

/// Replaces a plain attack with this skill. Returns false if the skill is not ready.
bool TimedActiveSkill::TryReplaceAttack(EnemyBlow& blow) {
    if (!SkillIsReady()) return false;
    blow.skill = this;
    blow.clip = Enemy()->FilterAnimName(skillAnimName, /*fallback=*/Enemy()->attackAnimName);
    blow.sound = skillSoundName;
    // `blow` was prepared as a plain attack, and has no damage if that attack would miss. The skill works all the
    // same, with the random damage that was chosen before.
    const bool wouldPlainAttackMiss = !blow.isAccurate;
    if (wouldPlainAttackMiss) blow.damage = blow.rolledDamage;
    return true;
}
