#pragma once

#include "menus/UiWorldMapDrag.h"

/// Despite its name, prevents the player from dragging the map while its object is active.
class MapDragOn : public Behaviour {
public:
    void OnEnabled() override { UiWorldMapDrag::CanDrag(false); }
    void OnDisabled() override { UiWorldMapDrag::CanDrag(true); }
    DESCRIBE(MapDragOn, ())
};
