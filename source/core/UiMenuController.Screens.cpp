#include "core/UiMenuController.h"

#include "core/Advice.h"
#include "core/Helper.h"
#include "core/LocalizationManager.h"
#include "core/MainController.h"
#include "core/ScreenAdaptation.h"
#include "core/TextureResourceManager.h"
#include "core/ZemHelper.h"
#include "engine/device/Device.h"
#include "engine/input/Collider.h"
#include "engine/interface/Interface.h"
#include "engine/time/Tween.h"
#include "records/GameData.h"

namespace {
constexpr float WHITE_SCREEN_SIZE = 3000;
constexpr float SPLASH_SCALE_DELAY_SECONDS = 0.02f;
constexpr float LOADING_FADE_SECONDS = 0.3f;
constexpr float LOADING_IMAGE_Z = -440, TIP_SHADOW_Z = -442, TIP_Z = -444;
constexpr vec3 HIGH_RESOLUTION_IMAGE_SIZE{1366, 768, 1};  // in units of the interface
constexpr const char* OPEN_TITLE_SCREEN_METHOD = "Menu_GoToSlotSelect";

/// `load` replaces the textures in memory by those of the map, when the player goes there from the title screen.
struct MapTextureLoader {
    Ref<const Behaviour> owner;
    UiMenuController::OnSwitchToMenuSceneDel load;
};
std::vector<MapTextureLoader> mapTextureLoaders;  // only the last one is used
}  // namespace

/// Makes all layers that cover the whole screen transparent, so that the menu can be seen and touched.
void UiMenuController::PrepareScreens() {
    if (blackScreen) blackScreen->Alpha(0);
    if (blackScreenLoad) {
        blackScreenLoad->Alpha(0);
        Helper::reposLocalZ(blackScreenLoad->object, IN_FRONT_OF_ALL);
        EnableBlackScreenLoadCol(false);  // its collider would block all touches
    }
    if (whiteScreen) whiteScreen->Alpha(0);
    if (comicBG) comicBG->Alpha(0);
    OpenSplashPanel(/*shouldShow=*/false, nullptr);
}

// ---- black and white screens

UISprite* UiMenuController::BlackScreenLoad() { return uiMenu ? uiMenu->blackScreenLoad.Get() : nullptr; }

void UiMenuController::EnableBlackScreenLoadCol(bool shouldEnable) {
    if (UISprite* screen = BlackScreenLoad()) screen->object->GetOrAdd<BoxCollider>()->Enabled(shouldEnable);
}

/// Fades the black layer that hides a change of screens. Runs in real time, because the game may be paused.
void UiMenuController::BlackScreenLoadFade(float startAlpha, float endAlpha, float seconds, float z) {
    UISprite* screen = BlackScreenLoad();
    if (!screen) return;
    if (z != KEEP_Z) Helper::reposLocalZ(screen->object, z);
    screen->Alpha(startAlpha);
    Helper::AlphaTween(screen, startAlpha, endAlpha, seconds, {.isRealTime = true});
}

void UiMenuController::BlackScreenLoadFadeIn(float seconds, float z) {
    BlackScreenLoadFade(/*startAlpha=*/0, /*endAlpha=*/1, seconds, z);
}

/// Fades out the black layer that hides a change of screens, also while the game is paused.
void UiMenuController::BlackScreenLoadFadeOut(float seconds) {
    UISprite* screen = BlackScreenLoad();
    if (!screen) return;
    TweenOptions options{.isRealTime = true};
    options.then = [] { loadFadeOutTween = Tween::NONE; };
    loadFadeOutTween = Helper::AlphaTween(screen, /*startAlpha=*/1, /*endAlpha=*/0, seconds, options);
}

UISprite* UiMenuController::WhiteScreen() { return uiMenu ? uiMenu->whiteScreen.Get() : nullptr; }

/// Covers everything with white.
void UiMenuController::WhiteScreenFadeIn() {
    UISprite* screen = WhiteScreen();
    if (!screen) return;
    screen->object->LocalScale(vec3(WHITE_SCREEN_SIZE));
    Helper::AlphaTween(screen, /*startAlpha=*/0, /*endAlpha=*/1, WhiteScreenTweenTime);
}

