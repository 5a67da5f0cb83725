#include "core/Markers.h"

#include "engine/data/DescribedBehaviour.h"

DESCRIBED_BEHAVIOUR(GameSlotButton);
DESCRIBED_BEHAVIOUR(BakedRendererController);
