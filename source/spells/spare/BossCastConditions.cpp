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

/// Always false. The first call subscribes to the boss's health, because the book is cast when he loses some.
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

/// True if an enemy nearby has lost more health than the book restores. Both numbers are negative.
bool ElderTrollHealSpellCond::CheckCastSpellCond(CastSpellInfo& info) {
    const auto nearbyEnemies = ZemHelper::GetNearbyEnemies(HEAL_CHECK_RADIUS, info.caster->Position());
    return std::ranges::any_of(nearbyEnemies, [&](EnemyController* enemy) {
        return enemy->GetCurrentHp() - static_cast<float>(enemy->enemyDetail.Health()) <
               thisSpellBook().GetPredictDamage();
    });
}

bool OnlyCastAbleWhenHiddenSpellCond::CheckCastSpellCond(CastSpellInfo& info) { return BossOf(info).IsHidden(); }
