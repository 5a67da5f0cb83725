#pragma once

#include "engine/Engine.h"

/// Stands beside the other managers of the root. Quests live in the save data, so it has nothing to do.
class QuestHandler : public Behaviour {
    DESCRIBE(QuestHandler, ())
};
