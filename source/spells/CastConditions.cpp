#include "spells/CastConditions.h"

#include <algorithm>

#include "spells/BaseSpellBook.h"
#include "spells/CastQuestions.h"
#include "spells/Sides.h"
#include "units/PlayerController.h"

DESCRIBED_BEHAVIOUR(NotSpellCond);
DESCRIBED_BEHAVIOUR(FrostNovaSpellCond);
DESCRIBED_BEHAVIOUR(BladeFurySpellCond);
DESCRIBED_BEHAVIOUR(SmokescreenSpellCond);
DESCRIBED_BEHAVIOUR(HeroCallSpellCond);
DESCRIBED_BEHAVIOUR(SuretyStrikeSpellCond);
DESCRIBED_BEHAVIOUR(HealSurgeSpellCond);

using namespace CastQuestions;

namespace {
constexpr float NEEDS_HEALING = 0.6f;
}

// ---- enough enemies

void FrostNovaSpellCond::OnCreated() {
    BaseCastSpellCond::OnCreated();
    beingSurroundTime = 0;
}

bool FrostNovaSpellCond::CheckCastSpellCond(CastSpellInfo& info) {
    const std::uint32_t side = thisSpellBook().spellRespondLayer;
    if (!info.target || (side != Sides::Player() && side != Sides::Enemy())) return false;
    const auto units = Sides::GetTargets(side, info.target->Position(), thisSpellBook().areaOfEffect);
    if (units.empty()) return false;

    const bool isCrowd = static_cast<int>(units.size()) >= numUnitsToTriggerSpell ||
                         std::ranges::any_of(units, [](const Object* unit) { return IsBoss(*unit); });
    const bool isOld = beingSurroundTime > 0 && Time::Now() - beingSurroundTime >= tolerateTime;
    if (!isCrowd || isOld)
        beingSurroundTime = 0;
    else if (beingSurroundTime == 0)
        beingSurroundTime = Time::Now();
    return isCrowd && isOld;
}

bool HeroCallSpellCond::CheckCastSpellCond(CastSpellInfo& info) {
    if (Count(EnemiesNear(*info.caster, detectRadius)) <= numOfEnemies) return false;
    return std::ranges::none_of(info.caster->Children(), [&](const Object* child) {
        return child->name.find(spellEffectName) != std::string::npos;
    });
}

// ---- strong targets

bool SuretyStrikeSpellCond::CheckCastSpellCond(CastSpellInfo& info) {
    return info.target && (IsBoss(*info.target) || RangeDamage(*info.caster) * weaponDamageMtp < Health(*info.target));
}

// ---- units that need healing

bool HealSurgeSpellCond::CheckCastSpellCond(CastSpellInfo& info) {
    PlayerController* patient = PlayerController::LowestHpEnabledPlayer();
    if (!patient || patient->HealthRatio() >= NEEDS_HEALING) return false;
    info.target = patient->object;
    return true;
}
