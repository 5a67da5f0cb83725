/*
 * Holds the engine's description macros for two behaviours that contain no logic.
 */
#include "core/Markers.h"

DESCRIBED_BEHAVIOUR(GameSlotButton);
DESCRIBED_BEHAVIOUR(BakedRendererController);
