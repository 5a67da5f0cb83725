#include "enemies/ActiveSkill_AoE.h"

#include "core/Helper.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(ActiveSkill_AoE);

namespace {
constexpr int ABOVE_THE_ENEMY = 1, ON_THE_GROUND = 1;  // sorting orders

bool IsShowing(const AnimatedSprite* sprite) { return sprite && Helper::IsActive(sprite); }
}  // namespace

void ActiveSkill_AoE::OnCreated() {
    TimedActiveSkill::OnCreated();
    Helper::SetInheritSortingOrder(skillEffectSpriteTop, ABOVE_THE_ENEMY);
    Helper::SetInitialSortingOrder(skillEffectSpriteBottom, ON_THE_GROUND);
    for (const Ref<AnimatedSprite>& sprite : {skillEffectSpriteTop, skillEffectSpriteBottom})
        if (sprite) sprite->MakePixelPerfect();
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

void ActiveSkill_AoE::UseSkill(int damage) {
    if (!SkillIsReady()) return;
    const std::vector<PlayerController*> units = PlayerController::EnabledPlayers();
    if (units.empty()) return;
    if (!IsShowing(skillEffectSpriteTop)) Start(Strike(damage, {units.begin(), units.end()}));
    if (!IsShowing(skillEffectSpriteBottom)) Start(ShowBottom());
}

Sequence ActiveSkill_AoE::Strike(int damage, std::vector<Ref<PlayerController>> units) {
    co_await Seconds(skillUseDelay);
    const int hit = Helper::round(damageMultiplier * static_cast<float>(damage));
    for (const Ref<PlayerController>& unit : units)
        if (unit && PlayerController::TargetIsInRange(unit->object->Position(), object->Position(), damageRadius))
            Hurt(unit, hit);
    Recharge();
    if (!skillEffectSpriteTop) co_return;
    Helper::SetActive(skillEffectSpriteTop, true);
    co_await skillEffectSpriteTop->PlayToEnd(skillEffectAnimTop);
    Helper::SetActive(skillEffectSpriteTop, false);
}

Sequence ActiveSkill_AoE::ShowBottom() {
    co_await Seconds(skillUseDelay);
    if (!skillEffectSpriteBottom) co_return;
    Helper::SetActive(skillEffectSpriteBottom, true);
    co_await skillEffectSpriteBottom->PlayToEnd(skillEffectAnimBottom);
    Helper::SetActive(skillEffectSpriteBottom, false);
}

void ActiveSkill_AoE::Hurt(PlayerController* unit, int damage) {
    const int amount = unit->AttackModifier(damage, Enemy()->combatType, false, true);
    unit->DecrementHealth(amount, Enemy(), true, hitEffectName, false);
    if (unit->IsSummoner()) SummonerController::DamageShield(object);
}
