#pragma once

#include "menus/UiWorldMapDrag.h"

/// Holds the map still while its object is active.
class MapDragOn : public Behaviour {
public:
    void OnEnabled() override { UiWorldMapDrag::CanDrag(false); }
    void OnDisabled() override { UiWorldMapDrag::CanDrag(true); }
    DESCRIBE(MapDragOn, ())
};
