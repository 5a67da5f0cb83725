#pragma once

#include "engine/Engine.h"

// Behaviours that only mark an object in a scene or a layout. They do nothing.

/// Marks the button of a save slot. The panel of the slot handles clicks on the button.
class GameSlotButton : public Behaviour {
public:
    void OnClick() {}
    DESCRIBE(GameSlotButton, (), OnClick)
};

/// Marks an object whose appearance never changes.
class BakedRendererController : public Behaviour {
    DESCRIBE(BakedRendererController, ())
};

/// Marks a label whose text changes. `UpdateLabel` does nothing, since labels update themselves.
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
