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
constexpr int VERTICES = 40;
constexpr float STAYS_SECONDS = 10;
constexpr const char* DISC = "UI/WarningDisc";
constexpr float DISC_RADIUS = 20;
constexpr float AS_GOOD_AS_NOTHING = 0.05f;
}  // namespace

VectorScaleTween* VectorScaleTween::Draw(EnemyController* owner, vec3 place, float radius) {
    VectorLine* line = CircleRangeFactory::CreateEllipse("line", radius, RED, VERTICES);
    line->object->Position(place);
    if (const Object* disc = Templates::Load(DISC))
        disc->Copy(place, line->object)->LocalScale(vec3(radius / DISC_RADIUS));
    auto* ring = line->object->Add<VectorScaleTween>();
    ring->Init(line, radius, owner);
    return ring;
}

void VectorScaleTween::Init(VectorLine*, float radius, EnemyController* owner) {
    initRadius = currentRadius = radius;
    CallLater(&VectorScaleTween::Shrink, STAYS_SECONDS);
    if (GameController* battle = GameController::gameController)
        battle->OnDestroyEventHandler.Add(this, &VectorScaleTween::OnDestroyEventHandler);
    owner->OnDeadEventHandler.Add(this, &VectorScaleTween::OnDead);
}

void VectorScaleTween::TweenRadius(float toRadius, float duration, BulletController* projectile) {
    if (toRadius == 0) return Log::Warning("toRadius shouldn't be 0. {}", toRadius);
    Tween::Cancel(tweenId);
    TweenOptions options;
    if (toRadius < AS_GOOD_AS_NOTHING) options.then = [this] { DestroyLine(); };
    tweenId = Tween::Value(
        this, currentRadius, toRadius, duration, [this](float radius) { ShowRadius(radius); }, options);
    if (projectile)
        Helper::AddOnce(projectile->OnBulletTweenCompleted, this, &VectorScaleTween::OnBulletTweenCompleted);
}

void VectorScaleTween::Shrink() { TweenRadius(NOTHING, USUAL_TIME); }

void VectorScaleTween::ShowRadius(float radius) {
    currentRadius = radius;
    object->LocalScale(vec3(radius / initRadius));
}

void VectorScaleTween::OnDisabled() { DestroyLine(); }

void VectorScaleTween::DestroyLine() { object->Destroy(); }
