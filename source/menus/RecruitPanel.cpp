#include "menus/RecruitPanel.h"

#include "core/MainController.h"
#include "menus/RecruitCard.h"
#include "persistence/Progress.h"
#include "persistence/SaveDataController.h"
#include "persistence/UnlockQueries.h"

DESCRIBED_BEHAVIOUR(RecruitPanel);

namespace {
/// Units that cost nothing belong to the player from the start. But they are hidden until the level `unlockedBy` is
/// won, because no earlier level allows them.
bool IsShownInTavern(const GameData::UnitRecruit& recruit) {
    if (Progress::IsOwnedFromStart(recruit) && !ZemHelper::IsLevelComplete(recruit.unlockedBy)) return false;
    return SaveDataController::GetUnlockedUnitRecruit(recruit.classType);
}
}  // namespace

void RecruitPanel::Init() {
    int count = 0;
    for (const GameData::UnitRecruit& recruit : MainController::GameData()->unitRecruits)
        if (IsShownInTavern(recruit)) CardObject(count++)->Get<RecruitCard>()->UnitRecruit(recruit.classType);
    ShowFirstCards(count);
    noCardsMsg->Active(count == 0);
}

RecruitCard* RecruitPanel::GetRecruitCard(PlayerClassType classType) const {
    for (RecruitCard* card : object->AllBelow<RecruitCard>(Inactive::Include))
        if (card->object->Active() && card->UnitRecruit() == classType) return card;
    return nullptr;
}
