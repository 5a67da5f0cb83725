/*
 * The behaviour's whole logic sits inline in its header.
 */
#include "menus/spare/MapDragOn.h"

DESCRIBED_BEHAVIOUR(MapDragOn);
