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

/// A unit gains a level, or the player holds the card for it.
bool LevelIsBought() { return PlayerController::FollowersAreLevellingUp() || UiInfoBarController::UpgradeIsSelected(); }
}  // namespace

/// Once the battle is over there is only its result, and the dark behind it.
bool UiGameController::ComesTooLate(PanelType type) {
    using enum PanelType;
    const bool belongsToEnd = type == GameOver || type == BlackScreen || type == Main;
    return !belongsToEnd && GameController::HasEnded();
}

bool UiGameController::MayOpen(PanelType window) {
    if (ComesTooLate(window)) return false;
    // Whoever wants a pause wants it now.
    if (window != PanelType::Setting && LevelIsBought()) return false;
    return std::ranges::none_of(STAND_ALONE, &UiGameController::PanelIsOpen);
}

/// Nobody has to say that a window has closed, so none can be forgotten.
void UiGameController::LetNextIn() {
    UiCardUnlockController::CheckQueue();
    if (GameController::IsActive()) TutorialPopups::OpenPopupTutorialQueue();  // else it is sought in vain
}
