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
    inline static Ref<LevelLock> lastTappedLock;  // the lock whose text may still be visible; null at first
    DESCRIBE(LevelLock, (UiButtonController), words)
};
