#include "spells/spare/CastConditions.h"

#include <algorithm>

#include "battlefield/BattleQueries.h"
#include "enemies/EnemyController.h"
#include "records/DamageInfo.h"
#include "spells/AreaSpell.h"
#include "spells/BaseSpellBook.h"
#include "spells/CastQuestions.h"
#include "units/PlayerController.h"

DESCRIBED_BEHAVIOUR(ArcShotSpellCond);
DESCRIBED_BEHAVIOUR(BurstShootSpellCond);
DESCRIBED_BEHAVIOUR(GroundZeroSpellCond);
DESCRIBED_BEHAVIOUR(GlacialSpikesSpellCond);
DESCRIBED_BEHAVIOUR(CalvarysCallSpellCond);
DESCRIBED_BEHAVIOUR(LumishotSpellCond);
DESCRIBED_BEHAVIOUR(BombClusterSpellCond);
DESCRIBED_BEHAVIOUR(BullEyeSpellCond);
DESCRIBED_BEHAVIOUR(LevelHpBasedSpellCond);
DESCRIBED_BEHAVIOUR(DebuffShieldSpellCond);
DESCRIBED_BEHAVIOUR(SpinBinSpellCond);
DESCRIBED_BEHAVIOUR(PyrestormSpellCond);
DESCRIBED_BEHAVIOUR(SlashGashSpellCond);
DESCRIBED_BEHAVIOUR(SelfDefenseSpellCond);
DESCRIBED_BEHAVIOUR(CureSpellCond);
DESCRIBED_BEHAVIOUR(PartyBuffSpellCond);
DESCRIBED_BEHAVIOUR(TrapSpellCond);

using namespace CastQuestions;

namespace {
bool HasBoss(const std::vector<EnemyController*>& enemies) {
    return std::ranges::any_of(enemies, [](const EnemyController* enemy) { return enemy->isBoss; });
}
float MeleeDamage(const Object& unit) {
    auto* armedUnit = unit.Get<IUnitWithWeapon>();
    return armedUnit ? armedUnit->GetMeleeWeaponDamage() : 0;
}
}  // namespace

bool ArcShotSpellCond::CheckCastSpellCond(CastSpellInfo& info) {
    return Count(EnemiesNear(*info.caster, thisSpellBook().castingRange)) >= numToActivate;
}

/// True if enough enemies are in the caster's attack range, all of them can be attacked, and none is too near. If there
/// are fewer enemies, one must be a boss who can be attacked.
bool BurstShootSpellCond::CheckCastSpellCond(CastSpellInfo& info) {
    const auto enemies = EnemiesNear(*info.caster, info.caster->Get<IUnitWithWeapon>()->GetAttackRadius());
    if (enemies.empty()) return false;
    const auto isAttackable = [](const EnemyController* enemy) { return enemy->ModIsUnitAttackAble(); };
    const bool areEnemiesFew = Count(enemies) < numOfEnemiesToActivate;
    if (areEnemiesFew) {
        const auto boss = std::ranges::find_if(enemies, [](const EnemyController* enemy) { return enemy->isBoss; });
        return boss != enemies.end() && isAttackable(*boss);
    }
    const bool isEnemyTooNear = !EnemiesNear(*info.caster, meleeRange).empty();
    return !isEnemyTooNear && std::ranges::all_of(enemies, isAttackable);
}

/// True if there are many enemies or a boss, or if the target would survive two shots.
bool GroundZeroSpellCond::CheckCastSpellCond(CastSpellInfo& info) {
    if (!info.target) return false;
    const auto enemies = EnemiesNear(*info.caster, thisSpellBook().areaOfEffect);
    return Count(enemies) >= numOfEnemiesToActive || HasBoss(enemies) || IsBoss(*info.target) ||
           2 * RangedWeaponDamage(*info.caster) < Health(*info.target);
}

bool LumishotSpellCond::CheckCastSpellCond(CastSpellInfo& info) {
    return info.target && Count(EnemiesNear(*info.target, thisSpellBook().areaOfEffect)) > 2;
}

bool BombClusterSpellCond::CheckCastSpellCond(CastSpellInfo& info) {
    if (!info.target) return false;
    return IsBoss(*info.target) || (EnemiesNear(*info.caster, meleeRange).empty() &&
                                    thisSpellBook().GetPredictDamage() * predictDamageMtp < Health(*info.target));
}

bool BullEyeSpellCond::CheckCastSpellCond(CastSpellInfo& info) {
    return info.target && (IsBoss(*info.target) || 3 * RangedWeaponDamage(*info.caster) < Health(*info.target));
}

