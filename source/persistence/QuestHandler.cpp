/*
 * Applies `DESCRIBED_BEHAVIOUR` to QuestHandler, and contains no method bodies.
 */
#include "persistence/QuestHandler.h"

DESCRIBED_BEHAVIOUR(QuestHandler);
