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
constexpr int SILENT_FRAMES_AFTER_PAUSE = 120;  // two seconds at 60 frames per second
constexpr float VOLUME_STEP_PER_FRAME = 0.01f;  // the full volume is 1
constexpr float SECONDS_BETWEEN_UNLOADS = 30;
}  // namespace

void ErrorReporter::OnStarted() { Start(Boot()); }

/// Starts the game: chooses between high and standard resolution, and loads the main scene.
Sequence ErrorReporter::Boot() {
    Device::KeepScreenOn(/*keepOn=*/true);
    TextureResourceManager::forceHighResolution = fakeIpadHD;  // to test high resolution on a small screen
    const bool isHD = ZemHelper::IsHD();
    Screen::ArtScale(isHD ? "2x" : "1x");
    Scene::Load(MAIN_SCENE);

    while (!UiAtlasManager::Instance()) co_await NextFrame();  // until the main scene has been loaded
    if (isHD)
        UiAtlasManager::Instance()->ChangeToHDAtlas();
    else
        UiAtlasManager::Instance()->ChangeToSDAtlas();
}

void ErrorReporter::OnPaused(bool isPaused) {
    Stop(&ErrorReporter::PauseGame);  // ends a fade-in that is still running
    Start(PauseGame(isPaused));
    RefreshFonts();
}

/// Called when the game goes to the background or comes back.
///
/// - `isPaused` is true: the game goes to the background. Mutes the sound and, in a battle, opens the pause menu.
/// - `isPaused` is false: the game comes back. Fades the sound in.
///
/// Despite its old name, this class reports no errors.
Sequence ErrorReporter::PauseGame(bool isPaused) {
    // While a saved game is uploaded or downloaded, sound that is on stays on.
    const bool isTransferringSavedGame = SaveSlotPanel::isShowPreLoader;
    if (isTransferringSavedGame && Sound::Audible()) co_return;

    if (isPaused) {
        Sound::Audible(false);
        const auto& inputBlockers = BlockInputScreen::blockInputScreens;  // there is only one
        const bool isInputBlocked = !inputBlockers.Empty() && inputBlockers.First()->IsActivated();
        Object* pauseButton = Scene::Find("Button-Menu-Settings");         // null outside of a battle
        if (pauseButton && !isInputBlocked) pauseButton->Call("OnClick");  // opens the pause menu
        co_return;
    }

    // The player has returned: fade the sound in, after a short silence.
    Sound::Volume(0);
    Sound::Audible(true);
    for (int i = 0; i < SILENT_FRAMES_AFTER_PAUSE; ++i) co_await EndOfFrame();
    while (Sound::Volume() < 1) {
        Sound::Volume(std::min(Sound::Volume() + VOLUME_STEP_PER_FRAME, 1.0f));
        co_await NextFrame();
    }
}

/// Discards the images of all letters. The labels then draw them again.
void ErrorReporter::RefreshFonts() { UILabel::RefreshFonts(); }

/// Frees textures that are not in use. In a battle, this happens at most every 30 seconds. In the menus, nothing is
/// freed while a screen is opening.
void ErrorReporter::ReleaseMemory() {
    TextureResourceManager* textures = TextureResourceManager::Instance();
    if (!textures) return;
    const bool isInBattle = Scene::Find("UI_Game") != nullptr;
    if (isInBattle) {
        const bool hasJustUnloaded = unloadTime > 0 && Time::Now() - unloadTime <= SECONDS_BETWEEN_UNLOADS;
        if (hasJustUnloaded) return;
        unloadTime = Time::Now();
        textures->UnloadUnusedAssets();
        return;
    }
    // While a screen opens, the black layer in front of it fades out.
    const bool isScreenOpening = Tween::IsTweening(UiMenuController::LoadFadeOutTween());
    if (!isScreenOpening) {
        Start(textures->ReleaseMemory(/*includeAtlasesInUse=*/false, /*keepBattleTips=*/false,
                                      /*unloadUnusedCollections=*/true));
    }
}

/// For developers, not called by the game: logs the sprites of the interface whose atlas is missing, or has no "Ref" in
/// its name. At present, no atlas has "Ref" in its name.
void ErrorReporter::ShowNonRef() {
    for (const UISprite* sprite : Scene::All<UISprite>(Inactive::Include)) {
        if (!sprite->atlas)
            Log::Info("atlas missing {}", sprite->spriteName);
        else if (sprite->atlas->Name().find("Ref") == std::string::npos)
            Log::Info("{}", sprite->spriteName);
    }
}
