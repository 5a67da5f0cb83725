#pragma once

#include "menus/UiWorldMapDrag.h"

/// Despite its name, switches dragging off: while this behaviour is enabled, the player cannot drag the world map.
class MapDragOn : public Behaviour {
public:
    void OnEnabled() override { UiWorldMapDrag::CanDrag(false); }
    void OnDisabled() override { UiWorldMapDrag::CanDrag(true); }
    DESCRIBE(MapDragOn, ())
};
