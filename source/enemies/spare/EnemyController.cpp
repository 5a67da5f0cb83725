// Functions of EnemyController that no code uses yet.
#include "enemies/EnemyController.h"

#include <algorithm>

#include "battlefield/SwingTimes.h"
#include "core/Helper.h"
#include "enemies/BaseActiveSkill.h"
#include "enemies/EnemyBlow.h"
#include "enemies/PassiveSkill_Invisibility.h"
#include "enemies/PassiveSkill_Kamikaze.h"
#include "enemies/spare/PassiveSkill_Explode.h"
#include "units/PlayerController.h"

namespace {
template <class T>
int EnumeratorCount() {
    return static_cast<int>(static_cast<const EnumType&>(TypeOf<T>()).names.size());
}

constexpr int SHAKE_STEPS = 39;

/// Puts an object back in its place, however the effect ends.
struct PositionRestorer {
    Ref<Object> object;
    vec3 position;
    ~PositionRestorer() {
        if (object) object->Position(position);
    }
};
}  // namespace

// ---- lists of enemies

int EnemyController::ClassTypeCount() { return EnumeratorCount<ClassType>(); }
int EnemyController::WanderTypeCount() { return EnumeratorCount<WanderType>(); }

bool EnemyController::IsAttacking(AttackType attackType) {
    for (const EnemyController* enemy : enabledEnemies.All())
        if (attackType == AttackType::Melee ? enemy->IsBattling() : enemy->attackType == AttackType::Range) return true;
    return false;
}

bool EnemyController::PosIsCloseToComrades(vec3, float radius) {
    return std::ranges::any_of(Comrades(), [&](const EnemyController* comrade) {
        return TargetInRadius(comrade->object->Position(), radius);
    });
}

EnemyController::Players EnemyController::FollowersWithAggro(bool availableOnly) const {
    Players units = PlayerController::enabledFollowers.List();
    std::erase_if(units, [&](const PlayerController* unit) {
        return unit->aggroLevel <= 0 || (availableOnly && !unit->HaveSpaceToAttack());
    });
    return units;
}

void EnemyController::SetPatrolPointAsMoveTarget() {
    if (!HasPassedLastPatrolPoint()) MoveTarget(PatrolPosition());
}

// ---- attacks and skills

/// The same steps as in a fight. `Battle` repeats them in its own sequence, because a call of this function would let
/// other characters act before the enemy in a frame.
Sequence EnemyController::Attack(Blow blow) {
    Hold striking(this, life.engaging);
    const SwingTimes swing = StartAttackClip(blow);
    for (const float wait : swing.secondsBeforeHits) {
        co_await Seconds(wait);
        LandBlow(blow);
    }
    co_await Seconds(swing.secondsAfterLastHit);
    EndSwing(blow);
}

Sequence EnemyController::UseActiveSkill(ActiveSkill activeSkill, int damage, std::string idleAnimName) {
    Blow blow;
    blow.damage = damage;
    blow.clip = "Attack";
    blow.sound = "Hit";
    blow.idleClip = idleAnimName;
    for (BaseActiveSkill* skill : components.activeSkills) {
        auto* timed = dynamic_cast<TimedActiveSkill*>(skill);
        if (!timed || timed->Kind() != activeSkill) continue;
        blow.skill = timed;
        blow.clip = FilterAnimName(timed->skillAnimName, attackAnimName);
        blow.sound = timed->skillSoundName;
    }
    co_await Attack(blow);
}

void EnemyController::ResetSkills() {
    for (BaseActiveSkill* skill : components.activeSkills)
        if (skill) skill->Reset();
}

void EnemyController::EnablePassiveSkills(bool isEnabled) {
    for (BaseAbility* skill : std::initializer_list<BaseAbility*>{components.abilities.Get<PassiveSkill_Invisibility>(),
                                                                  components.abilities.Get<PassiveSkill_Kamikaze>(),
                                                                  components.abilities.Get<PassiveSkill_Explode>()})
        if (skill) skill->SetOwnerInBattle(isEnabled);
}

// ---- effects

void EnemyController::PlayAilmentAnim(const std::string& animeName) {
    if (ailmentSprite) Helper::PlayOnce(ailmentSprite, animeName);
}
void EnemyController::EnableAilmentSprite(bool isVisible) { Helper::SetActive(ailmentSprite, isVisible); }

Sequence EnemyController::EffectSequence(std::string effectName, bool /*rotationIsFixed*/) {
    co_await Seconds(ShowHitEffect(effectName, /*isOnGround=*/false));
}
Sequence EnemyController::FloorEffectSequence(std::string effectName) {
    co_await Seconds(ShowHitEffect(effectName, /*isOnGround=*/true));
}

Sequence EnemyController::ShakeObject(Ref<Object> obj, float maxOffset, float duration) {
    const PositionRestorer restorer{obj, obj->Position()};
    const float pause = duration / SHAKE_STEPS;
    for (int i = 0; i < SHAKE_STEPS && obj; ++i) {
        const float x = Chance::Between(-maxOffset, maxOffset), z = Chance::Between(-maxOffset, maxOffset);
        obj->Position(restorer.position + vec3(x, 0, z));
        co_await Seconds(pause);
    }
}
