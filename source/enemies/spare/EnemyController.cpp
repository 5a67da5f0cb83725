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
int NameCount() {
    return static_cast<int>(static_cast<const EnumType&>(TypeOf<T>()).names.size());
}

constexpr int TREMBLES = 39;

/// Puts an object back in its place, however the effect ends.
struct PutBack {
    Ref<Object> shown;
    vec3 place;
    ~PutBack() {
        if (shown) shown->Position(place);
    }
};
}  // namespace

// ---- lists of enemies

int EnemyController::ClassTypeCount() { return NameCount<ClassType>(); }
int EnemyController::WanderTypeCount() { return NameCount<WanderType>(); }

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

EnemyController::Players EnemyController::FollowersWithAggro(bool checkAvailability) const {
    Players units = PlayerController::enabledFollowers.List();
    std::erase_if(units, [&](const PlayerController* unit) {
        return unit->aggroLevel <= 0 || (checkAvailability && !unit->HaveSpaceToAttack());
    });
    return units;
}

void EnemyController::SetPatrolPointAsMoveTarget() {
    if (!HasPassedLastPatrolPoint()) MoveTarget(PatrolPlace());
}

// ---- attacks and skills

/// The same steps as in a fight. `Battle` repeats them in its own sequence, because a call of this function would let
/// other characters act before the enemy in a frame.
Sequence EnemyController::Attack(Blow blow) {
    Hold striking(this, life.engaging);
    const SwingTimes swing = BeginSwing(blow);
    for (const float wait : swing.secondsBeforeHits) {
        co_await Seconds(wait);
        Land(blow);
    }
    co_await Seconds(swing.secondsAfterLastHit);
    EndSwing(blow);
}

Sequence EnemyController::UseActiveSkill(ActiveSkill activeSkill, int damage, std::string idleAnimName) {
    Blow blow;
    blow.amount = damage;
    blow.clip = "Attack";
    blow.sound = "Hit";
    blow.idleClip = idleAnimName;
    for (BaseActiveSkill* skill : parts.activeSkills) {
        auto* timed = dynamic_cast<TimedActiveSkill*>(skill);
        if (!timed || timed->Kind() != activeSkill) continue;
        blow.skill = timed;
        blow.clip = FilterAnimName(timed->skillAnimName, attackAnimName);
        blow.sound = timed->skillSoundName;
    }
    co_await Attack(blow);
}

void EnemyController::ResetSkills() {
    for (BaseActiveSkill* skill : parts.activeSkills)
        if (skill) skill->Reset();
}

void EnemyController::EnablePassiveSkills(bool isEnable) {
    for (BaseAbility* skill : std::initializer_list<BaseAbility*>{parts.abilities.Get<PassiveSkill_Invisibility>(),
                                                                  parts.abilities.Get<PassiveSkill_Kamikaze>(),
                                                                  parts.abilities.Get<PassiveSkill_Explode>()})
        if (skill) skill->OwnerIsOn(isEnable);
}

// ---- effects

void EnemyController::PlayAilmentAnim(const std::string& animeName) {
    if (ailmentSprite) Helper::PlayOnce(ailmentSprite, animeName);
}
void EnemyController::EnableAilmentSprite(bool isEnable) { Helper::SetActive(ailmentSprite, isEnable); }

Sequence EnemyController::EffectSequence(std::string effectName, bool /*rotationIsFixed*/) {
    co_await Seconds(ShowHitEffect(effectName, false));
}
Sequence EnemyController::FloorEffectSequence(std::string effectName) {
    co_await Seconds(ShowHitEffect(effectName, true));
}

Sequence EnemyController::ShakeObject(Ref<Object> obj, float size, float time) {
    const PutBack still{obj, obj->Position()};
    const float pause = time / TREMBLES;
    for (int i = 0; i < TREMBLES && obj; ++i) {
        const float x = Chance::Between(-size, size), z = Chance::Between(-size, size);
        obj->Position(still.place + vec3(x, 0, z));
        co_await Seconds(pause);
    }
}
