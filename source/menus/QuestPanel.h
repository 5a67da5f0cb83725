#pragma once

#include "menus/TavernCards.h"

class QuestCard;

/// The quests that are open, those with a reward to fetch first.
class QuestPanel : public TavernCards {
public:
    /// Hangs them up anew. What has been claimed stays until then.
    void Init();
    /// Takes all of them down.
    void Close() { ShowCards(0); }
    /// None if it does not hang there.
    QuestCard* GetCardWithQuest(const std::string& id) const;

private:
    DESCRIBE(QuestPanel, (TavernCards))
};
