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

/// Gives access to a boss while he casts a spell. During the cast, he can be protected from attacks, or lose his
/// immunity to stuns. The destructor undoes both, even if the cast is cancelled.
class CastingBoss {
public:
    explicit CastingBoss(const CastSpellInfo& info);
    /// Bosses are immune to some effects, such as stuns. This makes the boss count as a common enemy until
    /// `RestoreState`, so that these effects work on him.
    void SuspendBossImmunity();
    CastingBoss(const CastingBoss&) = delete;
    CastingBoss& operator=(const CastingBoss&) = delete;
    ~CastingBoss() { RestoreState(); }
    /// Undoes what the spell has changed: the boss can be attacked again, is no longer immortal, and is immune to stuns
    /// and the like again. The destructor calls this, too.
    void RestoreState();
    EnemyController* operator->() const { return &*boss; }
    EnemyController& operator*() const { return *boss; }
    operator Ref<EnemyController>() const { return boss; }

private:
    Ref<EnemyController> boss;
    bool isImmunitySuspended = false;
};

/// A cone on the ground that shows where a boss will charge, or how far his attack reaches. The cone fades out when
/// this object is destroyed, or when the boss dies.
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

/// Holds an object or a spell that exists only during a cast. The destructor removes it, even if the cast is cancelled.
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

/// Plays a clip and waits until the clip has ended. Does nothing if the animator does not have this clip.
Sequence PlayWholeClip(Ref<AnimatedSprite> animator, std::string clip);
void ShakeCamera();
vec3 SummonerPosition();
/// Counts the enemies of this class that are within the Summoner's vision range.
int GetEnemiesCountBasedOnType(EnemyClassType classType);
/// Returns the one of `positions` that has the most player characters around it, within `radius` world units. Only
/// returns `previousPosition` if there is no other position.
vec3 GetMostUnitsPosition(const std::vector<vec3>& positions, float radius, vec3 previousPosition);
/// Returns the direction as a vector of length 1, or of length 0 if the two positions are equal.
vec3 Direction(vec3 from, vec3 to);
float SquaredDistance(vec3 a, vec3 b);
/// Starts to move the boss to the destination, where he arrives after this many seconds. Returns an id with which
/// `Tween::Cancel` stops the movement.
int Move(Ref<EnemyController> boss, vec3 destination, float seconds, TweenOptions options = {});
/// Moves the boss towards the destination by one step. Returns true if he has arrived there.
bool StepTowards(vec3 destination, float stepLength, EnemyController& boss);
/// Takes the battle point of `unit`, the place where this unit fights, and reserves it for the boss. If the boss is
/// later stunned near this place, he occupies it, and the player's units gather around it to attack him. Does nothing
/// if `unit` is the Summoner.
void ReserveBattlePointOf(const Object* unit, EnemyController& boss);

}  // namespace BossCasts
