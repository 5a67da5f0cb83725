#pragma once

#include "engine/Engine.h"

/// A placeholder beside the other managers of the root object. It does nothing, because SaveDataController manages the
/// quests.
class QuestHandler : public Behaviour {
    DESCRIBE(QuestHandler, ())
};
