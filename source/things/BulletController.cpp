#include "things/BulletController.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "battlefield/Character.h"
#include "battlefield/FigureSpacing.h"
#include "battlefield/GameController.h"
#include "core/AddMaths.h"
#include "core/Const.h"
#include "core/Helper.Choice.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "engine/draw/Animator.h"
#include "engine/input/Collider.h"
#include "engine/scene/Templates.h"

DESCRIBED_BEHAVIOUR(BulletController);

namespace {
constexpr float MAX_LIFETIME_SECONDS = 5;
constexpr float TARGET_OFFSET_DOWN = 0.5f;  // below the point at which a projectile is aimed, on the screen
constexpr float FLOOR_EFFECT_OFFSET_DOWN = 5;
constexpr float MAX_ARROW_SWING_SCALE = 0.8f;  // for an arrow that is shot straight up
constexpr float MIN_ARC_RISE = 2;              // above the higher end of the arc
constexpr float ARROW_IN_GROUND_SECONDS = 1, ARROW_FADE_SECONDS = 0.5f;

void SetAlpha(AnimatedSprite* sprite, float alpha) {
    if (sprite) sprite->Alpha(alpha);
}

/// Returns the vertical scale towards which an arrow swings during its flight. The steeper the shot, the smaller the
/// scale.
float ArrowSwingScale(vec3 start, vec3 end) {
    if (start.x == end.x && start.z == end.z) return 0;
    return -std::abs(glm::degrees(std::atan((end.z - start.z) / (end.x - start.x)))) * MAX_ARROW_SWING_SCALE / 90;
}
}  // namespace

// ---- pool

Object* BulletController::GetBulletTemplate(BulletType bulletType) {
    Object* original = Templates::Load("Prefabs/Weapon/" + ToText(bulletType));
    if (!original) Log::Warning("No {} can be shot: it has no template", ToText(bulletType));
    return original;
}

BulletController* BulletController::CreateBullet(BulletType bulletType) {
    const Object* original = GetBulletTemplate(bulletType);
    return original ? original->Copy(GameController::StageGo())->Get<BulletController>() : nullptr;
}

/// Takes an unused projectile of this type from the pool, or creates one.
BulletController* BulletController::TakeFromPool(BulletType bulletType) {
    BulletController* bullet = Helper::FirstFree(bullets, &BulletController::bulletType, bulletType);
    if (!bullet) bullet = CreateBullet(bulletType);
    if (bullet) bullet->Enabled(true);
    return bullet;
}

void BulletController::OnCreated() {
    bullets.Add(this);
    Enabled(false);
    for (AnimatedSprite* sprite : {bodyAnim(), effectAnim(), spawnAnim()}) SetAlpha(sprite, 0);
}

/// Prepares the projectile for a new flight.
void BulletController::OnEnabled() {
    activeBullets.Add(this);
    // AddCharacter is for all objects that are sorted by depth, not only for characters. At present, the call does
    // nothing here: it ignores the layer on which the projectiles are.
    GameController::AddCharacter(object);
    aliveTimer = 0;  // counts the seconds since the shot
    isMiss = hasPlayedHitSound = false;
    object->LocalScale(vec3(1));  // the normal size, which arrows change during a flight
    OnEnableEventHandler(this);
}

void BulletController::OnFrame() {
    aliveTimer += Time::Delta();
    if (aliveTimer >= MAX_LIFETIME_SECONDS) Enabled(false);
}

/// Ends and hides everything that belongs to the last flight. The projectile can then be used again.
void BulletController::OnDisabled() {
    StopAll();
    Tween::CancelAllBelow(object);
    // Some projectiles do not fly, but appear at the target. They play the sound of the impact now. The others have
    // played the sound when they landed, and PlayHitSound does not repeat it.
    PlayHitSound();
    for (AnimatedSprite* sprite : {bodyAnim(), effectAnim(), spawnAnim()}) SetAlpha(sprite, 0);
    activeBullets.Remove(this);
    GameController::RemoveCharacter(object);  // ends the depth sorting that AddCharacter begins
}

/// Plays the sound of the impact, unless it has already been played for this shot.
void BulletController::PlayHitSound() {
    if (std::exchange(hasPlayedHitSound, true) || !GameController::GameStarted()) return;
    MainController::PlayAudio_SoundEffect("SFX_" + ToText(bulletType) + "_Hit");
}

