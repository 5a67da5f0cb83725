// Connects the menu screens with the saved game: updates them when it changes, and stores their data in it. The
// persistence module does not know the screens.

#include <algorithm>

#include "menus/TutLevelSelectController.h"
#include "menus/UiEnemyCollectionController.h"
#include "menus/UiLevelCard.h"
#include "menus/UiLevelDetailController.h"
#include "menus/UiLevelSelectController.h"
#include "menus/UiTipsCollectionController.h"
#include "menus/UiUnitCollectionController.h"
#include "menus/UiUpgradeController.h"
#include "menus/UpgradeFacilityManager.h"
#include "persistence/Progress.h"
#include "persistence/SaveDataController.h"

namespace {
using Saves = SaveDataController;

/// Makes the world map play the animations of its level cards when it opens next. The back button is hidden until they
/// have ended.
void RequestCardAnimation() {
    UiLevelSelectController::CanShowBackBtn(false);
    UiLevelSelectController::HasLevelCardAnim(true);
}

/// Called when a level was won for the first time in this mode. When the world map opens next, an animation adds a
/// stamp to the level's card.
void PrepareFirstWinAnimation(UiLevelCard& card, const Saves::WonBattle& win) {
    using State = UiLevelCard::State;
    UiLevelSelectController::CanShowBackBtn(true);         // for the case that no animation is requested below
    if (card.CurrentState() == State::Challenged) return;  // story and challenge were both won before
    if (win.mode == Saves::Mode::Story) {
        if (card.CurrentState() == State::Completed) return;
        Saves::NewLevelUnlocked(true);  // lets the map reveal the next level
        if (win.sceneName == Progress::LAST_REGULAR_LEVEL) Saves::gameIsJustCompleted(true);
    }
    card.playModeAnim = true;  // the card will add the stamp
    // The level is stored, so that the map can still add the stamp if the game is closed before the map opens.
    UiLevelCard::LevelWithUnseenWin(win.sceneName);
    RequestCardAnimation();
}

/// Makes the world map show what a won battle has changed, when the map opens next.
void PrepareWinAnimations(const Saves::WonBattle& win) {
    UiLevelCard* card = UiLevelSelectController::GetLevelCard(win.sceneName);
    if (!card) return;
    if (card->currentStarCount() < win.newStars) {  // the level now has more stars than its card shows
        card->playStarAnim = true;
        RequestCardAnimation();
    }
    if (win.isFirstWin) PrepareFirstWinAnimation(*card, win);
    // Once the story is completed, the map may ask questions after a win, for example for a rating of the game.
    int& winsSinceLastQuestions = card->completedLevel;
    if (Saves::isGameCompleted()) ++winsSinceLastQuestions;
}

/// Makes the world map show the first win of a level, because the game was closed before the map had shown it.
void RestoreUnseenWin(const SaveSlot& slot) {
    Saves::WonBattle win{.sceneName = UiLevelCard::LevelWithUnseenWin(), .isFirstWin = true};
    bool isWon = false;  // stays false if the game was closed before the win was saved
    // Find the latest win. A challenge is won after the story, so it also comes later in `MODES`.
    for (const Saves::Mode mode : Progress::MODES)
        for (const Saves::Difficulty difficulty : Progress::DIFFICULTIES) {
            const auto* progress = SaveSlot::GetSceneProgress(slot.ProgressesOf(difficulty, mode), win.sceneName);
            if (!progress || !progress->isCompleted) continue;
            isWon = true;
            win.mode = mode;
            const bool addsStars = mode == Saves::Mode::Story;  // a challenge adds no stars to the card
            win.newStars = addsStars ? std::max(win.newStars, progress->stars) : 0;
        }
    if (isWon) PrepareWinAnimations(win);
}

/// Prepares the menus for the saved game that has just been chosen.
void UpdateMenusFromSlot(const SaveSlot& slot) {
    UiTipsCollectionController::Init();        // fills the book of tips
    TutLevelSelectController::HideBtns();      // the map will only show the buttons that this game has unlocked
    UiUpgradeController::ShowToolTips(false);  // hides the hints that explain to new players how to buy upgrades
    UiLevelDetailController::OriDifficulty(slot.lastDifficulty);  // the difficulty that the player chose last
    // Replaces the upgrades of the game that was played before. When the upgrade screen opens, it locks those for units
    // that the player has not met yet.
    UpgradeFacilityManager::Init(slot.upgradeFacilityInfo, /*lockUnmetClasses=*/false);
    RestoreUnseenWin(slot);
}

void StoreMenuDataInSlot(SaveSlot& slot, bool includeUpgrade) {
    if (auto* upgrades = UpgradeFacilityManager::Instance(); upgrades && includeUpgrade)
        slot.upgradeFacilityInfo = upgrades->GetSaveData();
    slot.lastDifficulty = UiLevelDetailController::OriDifficulty();
}

void ResetBooks() {
    UiUnitCollectionController::Init();
    UiEnemyCollectionController::Init();
}

[[maybe_unused]] const bool areHandlersAdded = [] {
    Saves::onSlotChosen.Add(UpdateMenusFromSlot);
    Saves::onSaving.Add(StoreMenuDataInSlot);
    Saves::onResetCollections.Add(ResetBooks);
    Saves::onRevealCollectionEntries.Add(UiUnitCollectionController::CheckCompletedLevel);
    Saves::onRevealCollectionEntries.Add(UiEnemyCollectionController::CheckCompletedLevel);
    Saves::onBattleWon.Add(PrepareWinAnimations);
    return true;
}();
}  // namespace