/// Uncovers everything again, three times as slowly.
void UiMenuController::WhiteScreenFadeOut() {
    UISprite* screen = WhiteScreen();
    if (!screen) return;
    screen->object->LocalScale(vec3(WHITE_SCREEN_SIZE));
    Helper::AlphaTween(screen, /*startAlpha=*/1, /*endAlpha=*/0, 3 * WhiteScreenTweenTime);
}

UISprite* UiMenuController::ComicBG() { return uiMenu ? uiMenu->comicBG.Get() : nullptr; }

// ---- the splash

/// With `shouldShow`, shows the picture `splash` as high as the screen. Otherwise hides the picture.
void UiMenuController::OpenSplashPanel(bool shouldShow, std::shared_ptr<Texture> splash) {
    UITexture* screen = uiMenu ? uiMenu->splashScreen.Get() : nullptr;
    if (!screen) return;
    screen->Alpha(shouldShow ? 1 : 0);
    if (!shouldShow || !splash) return;

    screen->texture = std::move(splash);
    screen->MakePixelPerfect();
    const vec3 imageSize = screen->object->LocalScale();
    const float aspectRatio = imageSize.x / imageSize.y;
    screen->Enabled(false);  // the picture appears after a short delay, in its final size
    const auto scaleToScreenHeight = [screen = Ref<UITexture>(screen), aspectRatio] {
        const auto height = static_cast<float>(UIROOT()->ActiveHeight());
        screen->object->LocalScale({aspectRatio * height, height, screen->object->LocalScale().z});
        screen->Enabled(true);
    };
    uiMenu->CallLater(scaleToScreenHeight, SPLASH_SCALE_DELAY_SECONDS);
}

void UiMenuController::CloseSplashPanel() {
    if (uiMenu && uiMenu->splashScreen) uiMenu->splashScreen->texture = nullptr;
}

// ---- loading

/// Opens or closes the loading panel. Its image is only in memory while the panel is open.
void UiMenuController::OpenLoadingPanel(bool shouldOpen) {
    if (shouldOpen == PanelIsOpen(MenuPanel::Type::Loading)) return;
    if (loadingTip) loadingTip->Enabled(shouldOpen);
    if (loadingTipShadow) loadingTipShadow->Enabled(shouldOpen);
    if (shouldOpen) ShowLoadingImage();
    OpenPanel(MenuPanel::Type::Loading, shouldOpen);
    if (!shouldOpen && loadingScreen) loadingScreen->texture = nullptr;
}

/// Shows an image on the loading panel. There are four files: for phones with a screen 750 pixels high, for other
/// phones, for high-resolution screens, and for all others.
void UiMenuController::ShowLoadingImage() {
    if (!loadingScreen) return;

    // Choose the file.
    const int heightInUnits = ManualHeight();  // of the interface, whatever the number of pixels
    const bool isPhone = heightInUnits == SMALL_PHONE_HEIGHT;
    const bool isPhoneWith750Pixels = isPhone && Device::ScreenHeight() == MEDIUM_PHONE_HEIGHT;
    const bool isHighResolution = !isPhone && ZemHelper::IsHD();
    std::string path = "Sprites/Loading";
    if (isPhone)
        path += isPhoneWith750Pixels ? "_750" : "_640";
    else if (isHighResolution)
        path += "_HD";

    // Place the image behind the tip and its shadow.
    Helper::reposLocalZ(loadingScreen->object, LOADING_IMAGE_Z);
    if (loadingTipShadow) Helper::reposLocalZ(loadingTipShadow->object, TIP_SHADOW_Z);
    if (loadingTip) Helper::reposLocalZ(loadingTip->object, TIP_Z);

    // Load the image and set its size.
    if (TextureResourceManager* textures = TextureResourceManager::Instance())
        loadingScreen->texture = textures->LoadTextureFromResources(path);
    if (isHighResolution) return loadingScreen->object->LocalScale(HIGH_RESOLUTION_IMAGE_SIZE);
    loadingScreen->MakePixelPerfect();
    if (isPhoneWith750Pixels) {
        constexpr float unitsPerPixel = float(SMALL_PHONE_HEIGHT) / MEDIUM_PHONE_HEIGHT;
        loadingScreen->object->LocalScale(loadingScreen->object->LocalScale() * unitsPerPixel);
    }
}

