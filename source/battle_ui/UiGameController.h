#pragma once

#include "engine/Engine.h"

/// One overlay of the battle interface.
struct Panel {
    NESTED_ENUM(PanelType, Main, Upgrade, UpgradeInfo, GameStart, GameOver, CardSelection, CardSelectionInactive,
                BlackScreen, Tutorial, LevelUpCard, Tut0, Setting, CardUnlock, Tut1, None)
};

/// The battle interface's overlays. There is no battle yet, so none is ever open.
class UiGameController {
public:
    static bool PanelIsOpen(Panel::PanelType) { return false; }
    static void CloseAllPanels() {}
    static void BlackScreenFadeIn() {}
};
