#pragma once

#include "core/Singleton.h"

/// Asks the player for a rating.
class UIRatingPanel2 : public Singleton<UIRatingPanel2> {
public:
    Event<> onPanelClose;
};
