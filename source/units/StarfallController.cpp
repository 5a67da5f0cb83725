#include "units/StarfallController.h"

#include "battlefield/FigureSpacing.h"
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
constexpr int STARFALL_MARK_ORDER = 30, STARFALL_SKY_ORDER = 20000;
constexpr float STAR_DELAY_SECONDS = 0.25f, STAR_FALL_SECONDS = 0.5f, AIM_CIRCLE_FADE_SECONDS = 0.25f;
constexpr float STAR_FLATTEN_SECONDS = 0.35f, STAR_MIN_HEIGHT_SHARE = 0.2f;
constexpr float RUNES_DEGREES_PER_SECOND = -40;
constexpr float STAR_SIZE = Instant::CamOrthoSizeOri, STAR_FALL_HEIGHT = 2 * Instant::CamOrthoSizeOri;
constexpr int TRAIL_BURST_COUNT = 6, TRAILS_PER_BURST = 8;
constexpr float IMPACT_TRAIL_SPREAD = 100;
constexpr float TRAIL_SIZE_MIN = 0.5f * Instant::CamOrthoSizeOri, TRAIL_SIZE_MAX = 1.1f * Instant::CamOrthoSizeOri;

/// Shows a sprite and starts a clip, unless the sprite is playing this clip already.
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

/// Finds the sprites of the skill and hides them: the star, its trails, and the two marks with which the player aims, a
/// circle and runes.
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
    SetMarksFlat(true);
    HideSprites();
    HideTrails();
}

int StarfallController::StarfallEffect() const {
    return SummonerSkills::EffectWithUpgrades(Skill::Type::AoE, UpgradeItem::SKILLB_1, starfallEffectUpgradeAddition);
}

bool StarfallController::IsStarfalling() { return starfall && starfall->isStarfalling; }

// ---- aiming

void StarfallController::StartAim() {
    if (starfall && !starfall->isStarfalling) starfall->isAiming = true;
}

void StarfallController::StopAim() {
    if (!starfall || !starfall->isAiming) return;
    starfall->isAiming = false;
    starfall->HideSprites();
    starfall->object->Position(Instant::AssetHidePos);
}

/// While the player aims, shows two marks where he points on the ground: a circle, and runes that turn.
void StarfallController::OnFrame() {
    if (!isAiming) return;
    const std::optional<vec3> point = SummonerSkills::AimPoint(aim_ray_layerMask);
    if (!point) return HideSprites();
    Show(circle, "Starfall Circle", STARFALL_MARK_ORDER, *point);
    Show(runes, "Starfall Runes", STARFALL_MARK_ORDER, *point);
    if (runes)
        runes->object->LocalEulerAngles(runes->object->LocalEulerAngles() +
                                        vec3(0, 0, RUNES_DEGREES_PER_SECOND * Time::Delta()));
}

void StarfallController::HideSprites() {
    for (AnimatedSprite* sprite : {star.Get(), circle.Get(), runes.Get()})
        if (sprite) sprite->Alpha(0);
}

/// Flattens the aiming marks so that they seem to lie on the ground, or gives them their full height again. The
/// explosion uses the same sprites, but stands upright.
void StarfallController::SetMarksFlat(bool isFlat) {
    if (aim_container) aim_container->LocalScale({1, isFlat ? Const::IsoPercentage : 1, 1});
}

// ---- the star

void StarfallController::Attack(vec3 hitPosition) {
    if (!starfall || starfall->isStarfalling) return;
    starfall->Start(starfall->PlayStarfall(Helper::yZeroed(hitPosition)));
}

