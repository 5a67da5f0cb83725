#include "core/MainController.h"
#include "core/LocalizationManager.h"
#include "core/QMobileNativeMessage.h"
#include "core/UiMenuController.h"
#include "core/ZemHelper.h"
#include "engine/World.h"
#include "engine/data/Files.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Texture.h"

namespace {
constexpr float WHITE_IN_TIME = 0.3f;

// Indices in `splashes`, by the shape of the screen.
enum SplashPlace : std::size_t { SmallWideScreen, Screen750, Tablet, LargeWideScreen };
}  // namespace

const Splash* MainController::GetSplash() const {
    std::size_t place = LargeWideScreen;
    switch (ZemHelper::GetPhoneType()) {
        case ZemHelper::PhoneType::Phone640:
            place = SmallWideScreen;
            break;
        case ZemHelper::PhoneType::Phone750:
            place = Screen750;
            break;
        case ZemHelper::PhoneType::Tablet768:
            place = Tablet;
            break;
        default:
            break;
    }
    return place < splashes.size() ? &splashes[place] : nullptr;
}

/// Asks the player to use the game that is already running, then quits. Two games would overwrite each other's
/// progress.
void MainController::SendAway() {
    QMobileNativeMessage(Localized("Already Running"),
                         Localized("Marrowvale is open in another window. Please play on there."), Localized("OK"),
                         World::Quit);
}

Sequence MainController::ShowSplash() {
    LocalizationManager::Init();
    if (Camera* camera = UiMenuController::UICam()) camera->Enabled(true);

    const Splash* splash = GetSplash();
    if (splash) {
        UiMenuController::OpenSplashPanel(true, Texture::Load(splash->splashImage));
        UiMenuController::WhiteScreenFadeOut();
    }
    if (Files::AreLockedByOtherInstance()) {
        SendAway();
        co_return;
    }
    if (splash) {
        const float displayTime = splash->displayTime;
        co_await Seconds(displayTime);
        onSplashShown();
        co_await Seconds(displayTime);
    }

    UiMenuController::WhiteScreenFadeIn();
    co_await Seconds(WHITE_IN_TIME);

    UiMenuController::CloseSplashPanel();
    UiMenuController::RefreshUIs();
    co_await NextFrame();
    co_await Seconds(0.3f);

    UiMenuController::OpenSplashPanel(false, nullptr);
    // The white screen stays until the first menu fades it out.
    Startup();
}
