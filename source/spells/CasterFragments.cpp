#include "spells/CasterFragments.h"

#include "enemies/EnemyController.h"
#include "spells/BossCast.h"

DESCRIBED_BEHAVIOUR(ChangeAttackAnimation);

/// Replaces the caster's attack clip and sound, and stores the old ones. `OnDisabled` restores them when the effect
/// ends.
Sequence ChangeAttackAnimation::Activate(CastSpellInfo info) {
    enemyController = info.caster ? info.caster->Get<EnemyController>() : nullptr;
    if (!enemyController) co_return;
    oriAttackAnim = std::exchange(enemyController->attackAnimName, newAttackAnim);
    oriAttackSound = std::exchange(enemyController->attackSoundName, newAttackSound);
    enemyController->AttackOpponentEventHandler.Add(this, &ChangeAttackAnimation::OnCasterAttacks);
}

/// Shakes the camera when an attack of the caster hits.
void ChangeAttackAnimation::OnCasterAttacks(Object*, Object*) { BossCasts::ShakeCamera(); }

/// Restores the enemy's own attack clip and sound.
void ChangeAttackAnimation::OnDisabled() {
    if (!enemyController) return;
    enemyController->attackAnimName = oriAttackAnim;
    enemyController->attackSoundName = oriAttackSound;
    enemyController->AttackOpponentEventHandler.Remove(this, &ChangeAttackAnimation::OnCasterAttacks);
    enemyController = nullptr;
}
