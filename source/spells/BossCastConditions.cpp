#include "spells/BossCastConditions.h"

#include <algorithm>

#include "records/EnemyClassType.h"
#include "spells/BaseSpellBook.h"
#include "spells/BaseSpellEffect.h"
#include "spells/CastQuestions.h"
#include "units/PlayerController.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(BossHpBasedSpellCond);
DESCRIBED_BEHAVIOUR(BossMinMaxHpBasedSpellCond);
DESCRIBED_BEHAVIOUR(BossAOEDamageSpellCond);
DESCRIBED_BEHAVIOUR(BossChargeSpellCond);
DESCRIBED_BEHAVIOUR(TrollWarlordSlashSpellCond);
DESCRIBED_BEHAVIOUR(RingMasterBlackHoleSpellCond);
DESCRIBED_BEHAVIOUR(RingMasterSummonCloneSpellCond);
DESCRIBED_BEHAVIOUR(TrollHealSpellCond);

using namespace CastQuestions;

namespace {
constexpr float MIN_HEALTH_TO_CHARGE = 1000;
constexpr float FIRST_CHARGE_DELAY_SECONDS = 5;

int CountPlayersNearCaster(const CastSpellInfo& info, float radius) {
    return static_cast<int>(ZemHelper::GetNearByPlayers(radius, info.caster->Position()).size());
}
}  // namespace

// ---- the boss's own health

void BossHpBasedSpellCond::OnCreated() {
    BaseCastSpellCond::OnCreated();
    isDones.assign(bossHealths.size(), false);
}

/// Allows the boss to cast the spell once for each value in `bossHealths`, when he has less health than this value.
/// `isDones` stores for which values he has already cast the spell.
bool BossHpBasedSpellCond::CheckCastSpellCond(CastSpellInfo& info) {
    // The highest value is the first in the list, but the lowest is checked first. Otherwise the boss could heal
    // himself above the lowest value before its turn comes.
    for (std::size_t i = bossHealths.size(); i-- > 0;) {
        const bool hasAllowedCast = isDones[i];
        const bool isBossWeakEnough = BossOf(info).GetCurrentHp() < bossHealths[i];
        if (hasAllowedCast || !isBossWeakEnough) continue;
        isDones[i] = true;
        thisSpellBook().isCoolDowning = false;  // he need not wait for the end of the cool-down
        return true;
    }
    return false;
}

bool BossMinMaxHpBasedSpellCond::CheckCastSpellCond(CastSpellInfo& info) {
    const float health = BossOf(info).GetCurrentHp();
    return minHealth < health && health <= maxHealth;
}

// ---- targets in reach

bool BossAOEDamageSpellCond::CheckCastSpellCond(CastSpellInfo& info) {
    return CountPlayersNearCaster(info, thisSpellBook().areaOfEffect) >= std::max(surroundTargetToTrigger, 1);
}

void BossChargeSpellCond::OnCreated() {
    BaseCastSpellCond::OnCreated();
    initTime = 0;
}

/// Whether the boss may charge now. He needs much health, and does not charge in the first seconds of his fight. The
/// farthest follower becomes the target.
bool BossChargeSpellCond::CheckCastSpellCond(CastSpellInfo& info) {
    const float health = BossOf(info).GetCurrentHp();
    if (health < MIN_HEALTH_TO_CHARGE) return false;  // the same limit for every boss
    if (initTime == 0) initTime = Time::Now();        // this is the first check
    if (Time::Now() <= initTime + FIRST_CHARGE_DELAY_SECONDS) return false;

    // The template of the spell book can add limits for this boss.
    const bool hasHealthLimits = minHpToCast != -1;
    const bool isHealthAllowed = !hasHealthLimits || IsBetween(health, minHpToCast, maxHpToCast);
    const PlayerController* farthestFollower = ZemHelper::GetFurthestPlayerController(info.caster->Position());
    if (!farthestFollower || !isHealthAllowed) return false;
    info.target = farthestFollower->object;
    return true;
}

/// True if the boss may charge. The template can list effects that prevent this while he has them: `spellEffectNames`
/// contains the beginnings of their names.
bool TrollWarlordSlashSpellCond::CheckCastSpellCond(CastSpellInfo& info) {
    if (!BossChargeSpellCond::CheckCastSpellCond(info)) return false;
    const auto preventsCast = [&](const BaseSpellEffect* effect) {
        return std::ranges::any_of(spellEffectNames, [&](const std::string& namePrefix) {
            return effect->object->name.starts_with(namePrefix);
        });
    };
    return std::ranges::none_of(info.caster->AllBelow<BaseSpellEffect>(), preventsCast);
}

bool RingMasterBlackHoleSpellCond::CheckCastSpellCond(CastSpellInfo& info) {
    return info.target && !info.target->Get<SummonerController>();
}

/// True if the boss has no clone, and needs one: he has been hit often, or he is surrounded while his health is between
/// castIfHpPercentOver and andHpPercentLessThan.
bool RingMasterSummonCloneSpellCond::CheckCastSpellCond(CastSpellInfo& info) {
    if (!caster) {  // the first check: starts to count the hits
        caster = &BossOf(info);
        caster->onDecrementHealth.Add(this, &RingMasterSummonCloneSpellCond::OnDecrementHealth);
        hitCounter = 0;
    }
    for (const EnemyController* enemy : EnemyController::enabledEnemies.All())
        if (enemy->classType == EnemyClassType::Ringmaster_Clone) return false;
    const bool isHealthInRange = IsBetween(HealthFraction(*caster), castIfHpPercentOver, andHpPercentLessThan);
    const bool isSurrounded = CountPlayersNearCaster(info, surroundRad) >= std::max(surroundNumToTrigger, 1);
    const bool hasBeenHitOften = hitCounter > maxHitCounter;
    const bool needsClones = (isSurrounded && isHealthInRange) || hasBeenHitOften;
    if (!needsClones) return false;
    hitCounter = 0;
    return true;
}

void RingMasterSummonCloneSpellCond::OnDisabled() {
    if (caster) caster->onDecrementHealth.Remove(this, &RingMasterSummonCloneSpellCond::OnDecrementHealth);
    caster = nullptr;
}

// ---- enemies that need healing

/// The caster is an enemy of the player, and heals other enemies. True if the weakest enemy nearby has lost at least
/// the part `activateHealPercentage` of its health: 0.25 means a quarter. This enemy becomes the target.
bool TrollHealSpellCond::CheckCastSpellCond(CastSpellInfo& info) {
    const bool isFighting = info.target;  // without a fight, the caster has no target
    if (!isFighting) return false;
    const auto nearbyEnemies = ZemHelper::GetNearbyEnemies(thisSpellBook().castingRange, info.caster->Position());
    const auto weakestEnemy =
        std::ranges::min_element(nearbyEnemies, {}, [](EnemyController* enemy) { return HealthFraction(*enemy); });
    const float maxHealthFraction = 1 - activateHealPercentage;
    if (weakestEnemy == nearbyEnemies.end() || HealthFraction(**weakestEnemy) > maxHealthFraction) return false;
    info.target = (*weakestEnemy)->object;
    return true;
}
