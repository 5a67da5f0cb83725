#pragma once

#include <string>
#include <vector>

#include "engine/Engine.h"
#include "engine/scene/Pool.h"
#include "records/ClassAndSkill.h"

class AimController;
class AnimatedSprite;
class BaseSpell;
class EnemyController;
struct CastSpellInfo;

/// The boss that casts a spell. A cast can make him invulnerable, or let him count as a common enemy. When this object
/// is destroyed, that ends, even if the cast was cancelled.
class CastingBoss {
public:
    explicit CastingBoss(const CastSpellInfo& info);
    /// Makes the boss count as a common enemy until RestoreState, because some effects do not work on bosses.
    void SuspendBossImmunity();
    CastingBoss(const CastingBoss&) = delete;
    CastingBoss& operator=(const CastingBoss&) = delete;
    ~CastingBoss() { RestoreState(); }
    /// Makes the boss vulnerable and a boss again. The destructor calls this, too.
    void RestoreState();
    EnemyController* operator->() const { return &*boss; }
    EnemyController& operator*() const { return *boss; }
    operator Ref<EnemyController>() const { return boss; }

private:
    Ref<EnemyController> boss;
    bool isImmunitySuspended = false;
};

/// A cone on the ground that shows where a boss will charge, or how far an attack reaches. It fades out when this
/// object is destroyed or the boss dies.
class AimingCone {
public:
    static constexpr float LENGTH_AT_FULL_SCALE = 74;
    AimingCone(Ref<EnemyController> boss, vec3 target, float coneLength = LENGTH_AT_FULL_SCALE);
    AimingCone(const AimingCone&) = delete;
    AimingCone& operator=(const AimingCone&) = delete;
    ~AimingCone() { FadeOut(); }
    void FadeOut();

private:
    Ref<AimController> cone;
    Subscription deathSubscription;
};

/// Owns an object, or a spell on the ground, and removes it when the cast ends, even if the cast is cancelled.
struct OwnedByCast {
    Ref<Object> object;
    Lease<BaseSpell> spell;
    OwnedByCast() = default;
    explicit OwnedByCast(Object* ownedObject) : object(ownedObject) {}
    explicit OwnedByCast(BaseSpell* ownedSpell) { Own(ownedSpell); }
    OwnedByCast(const OwnedByCast&) = delete;
    OwnedByCast& operator=(const OwnedByCast&) = delete;
    ~OwnedByCast() { Remove(); }
    void Own(BaseSpell* ownedSpell);
    void Remove();
};

namespace BossCasts {

/// Plays a clip and waits until it has ended. Does nothing if the animator does not have the clip.
Sequence PlayWholeClip(Ref<AnimatedSprite> animator, std::string clip);
void ShakeCamera();
vec3 SummonerPosition();
/// Counts the enemies of this class. Enemies outside the Summoner's vision range are not counted.
int GetEnemiesCountBasedOnType(EnemyClassType classType);
/// Returns the position with the most player characters near it, but not `previousPosition`.
vec3 GetMostUnitsPosition(const std::vector<vec3>& positions, float radius, vec3 previousPosition);
/// Returns the normalised direction, or zero if the two positions are equal.
vec3 Direction(vec3 from, vec3 to);
float SquaredDistance(vec3 a, vec3 b);
/// Moves the boss over the ground within this time. Returns the id of the tween.
int Move(Ref<EnemyController> boss, vec3 destination, float seconds, TweenOptions options = {});
/// Moves the boss over the ground by one step. Returns true when he has arrived.
bool StepTowards(vec3 destination, float stepLength, EnemyController& boss);
/// Takes the battle point away from the unit and reserves it for the boss. He moves there when he is stunned the next
/// time. The Summoner always keeps her point.
void ReserveBattlePointOf(const Object* unit, EnemyController& boss);

}  // namespace BossCasts
