#include "menus/RecruitPanel.h"

#include "core/MainController.h"
#include "menus/RecruitCard.h"
#include "persistence/Progress.h"
#include "persistence/SaveDataController.h"
#include "persistence/UnlockQueries.h"

DESCRIBED_BEHAVIOUR(RecruitPanel);

namespace {
/// Who costs nothing belongs to a new game already, but nobody can call him before his level is won.
bool HasCome(const GameData::UnitRecruit& recruit) {
    if (Progress::IsOwnedByAll(recruit) && !ZemHelper::IsLevelComplete(recruit.unlockedBy)) return false;
    return SaveDataController::GetUnlockedUnitRecruit(recruit.classType);
}
}  // namespace

void RecruitPanel::Init() {
    int count = 0;
    for (const GameData::UnitRecruit& recruit : MainController::GameData()->unitRecruits)
        if (HasCome(recruit)) Card(count++)->Get<RecruitCard>()->UnitRecruit(recruit.classType);
    ShowCards(count);
    noCardsMsg->Active(count == 0);
}

RecruitCard* RecruitPanel::GetRecruitCard(PlayerClassType classType) const {
    for (RecruitCard* card : object->AllBelow<RecruitCard>(Inactive::Include))
        if (card->object->Active() && card->UnitRecruit() == classType) return card;
    return nullptr;
}
