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
constexpr float MAX_HEALTH_FRACTION_TO_HEAL = 0.6f;
}

// ---- enough enemies

void FrostNovaSpellCond::OnCreated() {
    BaseCastSpellCond::OnCreated();
    beingSurroundTime = 0;
}

/// True if the target has been in a crowd for `tolerateTime` seconds. A crowd is enough characters of the side that the
/// spell affects, or a single boss.
bool FrostNovaSpellCond::CheckCastSpellCond(CastSpellInfo& info) {
    const std::uint32_t affectedSide = thisSpellBook().spellRespondLayer;
    const bool affectsOneSide = affectedSide == Sides::PlayerLayer() || affectedSide == Sides::EnemyLayer();
    if (!info.target || !affectsOneSide) return false;
    const auto nearbyCharacters =
        Sides::GetTargets(affectedSide, info.target->Position(), thisSpellBook().areaOfEffect);
    if (nearbyCharacters.empty()) return false;

    const auto isBoss = [](const Object* character) { return IsBoss(*character); };
    const bool isCrowd = static_cast<int>(nearbyCharacters.size()) >= numUnitsToTriggerSpell ||
                         std::ranges::any_of(nearbyCharacters, isBoss);

    float& crowdStartTime = beingSurroundTime;  // when the crowd was first seen; 0 if there was none
    if (!isCrowd) {
        crowdStartTime = 0;
        return false;
    }
    const bool hasLastedLongEnough = crowdStartTime > 0 && Time::Now() - crowdStartTime >= tolerateTime;
    const bool isNewCrowd = crowdStartTime == 0;
    if (hasLastedLongEnough)
        crowdStartTime = 0;  // before the next cast, the time is measured anew
    else if (isNewCrowd)
        crowdStartTime = Time::Now();
    return hasLastedLongEnough;
}

/// True if enough enemies are near and the caster does not have the spell's effect yet.
bool HeroCallSpellCond::CheckCastSpellCond(CastSpellInfo& info) {
    if (Count(EnemiesNear(*info.caster, detectRadius)) <= numOfEnemies) return false;
    return std::ranges::none_of(info.caster->Children(), [&](const Object* child) {
        return child->name.find(spellEffectName) != std::string::npos;
    });
}

// ---- strong targets

bool SuretyStrikeSpellCond::CheckCastSpellCond(CastSpellInfo& info) {
    return info.target &&
           (IsBoss(*info.target) || RangedWeaponDamage(*info.caster) * weaponDamageMtp < Health(*info.target));
}

// ---- units that need healing

/// True if a character on the player's side needs healing. The weakest one becomes the target.
bool HealSurgeSpellCond::CheckCastSpellCond(CastSpellInfo& info) {
    PlayerController* weakestUnit = PlayerController::LowestHpEnabledPlayer();
    if (!weakestUnit || weakestUnit->HealthRatio() >= MAX_HEALTH_FRACTION_TO_HEAL) return false;
    info.target = weakestUnit->object;
    return true;
}
