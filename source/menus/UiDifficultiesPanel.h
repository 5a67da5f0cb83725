#pragma once

#include <string>

#include "engine/Engine.h"

/// Asks how the game's pace felt. It has no questions yet, so it never opens.
class UiDifficultiesPanel {
public:
    inline static Event<> onPanelClose;
    /// True if it has opened.
    static bool Open(const std::string& /*levelName*/) { return false; }
};
