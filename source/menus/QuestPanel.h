#pragma once

#include "menus/TavernCards.h"

/// The quests that are open, those with a reward to fetch first.
class QuestPanel : public TavernCards {
public:
    /// Hangs them up anew. What has been claimed stays until then.
    void Init();

private:
    DESCRIBE(QuestPanel, (TavernCards))
};