/// Lets the star fall on this point, damages the enemies around it, and shows the explosion.
Sequence StarfallController::PlayStarfall(vec3 target) {
    Hold falling(this, isStarfalling);  // isStarfalling is true until this sequence ends
    isAiming = false;                   // the marks stay until the star lands
    co_await Seconds(STAR_DELAY_SECONDS);

    // The star falls from above the screen, and leaves a trail that becomes longer.
    MainController::PlayAudio_SoundEffect(GameController::AudioMaker_Skill("Summoner", "Starfall"));
    star->Scale(vec3(STAR_SIZE));
    Show(star, "Starfall", STARFALL_SKY_ORDER, target + vec3(0, 0, STAR_FALL_HEIGHT));
    const TweenOptions fasterAndFaster{.ease = TweenType::easeInQuad};
    Tween::Move(star->object, target, STAR_FALL_SECONDS, fasterAndFaster);
    for (int burstsLeft = TRAIL_BURST_COUNT; burstsLeft > 0; --burstsLeft) {
        SpawnTrails(star->object->Position(), STAR_FALL_HEIGHT / static_cast<float>(burstsLeft));
        co_await Seconds(STAR_FALL_SECONDS / TRAIL_BURST_COUNT);
    }

    // The star lands. The mark `circle` fades out. The sprite of the other mark, `runes`, now shows the explosion.
    SpawnTrails(target, IMPACT_TRAIL_SPREAD);
    FlattenStar();
    DamageEnemiesInCircle(target);
    Fade(circle, AIM_CIRCLE_FADE_SECONDS);
    SetMarksFlat(false);  // because the explosion stands upright
    if (runes) runes->object->LocalEulerAngles(vec3(0));
    Show(runes, "Starfall Explosion", STARFALL_SKY_ORDER, target);
    co_await Seconds(Helper::ClipLength(runes, "Starfall Explosion"));

    // The sprite `circle` shows drops on the ground, while the trails fade out.
    const float dropsSeconds = Helper::ClipLength(circle, "Starfall Ground Drops");
    for (AnimatedSprite* trail : starTrails) Fade(trail, dropsSeconds);
    Show(circle, "Starfall Ground Drops", STARFALL_MARK_ORDER, target);
    co_await Seconds(dropsSeconds);

    SetMarksFlat(true);
    HideSprites();
    HideTrails();
}

/// Shows some trails that are not in use. They are drawn above this position on the screen, at random heights of up to
/// `maxHeight`.
void StarfallController::SpawnTrails(vec3 position, float maxHeight) {
    int trailsLeft = TRAILS_PER_BURST;
    for (AnimatedSprite* trail : starTrails) {
        const bool isInUse = trail->Alpha() > 0;
        if (isInUse) continue;
        trail->Scale(vec3(Chance::Between(TRAIL_SIZE_MIN, TRAIL_SIZE_MAX)));
        const auto offsetX = static_cast<float>(Chance::IntBelow(-3, 3));  // so that they do not form a straight line
        Show(trail, "Starfall Trails", STARFALL_SKY_ORDER, position + vec3(offsetX, 0, Chance::Between(0, maxHeight)));
        if (--trailsLeft == 0) return;
    }
}

void StarfallController::HideTrails() {
    for (AnimatedSprite* trail : starTrails) {
        Tween::CancelAll(trail->object);
        trail->Alpha(0);
    }
}

/// Squeezes the star flat on the ground while it fades out.
void StarfallController::FlattenStar() {
    Tween::Value(star->object, 1, 0, STAR_FLATTEN_SECONDS, [this](float remainingShare) {
        star->Alpha(remainingShare);
        Helper::rescaleY(star.Get(), STAR_SIZE * std::max(remainingShare, STAR_MIN_HEIGHT_SHARE));
    });
}

/// Damages the enemies in the circle around the star's target, and reports how many were hit.
void StarfallController::DamageEnemiesInCircle(vec3 target) {
    if (EnemyController::enabledEnemies.Empty()) return;
    const Skill* starfallSkill = SummonerController::GetSkillByType(Skill::Type::AoE);
    const float radius = starfallSkill->effectRadius;
    int hitCount = 0;
    for (EnemyController* enemy : EnemyController::enabledEnemies.List()) {
        // In a crowd, an enemy's figure is drawn a little beside its real position. The player aims at the figure.
        const vec3 figurePosition = FigureSpacing::DrawnPosition(enemy->object);
        const bool isInCircle = PlayerController::TargetIsInRange(figurePosition, target, radius);
        if (!isInCircle) continue;

        // Despite its name, IsFadeOut means that the enemy is still appearing. The star does not hurt it yet.
        if (enemy->IsFadeOut()) continue;

        enemy->DecrementHealth(StarfallEffect(), /*attacker=*/nullptr, /*isRangeAttack=*/true);
        ++hitCount;
    }
    onStarfallLanded(hitCount);
}
