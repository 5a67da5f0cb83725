#pragma once

#include "menus/TavernCards.h"

class QuestCard;

/// The quests that are open, those with a reward to fetch first.
class QuestPanel : public TavernCards {
public:
    inline static Ref<QuestPanel> panel;

    /// Hangs them up anew. What has been claimed stays until then.
    void Init();
    /// Takes all of them down.
    void Close();
    /// None if it does not hang there.
    QuestCard* GetCardWithQuest(const std::string& id) const;
    /// Keeps a card for the quests to come.
    static void UnuseQuestCard(const QuestCard* card);
    /// Closes the gaps.
    static void Reposition();
    void EnableNoQuestMsg(bool enable);

    void OnCreated() override { panel = this; }

private:
    DESCRIBE(QuestPanel, (TavernCards))
};