/// Fires a projectile of the shooter's type. Returns null if it does not fly, but appears at the target.
BulletController* BulletController::Fire(const Character* shooter, vec3 start, const Object* target, vec3 end,
                                         float flightSeconds) {
    const ProjectileInfo& projectile = shooter->projectileInfo;
    // Shots fly from figure to figure. In a crowd, figures are drawn beside their real positions.
    start += FigureSpacing::DrawOffset(shooter->object);
    if (target) end += FigureSpacing::DrawOffset(target);

    switch (projectile.type) {
        case ProjectileInfo::Type::Float:
            return FireCurve(projectile.bulletType, start, end, projectile.floatHeight, flightSeconds);
        case ProjectileInfo::Type::MoveStraight:
            return FireStraight(projectile.bulletType, start, end, flightSeconds);
        case ProjectileInfo::Type::DirectSpawn:
            FireSpawn(projectile.bulletType, end, projectile.disableDelay);
            return nullptr;
        case ProjectileInfo::Type::MoveStraightFromTop:
            return nullptr;  // only used by spells
    }
    return nullptr;
}

/// Returns the duration of a flight. A straight flight is shorter if the target is nearer than `attackRange`.
float BulletController::FlightTime(const Character* shooter, vec3 end, float maxFlightSeconds, float attackRange) {
    if (shooter->projectileInfo.type != ProjectileInfo::Type::MoveStraight) return maxFlightSeconds;
    return maxFlightSeconds * AddMaths::Ellipse2d(end, shooter->object->Position(), attackRange,
                                                  attackRange * Const::IsoPercentage, /*isOnGround=*/true);
}

// ---- sprites

namespace {
/// Returns the sprite of the child with this name, or null. Searches only once, and then returns `cachedSprite`.
AnimatedSprite* FindSpriteOnce(std::optional<Ref<AnimatedSprite>>& cachedSprite, const Object* object,
                               const char* name) {
    if (!cachedSprite) {
        const Object* child = object->Child(name);
        cachedSprite = child ? child->Get<AnimatedSprite>() : nullptr;
    }
    return *cachedSprite;
}
}  // namespace

AnimatedSprite* BulletController::bodyAnim() { return FindSpriteOnce(_bodyAnim, object, "Body"); }
AnimatedSprite* BulletController::effectAnim() { return FindSpriteOnce(_effectAnim, object, "Effect"); }
AnimatedSprite* BulletController::spawnAnim() { return FindSpriteOnce(_spawnAnim, object, "Spawn"); }

float BulletController::bulletSpawnTime() {
    return spawnAnim() ? std::max(spawnAnim()->ClipLength(bulletSpawnAnim), 0.0f) : 0;
}

/// Places the muzzle flash, which stays where the shot was fired.
void BulletController::PlaceMuzzleFlash(vec3 position) {
    if (!spawnAnim()) return;
    Object* muzzleFlash = spawnAnim()->object;
    if (muzzleFlash->Parent() == object) muzzleFlash->Parent(GameController::StageGo());
    muzzleFlash->Position(position);
}

/// Starts the muzzle flash, and waits until the flight may begin.
Sequence BulletController::PlayMuzzleFlash() {
    Start(ShowMuzzleFlash());
    co_await Seconds(bulletSpawnDelay > 0 ? bulletSpawnDelay : bulletSpawnTime());
}

Sequence BulletController::ShowMuzzleFlash() {
    if (bulletSpawnTime() <= 0) co_return;
    spawnAnim()->Alpha(1);
    spawnAnim()->Play(bulletSpawnAnim);
    co_await Seconds(bulletSpawnTime());
    spawnAnim()->Alpha(0);
}

/// Shows the flying projectile. Returns false if it has no body.
bool BulletController::ShowBody() {
    if (!bodyAnim()) {
        Log::Error("No Body available");
        return false;
    }
    bodyAnim()->Stop();
    bodyAnim()->Alpha(1);
    bodyAnim()->Play(bulletAnim);
    SetAlpha(effectAnim(), 0);
    return true;
}

/// Turns the body, which points to the right if it is not turned.
void BulletController::FaceDirection(vec3 direction) {
    if (direction == vec3(0)) return;
    bodyAnim()->object->EulerAngles({90, glm::degrees(std::atan2(direction.x, direction.z)) - 90, 0});
}

// ---- flight in an arc

