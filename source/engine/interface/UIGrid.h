#pragma once

#include "engine/data/Describe.h"
#include "engine/scene/Behaviour.h"

/// Arranges the children of its object in a grid of equal cells. `arrangement` tells whether the second child is placed
/// beside the first one or below it.
class UIGrid : public Behaviour {
public:
    NESTED_ENUM(Arrangement, Horizontal, Vertical)

    Arrangement arrangement = Arrangement::Horizontal;
    /// The number of children in a row, or in a column if the arrangement is vertical. With 0 there is only one line.
    int maxPerLine = 0;
    float cellWidth = 200, cellHeight = 200;
    /// If true, inactive children get no cell.
    bool hideInactive = true;
    DESCRIBE(UIGrid, (), arrangement, maxPerLine, cellWidth, cellHeight, hideInactive, Reposition)

    void Reposition();

    void OnStarted() override;
};
