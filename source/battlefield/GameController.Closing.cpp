// Restarts the battle or returns to the menu, and releases what the battle has loaded.
#include "battlefield/GameController.h"
#include "battlefield/SceneInfoController.h"
#include "core/CachedSpriteTextureManager.h"
#include "core/MainController.h"
#include "core/TextureResourceManager.h"
#include "core/UiMenuController.h"
#include "core/ZemHelper.h"
#include "engine/draw/Collection.h"
#include "engine/scene/Pool.h"
#include "engine/sound/Sound.h"
#include "persistence/SaveDataController.h"
#include "units/SummonerController.h"

namespace {
constexpr float MUSIC_FADE = 0.5f;
constexpr float DECK_CLOSES = 1;
constexpr const char* BATTLE_ATLASES[] = {"Atlas/Comic_OP/Comic_OP", "Atlas/Comic_ED/Comic_ED1",
                                          "Atlas/Comic_ED/Comic_ED2", "Atlas/Battle_Guides/Battle_Guide_Atlas"};

void UnloadAtlasses() {
    if (auto* textures = TextureResourceManager::Instance())
        for (const char* atlas : BATTLE_ATLASES) textures->UnloadTexture(atlas, false);
}

/// Destroys the stage and everything below it: the summoner, both sides and the path points.
void PreDestroyStageGOs(Object* stage) {
    if (stage) stage->Destroy();
}
}  // namespace

void GameController::SaveResult() {
    if (MainController::GameIsSaved()) return;
    MainController::GameIsSaved(SaveDataController::SaveGameData(false));
}

void GameController::Restart() { CloseBattle(&GameController::Restart_p); }
void GameController::Quit() {
    if (IsActive() && !HasEnded()) LevelIsClosed = true;
    CloseBattle(&GameController::Quit_p);
}

void GameController::CloseBattle(void (GameController::*next)()) {
    // The pause panel still accepts taps while it closes.
    if (!gameController || GameState() == State::Closed) return;
    SaveResult();
    UnpauseGame(true);
    const bool deckIsOpen = UiMenuController::PanelIsOpen(MenuPanel::Type::UnitSelect);
    GameState(State::Closed);
    gameController->Start(gameController->RestartOrQuit(next, deckIsOpen));
}

Sequence GameController::RestartOrQuit(void (GameController::*next)(), bool deckIsOpen) {
    if (deckIsOpen) co_await Seconds(DECK_CLOSES);
    MainController::StopAudio_Music(MUSIC_FADE);
    Sound::StopAll(MUSIC_FADE);  // some effects, such as a fire, last for seconds
    (this->*next)();
}

void GameController::Restart_p() {
    isRestarting = true;
    gameLoaded = false;
    MainController::NextStageName(SceneInfoController::CurrentSceneName());
}

void GameController::Quit_p() {
    MainController::SwitchScene("Menu", true);
    UnloadAtlasses();
}

void GameController::OnDestroyed() {
    Singleton::OnDestroyed();
    gameController = nullptr;
    PreDestroyStageGOs(stageGo);
    MainController::MuteEffects(false);
    Sound::StopMusic();
    OnDestroyEventHandler(this);
    OnDestroyEventHandler.Clear();
    Pool::Empty();
    ReleasePictures();
}

/// Releases textures. A restart of the same stage needs most of them again, another stage only few.
void GameController::ReleasePictures() {
    Collection::ReleasePreloaded();
    auto* figures = CachedSpriteTextureManager::Instance();
    if (isRestarting) {
        if (figures) figures->ReleaseUnitCollectionsMemory();
        return;
    }
    for (const auto& collection : Collection::All()) {
        if (!TextureResourceManager::IsMemoryLow()) break;
        if (ZemHelper::IsPermanentDataCollection(collection->Name())) continue;
        CachedSpriteTextureManager::UnloadSpriteCollectionData(*collection);
        if (figures) figures->RemoveCachedTextures(collection->Name());
    }
    if (auto* textures = TextureResourceManager::Instance()) textures->UnloadUnusedAssets();
}
