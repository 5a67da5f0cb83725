#include <algorithm>

#include "battlefield/GameController.h"
#include "core/Helper.h"
#include "core/Instant.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "engine/draw/Screen.h"
#include "things/ObstacleController.h"
#include "units/SummonerController.h"

// Distances from the summoner, and how they are shown. Without a summoner nothing is in range.

namespace {
constexpr float MOVE_RANGE_FADE_SECONDS = 0.3f;
constexpr float MOVE_RANGE_FLASH_ALPHA_MIN = 0.2f, MOVE_RANGE_FLASH_ALPHA_MAX = 0.7f;

bool IsNearSummoner(vec3 position, float radius) {
    const SummonerController* summoner = SummonerController::Get();
    return summoner &&
           PlayerController::TargetIsInRange(position, summoner->object->Position(), std::max(radius, 0.0f));
}
}  // namespace

float SummonerController::battlePointRange() {
    if (!summoner) return 0;
    return summoner->_battlePointRange > 0 ? summoner->_battlePointRange : summoner->visionRadius;
}

float SummonerController::MoveRangeRadius() {
    if (!summoner) return 0;
    return summoner->moveRangeRadius + (summoner->stayCondition ? summoner->stayCondition->moveRangeExpand : 0);
}
float SummonerController::MoveRangeExtra() { return summoner ? MoveRangeRadius() + summoner->moveRangeExtra : 0; }

bool SummonerController::InMoveRange(vec3 position, float multiplier) {
    return IsNearSummoner(position, MoveRangeRadius() * multiplier);
}
bool SummonerController::InMoveRangeExtra(vec3 position) { return IsNearSummoner(position, MoveRangeExtra()); }
bool SummonerController::InVisionRange(vec3 position, float multiplier) {
    return summoner && IsNearSummoner(position, summoner->visionRadius * multiplier);
}
bool SummonerController::InMaxViewRange(vec3 position) { return IsNearSummoner(position, maxViewRange); }

/// Whether an enemy that can be attacked is within the radius around the summoner. With `trapsAndTowersMustBeCloser`,
/// traps and towers only count if units can walk to them.
bool SummonerController::EnemyIsNear(float radius, bool trapsAndTowersMustBeCloser) {
    const float reachableRadius = MoveRangeRadius() - MOVE_RANGE_MARGIN;  // units walk this far to an enemy
    for (const EnemyController* enemy : EnemyController::activeEnemies.All()) {
        // Traps and towers do not come to her, so units must be able to reach them.
        const bool mustBeReachable =
            trapsAndTowersMustBeCloser && (enemy->combatType == CombatType::Trap || enemy->IsTowering());
        const float maxDistance = mustBeReachable ? reachableRadius : radius;
        if (IsNearSummoner(enemy->object->Position(), maxDistance) && enemy->IsAttackable()) return true;
    }
    return false;
}
bool SummonerController::EnemyIsNear_Vision() {
    return summoner && EnemyIsNear(summoner->visionRadius, /*trapsAndTowersMustBeCloser=*/true);
}

bool SummonerController::IsEngaged() { return summoner && summoner->summonerIsEngaged; }
float SummonerController::EnterIdleTimer() { return summoner ? summoner->_enterIdleTimer : 0; }
ObstacleController* SummonerController::ActiveObstacle() {
    return summoner ? summoner->_activeObstacle.Get() : nullptr;
}
void SummonerController::ActiveObstacle(ObstacleController* obstacle) {
    if (summoner) summoner->_activeObstacle = obstacle;
}
EnemyController* SummonerController::CurrentBoss() { return summoner ? summoner->_currentBoss.Get() : nullptr; }
void SummonerController::CurrentBoss(EnemyController* boss) {
    if (summoner) summoner->_currentBoss = boss;
}
bool SummonerController::TargetIsAtObstacleDirection(vec3 position) {
    return summoner && summoner->AtObstacleDirection(position);
}

/// Whether the camera shows the summoner. On larger screens she must not be too close to the edge.
bool SummonerController::IsCameraFocused() {
    if (!summoner) return false;
    const float screenHeight = Screen::Height();
    const vec2 margin = screenHeight <= 240 ? vec2(0) : screenHeight <= 480 ? vec2(25, 50) : vec2(50, 100);
    return GameController::IsCameraFocused(summoner->object->Position(), margin);
}

// ---- the ring that shows where units can go

/// Calculates the size of the ring on the ground that shows where the player can send units, and hides the ring.
void SummonerController::SetUpMoveRangeRing() {
    if (!moveRange) return;
    // At this scale, the ring has a radius of 1 world unit. For a radius of 5, the scale must be 5 times as large.
    const float scaleForRadius1 =
        Helper::SpriteSizeMultiplier(Helper::SpriteSize(moveRange), Instant::CamOrthoSizeOri, Const::DESIGN_HEIGHT);
    // The ground is seen at a slant, so the ring is lower than it is wide.
    oriMoveRangeScale = vec3(1, Const::IsoPercentage, 0) * MoveRangeRadius() * scaleForRadius1;
    moveRange->Scale(vec3(0));
    Helper::SetActive(moveRange, false);
}

void SummonerController::FadeMoveRangeRing(float from, float to, TweenOptions options) {
    Tween::Cancel(moveRangeAlphaTween);
    const auto setAlpha = [this](float alpha) { moveRange->Alpha(alpha); };
    moveRangeAlphaTween =
        Tween::Value(moveRange->object, from, to, MOVE_RANGE_FADE_SECONDS, setAlpha, std::move(options));
}

/// Fades the ring to this opacity. The ring shows where the player can send units.
void SummonerController::ShowMoveRange(float alpha) {
    if (!summoner || !summoner->moveRange) return;
    Helper::SetActive(summoner->moveRange, true);
    summoner->FadeMoveRangeRing(summoner->moveRange->Alpha(), alpha);
}

/// Changes the opacity and the size of the ring that shows where the player can send units. A `scale` of 1 is its
/// normal size.
void SummonerController::ShowMoveRange(float alpha, float scale) {
    ShowMoveRange(alpha);
    if (!summoner || !summoner->moveRange) return;
    ::Sprite* ring = summoner->moveRange;
    Tween::Cancel(summoner->moveRangeScaleTween);
    const vec3 targetScale = summoner->oriMoveRangeScale * scale;
    if (ring->Scale() == targetScale) return;
    summoner->moveRangeScaleTween = Tween::Value(ring->object, ring->Scale(), targetScale, MOVE_RANGE_FADE_SECONDS,
                                                 [ring](vec3 size) { ring->Scale(size); });
}

/// Makes the ring flash until ShowMoveRange is called, because the player has tried to send a unit out of it.
void SummonerController::FlashMoveRange() {
    if (!summoner || !summoner->moveRange || !Helper::IsActive(summoner->moveRange)) return;
    TweenOptions backAndForth;
    backAndForth.loopType = TweenType::pingPong;
    summoner->FadeMoveRangeRing(MOVE_RANGE_FLASH_ALPHA_MIN, MOVE_RANGE_FLASH_ALPHA_MAX, backAndForth);
}
