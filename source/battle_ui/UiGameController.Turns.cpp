#include <algorithm>

#include "battle_ui/TutorialPopups.h"
#include "battle_ui/UiCardUnlockController.h"
#include "battle_ui/UiGameController.h"
#include "battle_ui/UiInfoBarController.h"
#include "battlefield/GameController.h"
#include "units/PlayerController.h"

namespace {
using PanelType = Panel::PanelType;
constexpr PanelType STAND_ALONE[] = {PanelType::CardUnlock, PanelType::Tutorial, PanelType::Setting,
                                     PanelType::GameOver};

/// Whether a unit gains a level, or the player holds the card of a unit's next level.
bool LevelIsBought() { return PlayerController::FollowersAreLevellingUp() || UiInfoBarController::UpgradeIsSelected(); }
}  // namespace

/// Whether the battle is over and the overlay does not belong to its result.
bool UiGameController::ComesTooLate(PanelType type) {
    using enum PanelType;
    const bool belongsToEnd = type == GameOver || type == BlackScreen || type == Main;
    return !belongsToEnd && GameController::HasEnded();
}

bool UiGameController::MayOpen(PanelType window) {
    if (ComesTooLate(window)) return false;
    // A pause has to open at once.
    if (window != PanelType::Setting && LevelIsBought()) return false;
    return std::ranges::none_of(STAND_ALONE, &UiGameController::PanelIsOpen);
}

/// Opens waiting cards and popups. It checks in every frame, so that no window has to report that it has closed.
void UiGameController::LetNextIn() {
    UiCardUnlockController::CheckQueue();
    if (GameController::IsActive()) TutorialPopups::OpenPopupTutorialQueue();  // otherwise searches the scene in vain
}
