// What the screens of the menu show of the saved game, and what they add to it. The saved game knows none of them.

#include "core/MainController.h"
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

void ShowSlot(const SaveSlot& slot) {
    UiTipsCollectionController::Init();
    TutLevelSelectController::HideBtns();
    UiUpgradeController::ShowToolTips(false);
    UiLevelDetailController::OriDifficulty(slot.lastDifficulty);
    // A new game begins with a battle, before the map has opened.
    UpgradeFacilityManager::Init(slot.upgradeFacilityInfo, false);
}

void AddToSlot(SaveSlot& slot, bool includeUpgrade) {
    if (auto* upgrades = UpgradeFacilityManager::Instance(); upgrades && includeUpgrade)
        slot.upgradeFacilityInfo = upgrades->GetSaveData();
    slot.lastDifficulty = UiLevelDetailController::OriDifficulty();
}

void EmptyBooks() {
    UiUnitCollectionController::Init();
    UiEnemyCollectionController::Init();
}

/// The world map plays the card's animation when it opens next, and only then lets the player go.
void AnnounceCardAnimation() {
    UiLevelSelectController::CanShowBackBtn(false);
    UiLevelSelectController::HasLevelCardAnim(true);
}

void ShowFirstWin(UiLevelCard& card, const std::string& sceneName) {
    using State = UiLevelCard::State;
    UiLevelSelectController::CanShowBackBtn(true);
    if (card.CurrentState() == State::Challenged) return;
    if (MainController::Mode() == Saves::Mode::Story) {
        if (card.CurrentState() == State::Completed) return;
        Saves::NewLevelUnlocked(true);
        if (sceneName == Progress::LAST_REGULAR_LEVEL) Saves::gameIsJustCompleted(true);
    }
    card.playModeAnim = true;
    AnnounceCardAnimation();
}

void ShowWin(const Saves::Win& win) {
    UiLevelCard* card = UiLevelSelectController::GetLevelCard(win.sceneName);
    if (!card) return;
    if (card->currentStarCount() < win.newStars) {
        card->playStarAnim = true;
        AnnounceCardAnimation();
    }
    if (win.isFirst) ShowFirstWin(*card, win.sceneName);
    if (Saves::isGameCompleted()) ++card->completedLevel;
}

[[maybe_unused]] const bool listens = [] {
    Saves::onChosen.Add(ShowSlot);
    Saves::onSaving.Add(AddToSlot);
    Saves::onCompletedNone.Add(EmptyBooks);
    Saves::onCompletedLevel.Add(UiUnitCollectionController::CheckCompletedLevel);
    Saves::onCompletedLevel.Add(UiEnemyCollectionController::CheckCompletedLevel);
    Saves::onWin.Add(ShowWin);
    return true;
}();
}  // namespace