/// Shows a random tip on the loading panel. Some tips are only meant for certain levels.
void UiMenuController::ShowTip(const std::string& level) {
    const ::GameData* data = MainController::GameData();
    if (!data || !loadingTip) return;

    // Challenges forbid certain units, so their tips name no units at all.
    const bool mayNameUnits = MainController::Mode() != GameMode::Challenge;
    const auto isAvailable = [mayNameUnits](PlayerClassType) { return mayNameUnits; };
    std::vector<const ::GameData::Tip*> candidates;
    for (const ::GameData::Tip& tip : data->collection.tips) {
        const bool isForLevel = tip.allowAll || (!level.empty() && Helper::Contains(tip.allowedLevels, level));
        if (isForLevel && Advice::NamesOnlyAvailableUnits(tip.content, isAvailable)) candidates.push_back(&tip);
    }

    std::string text = "No Tips Available";
    if (!candidates.empty()) text = Chance::OneOf(candidates)->content;
    text = LocalizationManager::GetLocalizedText(text);
    loadingTip->text = text;
    if (loadingTipShadow) loadingTipShadow->text = text;
}

void UiMenuController::OpenLoadingPanel(const std::string& level) {
    if (!uiMenu) return;
    uiMenu->OpenLoadingPanel(true);
    uiMenu->ShowTip(level);
}

void UiMenuController::CloseLoadingPanel() {
    if (uiMenu) uiMenu->OpenLoadingPanel(false);
}

// ---- the transition inside the menu

void UiMenuController::AddOnSwitchToMenuScene(Behaviour* subscriber, OnSwitchToMenuSceneDel sequence) {
    mapTextureLoaders.push_back({subscriber, std::move(sequence)});
}
void UiMenuController::RemoveOnSwitchToMenuScene(const Behaviour* subscriber) {
    std::erase_if(mapTextureLoaders,
                  [&](const MapTextureLoader& loader) { return !loader.owner || loader.owner == subscriber; });
}

void UiMenuController::SimulateLoadingTransition(Object* callTarget, const std::string& callMethod,
                                                 float lastFadeSeconds) {
    if (uiMenu)
        uiMenu->Start(
            uiMenu->SimulateLoadingTransition_c(callTarget, callMethod, LOADING_FADE_SECONDS, lastFadeSeconds));
}

/// Shows the loading panel while the menu changes to the title screen or to the map. To open the new screen, calls the
/// function of `callTarget` that is named `callMethod`.
Sequence UiMenuController::SimulateLoadingTransition_c(Ref<Object> callTarget, std::string callMethod,
                                                       float fadeSeconds, float lastFadeSeconds) {
    // Cover the old screen with the loading panel.
    BlackScreenLoadFadeIn(fadeSeconds);
    co_await Seconds(fadeSeconds);
    co_await EndOfFrame();
    OpenLoadingPanel();
    BlackScreenLoadFadeOut(fadeSeconds);
    co_await Seconds(fadeSeconds);

    // Remove the textures of the old screen from memory. For the map, also load the new textures.
    const auto hasDeletedOwner = [](const MapTextureLoader& loader) { return !loader.owner; };
    std::erase_if(mapTextureLoaders, hasDeletedOwner);
    const bool opensTitleScreen = callMethod == OPEN_TITLE_SCREEN_METHOD;
    if (opensTitleScreen) {
        if (TextureResourceManager* textures = TextureResourceManager::Instance())
            co_await textures->ReleaseMemory(/*includeAtlasesInUse=*/true, /*keepBattleTips=*/false,
                                             /*unloadUnusedCollections=*/true);
    } else if (!mapTextureLoaders.empty()) {
        co_await mapTextureLoaders.back().load(this);  // a newer loader replaces the older ones
    }

    // Open the new screen behind the loading panel, and then show it.
    if (callTarget) callTarget->Call(callMethod);
    co_await Seconds(0.5f);
    BlackScreenLoadFadeIn(fadeSeconds);
    co_await Seconds(fadeSeconds);
    CloseLoadingPanel();
    BlackScreenLoadFadeOut(lastFadeSeconds);
}
