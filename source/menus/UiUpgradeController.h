#pragma once

#include <vector>

#include "menus/MapScreen.h"

class UiButtonController;

/// The screen where the player buys upgrades for stars. It opens over the world map.
class UiUpgradeController : public MapScreen {
public:
    UiUpgradeController();

    inline static Ref<UiUpgradeController> uiUpgrade;

    static void Open();
    /// Shows or hides the hints that explain to a new player how to buy upgrades.
    static void ShowToolTips(bool shouldShow);

    void OnCreated() override;

private:
    void OnLeaving() override;
    void OnExitBtnClick() { Leave(); }

    Ref<UiButtonController> exitBtn;
    std::vector<Ref<Object>> toolTips;
    DESCRIBE(UiUpgradeController, (MapScreen), exitBtn, toolTips)
};
