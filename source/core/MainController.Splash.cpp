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

// Indexes in `splashes`, by the kind of screen.
enum SplashIndex : std::size_t { SmallWideScreen, Screen750, Tablet, LargeWideScreen };
}  // namespace

/// Returns the splash, the picture at the start of the game, for this kind of screen.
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

/// Asks the player to use the copy of the game that is already running, then quits. Two copies would overwrite each
/// other's progress.
void MainController::QuitSecondCopy() {
    QMobileNativeMessage(Localized("Already Running"),
                         Localized("Marrowvale is open in another window. Please play on there."), Localized("OK"),
                         World::Quit);
}

/// Shows the splash, the picture at the start of the game, while the title screen is loaded. Then starts the first menu
/// behind a white screen.
Sequence MainController::ShowSplash() {
    LocalizationManager::Init();
    if (Camera* camera = UiMenuController::UICam()) camera->Enabled(true);

    const Splash* splash = GetSplash();
    if (splash) {
        UiMenuController::OpenSplashPanel(/*shouldShow=*/true, Texture::Load(splash->splashImage));
        UiMenuController::WhiteScreenFadeOut();  // reveals the splash
    }
    const bool isAlreadyRunning = Files::AreLockedByOtherInstance();
    if (isAlreadyRunning) {
        QuitSecondCopy();
        co_return;
    }

    if (splash) {
        const float pauseSeconds = splash->displayTime;
        co_await Seconds(pauseSeconds);
        onSplashShown();  // listeners load the title screen
        co_await Seconds(pauseSeconds);
    }

    UiMenuController::WhiteScreenFadeIn();
    co_await Seconds(WHITE_FADE_IN_SECONDS);

    // The white screen now hides everything. Behind it, remove the splash in two steps: first its picture, then the
    // panel.
    UiMenuController::CloseSplashPanel();  // removes the picture
    UiMenuController::RefreshUIs();        // switches the other parts of the interface off and on again
    co_await NextFrame();
    co_await Seconds(0.3f);
    UiMenuController::OpenSplashPanel(/*shouldShow=*/false, nullptr);  // hides the empty panel

    Startup();  // loads the first menu, which fades the white screen out
}
