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
constexpr float NEAR = 50;
}

bool BossHpBasedPercentSpellCond::CheckCastSpellCond(CastSpellInfo& first) {
    if (boss) return false;
    info = first;
    boss = &Boss(first);
    boss->onDecrementHealth.Add(this, &BossHpBasedPercentSpellCond::OnDecrementHealth);
    return false;
}

void BossHpBasedPercentSpellCond::OnDecrementHealth(float healthPart) {
    if (healthPart > lowHealthPercent || healthPart <= minHealthPercent) return;
    const std::vector<Ref<BaseSpellBook>> books{&thisSpellBook()};
    Start(boss->DoNewSkill(books, info));
}

void BossHpBasedPercentSpellCond::OnDisabled() {
    if (boss) boss->onDecrementHealth.Remove(this, &BossHpBasedPercentSpellCond::OnDecrementHealth);
    boss = nullptr;
}

bool RingMasterLaveFloorSpellCond::CheckCastSpellCond(CastSpellInfo& info) {
    return IsBetween(HealthPart(Boss(info)), castIfHpPercentOver, andHpPercentLessThan);
}

bool ElderTrollHealSpellCond::CheckCastSpellCond(CastSpellInfo& info) {
    const auto comrades = ZemHelper::GetNearbyEnemies(NEAR, info.caster->Position());
    return std::ranges::any_of(comrades, [&](EnemyController* enemy) {
        return enemy->GetCurrentHp() - static_cast<float>(enemy->enemyDetail.Health()) <
               thisSpellBook().GetPredictDamage();
    });
}

bool OnlyCastAbleWhenHiddenSpellCond::CheckCastSpellCond(CastSpellInfo& info) { return Boss(info).IsHidden(); }
