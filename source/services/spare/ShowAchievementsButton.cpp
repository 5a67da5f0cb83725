#include "services/spare/ShowAchievementsButton.h"

#include "core/Helper.h"
#include "core/MainController.h"
#include "engine/interface/UISprite.h"
#include "services/BaseGameServiceSpawner.h"

DESCRIBED_BEHAVIOUR(ShowAchievementsButton);

namespace {
constexpr int FRAMES_BETWEEN_CLICKS = 30;  // after a click, further clicks are ignored for this long
}

/// Accepts clicks again. If the button was disabled during the wait after a click, that wait has ended early.
void ShowAchievementsButton::OnEnabled() { canClick = true; }

void ShowAchievementsButton::OnStarted() {
    if (auto* sprite = object->Get<UISprite>()) Helper::ChangeSprite(sprite, "btn_achievement_play");
}

/// Lets the player choose between the game service's achievements and leaderboards. Ignores further clicks for a
/// moment.
void ShowAchievementsButton::OnClick() {
    if (!canClick) return;
    MainController::GenericTapSFX(/*soundIndex=*/0);
    canClick = false;
    // Only one wait may run at a time. At its end, clicks count again.
    Stop(&ShowAchievementsButton::SetCanClickToTrue);
    Start(SetCanClickToTrue());

    BaseGameServiceSpawner::ShowServicePage("Achievements & Leaderboards", [](BaseGameServiceManager& service) {
        service.ShowAchsUI(/*showLogOutButton=*/false);
    });
}

Sequence ShowAchievementsButton::SetCanClickToTrue() {
    for (int frame = 0; frame < FRAMES_BETWEEN_CLICKS; ++frame) co_await EndOfFrame();
    canClick = true;
}
