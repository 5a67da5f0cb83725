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

/// `AttackType::Melee` asks whether any enemy is fighting. `AttackType::Range` asks whether there is any ranged enemy.
bool EnemyController::IsAttacking(AttackType attackType) {
    for (const EnemyController* enemy : enabledEnemies.All()) {
        const bool isSuchEnemy =
            attackType == AttackType::Melee ? enemy->IsBattling() : enemy->attackType == AttackType::Range;
        if (isSuchEnemy) return true;
    }
    return false;
}

bool EnemyController::PosIsCloseToComrades(vec3, float radius) {
    return std::ranges::any_of(Comrades(), [&](const EnemyController* comrade) {
        return TargetInRadius(comrade->object->Position(), radius);
    });
}

/// Returns the summoner's followers that draw enemies to them (`aggroLevel`). `availableOnly` leaves out those that
/// already fight enough enemies.
EnemyController::Players EnemyController::FollowersWithAggro(bool availableOnly) const {
    Players units = PlayerController::enabledFollowers.List();
    std::erase_if(units, [availableOnly](const PlayerController* unit) {
        const bool hasEnoughEnemies = !unit->HaveSpaceToAttack();
        return unit->aggroLevel <= 0 || (availableOnly && hasEnoughEnemies);
    });
    return units;
}

void EnemyController::SetPatrolPointAsMoveTarget() {
    if (!HasPassedLastPatrolPoint()) MoveTarget(PatrolPosition());
}

// ---- attacks and skills

/// Carries out a single attack outside a fight: plays its clip, and applies the attack at each hit in this clip.
Sequence EnemyController::Attack(Blow blow) {
    Hold striking(this, life.engaging);  // `engaging` is true until this sequence ends
    const SwingTimes swing = StartAttackClip(blow);
    for (const float wait : swing.secondsBeforeHits) {
        co_await Seconds(wait);
        LandBlow(blow);
    }
    co_await Seconds(swing.secondsAfterLastHit);
    EndSwing(blow);  // plays the idle clip again
}

/// Carries out a single attack with a skill of this kind, or a plain attack if the enemy has no such skill.
Sequence EnemyController::UseActiveSkill(ActiveSkill activeSkill, int damage, std::string idleAnimName) {
    Blow blow;
    blow.damage = damage;
    blow.clip = "Attack";
    blow.sound = "Hit";
    blow.idleClip = idleAnimName;

    for (BaseActiveSkill* skill : components.activeSkills) {
        auto* timedSkill = dynamic_cast<TimedActiveSkill*>(skill);
        if (!timedSkill || timedSkill->Kind() != activeSkill) continue;
        blow.skill = timedSkill;
        blow.clip = FilterAnimName(timedSkill->skillAnimName, /*fallback=*/attackAnimName);
        blow.sound = timedSkill->skillSoundName;
    }
    co_await Attack(blow);
}

void EnemyController::ResetSkills() {
    for (BaseActiveSkill* skill : components.activeSkills)
        if (skill) skill->Reset();
}

/// Enables or disables the ability that makes the enemy invisible, and two that harm units when it dies. These two do
/// so even while they are disabled.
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

/// Shakes an object: moves it again and again to random positions around its place. Then puts it back in its place.
Sequence EnemyController::ShakeObject(Ref<Object> obj, float maxOffset, float duration) {
    const PositionRestorer restorer{obj, obj->Position()};  // puts the object back when this sequence ends
    const float secondsPerStep = duration / SHAKE_STEPS;
    for (int step = 0; step < SHAKE_STEPS && obj; ++step) {
        const float x = Chance::Between(-maxOffset, maxOffset), z = Chance::Between(-maxOffset, maxOffset);
        obj->Position(restorer.position + vec3(x, 0, z));
        co_await Seconds(secondsPerStep);
    }
}
