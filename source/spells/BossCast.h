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

/// The boss that casts a spell. When this object is destroyed, the boss can be attacked and killed again and counts as
/// a boss again, even if the cast was cancelled.
class BossCast {
public:
    explicit BossCast(const CastSpellInfo& info);
    /// Makes the boss count as a common enemy until GiveBack, so that effects which spare bosses work on him.
    void BeNoBoss();
    BossCast(const BossCast&) = delete;
    BossCast& operator=(const BossCast&) = delete;
    ~BossCast() { GiveBack(); }
    /// Lets the boss be attacked and killed again. The destructor calls this, too.
    void GiveBack();
    EnemyController* operator->() const { return &*boss; }
    EnemyController& operator*() const { return *boss; }
    operator Ref<EnemyController>() const { return boss; }

private:
    Ref<EnemyController> boss;
    bool isNoBoss = false;
};

/// A cone on the ground that shows where a boss will charge, or how far an attack reaches. It fades out when this
/// object is destroyed or the boss dies.
class AimingCone {
public:
    static constexpr float LONGEST = 74;  // length of the cone at scale 1
    AimingCone(Ref<EnemyController> boss, vec3 target, float reach = LONGEST);
    AimingCone(const AimingCone&) = delete;
    AimingCone& operator=(const AimingCone&) = delete;
    ~AimingCone() { FadeOut(); }
    void FadeOut();

private:
    Ref<AimController> cone;
    Subscription death;
};

/// Holds an object, or a spell on the ground, and removes it when the cast ends, even if the cast is cancelled.
struct EndsWithCast {
    Ref<Object> thing;
    Lease<BaseSpell> spell;
    EndsWithCast() = default;
    explicit EndsWithCast(Object* object) : thing(object) {}
    explicit EndsWithCast(BaseSpell* placed) { Keep(placed); }
    EndsWithCast(const EndsWithCast&) = delete;
    EndsWithCast& operator=(const EndsWithCast&) = delete;
    ~EndsWithCast() { End(); }
    void Keep(BaseSpell* placed);
    void End();
};

namespace BossCasts {

/// Plays a clip and waits until it has ended. Does nothing if the animator does not have the clip.
Sequence PlayThrough(Ref<AnimatedSprite> animator, std::string clip);
void ShakeCamera();
vec3 SummonerPlace();
/// Counts the enemies of this class. Enemies outside the Summoner's vision range are not counted.
int GetEnemiesCountBasedOnType(EnemyClassType classType);
/// Returns the place with the most player characters near it. The place `before` is left out.
vec3 GetMostUnitsPosition(const std::vector<vec3>& places, float radius, vec3 before);
/// Returns the normalised direction, or zero if the two positions are equal.
vec3 Direction(vec3 from, vec3 to);
float SquaredDistance(vec3 a, vec3 b);
/// Moves the boss over the ground within this time. Returns the id of the tween.
int Move(Ref<EnemyController> boss, vec3 place, float seconds, TweenOptions options = {});
/// Moves the boss over the ground by one step. Returns true when he has arrived.
bool StepTo(vec3 place, float step, EnemyController& boss);
/// Takes the battle point from the unit and keeps it for the boss, who stands there when he is next stunned.
void TakePlaceOf(const Object* unit, EnemyController& boss);

}  // namespace BossCasts
