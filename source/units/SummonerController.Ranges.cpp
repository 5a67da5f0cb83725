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
constexpr float RING_FADES_FOR = 0.3f;
constexpr float FLASH_FROM = 0.2f, FLASH_TO = 0.7f;

bool IsNear(vec3 position, float radius) {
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
    return summoner->moveRangeRadius + (summoner->stay ? summoner->stay->moveRangeExpand : 0);
}
float SummonerController::MoveRangeExtra() { return summoner ? MoveRangeRadius() + summoner->moveRangeExtra : 0; }

bool SummonerController::InMoveRange(vec3 position, float multiplier) {
    return IsNear(position, MoveRangeRadius() * multiplier);
}
bool SummonerController::InMoveRangeExtra(vec3 position) { return IsNear(position, MoveRangeExtra()); }
bool SummonerController::InVisionRange(vec3 position, float multiplier) {
    return summoner && IsNear(position, summoner->visionRadius * multiplier);
}
bool SummonerController::InMaxViewRange(vec3 position) { return IsNear(position, maxViewRange); }

bool SummonerController::EnemyIsNear(float mainRadius, bool checkTrapAndTower) {
    const float lowRadius = MoveRangeRadius() - moveRangeBound_inner;
    for (const EnemyController* enemy : EnemyController::activeEnemies.All()) {
        // Enemies that do not come to her must be near enough for units to reach them.
        const bool stays = checkTrapAndTower && (enemy->combatType == CombatType::Trap || enemy->IsTowering());
        if (IsNear(enemy->object->Position(), stays ? lowRadius : mainRadius) && enemy->IsAttackable()) return true;
    }
    return false;
}
bool SummonerController::EnemyIsNear_Vision() { return summoner && EnemyIsNear(summoner->visionRadius, true); }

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

bool SummonerController::IsCameraFocused() {
    if (!summoner) return false;
    const float height = Screen::Height();
    const vec2 margin = height <= 240 ? vec2(0) : height <= 480 ? vec2(25, 50) : vec2(50, 100);
    return GameController::IsCameraFocused(summoner->object->Position(), margin);
}

// ---- the ring that shows where units can go

void SummonerController::PrepareMoveRange() {
    if (!moveRange) return;
    const float toUnits =
        Helper::SpriteSizeMultiplier(Helper::SpriteSize(moveRange), Instant::CamOrthoSizeOri, Const::DESIGN_HEIGHT);
    oriMoveRangeScale = vec3(1, Const::IsoPercentage, 0) * MoveRangeRadius() * toUnits;
    moveRange->Scale(vec3(0));
    Helper::SetActive(moveRange, false);
}

void SummonerController::FadeMoveRange(float from, float to, TweenOptions options) {
    Tween::Cancel(moveRangeAlphaTween);
    const auto fade = [this](float alpha) { moveRange->Alpha(alpha); };
    moveRangeAlphaTween = Tween::Value(moveRange->object, from, to, RING_FADES_FOR, fade, std::move(options));
}

void SummonerController::ShowMoveRange(float alpha) {
    if (!summoner || !summoner->moveRange) return;
    Helper::SetActive(summoner->moveRange, true);
    summoner->FadeMoveRange(summoner->moveRange->Alpha(), alpha);
}

void SummonerController::ShowMoveRange(float alpha, float scale) {
    ShowMoveRange(alpha);
    if (!summoner || !summoner->moveRange) return;
    ::Sprite* ring = summoner->moveRange;
    Tween::Cancel(summoner->moveRangeScaleTween);
    const vec3 wanted = summoner->oriMoveRangeScale * scale;
    if (ring->Scale() == wanted) return;
    summoner->moveRangeScaleTween =
        Tween::Value(ring->object, ring->Scale(), wanted, RING_FADES_FOR, [ring](vec3 size) { ring->Scale(size); });
}

void SummonerController::FlashMoveRange() {
    if (!summoner || !summoner->moveRange || !Helper::IsActive(summoner->moveRange)) return;
    TweenOptions backAndForth;
    backAndForth.loopType = TweenType::pingPong;
    summoner->FadeMoveRange(FLASH_FROM, FLASH_TO, backAndForth);
}
