#pragma once

#include <array>
#include <cmath>
#include <string>

#include "core/CachedTransformObject.h"
#include "records/ProjectileInfo.h"

class Character;

/// A projectile. It only shows a shot: the shooter deals the damage when the flight is over. A disabled projectile can
/// be used again.
///
/// The child objects "Body", "Effect" and "Spawn" have the sprites of the flying projectile, the impact and the muzzle
/// flash. In the template, the body must point to the right.
class BulletController : public CachedTransformObject {
public:
    using BulletType = ::BulletType;

    // ---- shooting. These functions return null if there is no template for the projectile.
    static BulletController* FireCurve(BulletType bulletType, vec3 start, vec3 end, float height, float flightSeconds);
    static BulletController* FireStraight(BulletType bulletType, vec3 start, vec3 end, float flightSeconds);
    /// Shows a projectile that does not fly, but appears directly at the target. It disappears `disableDelay` seconds
    /// after the end of its clip.
    static void FireSpawn(BulletType bulletType, vec3 end, float disableDelay);
    /// Fires a projectile of the shooter's type. Some types do not fly, but appear at the target. For these, returns
    /// null.
    static BulletController* Fire(const Character* shooter, vec3 start, const Object* target, vec3 end,
                                  float flightSeconds);
    /// Returns the duration of a flight in seconds. A flight in an arc always takes `maxFlightSeconds`. A straight
    /// flight takes less if the target is nearer than `attackRange`.
    static float FlightTime(const Character* shooter, vec3 end, float maxFlightSeconds, float attackRange);

    /// Creates a new projectile. Called when all projectiles of this type are in use.
    static BulletController* CreateBullet(BulletType bulletType);
    static Object* GetBulletTemplate(BulletType bulletType);

    // ---- values from the template
    BulletType bulletType = BulletType::Arrow;
    std::string bulletAnim;        // clip of the projectile itself
    std::string bulletSplashAnim;  // clip of the impact
    std::string bulletSpawnAnim;   // clip of the muzzle flash
    float bulletSpawnDelay = 0;    // seconds between the shot and the flight; 0 means the length of the muzzle flash
    float controlPointWidth = 0.3f;
    bool effectIsFloor = false;
    /// Sorting order of the projectile's sprite. Sprites with higher numbers are drawn in front. The sprite of the
    /// impact gets the next higher number. With 0 or less, the sorting order of both sprites is not changed.
    int endSortingOrder = 10000;

    /// Set this to true after firing if the shot misses. Then an arrow sticks in the ground.
    bool isMiss = false;
    /// Returns the length of the muzzle flash in seconds, or 0 if there is none.
    float bulletSpawnTime();

    AnimatedSprite* bodyAnim();
    AnimatedSprite* effectAnim();
    AnimatedSprite* spawnAnim();

    Event<BulletController*> OnBulletTweenCompleted;  // the projectile has reached its end point
    Event<BulletController*> OnEnableEventHandler;
    /// Fires when the flight ends, not when the projectile is disabled. In between, the projectile shows its impact.
    Event<BulletController*> OnDisableEventHandler;

    /// Ends the flight, shows the impact, and then disables the projectile.
    void Disable();

    inline static Registry<BulletController> bullets;  // all projectiles, in use or not
    inline static Registry<BulletController> activeBullets;

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

    // ---- for later: an angle of a right triangle, in degrees, from two of its sides
    static float SOHAngle(float opp, float hyp) { return glm::degrees(std::asin(opp / hyp)); }
    static float CAHAngle(float adj, float hyp) { return glm::degrees(std::acos(adj / hyp)); }
    static float TOAAngle(float opp, float adj) { return glm::degrees(std::atan(opp / adj)); }

private:
    static constexpr int ARC_STEPS = 30;

    static BulletController* TakeFromPool(BulletType bulletType);
    void PlaceMuzzleFlash(vec3 position);
    Sequence PlayMuzzleFlash();
    Sequence ShowMuzzleFlash();
    Sequence FlyCurve(vec3 start, vec3 end, float height, float flightSeconds);
    Sequence FlyStraight(vec3 end, float flightSeconds);
    Sequence ShowAtTarget(float disableDelay);
    Sequence EndFlight();
    void SetDepthSorted(bool isDepthSorted);
    Sequence ShowArrowInGround();
    Sequence PlayEffect(std::string clip, float extraDelay);
    bool ShowBody();
    void ComputeArc(vec3 start, vec3 end, float height);
    void MoveAlongArc(float progress);
    void FaceDirection(vec3 direction);
    void PlayHitSound();

    std::optional<Ref<AnimatedSprite>> _bodyAnim, _effectAnim, _spawnAnim;
    std::array<vec3, ARC_STEPS + 1> arcPoints{};
    int apexIndex = 0;  // index of the highest point in `arcPoints`
    float aliveTimer = 0;
    bool hasPlayedHitSound = false;
    DESCRIBE(BulletController, (CachedTransformObject), bulletType, bulletAnim, bulletSplashAnim, bulletSpawnAnim,
             bulletSpawnDelay, controlPointWidth, effectIsFloor, endSortingOrder, isMiss, Disable)
};
