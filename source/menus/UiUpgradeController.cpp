/*
 * Connects the upgrade screen to `MapScreen`: static calls go through `uiUpgrade` and do nothing
 * until `OnCreated` sets it, and leaving the screen updates the upgrade alert of the level
 * selection.
 */
#include "menus/UiUpgradeController.h"

#include "core/Helper.h"
#include "core/UiButtonController.h"
#include "menus/UiLevelSelectController.h"

DESCRIBED_BEHAVIOUR(UiUpgradeController);

namespace {
constexpr AtlasPath UPGRADE_ATLASES[] = {UiAtlasManager::SHARED_BG, UiAtlasManager::UPGRADE_UNIT_PATH};
}  // namespace

UiUpgradeController::UiUpgradeController() : MapScreen(MenuPanel::Type::Upgrade, UPGRADE_ATLASES) {}

void UiUpgradeController::OnCreated() {
    uiUpgrade = this;
    exitBtn->onButtonClick.Add(this, &UiUpgradeController::OnExitBtnClick);
    // Must come after `uiUpgrade` is set, because the static method returns early while that is
    // null, and the hints would keep their state.
    ShowToolTips(/*shouldShow=*/false);
}

void UiUpgradeController::ShowToolTips(bool shouldShow) {
    if (!uiUpgrade) return;
    for (Object* toolTip : uiUpgrade->toolTips) Helper::SetActive(toolTip, shouldShow);
}

void UiUpgradeController::Open() {
    if (uiUpgrade) uiUpgrade->Show();
}

void UiUpgradeController::OnLeaving() { UiLevelSelectController::UpdateUpgradeAlert(); }
