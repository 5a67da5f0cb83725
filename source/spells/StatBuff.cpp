#include "spells/StatBuff.h"

#include "battlefield/BattleQueries.h"
#include "battlefield/CategoryUpgrades.h"
#include "battlefield/UnitInterfaces.h"
#include "engine/draw/Animator.h"
#include "records/PlayerClassType.h"
#include "spells/BaseSpellEffect.h"
#include "spells/SpellGraphics.h"
#include "units/PlayerController.h"

DESCRIBED_BEHAVIOUR(StatBuff);
DESCRIBED_BEHAVIOUR(ActiveStatBuff);
DESCRIBED_BEHAVIOUR(FreezeStatBuff);

namespace {
constexpr float LOWEST_STAT_CHANGE = -0.9999f;  // a change of -1 would make the factor 0, which cannot be undone
}

/// Changes a value of the target, such as its speed, for some time, unless the target is immune.
Sequence StatBuff::Activate(CastSpellInfo info) {
    if (!info.target || IsShielded(info.target)) co_return;
    if (delay > 0) co_await Seconds(delay);
    auto* stats = info.target ? info.target->Get<IUnitWithStats>() : nullptr;  // the target may be gone by now
    if (!stats) co_return;

    // Bosses cannot be stunned or frozen, so the sprites that show a stun or frost are hidden.
    const bool immobilizes = statInfo.affectedStat == BuffType::Stun || statInfo.affectedStat == BuffType::Frost;
    if (stats->GetIsBoss() && immobilizes) {
        for (const Ref<Drawable>& stunSprite : relatedSpriteRenderers) stunSprite->Visible(false);
        co_return;
    }

    // Berserkers are immune while they cast a spell. Some buffs work only on one class of units, or miss at random.
    const auto* player = info.target->Get<PlayerController>();
    const bool isCastingBerserker =
        player && player->classType == PlayerClassType::Berserker && player->IsCastingSpell();
    if (isCastingBerserker || !CanAffect(info.target)) co_return;

    // The buff begins.
    ApplyStatBuff(info.target);
    ShowSprites();
    const float duration = BuffDuration(info.target);
    if (duration <= 0) co_await Forever();  // until the spell effect is removed
    co_await Seconds(duration);

    // The buff ends. In spite of its name, OnStatBuffActivated is for what happens at the end. For example, the ice
    // around a frozen target bursts.
    OnStatBuffActivated(info);
    OnPreDestroy();  // takes back the change
}

bool StatBuff::CanAffect(const Object* target) const {
    const auto* player = target->Get<PlayerController>();
    if (!affectedAllClass && !(player && player->classType == affectedClassType)) return false;
    return ZemHelper::TrueOrFalse(hitPercent);
}

void StatBuff::ApplyStatBuff(Object* target) {
    if (statInfo.increStatValue == -1) statInfo.increStatValue = LOWEST_STAT_CHANGE;
    unit = target->Get<IUnitWithStats>();
    unit->AddStat(statInfo);
}

/// Ends the buff: takes back the change and hides the sprites.
void StatBuff::OnPreDestroy() {
    if (unit) unit->RemoveStat(statInfo);
    unit = nullptr;
    HideSprites();
}

/// Returns the duration in seconds. Debuffs are shorter on the player's units if they have the upgrade DebuffDuration.
float StatBuff::BuffDuration(const Object* target) const {
    const auto* player = target->Get<PlayerController>();
    const auto* effect = object->GetAbove<BaseSpellEffect>();
    const bool shortensDebuffs = player && effect && ZemHelper::IsDebuffSpellEffect(effect->object->name) &&
                                 CategoryUpgrades::IsBought(player->unitCategory, UpgradeType::DebuffDuration);
    return shortensDebuffs ? buffDuration * DURATION_REDUCE_RATE : buffDuration;
}

void StatBuff::ShowSprites() {
    for (const Ref<MagicPropertySprite>& sprite : sprites) {
        if (Drawable* renderer = sprite->CachedRenderer()) renderer->Visible(true);
        if (auto* animator = sprite->object->Get<AnimatedSprite>()) animator->Start(PlayStartThenDefault(animator));
    }
}

/// Hides the sprites of the buff. Animated sprites play their end clip first.
void StatBuff::HideSprites() {
    for (const Ref<MagicPropertySprite>& sprite : sprites) {
        if (!sprite) continue;
        if (auto* animator = sprite->object->Get<AnimatedSprite>())
            animator->Start(PlayEndThenHide(animator));
        else if (Drawable* renderer = sprite->CachedRenderer())
            renderer->Visible(false);
    }
}

/// A buff that ends when the caster's next attack hits, or earlier if its duration is over.
Sequence ActiveStatBuff::Activate(CastSpellInfo info) {
    if (delay > 0) co_await Seconds(delay);
    if (!info.target || !info.target->Get<IUnitWithStats>() || !CanAffect(info.target)) co_return;
    auto* caster = info.caster ? info.caster->Get<IUnitWithWeapon>() : nullptr;
    bool hasHit = false;
    Subscription attackSubscription;
    if (caster)
        attackSubscription = caster->AttackOpponentEventHandler.Listen([&hasHit](Object*, Object*) { hasHit = true; });
    ApplyStatBuff(info.target);
    const float endTime = Time::Now() + buffDuration;
    co_await Until([&hasHit, endTime] { return hasHit || Time::Now() >= endTime; });
    OnPreDestroy();  // takes back the change
}

void FreezeStatBuff::OnStatBuffActivated(const CastSpellInfo& info) {
    BaseSpellEffect* burstEffect = BaseSpellEffect::InstantiateAndInit(freezeBurstSpellEffect, info.target);
    if (burstEffect) burstEffect->Start(burstEffect->Activate(info));
}
