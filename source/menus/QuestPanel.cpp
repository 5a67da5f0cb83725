#include "menus/QuestPanel.h"

#include "core/MainController.h"
#include "menus/QuestCard.h"
#include "persistence/SaveDataController.h"

DESCRIBED_BEHAVIOUR(QuestPanel);

void QuestPanel::Init() {
    int count = 0;
    for (const auto& quest : SaveDataController::UnlockedQuests())
        if (!quest->claimed && MainController::GetQuest(quest->id))
            Card(count++)->Get<QuestCard>()->AssignedQuest(quest->id);
    ShowCards(count);
}

QuestCard* QuestPanel::GetCardWithQuest(const std::string& id) const {
    for (QuestCard* card : object->AllBelow<QuestCard>(Inactive::Include))
        if (card->object->Active() && card->AssignedQuest() == id) return card;
    return nullptr;
}
