#include "spells/VectorScaleTween.h"

#include "battlefield/CircleRangeFactory.h"
#include "battlefield/GameController.h"
#include "core/Helper.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Line.h"
#include "engine/scene/Templates.h"
#include "things/BulletController.h"

namespace {
constexpr Color RED{1, 0, 0, 1};
constexpr int RING_VERTICES = 40;
constexpr float MAX_RING_SECONDS = 10;
constexpr const char* DISC_TEMPLATE = "UI/WarningDisc";
constexpr float DISC_RADIUS = 20;
constexpr float MIN_VISIBLE_RADIUS = 0.05f;
}  // namespace

/// Shows a warning on the ground: a red ring with a disc inside. The ring is round on the ground, and so an ellipse on
/// the screen. It disappears when its owner, the attacking boss, dies.
VectorScaleTween* VectorScaleTween::DrawRing(EnemyController* owner, vec3 centre, float radius) {
    VectorLine* line = CircleRangeFactory::CreateEllipse("line", radius, RED, RING_VERTICES);
    line->object->Position(centre);
    if (const Object* disc = Templates::Load(DISC_TEMPLATE))
        disc->Copy(centre, line->object)->LocalScale(vec3(radius / DISC_RADIUS));
    auto* ring = line->object->Add<VectorScaleTween>();  // can change the size of the line and the disc
    ring->Init(line, radius, owner);
    return ring;
}

void VectorScaleTween::Init(VectorLine*, float radius, EnemyController* owner) {
    initRadius = currentRadius = radius;
    CallLater(&VectorScaleTween::Shrink, MAX_RING_SECONDS);
    if (GameController* battle = GameController::gameController)
        battle->OnDestroyEventHandler.Add(this, &VectorScaleTween::OnDestroyEventHandler);
    owner->OnDeadEventHandler.Add(this, &VectorScaleTween::OnDead);
}

/// Lets the ring grow or shrink to this radius. If the new radius is too small to be seen, the ring is destroyed at the
/// end. If a projectile is given, the ring is also destroyed when this projectile lands.
void VectorScaleTween::TweenRadius(float toRadius, float duration, BulletController* projectile) {
    // Callers that want to remove the ring pass INVISIBLE_RADIUS, which is 0.01. So 0 means that a spell has no radius.
    if (toRadius == 0) return Log::Warning("toRadius shouldn't be 0. {}", toRadius);

    Tween::Cancel(tweenId);
    TweenOptions options;
    if (toRadius < MIN_VISIBLE_RADIUS) options.then = [this] { DestroyLine(); };
    tweenId = Tween::Value(
        this, currentRadius, toRadius, duration, [this](float radius) { SetRadius(radius); }, options);
    if (projectile)
        Helper::AddOnce(projectile->OnBulletTweenCompleted, this, &VectorScaleTween::OnBulletTweenCompleted);
}

void VectorScaleTween::Shrink() { TweenRadius(INVISIBLE_RADIUS, RESIZE_SECONDS); }

void VectorScaleTween::SetRadius(float radius) {
    currentRadius = radius;
    object->LocalScale(vec3(radius / initRadius));
}

void VectorScaleTween::OnDisabled() { DestroyLine(); }

void VectorScaleTween::DestroyLine() { object->Destroy(); }
