#include "units/StarfallController.h"

#include "battlefield/ElbowRoom.h"
#include "battlefield/GameController.h"
#include "core/Const.h"
#include "core/Helper.h"
#include "core/Instant.h"
#include "core/MainController.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "units/SummonerController.h"
#include "units/SummonerSkills.h"

DESCRIBED_BEHAVIOUR(StarfallController);

namespace {
constexpr int STARFALL_ORDER = 30, SKY_ORDER = 20000;
constexpr float WAITS_SECONDS = 0.25f, DROP_SECONDS = 0.5f, MARK_FADES_FOR = 0.25f;
constexpr float FLATTENS_FOR = 0.35f, FLATTEST = 0.2f;
constexpr float RUNES_DEGREES_A_SECOND = -40;
constexpr float FALL_HEIGHT = 2 * Instant::CamOrthoSizeOri;
constexpr int BURSTS = 6, TRAILS_OF_A_BURST = 8;
constexpr float IMPACT_SPREAD = 100;
constexpr float TRAIL_SIZE_MIN = 0.5f * Instant::CamOrthoSizeOri, TRAIL_SIZE_MAX = 1.1f * Instant::CamOrthoSizeOri;

/// Shows a sprite and plays a clip on it once.
void Show(AnimatedSprite* sprite, const char* clip, int order, vec3 position) {
    if (!sprite) return;
    sprite->SortingOrder(order);
    sprite->Alpha(1);
    sprite->object->Position(position);
    Helper::PlayOnce(sprite, clip);
}
void Fade(AnimatedSprite* sprite, float seconds) {
    if (!sprite) return;
    Tween::Value(sprite->object, sprite->Alpha(), 0, seconds, [sprite](float alpha) { sprite->Alpha(alpha); });
}
}  // namespace

void StarfallController::OnCreated() {
    starfall = this;
    const auto find = [](const Object* parent, const char* name) {
        const Object* child = parent ? parent->Child(name) : nullptr;
        return child ? child->Get<AnimatedSprite>() : nullptr;
    };
    star = find(object, "Starfall Main");
    circle = find(aim_container, "Circle");
    runes = find(aim_container, "Runes");
    if (const Object* trails = object->Child("StarTrails"))
        for (AnimatedSprite* trail : trails->AllBelow<AnimatedSprite>(Inactive::Include)) starTrails.push_back(trail);
    LieDown(true);
    HideMarks();
    HideTrails();
}

int StarfallController::StarfallEffect() const {
    return SummonerSkills::Effect(Skill::Type::AoE, UpgradeItem::SKILLB_1, starfallEffectUpgradeAddition);
}

bool StarfallController::IsStarfalling() { return starfall && starfall->isStarfalling; }

// ---- aiming

void StarfallController::StartAim() {
    if (starfall && !starfall->isStarfalling) starfall->isAiming = true;
}

void StarfallController::StopAim() {
    if (!starfall || !starfall->isAiming) return;
    starfall->isAiming = false;
    starfall->HideMarks();
    starfall->object->Position(Instant::AssetHidePos);
}

void StarfallController::OnFrame() {
    if (!isAiming) return;
    const std::optional<vec3> point = SummonerSkills::AimPoint(aim_ray_layerMask);
    if (!point) return HideMarks();
    Show(circle, "Starfall Circle", STARFALL_ORDER, *point);
    Show(runes, "Starfall Runes", STARFALL_ORDER, *point);
    if (runes)
        runes->object->LocalEulerAngles(runes->object->LocalEulerAngles() +
                                        vec3(0, 0, RUNES_DEGREES_A_SECOND * Time::Delta()));
}

void StarfallController::HideMarks() {
    for (AnimatedSprite* mark : {star.Get(), circle.Get(), runes.Get()})
        if (mark) mark->Alpha(0);
}

/// Flattens the marks, because the ground is seen at a slant. The explosion is shown without this.
void StarfallController::LieDown(bool lies) {
    if (aim_container) aim_container->LocalScale({1, lies ? Const::IsoPercentage : 1, 1});
}

// ---- the star

void StarfallController::Attack(vec3 hitPosition) {
    if (!starfall || starfall->isStarfalling) return;
    starfall->Start(starfall->Fall(Helper::yZeroed(hitPosition)));
}

Sequence StarfallController::Fall(vec3 target) {
    Hold falling(this, isStarfalling);
    isAiming = false;  // the marks stay until the star lands
    co_await Seconds(WAITS_SECONDS);

    MainController::PlayAudio_SoundEffect(GameController::AudioMaker_Skill("Summoner", "Starfall"));
    star->Scale(vec3(Instant::CamOrthoSizeOri));
    Show(star, "Starfall", SKY_ORDER, target + vec3(0, 0, FALL_HEIGHT));
    Tween::Move(star->object, target, DROP_SECONDS, Instant::Hash(TweenType::easeInQuad));
    for (int left = BURSTS; left > 0; --left) {
        SpawnTrails(star->object->Position(), FALL_HEIGHT / static_cast<float>(left));
        co_await Seconds(DROP_SECONDS / BURSTS);
    }

    SpawnTrails(target, IMPACT_SPREAD);
    Squeeze();
    Damage(target);
    Fade(circle, MARK_FADES_FOR);
    LieDown(false);
    if (runes) runes->object->LocalEulerAngles(vec3(0));
    Show(runes, "Starfall Explosion", SKY_ORDER, target);
    co_await Seconds(Helper::ClipLength(runes, "Starfall Explosion"));

    const float dropsTime = Helper::ClipLength(circle, "Starfall Ground Drops");
    for (AnimatedSprite* trail : starTrails) Fade(trail, dropsTime);
    Show(circle, "Starfall Ground Drops", STARFALL_ORDER, target);
    co_await Seconds(dropsTime);

    LieDown(true);
    HideMarks();
    HideTrails();
}

void StarfallController::SpawnTrails(vec3 position, float spread) {
    int left = TRAILS_OF_A_BURST;
    for (AnimatedSprite* trail : starTrails) {
        if (trail->Alpha() > 0) continue;
        trail->Scale(vec3(Chance::Between(TRAIL_SIZE_MIN, TRAIL_SIZE_MAX)));
        const auto aside = static_cast<float>(Chance::IntBelow(-3, 3));
        Show(trail, "Starfall Trails", SKY_ORDER, position + vec3(aside, 0, Chance::Between(0, spread)));
        if (--left == 0) return;
    }
}

void StarfallController::HideTrails() {
    for (AnimatedSprite* trail : starTrails) {
        Tween::CancelAll(trail->object);
        trail->Alpha(0);
    }
}

/// Flattens the star on the ground while it fades out.
void StarfallController::Squeeze() {
    Tween::Value(star->object, 1, 0, FLATTENS_FOR, [this](float left) {
        star->Alpha(left);
        Helper::rescaleY(star.Get(), Instant::CamOrthoSizeOri * std::max(left, FLATTEST));
    });
}

void StarfallController::Damage(vec3 target) {
    if (EnemyController::enabledEnemies.Empty()) return;
    const float radius = SummonerController::GetSkillByType(Skill::Type::AoE)->effectRadius;
    int count = 0;
    for (EnemyController* enemy : EnemyController::enabledEnemies.List()) {
        const bool isInCircle =
            PlayerController::TargetIsInRange(FigureSpacing::DrawnPosition(enemy->object), target, radius);
        if (!isInCircle || enemy->IsFadeOut()) continue;
        enemy->DecrementHealth(StarfallEffect(), nullptr, true);
        ++count;
    }
    onStarfall(count);
}
