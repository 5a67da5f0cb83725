#include "spells/spare/BossCastConditions.h"

#include <algorithm>

#include "spells/BaseSpellBook.h"
#include "spells/CastQuestions.h"

DESCRIBED_BEHAVIOUR(BossHpBasedPercentSpellCond);
DESCRIBED_BEHAVIOUR(RingMasterLaveFloorSpellCond);
DESCRIBED_BEHAVIOUR(ElderTrollHealSpellCond);
DESCRIBED_BEHAVIOUR(OnlyCastAbleWhenHiddenSpellCond);

using namespace CastQuestions;

namespace {
constexpr float HEAL_CHECK_RADIUS = 50;
}

/// Always false: the boss does not choose this book by himself. The first call subscribes to the losses of his health,
/// and OnDecrementHealth then casts the book.
bool BossHpBasedPercentSpellCond::CheckCastSpellCond(CastSpellInfo& firstInfo) {
    if (boss) return false;
    info = firstInfo;
    boss = &BossOf(firstInfo);
    boss->onDecrementHealth.Add(this, &BossHpBasedPercentSpellCond::OnDecrementHealth);
    return false;
}

void BossHpBasedPercentSpellCond::OnDecrementHealth(float healthFraction) {
    if (healthFraction > lowHealthPercent || healthFraction <= minHealthPercent) return;
    const std::vector<Ref<BaseSpellBook>> books{&thisSpellBook()};
    Start(boss->DoNewSkill(books, info));
}

void BossHpBasedPercentSpellCond::OnDisabled() {
    if (boss) boss->onDecrementHealth.Remove(this, &BossHpBasedPercentSpellCond::OnDecrementHealth);
    boss = nullptr;
}

bool RingMasterLaveFloorSpellCond::CheckCastSpellCond(CastSpellInfo& info) {
    return IsBetween(HealthFraction(BossOf(info)), castIfHpPercentOver, andHpPercentLessThan);
}

/// The caster is an enemy, and heals enemies. True if the caster, or another enemy nearby, has lost more health than
/// the book restores.
bool ElderTrollHealSpellCond::CheckCastSpellCond(CastSpellInfo& info) {
    const auto nearbyEnemies = ZemHelper::GetNearbyEnemies(HEAL_CHECK_RADIUS, info.caster->Position());
    return std::ranges::any_of(nearbyEnemies, [&](EnemyController* enemy) {
        const float fullHealth = static_cast<float>(enemy->enemyDetail.Health());
        const float lostHealth = fullHealth - enemy->GetCurrentHp();
        const float restoredHealth = -thisSpellBook().GetPredictDamage();  // the damage of a healing spell is negative
        return lostHealth > restoredHealth;
    });
}

bool OnlyCastAbleWhenHiddenSpellCond::CheckCastSpellCond(CastSpellInfo& info) { return BossOf(info).IsHidden(); }
