#pragma once

#include "engine/data/Describe.h"
#include "engine/scene/Behaviour.h"

/// Lays its object's children out in cells: from the left to the right, or downwards, in their order.
class UIGrid : public Behaviour {
public:
    NESTED_ENUM(Arrangement, Horizontal, Vertical)

    Arrangement arrangement = Arrangement::Horizontal;
    /// Cells in a line before the next begins; 0 for one endless line.
    int maxPerLine = 0;
    float cellWidth = 200, cellHeight = 200;
    /// Inactive children take no cell.
    bool hideInactive = true;
    DESCRIBE(UIGrid, (), arrangement, maxPerLine, cellWidth, cellHeight, hideInactive, Reposition)

    void Reposition();

    void OnStarted() override;
};
