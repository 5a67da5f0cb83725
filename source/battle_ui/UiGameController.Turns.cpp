#include <algorithm>

#include "battle_ui/TutorialPopups.h"
#include "battle_ui/UiCardUnlockController.h"
#include "battle_ui/UiGameController.h"
#include "battle_ui/UiInfoBarController.h"
#include "battlefield/GameController.h"
#include "units/PlayerController.h"

namespace {
using PanelType = Panel::PanelType;
constexpr PanelType EXCLUSIVE_PANELS[] = {PanelType::CardUnlock, PanelType::Tutorial, PanelType::Setting,
                                          PanelType::GameOver};

/// Whether a unit gains a level, or the player holds the card of a unit's next level.
bool LevelUpIsInProgress() {
    return PlayerController::FollowersAreLevellingUp() || UiInfoBarController::UpgradeIsSelected();
}
}  // namespace

/// Whether the battle is over and the overlay does not belong to its result.
bool UiGameController::IsBlockedByBattleEnd(PanelType type) {
    using enum PanelType;
    const bool belongsToResult = type == GameOver || type == BlackScreen || type == Main;
    return !belongsToResult && GameController::HasEnded();
}

bool UiGameController::CanOpenPanel(PanelType type) {
    if (IsBlockedByBattleEnd(type)) return false;
    // A pause has to open at once.
    if (type != PanelType::Setting && LevelUpIsInProgress()) return false;
    return std::ranges::none_of(EXCLUSIVE_PANELS, &UiGameController::PanelIsOpen);
}

/// Opens waiting cards and popups. It checks in every frame, so that no window has to report that it has closed.
void UiGameController::OpenWaitingPanels() {
    UiCardUnlockController::CheckQueue();
    if (GameController::IsActive()) TutorialPopups::OpenPopupTutorialQueue();  // otherwise searches the scene in vain
}
