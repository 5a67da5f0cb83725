#include "engine/interface/UIGrid.h"

#include "engine/data/DescribedBehaviour.h"
#include "engine/scene/Object.h"

DESCRIBED_BEHAVIOUR(UIGrid);

void UIGrid::OnStarted() { Reposition(); }

void UIGrid::Reposition() {
    int along = 0, line = 0;
    for (Object* child : object->Children()) {
        if (child->IsDestroyed() || (hideInactive && !child->Active())) continue;
        const int column = arrangement == Arrangement::Horizontal ? along : line;
        const int row = arrangement == Arrangement::Horizontal ? line : along;
        child->LocalPosition({float(column) * cellWidth, -float(row) * cellHeight, child->LocalPosition().z});
        if (++along == maxPerLine) {
            along = 0;
            ++line;
        }
    }
}
