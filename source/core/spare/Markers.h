#pragma once

#include "engine/Engine.h"

// Marks that a scene or layout may leave on an object. They do nothing themselves.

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

/// A label whose words change. Labels notice that themselves and lay themselves out anew.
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
