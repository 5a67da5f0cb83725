#include "enemies/ActiveSkill_AoE.h"

#include "core/Helper.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(ActiveSkill_AoE);

namespace {
constexpr int TOP_EFFECT_ORDER_ABOVE_ENEMY = 1, GROUND_EFFECT_SORTING_ORDER = 1;

bool IsShowing(const AnimatedSprite* sprite) { return sprite && Helper::IsActive(sprite); }
}  // namespace

/// Sorts the two sprites of the effect: the top one is drawn in front of this enemy, the bottom one on the ground below
/// all characters.
void ActiveSkill_AoE::OnCreated() {
    TimedActiveSkill::OnCreated();
    Helper::SetInheritSortingOrder(skillEffectSpriteTop, TOP_EFFECT_ORDER_ABOVE_ENEMY);
    Helper::SetInitialSortingOrder(skillEffectSpriteBottom, GROUND_EFFECT_SORTING_ORDER);
    for (const Ref<AnimatedSprite>& sprite : {skillEffectSpriteTop, skillEffectSpriteBottom})
        if (sprite) sprite->MakePixelPerfect();  // shows it in its original size
    HideEffects();
}

void ActiveSkill_AoE::OnDisabled() {
    TimedActiveSkill::OnDisabled();
    StopAll();
    HideEffects();
}

void ActiveSkill_AoE::HideEffects() {
    Helper::SetActive(skillEffectSpriteTop, false);
    Helper::SetActive(skillEffectSpriteBottom, false);
}

/// Hurts all units in range, and shows the two sprites of the effect. Units are not hurt again while the top sprite is
/// shown.
void ActiveSkill_AoE::UseSkill(int damage) {
    if (!SkillIsReady()) return;
    const std::vector<PlayerController*> units = PlayerController::EnabledPlayers();
    if (units.empty()) return;
    if (!IsShowing(skillEffectSpriteTop)) Start(DamageUnitsInRange(damage, {units.begin(), units.end()}));
    if (!IsShowing(skillEffectSpriteBottom)) Start(ShowBottomEffect());
}

/// Waits for the skill's delay, damages those of the `units` that are in range then, and shows the top sprite of the
/// effect.
Sequence ActiveSkill_AoE::DamageUnitsInRange(int plainAttackDamage, std::vector<Ref<PlayerController>> units) {
    co_await Seconds(skillUseDelay);
    const int totalDamage = Helper::round(damageMultiplier * static_cast<float>(plainAttackDamage));
    for (const Ref<PlayerController>& unit : units)
        if (unit && PlayerController::TargetIsInRange(unit->object->Position(), object->Position(), damageRadius))
            Hurt(unit, totalDamage);
    RestartCooldown();
    if (!skillEffectSpriteTop) co_return;
    Helper::SetActive(skillEffectSpriteTop, true);
    co_await skillEffectSpriteTop->PlayToEnd(skillEffectAnimTop);
    Helper::SetActive(skillEffectSpriteTop, false);
}

Sequence ActiveSkill_AoE::ShowBottomEffect() {
    co_await Seconds(skillUseDelay);
    if (!skillEffectSpriteBottom) co_return;
    Helper::SetActive(skillEffectSpriteBottom, true);
    co_await skillEffectSpriteBottom->PlayToEnd(skillEffectAnimBottom);
    Helper::SetActive(skillEffectSpriteBottom, false);
}

/// Damages one unit, unless it dodges. `damage` is reduced by its defence.
void ActiveSkill_AoE::Hurt(PlayerController* unit, int damage) {
    const int amount = unit->AttackModifier(damage, Enemy()->combatType, /*isRangeAttack=*/false, /*canDodge=*/true);
    unit->DecrementHealth(amount, Enemy(), /*isRangeAttack=*/true, hitEffectName, /*isEffectOnGround=*/false);
    if (unit->IsSummoner()) SummonerController::DamageShield(object);
}
