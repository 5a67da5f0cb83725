#include "engine/interface/UIGrid.h"

#include "engine/data/DescribedBehaviour.h"
#include "engine/scene/Object.h"

DESCRIBED_BEHAVIOUR(UIGrid);

void UIGrid::OnStarted() { Reposition(); }

/// Places each child in its cell. Rows begin at the left, and columns at the top.
void UIGrid::Reposition() {
    int indexInLine = 0, lineIndex = 0;
    for (Object* child : object->Children()) {
        if (child->IsDestroyed() || (hideInactive && !child->Active())) continue;
        const int column = arrangement == Arrangement::Horizontal ? indexInLine : lineIndex;
        const int row = arrangement == Arrangement::Horizontal ? lineIndex : indexInLine;
        child->LocalPosition({float(column) * cellWidth, -float(row) * cellHeight, child->LocalPosition().z});
        if (++indexInLine == maxPerLine) {  // never happens if `maxPerLine` is 0
            indexInLine = 0;
            ++lineIndex;
        }
    }
}
