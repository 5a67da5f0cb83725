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

/// Asks the player whether he wants to see his achievements or the leaderboards, and opens them. Both belong to the
/// online game service.
void ShowAchievementsButton::OnClick() {
    if (!canClick) return;
    MainController::GenericTapSFX(/*soundIndex=*/0);

    // Ignore further clicks for a moment. An earlier wait can still run here, because `OnEnabled` also sets `canClick`
    // to true. So stop that wait first.
    canClick = false;
    Stop(&ShowAchievementsButton::SetCanClickToTrue);
    Start(SetCanClickToTrue());

    // If the device is offline, `ShowServicePage` only shows a message, which contains this name.
    const char* pageName = "Achievements & Leaderboards";
    BaseGameServiceSpawner::ShowServicePage(pageName, [](BaseGameServiceManager& service) {
        service.ShowAchsUI(/*showLogOutButton=*/false);  // asks the player
    });
}

Sequence ShowAchievementsButton::SetCanClickToTrue() {
    for (int frame = 0; frame < FRAMES_BETWEEN_CLICKS; ++frame) co_await EndOfFrame();
    canClick = true;
}
