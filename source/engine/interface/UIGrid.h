#pragma once

#include "engine/data/Describe.h"
#include "engine/scene/Behaviour.h"

/// Arranges its object's children in cells, in their order, from left to right or downwards.
class UIGrid : public Behaviour {
public:
    NESTED_ENUM(Arrangement, Horizontal, Vertical)

    Arrangement arrangement = Arrangement::Horizontal;
    /// The number of cells in a row, or in a column if the arrangement is vertical. 0 puts all cells into one.
    int maxPerLine = 0;
    float cellWidth = 200, cellHeight = 200;
    /// Whether inactive children are left out.
    bool hideInactive = true;
    DESCRIBE(UIGrid, (), arrangement, maxPerLine, cellWidth, cellHeight, hideInactive, Reposition)

    void Reposition();

    void OnStarted() override;
};
