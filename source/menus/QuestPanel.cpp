#include "menus/QuestPanel.h"

#include "core/MainController.h"
#include "engine/interface/Interface.h"
#include "menus/QuestCard.h"
#include "persistence/SaveDataController.h"

DESCRIBED_BEHAVIOUR(QuestPanel);

/// Shows a card for each unlocked quest whose reward has not been claimed, or a message if there are none.
void QuestPanel::Init() {
    int count = 0;
    for (const auto& quest : SaveDataController::UnlockedQuests()) {
        if (quest->claimed) continue;
        if (!MainController::GetQuest(quest->id)) continue;  // this version of the game no longer has the quest
        CardObject(count++)->Get<QuestCard>()->AssignedQuest(quest->id);
    }
    ShowFirstCards(count);  // hides the cards that are not needed now
    EnableNoQuestMsg(count == 0);
}

void QuestPanel::Close() {
    for (QuestCard* card : object->AllBelow<QuestCard>(Inactive::Include))
        if (card->object->Active()) card->DisableCard();
}

QuestCard* QuestPanel::GetCardWithQuest(const std::string& id) const {
    for (QuestCard* card : object->AllBelow<QuestCard>(Inactive::Include))
        if (card->object->Active() && card->AssignedQuest() == id) return card;
    return nullptr;
}

void QuestPanel::UnuseQuestCard(const QuestCard* card) { card->object->Active(false); }

void QuestPanel::Reposition() {
    if (panel) panel->uiGrid->Reposition();
}

void QuestPanel::EnableNoQuestMsg(bool shouldShow) { noCardsMsg->Active(shouldShow); }
