#pragma once

#include "engine/Engine.h"

/// An empty class that does nothing. SaveDataController manages the quests.
class QuestHandler : public Behaviour {
    DESCRIBE(QuestHandler, ())
};
