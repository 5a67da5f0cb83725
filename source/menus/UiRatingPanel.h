#pragma once

#include <string>

#include "engine/Engine.h"

/// Asks for a rating after certain levels. There is no store page to rate on yet, so it never opens.
class UiRatingPanel {
public:
    inline static Event<> onPanelClose;
    /// True if it has opened.
    static bool SetActivePanel(const std::string& /*sceneName*/) { return false; }
};
