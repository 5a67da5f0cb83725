/*
 * Has one `DESCRIBED_BEHAVIOUR` line for each behaviour class that `Markers.h` declares.
 */
#include "core/spare/Markers.h"

DESCRIBED_BEHAVIOUR(GameSlotButton);
DESCRIBED_BEHAVIOUR(BakedRendererController);
DESCRIBED_BEHAVIOUR(UILabelReupdate);
DESCRIBED_BEHAVIOUR(BackKeyDetecter);
DESCRIBED_BEHAVIOUR(ColorButton);
DESCRIBED_BEHAVIOUR(ColorLabel);
DESCRIBED_BEHAVIOUR(DataContainer);
