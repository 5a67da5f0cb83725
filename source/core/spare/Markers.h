#pragma once

#include "engine/Engine.h"

// Behaviours that only mark an object in a scene or a layout. They do nothing.

class GameSlotButton : public Behaviour {
public:
    void OnClick() {}
    DESCRIBE(GameSlotButton, (), OnClick)
};

class BakedRendererController : public Behaviour {
    DESCRIBE(BakedRendererController, ())
};

/// Has no effect: labels update themselves, so `UpdateLabel` has nothing to do.
class UILabelReupdate : public Behaviour {
public:
    void UpdateLabel() {}
    DESCRIBE(UILabelReupdate, (), UpdateLabel)
};

class BackKeyDetecter : public Behaviour {
    DESCRIBE(BackKeyDetecter, ())
};
class ColorButton : public Behaviour {
    DESCRIBE(ColorButton, ())
};
class ColorLabel : public Behaviour {
    DESCRIBE(ColorLabel, ())
};
class DataContainer : public Behaviour {
public:
    int amount = 0;
    DESCRIBE(DataContainer, (), amount)
};
