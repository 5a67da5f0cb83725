#include <algorithm>

#include "battle_ui/TutorialPopups.h"
#include "battle_ui/UiCardUnlockController.h"
#include "battle_ui/UiGameController.h"
#include "battle_ui/UiInfoBarController.h"
#include "battlefield/GameController.h"
#include "units/PlayerController.h"

namespace {
using PanelType = Panel::PanelType;
// Panels that need the player's full attention. While one of them is open, the others have to wait.
constexpr PanelType EXCLUSIVE_PANELS[] = {PanelType::CardUnlock, PanelType::Tutorial, PanelType::Setting,
                                          PanelType::GameOver};

/// Whether the selected unit is gaining a level, or the player is holding the card of its next level.
bool LevelUpIsInProgress() {
    return PlayerController::FollowersAreLevellingUp() || UiInfoBarController::UpgradeIsSelected();
}
}  // namespace

/// Whether the panel cannot open because the battle is over. Only the panels that show the result open then.
bool UiGameController::IsBlockedByBattleEnd(PanelType type) {
    using enum PanelType;
    const bool belongsToResult = type == GameOver || type == BlackScreen || type == Main;
    return !belongsToResult && GameController::HasEnded();
}

bool UiGameController::CanOpenPanel(PanelType type) {
    if (IsBlockedByBattleEnd(type)) return false;
    // The pause panel also opens during a level-up.
    if (type != PanelType::Setting && LevelUpIsInProgress()) return false;
    return std::ranges::none_of(EXCLUSIVE_PANELS, &UiGameController::PanelIsOpen);
}

/// Opens cards and popups that had to wait. Called in every frame, so that no panel has to report that it has closed.
void UiGameController::OpenWaitingPanels() {
    UiCardUnlockController::CheckQueue();
    // Without a battle there are no popups to look for.
    if (GameController::IsActive()) TutorialPopups::OpenPopupTutorialQueue();
}
