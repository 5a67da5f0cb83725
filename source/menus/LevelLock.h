#pragma once

#include "core/UiButtonController.h"

class UILabel;

/// The padlock of a locked level on the world map. A tap shows what unlocks the level.
class LevelLock final : public UiButtonController {
public:
    void OnClick() override;
    void OnDisabled() override;

private:
    Sequence ShowUnlockHint();

    Ref<UILabel> words;
    /// The lock that was tapped last, or null. A tap on another lock hides the text of this one.
    inline static Ref<LevelLock> lastTappedLock;
    DESCRIBE(LevelLock, (UiButtonController), words)
};
