#include "things/BulletController.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "battlefield/Character.h"
#include "battlefield/ElbowRoom.h"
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
constexpr float LONGEST_LIFE = 5;   // every projectile disappears after this time
constexpr float AIMS_LOWER = 0.5f;  // below the point that it is shot at
constexpr float FLOOR_EFFECT_LOWER = 5;
constexpr float STEEPEST_TILT = 0.8f;  // of an arrow that is shot straight up
constexpr float STICKS = 1, FADES = 0.5f;

void SetAlpha(AnimatedSprite* sprite, float alpha) {
    if (sprite) sprite->Alpha(alpha);
}

/// Returns how much shorter an arrow looks while it turns.
float ArrowTilt(vec3 start, vec3 end) {
    if (start.x == end.x && start.z == end.z) return 0;
    return -std::abs(glm::degrees(std::atan((end.z - start.z) / (end.x - start.x)))) * STEEPEST_TILT / 90;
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

BulletController* BulletController::Take(BulletType bulletType) {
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

void BulletController::OnEnabled() {
    activeBullets.Add(this);
    GameController::AddCharacter(object);
    aliveTimer = 0;
    isMiss = wasHeard = false;
    object->LocalScale(vec3(1));  // an arrow may still be tilted from its last flight
    OnEnableEventHandler(this);
}

void BulletController::OnFrame() {
    aliveTimer += Time::Delta();
    if (aliveTimer >= LONGEST_LIFE) Enabled(false);
}

void BulletController::OnDisabled() {
    StopAll();
    Tween::CancelAllBelow(object);
    SoundHit();
    for (AnimatedSprite* sprite : {bodyAnim(), effectAnim(), spawnAnim()}) SetAlpha(sprite, 0);
    activeBullets.Remove(this);
    GameController::RemoveCharacter(object);
}

/// Plays the sound of the impact, at the latest when the projectile disappears, and only once.
void BulletController::SoundHit() {
    if (std::exchange(wasHeard, true) || !GameController::GameStarted()) return;
    MainController::PlayAudio_SoundEffect("SFX_" + ToText(bulletType) + "_Hit");
}

BulletController* BulletController::Fire(const Character* shooter, vec3 start, const Object* target, vec3 end,
                                         float time) {
    const ProjectileInfo& what = shooter->projectileInfo;
    start += FigureSpacing::DrawOffset(shooter->object);
    if (target) end += FigureSpacing::DrawOffset(target);
    switch (what.type) {
        case ProjectileInfo::Type::Float:
            return FireCurve(what.bulletType, start, end, what.floatHeight, time);
        case ProjectileInfo::Type::MoveStraight:
            return FireStraight(what.bulletType, start, end, time);
        case ProjectileInfo::Type::DirectSpawn:
            FireSpawn(what.bulletType, end, what.disableDelay);
            return nullptr;
        case ProjectileInfo::Type::MoveStraightFromTop:
            return nullptr;  // only used by spells
    }
    return nullptr;
}

float BulletController::FlightTime(const Character* shooter, vec3 end, float attackSpeed, float reach) {
    if (shooter->projectileInfo.type != ProjectileInfo::Type::MoveStraight) return attackSpeed;
    return attackSpeed *
           AddMaths::Ellipse2d(end, shooter->object->Position(), reach, reach * Const::IsoPercentage, true);
}

// ---- pictures

namespace {
AnimatedSprite* Find(std::optional<Ref<AnimatedSprite>>& known, const Object* object, const char* name) {
    if (!known) {
        const Object* child = object->Child(name);
        known = child ? child->Get<AnimatedSprite>() : nullptr;
    }
    return *known;
}
}  // namespace

AnimatedSprite* BulletController::bodyAnim() { return Find(_bodyAnim, object, "Body"); }
AnimatedSprite* BulletController::effectAnim() { return Find(_effectAnim, object, "Effect"); }
AnimatedSprite* BulletController::spawnAnim() { return Find(_spawnAnim, object, "Spawn"); }

float BulletController::bulletSpawnTime() {
    return spawnAnim() ? std::max(spawnAnim()->ClipLength(bulletSpawnAnim), 0.0f) : 0;
}

/// Places the muzzle flash, which stays where the shot was fired.
void BulletController::MoveMuzzle(vec3 place) {
    if (!spawnAnim()) return;
    Object* muzzle = spawnAnim()->object;
    if (muzzle->Parent() == object) muzzle->Parent(GameController::StageGo());
    muzzle->Position(place);
}

Sequence BulletController::Launch() {
    Start(ShowMuzzle());
    co_await Seconds(bulletSpawnDelay > 0 ? bulletSpawnDelay : bulletSpawnTime());
}

Sequence BulletController::ShowMuzzle() {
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

void BulletController::Face(vec3 way) {
    if (way == vec3(0)) return;
    bodyAnim()->object->EulerAngles({90, glm::degrees(std::atan2(way.x, way.z)) - 90, 0});
}

// ---- flight in an arc

BulletController* BulletController::FireCurve(BulletType bulletType, vec3 start, vec3 end, float height, float time) {
    BulletController* bullet = Take(bulletType);
    if (!bullet) return nullptr;
    if (bulletType == BulletType::Arrow) {
        TweenOptions swings{.ease = TweenType::punch, .useEstimatedTime = true};
        Tween::Scale(bullet->object, {1, 1, ArrowTilt(start, end)}, time, swings);
    }
    start = Helper::yZeroed(start);
    end = Helper::yZeroed(end) - vec3(0, 0, AIMS_LOWER);
    bullet->MoveMuzzle(start);
    bullet->Start(bullet->FlyCurve(start, end, height, time));
    return bullet;
}

Sequence BulletController::FlyCurve(vec3 start, vec3 end, float height, float time) {
    if (spawnAnim()) co_await Launch();
    if (!ShowBody()) co_return;
    DrawArc(start, end, height);
    FollowArc(0);
    Tween::Value(this, 0.0f, 1.0f, time, [this](float part) { FollowArc(part); });
    co_await Seconds(time);
    Disable();
}

/// Calculates the points of the arc. Height is shown as movement up the screen.
void BulletController::DrawArc(vec3 start, vec3 end, float height) {
    float top = (start.z + end.z) / 2 + height;
    const float half = std::abs(end.z - start.z) / 2;
    if (start.z > end.z && std::abs(start.z - top) <= half) top = start.z + 2;
    if (start.z < end.z && std::abs(end.z - top) <= half) top = end.z + 2;

    const float middle = (start.x + end.x) / 2, spread = controlPointWidth * (end.x - start.x);
    const vec3 first(middle - spread, 0, top), second(middle + spread, 0, top);
    for (int i = 0; i <= ARC_STEPS; ++i) {
        const float t = float(i) / ARC_STEPS, left = 1 - t;
        arc[i] = left * left * left * start + 3 * left * left * t * first + 3 * left * t * t * second + t * t * t * end;
    }
    const auto isLower = [](vec3 a, vec3 b) { return a.z < b.z; };
    apex = int(std::max_element(arc.begin(), arc.end(), isLower) - arc.begin());
}

/// Moves the projectile along the arc. It rises for half of the time and falls for the other half, however steep the
/// two sides are.
void BulletController::FollowArc(float part) {
    const float at = part < 0.5f ? part * 2 * apex : apex + (part * 2 - 1) * (ARC_STEPS - apex);
    const int step = std::min(int(at), ARC_STEPS - 1);
    object->Position(glm::mix(arc[step], arc[step + 1], at - step));
    Face(arc[step + 1] - arc[step]);
}

// ---- flight in a straight line

BulletController* BulletController::FireStraight(BulletType bulletType, vec3 start, vec3 end, float time) {
    BulletController* bullet = Take(bulletType);
    if (!bullet) return nullptr;
    bullet->object->Position(Helper::yZeroed(start));
    bullet->MoveMuzzle(Helper::yZeroed(start));
    bullet->Start(bullet->FlyStraight(Helper::yZeroed(end), time));
    return bullet;
}

Sequence BulletController::FlyStraight(vec3 end, float time) {
    if (bodyAnim()) Face(end - object->Position());
    if (spawnAnim()) co_await Launch();
    if (!ShowBody()) co_return;
    if (endSortingOrder > 0) bodyAnim()->SortingOrder(endSortingOrder);
    Tween::Move(object, end, time);
    co_await Seconds(time);
    Disable();
}

// ---- appearing at the target

void BulletController::FireSpawn(BulletType bulletType, vec3 end, float disableDelay) {
    BulletController* bullet = Take(bulletType);
    if (!bullet) return;
    bullet->object->Position(Helper::yZeroed(end) - vec3(0, 0, AIMS_LOWER));
    bullet->Start(bullet->Appear(disableDelay));
}

Sequence BulletController::Appear(float disableDelay) {
    co_await PlayEffect(bulletAnim, disableDelay);
    Enabled(false);
}

// ---- end of the flight

void BulletController::Disable() {
    OnBulletTweenCompleted(this);
    SoundHit();
    Tween::CancelAllBelow(object);
    Start(EndFlight());
    OnDisableEventHandler(this);
}

Sequence BulletController::EndFlight() {
    const bool misses = std::exchange(isMiss, false);
    if (misses) SortAmongPeople(true);
    if (misses && bulletType == BulletType::Arrow && bodyAnim()) co_await StickInTheGround();
    if (AnimatedSprite* body = bodyAnim()) {
        if (endSortingOrder > 0) body->SortingOrder(endSortingOrder);
        body->object->LocalPosition(vec3(0));
        body->object->LocalEulerAngles(vec3(0));
        body->Alpha(0);
    }
    co_await PlayEffect(bulletSplashAnim, 0);
    if (misses) SortAmongPeople(false);
    Enabled(false);
}

/// Includes a projectile that has missed in the depth sorting, because characters may walk in front of it or behind it.
void BulletController::SortAmongPeople(bool isSorted) {
    if (!CachedBoxCollider()) return;
    CachedBoxCollider()->Enabled(isSorted);
    for (Sprite* sprite : object->AllBelow<Sprite>(Inactive::Include)) sprite->followsParentOrder = isSorted;
}

Sequence BulletController::StickInTheGround() {
    bodyAnim()->Play("Arrow Ground");
    co_await Seconds(STICKS);
    Tween::Value(bodyAnim(), 1.0f, 0.0f, FADES, [this](float alpha) { bodyAnim()->Alpha(alpha); });
    co_await Seconds(FADES);
}

Sequence BulletController::PlayEffect(std::string clip, float extraDelay) {
    AnimatedSprite* sprite = effectAnim() ? effectAnim() : bodyAnim();
    if (!sprite) co_return;
    const Ref<AnimatedSprite> effect = sprite;
    if (endSortingOrder > 0) effect->SortingOrder(endSortingOrder + 1);
    if (effectIsFloor) {
        object->Position(object->Position() - vec3(0, 0, FLOOR_EFFECT_LOWER));
        GameController::ForceAlignCharacter(true);
    }
    effect->Alpha(1);
    if (effect->Play(clip)) co_await Seconds(effect->ClipLength(clip));
    if (extraDelay > 0) co_await Seconds(extraDelay);
    effect->Alpha(0);
}