/// True if the caster has little health for its level.
bool LevelHpBasedSpellCond::CheckCastSpellCond(CastSpellInfo& info) {
    const auto* unit = info.caster->Get<PlayerController>();
    if (!unit) return false;
    const auto levelEntry = std::ranges::find(unitLevelHpInfo, unit->Level(), &UnitLevelHpInfo::unitLevel);
    return levelEntry != unitLevelHpInfo.end() &&
           static_cast<float>(levelEntry->castIfHpLowerThan) >= Health(*info.caster);
}

/// True if many enemies are near, or if the caster would survive several hits of the target.
bool SpinBinSpellCond::CheckCastSpellCond(CastSpellInfo& info) {
    return info.target && (Count(EnemiesNear(*info.caster, thisSpellBook().areaOfEffect)) > surroundUnitsCount ||
                           Health(*info.caster) > hpThreshold * MeleeDamage(*info.target));
}

bool PyrestormSpellCond::CheckCastSpellCond(CastSpellInfo& info) {
    return info.target && (Count(EnemiesNear(*info.caster, thisSpellBook().areaOfEffect)) > 3 ||
                           Health(*info.caster) > 4 * MeleeDamage(*info.target));
}

bool SlashGashSpellCond::CheckCastSpellCond(CastSpellInfo& info) {
    return info.target && Health(*info.caster) > 4 * MeleeDamage(*info.target);
}

bool SelfDefenseSpellCond::CheckCastSpellCond(CastSpellInfo& info) {
    if (!unit) {
        unit = info.caster->Get<IUnitWithWeapon>();
        unit->ReceivedDamageEventHandler.Add(this, &SelfDefenseSpellCond::OnReceivedDamage);
    }
    return shouldCast;
}

/// Called when the caster is hit. Allows the cast for `counterAttackDuration` seconds if the caster has received much
/// damage within a short time.
void SelfDefenseSpellCond::OnReceivedDamage(const DamageInfo& damageInfo) {
    receivedDamage += damageInfo.damage;
    if (receivedDamage > damageThreshold) {
        Stop(&SelfDefenseSpellCond::AllowCastFor);  // if casts are already allowed, their time starts again
        Start(AllowCastFor(counterAttackDuration));
    }
    // Within the same number of seconds the sum falls back to 0, so that old damage no longer counts.
    Tween::Cancel(tweenId);
    tweenId = Tween::Value(this, receivedDamage, 0, counterAttackDuration,
                           [this](float remainingDamage) { receivedDamage = remainingDamage; });
}

Sequence SelfDefenseSpellCond::AllowCastFor(float seconds) {
    const Hold shouldCastFlag(this, &SelfDefenseSpellCond::shouldCast);
    co_await Seconds(seconds);
}

void SelfDefenseSpellCond::OnDisabled() {
    if (unit) unit->ReceivedDamageEventHandler.Remove(this, &SelfDefenseSpellCond::OnReceivedDamage);
    unit = nullptr;
    receivedDamage = 0;
}

bool CureSpellCond::CheckCastSpellCond(CastSpellInfo& info) {
    const auto playerCharacters = PlayerController::EnabledPlayers();
    const auto debuffedCharacter = std::ranges::find_if(playerCharacters, ZemHelper::IsPlayerDebuffed);
    if (!info.target || debuffedCharacter == playerCharacters.end()) return false;
    info.target = (*debuffedCharacter)->object;
    return true;
}

/// True if enough player characters near the caster have little health, or if enough of them have a debuff.
bool PartyBuffSpellCond::CheckCastSpellCond(CastSpellInfo& info) {
    int weakCount = 0, debuffedCount = 0;
    for (const PlayerController* unit :
         ZemHelper::GetNearByPlayers(thisSpellBook().areaOfEffect, info.caster->Position())) {
        const bool isWeak = static_cast<float>(unit->CurrentHealth()) <= lowHpDefinition;
        weakCount += isWeak ? 1 : 0;
        debuffedCount += ZemHelper::IsPlayerDebuffed(unit) ? 1 : 0;
    }

    // Even with a threshold of 0, one such character is needed.
    const bool areManyWeak = weakCount > 0 && weakCount >= lowHpCountToTriggerSpell;
    const bool areManyDebuffed = debuffedCount > 0 && debuffedCount >= debuffCountToTriggerSpell;
    return areManyWeak || areManyDebuffed;
}

bool TrapSpellCond::CheckCastSpellCond(CastSpellInfo& info) {
    for (const TrapSpell* trap : TrapSpell::ActiveTrapSpells().All())
        if (distance(trap->object->Position(), info.caster->Position()) < allowToPutTrapRadius) return false;
    return true;
}
