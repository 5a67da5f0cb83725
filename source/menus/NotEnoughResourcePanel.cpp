/*
 * Gives the static `panel`, shared by all instances, its single definition.
 */
#include "menus/NotEnoughResourcePanel.h"

DESCRIBED_BEHAVIOUR(NotEnoughResourcePanel);

Ref<NotEnoughResourcePanel> NotEnoughResourcePanel::panel;
