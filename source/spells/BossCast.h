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

/// The boss of a cast. Whatever it makes of him, he can be struck and killed again, and is a boss, when it ends, in
/// whatever way.
class BossCast {
public:
    explicit BossCast(const CastSpellInfo& info);
    /// What takes only common characters takes him now, too.
    void BeNoBoss();
    BossCast(const BossCast&) = delete;
    BossCast& operator=(const BossCast&) = delete;
    ~BossCast() { GiveBack(); }
    void GiveBack();
    EnemyController* operator->() const { return &*boss; }
    EnemyController& operator*() const { return *boss; }
    operator Ref<EnemyController>() const { return boss; }

private:
    Ref<EnemyController> boss;
    bool isNoBoss = false;
};

/// Shows where he will run, or how far his blow reaches. It fades when this ends, or he dies.
class AimingCone {
public:
    static constexpr float LONGEST = 74;  // as it is drawn
    AimingCone(Ref<EnemyController> boss, vec3 target, float reach = LONGEST);
    AimingCone(const AimingCone&) = delete;
    AimingCone& operator=(const AimingCone&) = delete;
    ~AimingCone() { FadeOut(); }
    void FadeOut();

private:
    Ref<AimController> cone;
    Subscription death;
};

/// An object, or a spell on the ground, that is gone when the cast ends, in whatever way.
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

/// Plays a clip, if he has it, and waits as long as it lasts.
Sequence PlayThrough(Ref<AnimatedSprite> animator, std::string clip);
void ShakeCamera();
vec3 SummonerPlace();
/// Whoever has run after somebody else, out of the Summoner's sight, is no help.
int GetEnemiesCountBasedOnType(EnemyClassType classType);
/// Where most of the player's characters are near; not where it was before.
vec3 GetMostUnitsPosition(const std::vector<vec3>& places, float radius, vec3 before);
/// Of no length if there is no way.
vec3 Direction(vec3 from, vec3 to);
float SquaredDistance(vec3 a, vec3 b);
/// Over the ground in so many seconds. Answers the tween.
int Move(Ref<EnemyController> boss, vec3 place, float seconds, TweenOptions options = {});
/// One step over the ground. True once he is there.
bool StepTo(vec3 place, float step, EnemyController& boss);
/// The boss will stand there when he is stunned next.
void TakePlaceOf(const Object* unit, EnemyController& boss);

}  // namespace BossCasts
