#include "units/LevelUpStarController.h"

#include <cmath>

#include "core/Helper.h"
#include "engine/draw/Animator.h"
#include "units/PlayerController.h"

DESCRIBED_BEHAVIOUR(LevelUpStarController);

namespace {
std::string StarClipName(int level) { return "Level Up Star " + std::to_string(level); }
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

/// Despite its name, plays no particles. After `waitTime` seconds it reports that the level-up can be seen, so that the
/// interface shows the unit's new stats. A minus sign of `waitTime` is ignored.
Sequence LevelUpStarController::WaitThenPlayParticle(float waitTime, LifeRef<PlayerController> unit) {
    co_await Seconds(std::abs(waitTime));
    if (unit) PlayerController::onLevelUpStep(unit, PlayerController::LevelUpStep::Settled);
}
