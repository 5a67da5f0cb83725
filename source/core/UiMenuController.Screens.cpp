#include "core/UiMenuController.h"

#include "core/Advice.h"
#include "core/Helper.h"
#include "core/Instant.h"
#include "core/LocalizationManager.h"
#include "core/MainController.h"
#include "core/ScreenAdaptation.h"
#include "core/TextureResourceManager.h"
#include "core/ZemHelper.h"
#include "engine/device/Device.h"
#include "engine/input/Collider.h"
#include "engine/interface/Interface.h"
#include "records/GameData.h"

namespace {
constexpr float WHITE_SCREEN_SIZE = 3000;
constexpr float SPLASH_SETTLES = 0.02f;
constexpr float PRE_LOAD_TIME = 0.3f;
constexpr float LOADING_PICTURE_Z = -440, TIP_SHADOW_Z = -442, TIP_Z = -444;
constexpr vec3 LOADING_SIZE{1366, 768, 1};
constexpr const char* BACK_TO_SLOTS = "Menu_GoToSlotSelect";

struct MenuSceneSubscriber {
    Ref<const Behaviour> who;
    UiMenuController::OnSwitchToMenuSceneDel sequence;
};
std::vector<MenuSceneSubscriber> onSwitchToMenuScene;
}  // namespace

void UiMenuController::PrepareScreens() {
    if (blackScreen) blackScreen->Alpha(0);
    if (blackScreenLoad) {
        blackScreenLoad->Alpha(0);
        Helper::reposLocalZ(blackScreenLoad->object, IN_FRONT_OF_ALL);
        EnableBlackScreenLoadCol(false);
    }
    if (whiteScreen) whiteScreen->Alpha(0);
    if (comicBG) comicBG->Alpha(0);
    OpenSplashPanel(false, nullptr);
}

// ---- black and white screens

UISprite* UiMenuController::BlackScreenLoad() { return uiMenu ? uiMenu->blackScreenLoad.Get() : nullptr; }

void UiMenuController::EnableBlackScreenLoadCol(bool isEnable) {
    if (UISprite* screen = BlackScreenLoad()) screen->object->GetOrAdd<BoxCollider>()->Enabled(isEnable);
}

void UiMenuController::BlackScreenLoadFade(float start, float end, float time, float customZ) {
    UISprite* screen = BlackScreenLoad();
    if (!screen) return;
    if (customZ != KEEP_Z) Helper::reposLocalZ(screen->object, customZ);
    screen->Alpha(start);
    Helper::AlphaTween(screen, start, end, time, Instant::HashEST());
}

void UiMenuController::BlackScreenLoadFadeIn(float fadeTime, float customZ) {
    BlackScreenLoadFade(0, 1, fadeTime, customZ);
}

void UiMenuController::BlackScreenLoadFadeOut(float fadeTime) {
    UISprite* screen = BlackScreenLoad();
    if (!screen) return;
    TweenOptions options = Instant::HashEST();
    options.then = [] { loadFadeOutTween = Tween::NONE; };
    loadFadeOutTween = Helper::AlphaTween(screen, 1, 0, fadeTime, options);
}

UISprite* UiMenuController::WhiteScreen() { return uiMenu ? uiMenu->whiteScreen.Get() : nullptr; }

void UiMenuController::WhiteScreenFadeIn() {
    UISprite* screen = WhiteScreen();
    if (!screen) return;
    screen->object->LocalScale(vec3(WHITE_SCREEN_SIZE));
    Helper::AlphaTween(screen, 0, 1, WhiteScreenTweenTime);
}

void UiMenuController::WhiteScreenFadeOut() {
    UISprite* screen = WhiteScreen();
    if (!screen) return;
    screen->object->LocalScale(vec3(WHITE_SCREEN_SIZE));
    Helper::AlphaTween(screen, 1, 0, 3 * WhiteScreenTweenTime);
}

UISprite* UiMenuController::ComicBG() { return uiMenu ? uiMenu->comicBG.Get() : nullptr; }

// ---- the splash

void UiMenuController::OpenSplashPanel(bool isOpen, std::shared_ptr<Texture> splash) {
    UITexture* screen = uiMenu ? uiMenu->splashScreen.Get() : nullptr;
    if (!screen) return;
    screen->Alpha(isOpen ? 1 : 0);
    if (!isOpen || !splash) return;

    screen->texture = std::move(splash);
    screen->MakePixelPerfect();
    const vec3 size = screen->object->LocalScale();
    const float ratio = size.x / size.y;
    screen->Enabled(false);
    // Scales the splash to the height of the screen. Its proportions stay the same.
    const auto settle = [screen = Ref<UITexture>(screen), ratio] {
        const auto height = static_cast<float>(UIROOT()->ActiveHeight());
        screen->object->LocalScale({ratio * height, height, screen->object->LocalScale().z});
        screen->Enabled(true);
    };
    uiMenu->CallLater(settle, SPLASH_SETTLES);
}