/// Fires a projectile that flies in an arc. Returns null if there is no template for it.
BulletController* BulletController::FireCurve(BulletType bulletType, vec3 start, vec3 end, float height,
                                              float flightSeconds) {
    BulletController* bullet = TakeFromPool(bulletType);
    if (!bullet) return nullptr;
    if (bulletType == BulletType::Arrow) {
        // During the flight, the picture of the arrow is squeezed and stretched vertically. So the arrow seems to tilt.
        const vec3 swingScale(1, 1, ArrowSwingScale(start, end));  // z is the vertical direction on the screen
        const TweenOptions backAndForth{.ease = TweenType::punch, .isRealTime = true};
        Tween::Scale(bullet->object, swingScale, flightSeconds, backAndForth);
    }

    start = Helper::yZeroed(start);
    end = Helper::yZeroed(end) - vec3(0, 0, TARGET_OFFSET_DOWN);
    bullet->PlaceMuzzleFlash(start);
    bullet->Start(bullet->FlyCurve(start, end, height, flightSeconds));
    return bullet;
}

/// Waits for the muzzle flash, moves the projectile along the arc, and shows the impact.
Sequence BulletController::FlyCurve(vec3 start, vec3 end, float height, float flightSeconds) {
    if (spawnAnim()) co_await PlayMuzzleFlash();
    const bool hasBody = ShowBody();
    if (!hasBody) co_return;  // OnFrame later returns it to the pool
    ComputeArc(start, end, height);
    MoveAlongArc(/*progress=*/0);
    Tween::Value(this, 0.0f, 1.0f, flightSeconds, [this](float progress) { MoveAlongArc(progress); });
    co_await Seconds(flightSeconds);
    Disable();  // shows the impact
}

/// Calculates the points of the flight, a Bezier curve from `start` to `end`. The z axis points up the screen.
void BulletController::ComputeArc(vec3 start, vec3 end, float height) {
    // Two control points pull the curve up. Usually, both are `height` above the middle between the two ends.
    float controlPointZ = (start.z + end.z) / 2 + height;

    // If one end is at least `height` above the other, both are just above the higher end instead. Otherwise they could
    // be too low: with a height of 10 and ends at 0 and 30, they would be at 25, below the higher end.
    const float higherEndZ = std::max(start.z, end.z), halfDifference = std::abs(end.z - start.z) / 2;
    const float distanceToHigherEnd = std::abs(higherEndZ - controlPointZ);
    const bool isOneEndMuchHigher = start.z != end.z && distanceToHigherEnd <= halfDifference;
    if (isOneEndMuchHigher) controlPointZ = higherEndZ + MIN_ARC_RISE;

    const float middleX = (start.x + end.x) / 2, controlPointOffset = controlPointWidth * (end.x - start.x);
    const vec3 startControlPoint(middleX - controlPointOffset, 0, controlPointZ),
        endControlPoint(middleX + controlPointOffset, 0, controlPointZ);

    // The usual formula for a Bezier curve with two control points.
    for (int i = 0; i <= ARC_STEPS; ++i) {
        const float t = float(i) / ARC_STEPS, oneMinusT = 1 - t;
        arcPoints[i] = oneMinusT * oneMinusT * oneMinusT * start + 3 * oneMinusT * oneMinusT * t * startControlPoint +
                       3 * oneMinusT * t * t * endControlPoint + t * t * t * end;
    }

    const auto isLower = [](vec3 a, vec3 b) { return a.z < b.z; };
    apexIndex = int(std::max_element(arcPoints.begin(), arcPoints.end(), isLower) - arcPoints.begin());
}

/// Moves the projectile along the arc. `progress` goes from 0 to 1. The projectile is at the highest point after half
/// of the time, even if the way down is longer than the way up.
void BulletController::MoveAlongArc(float progress) {
    const float arcPosition =
        progress < 0.5f ? progress * 2 * apexIndex : apexIndex + (progress * 2 - 1) * (ARC_STEPS - apexIndex);
    const int step = std::min(int(arcPosition), ARC_STEPS - 1);
    object->Position(glm::mix(arcPoints[step], arcPoints[step + 1], arcPosition - step));
    FaceDirection(arcPoints[step + 1] - arcPoints[step]);
}

// ---- flight in a straight line

/// Fires a projectile that flies in a straight line. Returns null if there is no template for it.
BulletController* BulletController::FireStraight(BulletType bulletType, vec3 start, vec3 end, float flightSeconds) {
    BulletController* bullet = TakeFromPool(bulletType);
    if (!bullet) return nullptr;
    bullet->object->Position(Helper::yZeroed(start));
    bullet->PlaceMuzzleFlash(Helper::yZeroed(start));
    bullet->Start(bullet->FlyStraight(Helper::yZeroed(end), flightSeconds));
    return bullet;
}

