#include "game/ErrorReporter.h"

#include <algorithm>

#include "core/BlockInputScreen.h"
#include "core/TextureResourceManager.h"
#include "core/UiAtlasManager.h"
#include "core/UiMenuController.h"
#include "core/ZemHelper.h"
#include "engine/device/Device.h"
#include "engine/draw/Screen.h"
#include "engine/interface/UILabel.h"
#include "engine/interface/UISprite.h"
#include "engine/sound/Sound.h"
#include "menus/SaveSlotPanel.h"

DESCRIBED_BEHAVIOUR(ErrorReporter);

namespace {
constexpr const char* MAIN_SCENE = "Scenes/MainScene";
constexpr int SILENT_FRAMES_AFTER_PAUSE = 120;
constexpr float VOLUME_STEP_PER_FRAME = 0.01f;
constexpr float SECONDS_BETWEEN_UNLOADS = 30;
}  // namespace

void ErrorReporter::OnStarted() { Start(Boot()); }

/// Starts the game: chooses between high and standard resolution, and loads the main scene.
Sequence ErrorReporter::Boot() {
    Device::KeepScreenOn(/*keepOn=*/true);
    TextureResourceManager::forceHighResolution = fakeIpadHD;
    const bool isHD = ZemHelper::IsHD();
    Screen::ArtScale(isHD ? "2x" : "1x");
    Scene::Load(MAIN_SCENE);

    while (!UiAtlasManager::Instance()) co_await NextFrame();
    if (isHD)
        UiAtlasManager::Instance()->ChangeToHDAtlas();
    else
        UiAtlasManager::Instance()->ChangeToSDAtlas();
}

void ErrorReporter::OnPaused(bool isPaused) {
    Start(PauseGame(isPaused));
    RefreshFonts();
}

/// Mutes the sound and opens the pause menu when the game goes to the background. Fades the sound in when it returns.
Sequence ErrorReporter::PauseGame(bool isPaused) {
    // During a cloud transfer the sound stays on. If it was muted before, this goes on, because the sound must return.
    if (SaveSlotPanel::isShowPreLoader && Sound::Audible()) co_return;

    if (isPaused) {
        Sound::Audible(false);
        const auto& inputBlockers = BlockInputScreen::blockInputScreens;
        const bool isInputBlocked = !inputBlockers.Empty() && inputBlockers.First()->IsActivated();
        if (Object* pauseButton = Scene::Find("Button-Menu-Settings"); pauseButton && !isInputBlocked)
            pauseButton->Call("OnClick");
        co_return;
    }

    Sound::Volume(0);
    Sound::Audible(true);
    for (int i = 0; i < SILENT_FRAMES_AFTER_PAUSE; ++i) co_await EndOfFrame();
    while (Sound::Volume() < 1) {
        Sound::Volume(std::min(Sound::Volume() + VOLUME_STEP_PER_FRAME, 1.0f));
        co_await NextFrame();
    }
}

void ErrorReporter::RefreshFonts() { UILabel::RefreshFonts(); }

/// Frees textures that are not in use: in a battle only now and then, in the menus unless a screen is opening.
void ErrorReporter::ReleaseMemory() {
    TextureResourceManager* textures = TextureResourceManager::Instance();
    if (!textures) return;
    if (Scene::Find("UI_Game")) {
        if (unloadTime > 0 && Time::Now() - unloadTime <= SECONDS_BETWEEN_UNLOADS) return;
        unloadTime = Time::Now();
        textures->UnloadUnusedAssets();
    } else if (!Tween::IsTweening(UiMenuController::LoadFadeOutTween())) {
        Start(textures->ReleaseMemory(/*includeAtlasesInUse=*/false, /*keepBattleTips=*/false,
                                      /*unloadUnusedCollections=*/true));
    }
}

/// Logs the sprites of the interface that have no atlas, or no reference atlas. Those have "Ref" in their names.
void ErrorReporter::ShowNonRef() {
    for (const UISprite* sprite : Scene::All<UISprite>(Inactive::Include)) {
        if (!sprite->atlas)
            Log::Info("atlas missing {}", sprite->spriteName);
        else if (sprite->atlas->Name().find("Ref") == std::string::npos)
            Log::Info("{}", sprite->spriteName);
    }
}
