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
constexpr float WHITE_FADE_IN_SECONDS = 0.3f;

// Indices in `splashes`, by the shape of the screen.
enum SplashIndex : std::size_t { SmallWideScreen, Screen750, Tablet, LargeWideScreen };
}  // namespace

const Splash* MainController::GetSplash() const {
    std::size_t index = LargeWideScreen;
    switch (ZemHelper::GetPhoneType()) {
        case ZemHelper::PhoneType::Phone640:
            index = SmallWideScreen;
            break;
        case ZemHelper::PhoneType::Phone750:
            index = Screen750;
            break;
        case ZemHelper::PhoneType::Tablet768:
            index = Tablet;
            break;
        default:
            break;
    }
    return index < splashes.size() ? &splashes[index] : nullptr;
}

/// Asks the player to use the game that is already running, then quits. Two games would overwrite each other's
/// progress.
void MainController::QuitSecondCopy() {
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
        QuitSecondCopy();
        co_return;
    }
    if (splash) {
        const float halfDisplayTime = splash->displayTime;
        co_await Seconds(halfDisplayTime);
        onSplashShown();
        co_await Seconds(halfDisplayTime);
    }

    UiMenuController::WhiteScreenFadeIn();
    co_await Seconds(WHITE_FADE_IN_SECONDS);

    UiMenuController::CloseSplashPanel();
    UiMenuController::RefreshUIs();
    co_await NextFrame();
    co_await Seconds(0.3f);

    UiMenuController::OpenSplashPanel(false, nullptr);
    // The white screen stays until the first menu fades it out.
    Startup();
}
