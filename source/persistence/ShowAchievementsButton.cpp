/*
 * Opens the achievements of the connected game service when the player clicks. Without a
 * connection, a click shows a message if the device is offline; otherwise it has the spawner set
 * up the service and opens the achievements from the callback. `canClick` ignores further clicks
 * until the coroutine `SetCanClickToTrue` has waited for `CLOSED_FRAMES` frames.
 */
#include "persistence/ShowAchievementsButton.h"

#include "core/Helper.h"
#include "core/MainController.h"
#include "engine/data/DescribedBehaviour.h"
#include "engine/device/Device.h"
#include "engine/interface/UISprite.h"
#include "menus/QMobileNativeMessage.h"
#include "persistence/BaseGameServiceManager.h"
#include "persistence/BaseGameServiceSpawner.h"
#include "persistence/LocalizationManager.h"

DESCRIBED_BEHAVIOUR(ShowAchievementsButton);

namespace {
constexpr int CLOSED_FRAMES = 30;  // after a click
constexpr const char* NO_NETWORK =
    "No internet connection detected.\n"
    "Please make sure you have a stable internet connection when accessing Achievements & Leaderboards.";
}  // namespace

/// Switching the button off ends the wait that would open it again.
void ShowAchievementsButton::OnEnabled() { canClick = true; }

void ShowAchievementsButton::OnStarted() {
    if (auto* sprite = object->Get<UISprite>()) Helper::ChangeSprite(sprite, "btn_achievement_play");
}

void ShowAchievementsButton::OnClick() {
    if (!canClick) return;
    MainController::GenericTapSFX(0);
    canClick = false;
    // Ends a wait that may be left from an earlier click, since it would open the button before
    // this click's 30 frames are over.
    Stop("SetCanClickToTrue");
    Start(SetCanClickToTrue());

    BaseGameServiceManager* service = BaseGameServiceManager::Instance();
    if (service && service->IsConnected()) return service->ShowAchsUI(false);
    if (!Device::IsOnline()) {
        const auto localized = [](const char* text) { return LocalizationManager::GetLocalizedText(text); };
        QMobileNativeMessage(localized("Sync Failed"), localized(NO_NETWORK), localized("OK"));
    } else if (auto* spawner = BaseGameServiceSpawner::Instance()) {
        // The callback asks for the instance again, because `service` may have been null at the
        // time of the click.
        spawner->Init([] {
            if (auto* connected = BaseGameServiceManager::Instance()) connected->ShowAchsUI(false);
        });
    }
}

Sequence ShowAchievementsButton::SetCanClickToTrue() {
    for (int frame = 0; frame < CLOSED_FRAMES; ++frame) co_await EndOfFrame();
    canClick = true;
}
