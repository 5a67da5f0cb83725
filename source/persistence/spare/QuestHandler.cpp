/*
 * Contains nothing but the macro call for the empty behaviour `QuestHandler`.
 */
#include "persistence/spare/QuestHandler.h"

DESCRIBED_BEHAVIOUR(QuestHandler);
