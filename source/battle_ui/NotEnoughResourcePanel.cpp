/*
 * Holds only the engine's macro for this panel, whose methods are defined in the header.
 */
#include "battle_ui/NotEnoughResourcePanel.h"

DESCRIBED_BEHAVIOUR(NotEnoughResourcePanel);
