#pragma once

/// The pause panel of a battle. There is no battle to pause yet.
class UiSettingController {
public:
    static void Open() {}
};
