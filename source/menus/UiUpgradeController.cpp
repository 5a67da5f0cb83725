#include "menus/UiUpgradeController.h"

#include "core/Helper.h"
#include "core/MainController.h"
#include "core/UiAtlasManager.h"
#include "core/UiButtonController.h"
#include "core/UiMenuController.h"
#include "core/UiOpenCloseController.h"
#include "engine/input/Input.h"
#include "menus/UiLevelSelectController.h"

DESCRIBED_BEHAVIOUR(UiUpgradeController);

namespace {
constexpr AtlasPath ATLASES[] = {UiAtlasManager::SHARED_BG, UiAtlasManager::UPGRADE_UNIT_PATH};
constexpr float OPENS_FROM = 0.7f;
constexpr float CLOSE_TIME = 0.2f;
}  // namespace

Ref<UiUpgradeController> UiUpgradeController::uiUpgrade;

void UiUpgradeController::OnCreated() {
    uiUpgrade = this;
    ShowToolTips(false);
}

void UiUpgradeController::OnEnabled() { exitBtn->onButtonClick.Add(this, &UiUpgradeController::OnExitBtnClick); }

void UiUpgradeController::OnDisabled() {
    exitBtn->onButtonClick.Remove(this, &UiUpgradeController::OnExitBtnClick);
    // Also when somebody else has closed the panel.
    isExiting = false;
}

void UiUpgradeController::OnFrame() {
    if (Input::BackDown() && UiMenuController::PanelIsOpen(MenuPanel::Type::Upgrade)) OnExitBtnClick();
}

void UiUpgradeController::ShowToolTips(bool isShow) {
    if (!uiUpgrade) return;
    for (Object* toolTip : uiUpgrade->toolTips) Helper::SetActive(toolTip, isShow);
}

void UiUpgradeController::Open() {
    // The panel itself is still switched off, so somebody who is not runs its opening.
    if (uiUpgrade) UiAtlasManager::Instance()->Start(uiUpgrade->OpenSequence());
}

Sequence UiUpgradeController::OpenSequence() {
    co_await UiAtlasManager::LoadAtlases(ATLASES);

    uiContainer->LocalScale(vec3(OPENS_FROM));
    UiMenuController::OpenPanel(MenuPanel::Type::Upgrade, true, true);
    UiOpenCloseController::Open(uiContainer, vec3(1));
}

void UiUpgradeController::OnExitBtnClick() {
    if (isExiting) return;
    isExiting = true;
    MainController::GenericTapSFX(0);
    UiOpenCloseController::Close(uiContainer, CLOSE_TIME, object, "Exit", true);
    UiLevelSelectController::ShowCurrencyContainers(true);
    UiLevelSelectController::UpdateUpgradeAlert();
}

void UiUpgradeController::Exit() {
    UiAtlasManager::UnloadAtlases(ATLASES);
    UiMenuController::OpenPanel(MenuPanel::Type::Upgrade, false, true);
    UiLevelSelectController::Open();
}
