#pragma once

#include "core/UiButtonController.h"

class UILabel;

/// A padlock on the world map, where the card of a level will be. Whoever taps it reads what opens it.
class LevelLock final : public UiButtonController {
public:
    void OnClick() override;
    void OnDisabled() override;

private:
    Sequence Tell();

    Ref<UILabel> words;
    inline static Ref<LevelLock> telling;  // one at a time: they stand close together
    DESCRIBE(LevelLock, (UiButtonController), words)
};