void UiMenuController::CloseSplashPanel() {
    if (uiMenu && uiMenu->splashScreen) uiMenu->splashScreen->texture = nullptr;
}

// ---- loading

void UiMenuController::OpenLoadingPanel(bool isOpen) {
    if (isOpen == PanelIsOpen(MenuPanel::Type::Loading)) return;
    if (loadingTip) loadingTip->Enabled(isOpen);
    if (loadingTipShadow) loadingTipShadow->Enabled(isOpen);
    if (isOpen) ShowLoadingPicture();
    OpenPanel(MenuPanel::Type::Loading, isOpen);
    if (!isOpen && loadingScreen) loadingScreen->texture = nullptr;
}

void UiMenuController::ShowLoadingPicture() {
    if (!loadingScreen) return;
    const bool isSmall = ManualHeight() == SMALL_HEIGHT;
    const bool isMiddle = Device::ScreenHeight() == MIDDLE_HEIGHT;
    std::string path = "Sprites/Loading";
    if (isSmall)
        path += isMiddle ? "_750" : "_640";
    else if (ZemHelper::IsHD())
        path += "_HD";

    Helper::reposLocalZ(loadingScreen->object, LOADING_PICTURE_Z);
    if (loadingTipShadow) Helper::reposLocalZ(loadingTipShadow->object, TIP_SHADOW_Z);
    if (loadingTip) Helper::reposLocalZ(loadingTip->object, TIP_Z);

    if (TextureResourceManager* textures = TextureResourceManager::Instance())
        loadingScreen->texture = textures->LoadTextureFromResources(path);
    if (!isSmall && ZemHelper::IsHD()) return loadingScreen->object->LocalScale(LOADING_SIZE);
    loadingScreen->MakePixelPerfect();
    if (isSmall && isMiddle)
        loadingScreen->object->LocalScale(loadingScreen->object->LocalScale() * (float(SMALL_HEIGHT) / MIDDLE_HEIGHT));
}

void UiMenuController::ShowTip(const std::string& level) {
    const ::GameData* data = MainController::GameData();
    if (!data || !loadingTip) return;

    // Each challenge forbids other units, so tips that name units are left out.
    const bool namesUnits = MainController::Mode() != GameMode::Challenge;
    std::vector<const ::GameData::Tip*> candidates;
    for (const ::GameData::Tip& tip : data->collection.tips) {
        const bool isForLevel = !level.empty() && Helper::Contains(tip.allowedLevels, level);
        if ((tip.allowAll || isForLevel) && Advice::Suits(tip.content, [=](PlayerClassType) { return namesUnits; }))
            candidates.push_back(&tip);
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
    onSwitchToMenuScene.push_back({subscriber, std::move(sequence)});
}
void UiMenuController::RemoveOnSwitchToMenuScene(const Behaviour* subscriber) {
    std::erase_if(onSwitchToMenuScene, [&](const auto& other) { return !other.who || other.who == subscriber; });
}

void UiMenuController::SimulateLoadingTransition(Object* callTarget, const std::string& callMethod,
                                                 float postLoadTime) {
    if (uiMenu) uiMenu->Start(uiMenu->SimulateLoadingTransition_c(callTarget, callMethod, PRE_LOAD_TIME, postLoadTime));
}

Sequence UiMenuController::SimulateLoadingTransition_c(Ref<Object> callTarget, std::string callMethod,
                                                       float preLoadTime, float postLoadTime) {
    BlackScreenLoadFade(0, 1, preLoadTime);
    co_await Seconds(preLoadTime);
    co_await EndOfFrame();

    OpenLoadingPanel();  // without a level's tips, since the player may open another saved game next
    BlackScreenLoadFadeOut(preLoadTime);
    co_await Seconds(preLoadTime);

    std::erase_if(onSwitchToMenuScene, [](const auto& subscriber) { return !subscriber.who; });
    if (callMethod == BACK_TO_SLOTS) {
        if (TextureResourceManager* textures = TextureResourceManager::Instance())
            co_await textures->ReleaseMemory(true, false, true);
    } else if (!onSwitchToMenuScene.empty()) {
        co_await onSwitchToMenuScene.back().sequence(this);
    }
    if (callTarget) callTarget->Call(callMethod);
    co_await Seconds(0.5f);

    BlackScreenLoadFade(0, 1, preLoadTime);
    co_await Seconds(preLoadTime);
    CloseLoadingPanel();
    BlackScreenLoadFadeOut(postLoadTime);
}
