#include "units/LevelUpStarController.h"

#include <cmath>

#include "core/Helper.h"
#include "engine/draw/Animator.h"
#include "units/PlayerController.h"

DESCRIBED_BEHAVIOUR(LevelUpStarController);

namespace {
std::string StarClipName(int starCount) { return "Level Up Star " + std::to_string(starCount); }
}  // namespace

void LevelUpStarController::OnCreated() {
    stars = object->GetBelow<AnimatedSprite>(Inactive::Include);
    if (!stars) return;
    stars->MakePixelPerfect();
    Helper::SetInheritSortingOrder(stars, 1);
    Hide();
}

void LevelUpStarController::PlayAnimation(int level) {
    Helper::SetActive(stars, true);
    Helper::PlayOnce(stars, StarClipName(level));
}

void LevelUpStarController::SetSpriteToLevelUpLastFrame(int level) {
    Helper::SetActive(stars, true);
    if (stars) stars->ShowFrame(StarClipName(level), -1);
}

void LevelUpStarController::Hide() { Helper::SetActive(stars, false); }

/// After `waitTime` seconds, tells the interface to show the unit's new stats. Despite its name, plays no particles.
Sequence LevelUpStarController::WaitThenPlayParticle(float waitTime, LifeRef<PlayerController> unit) {
    co_await Seconds(std::abs(waitTime));  // a negative time counts as a positive one
    if (unit) PlayerController::onLevelUpStep(unit, PlayerController::LevelUpStep::Settled);
}
