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
constexpr float NEARLY_ALL = -0.9999f;  // a change of -1 would make the factor 0, which cannot be undone
}

Sequence StatBuff::Activate(CastSpellInfo info) {
    if (!info.target || IsShielded(info.target)) co_return;
    if (delay > 0) co_await Seconds(delay);
    auto* stats = info.target ? info.target->Get<IUnitWithStats>() : nullptr;
    if (!stats) co_return;

    const auto* player = info.target->Get<PlayerController>();
    const bool isFury = player && player->classType == PlayerClassType::Berserker && player->IsCastingSpell();
    const bool stops = statInfo.affectedStat == BuffType::Stun || statInfo.affectedStat == BuffType::Frost;
    if (stats->GetIsBoss() && stops) {
        for (const Ref<Drawable>& renderer : relatedSpriteRenderers) renderer->Visible(false);
        co_return;
    }
    if (isFury || !Takes(info.target)) co_return;

    ApplyStatBuff(info.target);
    ShowSprites();
    const float duration = BuffDuration(info.target);
    if (duration <= 0) co_await Forever();
    co_await Seconds(duration);
    OnStatBuffActivated(info);
    OnPreDestroy();
}

bool StatBuff::Takes(const Object* target) const {
    const auto* player = target->Get<PlayerController>();
    if (!affectedAllClass && !(player && player->classType == affectedClassType)) return false;
    return ZemHelper::TrueOrFalse(hitPercent);
}

void StatBuff::ApplyStatBuff(Object* target) {
    if (statInfo.increStatValue == -1) statInfo.increStatValue = NEARLY_ALL;
    unit = target->Get<IUnitWithStats>();
    unit->AddStat(statInfo);
}

void StatBuff::OnPreDestroy() {
    if (unit) unit->RemoveStat(statInfo);
    unit = nullptr;
    HideSprites();
}

float StatBuff::BuffDuration(const Object* target) const {
    const auto* player = target->Get<PlayerController>();
    const auto* effect = object->GetAbove<BaseSpellEffect>();
    const bool resists = player && effect && ZemHelper::IsDebuffSpellEffect(effect->object->name) &&
                         CategoryUpgrades::IsBought(player->unitCategory, UpgradeType::DebuffDuration);
    return resists ? buffDuration * DURATION_REDUCE_RATE : buffDuration;
}

void StatBuff::ShowSprites() {
    for (const Ref<MagicPropertySprite>& sprite : sprites) {
        if (Drawable* renderer = sprite->CachedRenderer()) renderer->Visible(true);
        if (auto* animator = sprite->object->Get<AnimatedSprite>()) animator->Start(Appear(animator));
    }
}

void StatBuff::HideSprites() {
    for (const Ref<MagicPropertySprite>& sprite : sprites) {
        if (!sprite) continue;
        if (auto* animator = sprite->object->Get<AnimatedSprite>())
            animator->Start(Vanish(animator));
        else if (Drawable* renderer = sprite->CachedRenderer())
            renderer->Visible(false);
    }
}

Sequence ActiveStatBuff::Activate(CastSpellInfo info) {
    if (delay > 0) co_await Seconds(delay);
    if (!info.target || !info.target->Get<IUnitWithStats>() || !Takes(info.target)) co_return;
    auto* caster = info.caster ? info.caster->Get<IUnitWithWeapon>() : nullptr;
    bool attacked = false;
    Subscription attack;
    if (caster) attack = caster->AttackOpponentEventHandler.Listen([&attacked](Object*, Object*) { attacked = true; });
    ApplyStatBuff(info.target);
    const float last = Time::Now() + buffDuration;
    co_await Until([&attacked, last] { return attacked || Time::Now() >= last; });
    OnPreDestroy();
}

void FreezeStatBuff::OnStatBuffActivated(const CastSpellInfo& info) {
    BaseSpellEffect* burst = BaseSpellEffect::InstantiateAndInit(freezeBurstSpellEffect, info.target);
    if (burst) burst->Start(burst->Activate(info));
}
