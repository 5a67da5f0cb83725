#pragma once

#include <array>
#include <cmath>
#include <string>

#include "core/CachedTransformObject.h"
#include "records/ProjectileInfo.h"

class Character;

/// Something that flies. It only shows a shot: whoever shoots knows the target, waits as long as the flight lasts, and
/// does the harm then. It is free while it is disabled.
///
/// Its pictures are the children "Body" (flies), "Effect" (the impact) and "Spawn" (at the muzzle); art points left.
class BulletController : public CachedTransformObject {
public:
    using BulletType = ::BulletType;

    // ---- shooting: the projectile, or none if there is no such template. Times are seconds.
    static BulletController* FireCurve(BulletType bulletType, vec3 start, vec3 end, float height, float time);
    static BulletController* FireStraight(BulletType bulletType, vec3 start, vec3 end, float time);
    /// Appears at the target.
    static void FireSpawn(BulletType bulletType, vec3 end, float disableDelay);
    /// What a character's template says that it shoots. It flies between the two as they are drawn.
    static BulletController* Fire(const Character* shooter, vec3 start, const Object* target, vec3 end, float time);
    /// An arc always takes as long as the shooter's speed says, a straight line less from near.
    static float FlightTime(const Character* shooter, vec3 end, float attackSpeed, float reach);

    /// Made ahead, while the stage loads.
    static BulletController* CreateBullet(BulletType bulletType);
    static Object* GetBulletTemplate(BulletType bulletType);

    // ---- what a template says
    BulletType bulletType = BulletType::Arrow;
    std::string bulletAnim;        // of the body
    std::string bulletSplashAnim;  // the impact
    std::string bulletSpawnAnim;   // at the muzzle
    float bulletSpawnDelay = 0;    // until it leaves; 0: as long as the muzzle's clip
    float controlPointWidth = 0.3f;
    bool effectIsFloor = false;
    int endSortingOrder = 10000;

    /// An arrow that hits nobody sticks in the ground. Set it after the shot.
    bool isMiss = false;
    /// How long the muzzle's clip lasts; shooters wait longer by it.
    float bulletSpawnTime();

    AnimatedSprite* bodyAnim();
    AnimatedSprite* effectAnim();
    AnimatedSprite* spawnAnim();

    Event<BulletController*> OnBulletTweenCompleted;  // it has arrived
    Event<BulletController*> OnEnableEventHandler;
    Event<BulletController*> OnDisableEventHandler;  // at the end of a flight

    /// Ends a flight.
    void Disable();

    inline static Registry<BulletController> bullets;  // all there are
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

    static BulletController* Take(BulletType bulletType);
    void MoveMuzzle(vec3 place);
    Sequence Launch();
    Sequence ShowMuzzle();
    Sequence FlyCurve(vec3 start, vec3 end, float height, float time);
    Sequence FlyStraight(vec3 end, float time);
    Sequence Appear(float disableDelay);
    Sequence EndFlight();
    void SortAmongPeople(bool isSorted);
    Sequence StickInTheGround();
    Sequence PlayEffect(std::string clip, float extraDelay);
    bool ShowBody();
    void DrawArc(vec3 start, vec3 end, float height);
    void FollowArc(float part);
    void Face(vec3 way);
    void SoundHit();

    std::optional<Ref<AnimatedSprite>> _bodyAnim, _effectAnim, _spawnAnim;
    std::array<vec3, ARC_STEPS + 1> arc{};
    int apex = 0;  // the highest of its points
    float aliveTimer = 0;
    bool wasHeard = false;
    DESCRIBE(BulletController, (CachedTransformObject), bulletType, bulletAnim, bulletSplashAnim, bulletSpawnAnim,
             bulletSpawnDelay, controlPointWidth, effectIsFloor, endSortingOrder, isMiss, Disable)
};
