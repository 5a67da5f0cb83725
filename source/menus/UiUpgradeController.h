#pragma once

#include <vector>

#include "core/CachedTransformObject.h"

class UiButtonController;

/// The screen where stars buy upgrades. It opens over the world map.
class UiUpgradeController : public CachedTransformObject {
public:
    static Ref<UiUpgradeController> uiUpgrade;

    static void Open();
    /// What tells newcomers what to do here.
    static void ShowToolTips(bool isShow);

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    Sequence OpenSequence();
    void OnExitBtnClick();
    void Exit();

    Ref<UiButtonController> exitBtn;
    Ref<Object> uiContainer;
    std::vector<Ref<Object>> toolTips;
    bool isExiting = false;
    DESCRIBE(UiUpgradeController, (CachedTransformObject), exitBtn, uiContainer, toolTips, isExiting, Exit)
};
