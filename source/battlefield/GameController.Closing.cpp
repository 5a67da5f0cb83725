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
constexpr float CLOSING_FADE_SECONDS = 0.5f;
constexpr float DECK_CLOSING_SECONDS = 1;
constexpr const char* BATTLE_ATLASES[] = {"Atlas/Comic_OP/Comic_OP", "Atlas/Comic_ED/Comic_ED1",
                                          "Atlas/Comic_ED/Comic_ED2", "Atlas/Battle_Guides/Battle_Guide_Atlas"};

void UnloadAtlasses() {
    if (auto* textures = TextureResourceManager::Instance())
        for (const char* atlas : BATTLE_ATLASES) textures->UnloadTexture(atlas, /*withoutDelay=*/false);
}

/// Destroys the stage and everything below it: the summoner, both sides and the path points.
void PreDestroyStageGOs(Object* stage) {
    if (stage) stage->Destroy();
}
}  // namespace

void GameController::SaveResult() {
    if (MainController::GameIsSaved()) return;
    MainController::GameIsSaved(SaveDataController::SaveGameData(/*includeUpgrade=*/false));
}

void GameController::Restart() { CloseBattle(&GameController::Restart_p); }
void GameController::Quit() {
    if (IsActive() && !HasEnded()) LevelIsClosed = true;
    CloseBattle(&GameController::Quit_p);
}

/// Saves the result and closes the battle. At the end calls `leaveBattle`, which restarts the stage or opens the menu.
void GameController::CloseBattle(void (GameController::*leaveBattle)()) {
    const bool isAlreadyClosing = GameState() == State::Closed;
    if (!gameController || isAlreadyClosing) return;
    SaveResult();
    UnpauseGame(/*resumeAudio=*/true);  // closing takes time, which stands still during a pause
    const bool mustWaitForDeck = UiMenuController::PanelIsOpen(MenuPanel::Type::UnitSelect);
    GameState(State::Closed);  // begins to close the panel of the deck
    gameController->Start(gameController->RestartOrQuit(leaveBattle, /*deckIsClosing=*/mustWaitForDeck));
}

Sequence GameController::RestartOrQuit(void (GameController::*leaveBattle)(), bool deckIsClosing) {
    if (deckIsClosing) co_await Seconds(DECK_CLOSING_SECONDS);
    MainController::StopAudio_Music(CLOSING_FADE_SECONDS);
    Sound::StopAll(CLOSING_FADE_SECONDS);  // some effects, such as a fire, last for seconds
    (this->*leaveBattle)();
}

void GameController::Restart_p() {
    isRestarting = true;
    gameLoaded = false;
    MainController::NextStageName(SceneInfoController::CurrentSceneName());
}

void GameController::Quit_p() {
    MainController::SwitchScene("Menu", /*startNow=*/true);
    UnloadAtlasses();
}

/// Destroys the stage, and frees what the battle has loaded.
void GameController::OnDestroyed() {
    Singleton::OnDestroyed();
    gameController = nullptr;  // from now on, the static functions answer as without a battle
    PreDestroyStageGOs(stageGo);
    MainController::MuteEffects(false);  // they were muted when the battle was closed
    Sound::StopMusic();
    OnDestroyEventHandler(this);  // the listeners release what must not outlive the battle
    OnDestroyEventHandler.Clear();
    Pool::Empty();
    ReleaseTextures();
}

/// Frees texture memory when a battle is over. If the same stage starts again, only the textures of the units are
/// freed, because the player can choose other units. Otherwise more textures are freed while they use too much memory.
void GameController::ReleaseTextures() {
    Collection::ReleasePreloaded();  // the figures that were loaded in advance need not stay in memory
    auto* spriteCache = CachedSpriteTextureManager::Instance();
    if (isRestarting) {
        if (spriteCache) spriteCache->ReleaseUnitCollectionsMemory();
        return;
    }

    // A collection contains the pictures of one figure, for example.
    for (const auto& collection : Collection::All()) {
        if (!TextureResourceManager::IsMemoryLow()) break;
        const bool mustStay = ZemHelper::IsPermanentDataCollection(collection->Name());
        if (mustStay) continue;
        CachedSpriteTextureManager::UnloadSpriteCollectionData(*collection);
        if (spriteCache) spriteCache->RemoveCachedTextures(collection->Name());
    }
    if (auto* textures = TextureResourceManager::Instance()) textures->UnloadUnusedAssets();
}
