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

/// Called when a level was won for the first time in this mode. Makes the world map add a stamp to the level's card.
void PrepareFirstWinAnimation(UiLevelCard& card, const Saves::WonBattle& win) {
    using State = UiLevelCard::State;
    UiLevelSelectController::CanShowBackBtn(true);  // `RequestCardAnimation` below forbids this again
    // The checks of the state are only for safety. While the map is closed, no card is Completed or Challenged.
    if (card.CurrentState() == State::Challenged) return;
    if (win.mode == Saves::Mode::Story) {
        if (card.CurrentState() == State::Completed) return;
        Saves::NewLevelUnlocked(true);  // lets the map reveal the next level
        if (win.sceneName == Progress::LAST_REGULAR_LEVEL) Saves::gameIsJustCompleted(true);
    }

    card.playModeAnim = true;                        // requests the stamp
    UiLevelCard::LevelWithUnseenWin(win.sceneName);  // remembered even if the game is closed before the map opens
    RequestCardAnimation();
}

/// Makes the world map show what a won battle has changed, when the map opens next.
void PrepareWinAnimations(const Saves::WonBattle& win) {
    UiLevelCard* card = UiLevelSelectController::GetLevelCard(win.sceneName);
    if (!card) return;
    if (card->currentStarCount() < win.newStars) {  // the card has not shown all stars yet
        card->playStarAnim = true;
        RequestCardAnimation();
    }
    if (win.isFirstWin) PrepareFirstWinAnimation(*card, win);
    // After the first win of a level, the map may ask questions, for example for a rating of the game. Once the story
    // is completed, a number above 0 lets the map ask after later wins, too.
    int& winsSinceLastQuestions = card->completedLevel;
    if (Saves::isGameCompleted()) ++winsSinceLastQuestions;
}

/// If the game was closed before the world map had shown a level's first win, makes the map show this win.
void RestoreUnseenWin(const SaveSlot& slot) {
    Saves::WonBattle win{.sceneName = UiLevelCard::LevelWithUnseenWin(), .isFirstWin = true};
    bool isWinSaved = false;
    // Find the latest win. `MODES` begins with the story, which is won before the challenge.
    for (const Saves::Mode mode : Progress::MODES)
        for (const Saves::Difficulty difficulty : Progress::DIFFICULTIES) {
            const auto* progress = SaveSlot::GetSceneProgress(slot.ProgressesOf(difficulty, mode), win.sceneName);
            if (!progress || !progress->isCompleted) continue;
            isWinSaved = true;
            win.mode = mode;
            const bool addsStars = mode == Saves::Mode::Story;
            win.newStars = addsStars ? std::max(win.newStars, progress->stars) : 0;
        }
    if (isWinSaved) PrepareWinAnimations(win);
}

/// Prepares the menus for the saved game that has just been chosen.
void UpdateMenusFromSlot(const SaveSlot& slot) {
    UiTipsCollectionController::Init();        // fills the book of tips
    TutLevelSelectController::HideBtns();      // the map will only show the buttons that this game has unlocked
    UiUpgradeController::ShowToolTips(false);  // hides the hint that shows new players where to spend stars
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
