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
    const bool isStoryWin = win.mode == Saves::Mode::Story;

    // If the card already has the stamp, there is nothing to animate, and the map shows its back button at once.
    UiLevelSelectController::CanShowBackBtn(true);
    const bool hasChallengeStamp = card.CurrentState() == State::Challenged;
    const bool hasStoryStamp = card.CurrentState() == State::Completed;
    if (hasChallengeStamp || (isStoryWin && hasStoryStamp)) return;

    // Let the map reveal the levels that a win in the story unlocks.
    if (isStoryWin) {
        Saves::NewLevelUnlocked(true);
        if (win.sceneName == Progress::LAST_REGULAR_LEVEL) Saves::gameIsJustCompleted(true);
    }

    // Request the stamp. Now the map has to hide its back button until the animation is over.
    card.playModeAnim = true;
    UiLevelCard::LevelWithUnseenWin(win.sceneName);  // remembered even if the game is closed before the map opens
    RequestCardAnimation();
}

/// Tells the world map what it has to animate after a won battle, when it opens next: new stars, and a stamp on the
/// level's card for the first win.
void PrepareWinAnimations(const Saves::WonBattle& win) {
    UiLevelCard* card = UiLevelSelectController::GetLevelCard(win.sceneName);
    if (!card) return;

    const bool hasNewStars = win.newStars > card->currentStarCount();  // more than the card shows
    if (hasNewStars) {
        card->playStarAnim = true;
        RequestCardAnimation();
    }
    if (win.isFirstWin) PrepareFirstWinAnimation(*card, win);

    // Once the player has completed the story, count his wins in this level. The map uses this number to decide whether
    // it asks him to rate the game.
    int& winCount = card->completedLevel;
    if (Saves::isGameCompleted()) ++winCount;
}

/// If the game was closed before the world map had shown a level's first win, makes the map show this win.
void RestoreUnseenWin(const SaveSlot& slot) {
    // The level's name is empty if there is no such win. The loops below then find nothing.
    Saves::WonBattle latestWin{.sceneName = UiLevelCard::LevelWithUnseenWin(), .isFirstWin = true};

    // Find the latest first win. A win in the story unlocks the level's challenge, so the first win in the challenge is
    // always the later one. `MODES` has the same order: first the story, then the challenge.
    bool isLevelWon = false;
    for (const Saves::Mode mode : Progress::MODES)
        for (const Saves::Difficulty difficulty : Progress::DIFFICULTIES) {
            const auto* progress = SaveSlot::GetSceneProgress(slot.ProgressesOf(difficulty, mode), latestWin.sceneName);
            if (!progress || !progress->isCompleted) continue;
            isLevelWon = true;
            latestWin.mode = mode;
            // Only wins in the story add stars. The best difficulty counts.
            const bool addsStars = mode == Saves::Mode::Story;
            latestWin.newStars = addsStars ? std::max(latestWin.newStars, progress->stars) : 0;
        }
    if (isLevelWon) PrepareWinAnimations(latestWin);
}

/// Prepares the menus for the saved game that the player has just chosen.
void UpdateMenusFromSlot(const SaveSlot& slot) {
    UiTipsCollectionController::Init();        // fills the book of tips
    TutLevelSelectController::HideBtns();      // the map will show the buttons that this game has unlocked
    UiUpgradeController::ShowToolTips(false);  // a hint for new players
    UiLevelDetailController::OriDifficulty(slot.lastDifficulty);  // the difficulty that the player chose last

    // Load the upgrades that the player has bought. `lockUnmetClasses` only matters on the upgrade screen, which calls
    // `Init` again with true when it opens.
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
