#pragma once

#include "engine/Engine.h"

/// The button of a save slot. The slot's panel does what there is to do.
class GameSlotButton : public Behaviour {
public:
    void OnClick() {}
    DESCRIBE(GameSlotButton, (), OnClick)
};

/// An object whose looks were settled when it was made.
class BakedRendererController : public Behaviour {
    DESCRIBE(BakedRendererController, ())
};