/// Waits for the muzzle flash, moves the projectile to the end point, and shows the impact.
Sequence BulletController::FlyStraight(vec3 end, float flightSeconds) {
    if (bodyAnim()) FaceDirection(end - object->Position());
    if (spawnAnim()) co_await PlayMuzzleFlash();
    const bool hasBody = ShowBody();
    if (!hasBody) co_return;                                             // OnFrame later returns it to the pool
    if (endSortingOrder > 0) bodyAnim()->SortingOrder(endSortingOrder);  // in front of all characters
    Tween::Move(object, end, flightSeconds);
    co_await Seconds(flightSeconds);
    Disable();  // shows the impact
}

// ---- appearing at the target

/// Shows a projectile that does not fly, but appears at the target.
void BulletController::FireSpawn(BulletType bulletType, vec3 end, float disableDelay) {
    BulletController* bullet = TakeFromPool(bulletType);
    if (!bullet) return;
    bullet->object->Position(Helper::yZeroed(end) - vec3(0, 0, TARGET_OFFSET_DOWN));
    bullet->Start(bullet->ShowAtTarget(disableDelay));
}

Sequence BulletController::ShowAtTarget(float disableDelay) {
    co_await PlayEffect(bulletAnim, disableDelay);
    Enabled(false);
}

// ---- end of the flight

/// Ends the flight and shows the impact.
void BulletController::Disable() {
    OnBulletTweenCompleted(this);
    PlayHitSound();
    Tween::CancelAllBelow(object);
    Start(EndFlight());
    OnDisableEventHandler(this);
}

/// Called when the projectile lands. If it is an arrow that has missed, shows it in the ground for a moment. Then shows
/// the impact, and returns the projectile to the pool.
Sequence BulletController::EndFlight() {
    const bool hasMissed = std::exchange(isMiss, false);
    if (hasMissed) SetDepthSorted(true);
    const bool sticksInGround = hasMissed && bulletType == BulletType::Arrow;
    if (sticksInGround && bodyAnim()) co_await ShowArrowInGround();

    // Hide the body, and reset its drawing order, position and rotation for the next flight.
    if (AnimatedSprite* body = bodyAnim()) {
        if (endSortingOrder > 0) body->SortingOrder(endSortingOrder);
        body->object->LocalPosition(vec3(0));
        body->object->LocalEulerAngles(vec3(0));
        body->Alpha(0);
    }

    co_await PlayEffect(bulletSplashAnim, /*extraDelay=*/0);
    if (hasMissed) SetDepthSorted(false);
    Enabled(false);  // returns the projectile to the pool
}

/// Decides whether the projectile is sorted by depth, like the characters. This is needed while it lies on the ground,
/// because characters may walk in front of it or behind it.
void BulletController::SetDepthSorted(bool isDepthSorted) {
    if (!CachedBoxCollider()) return;
    CachedBoxCollider()->Enabled(isDepthSorted);
    for (Sprite* sprite : object->AllBelow<Sprite>(Inactive::Include)) sprite->followsParentOrder = isDepthSorted;
}

Sequence BulletController::ShowArrowInGround() {
    bodyAnim()->Play("Arrow Ground");
    co_await Seconds(ARROW_IN_GROUND_SECONDS);
    Tween::Value(bodyAnim(), 1.0f, 0.0f, ARROW_FADE_SECONDS, [this](float alpha) { bodyAnim()->Alpha(alpha); });
    co_await Seconds(ARROW_FADE_SECONDS);
}

/// Plays a clip at the target, such as the impact, and shows its last frame for another `extraDelay` seconds.
Sequence BulletController::PlayEffect(std::string clip, float extraDelay) {
    AnimatedSprite* sprite = effectAnim() ? effectAnim() : bodyAnim();
    if (!sprite) co_return;

    const Ref<AnimatedSprite> effect = sprite;
    if (endSortingOrder > 0) effect->SortingOrder(endSortingOrder + 1);  // in front of the projectile
    if (effectIsFloor) {
        // Move the effect down to the target's feet.
        object->Position(object->Position() - vec3(0, 0, FLOOR_EFFECT_OFFSET_DOWN));
        GameController::ForceAlignCharacter(/*sortInNextFrame=*/true);
    }

    effect->Alpha(1);
    if (effect->Play(clip)) co_await Seconds(effect->ClipLength(clip));
    if (extraDelay > 0) co_await Seconds(extraDelay);
    effect->Alpha(0);
}
