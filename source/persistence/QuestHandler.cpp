#include "persistence/QuestHandler.h"

#include "engine/data/DescribedBehaviour.h"

DESCRIBED_BEHAVIOUR(QuestHandler);
