#pragma once

#include "menus/TavernCards.h"

class QuestCard;

/// The tavern page with a card for each open quest. Quests with a reward to claim come first.
class QuestPanel : public TavernCards {
public:
    inline static Ref<QuestPanel> panel;

    /// Shows a card for each quest whose reward has not been claimed. When the player claims a reward, the card of the
    /// quest stays until `Init` is called again.
    void Init();
    /// Hides all cards.
    void Close();
    /// Returns the card that shows this quest, or null.
    QuestCard* GetCardWithQuest(const std::string& id) const;
    /// Hides a card. The gap in the row stays until `Reposition` is called.
    static void UnuseQuestCard(const QuestCard* card);
    /// Closes the gaps that hidden cards have left in the row.
    static void Reposition();
    void EnableNoQuestMsg(bool shouldShow);

    void OnCreated() override { panel = this; }

private:
    DESCRIBE(QuestPanel, (TavernCards))
};
