#pragma once

#include "menus/TavernCards.h"

class QuestCard;

/// The tavern page with the open quests. Those with a reward to claim come first.
class QuestPanel : public TavernCards {
public:
    inline static Ref<QuestPanel> panel;

    /// Creates the row of cards again. Claimed quests stay visible until then.
    void Init();
    /// Removes all cards.
    void Close();
    /// Returns the card that shows this quest, or null.
    QuestCard* GetCardWithQuest(const std::string& id) const;
    /// Hides a card, so that another quest can use it.
    static void UnuseQuestCard(const QuestCard* card);
    /// Closes the gaps in the row.
    static void Reposition();
    void EnableNoQuestMsg(bool shouldShow);

    void OnCreated() override { panel = this; }

private:
    DESCRIBE(QuestPanel, (TavernCards))
};
