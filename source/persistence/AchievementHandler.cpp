/*
 * Catches achievement counts up with what the active save slot can prove. Init walks the panel's
 * cards, skips models that have reached their goal, and asks AmountInSlot for a number whose
 * source depends on the model's type: won levels, stars or nothing. It then adds just the
 * difference to the stored count, so a count is never lowered here. Without a created handler or
 * an active slot it does nothing.
 */
#include "persistence/AchievementHandler.h"

#include <algorithm>

#include "persistence/AchievementCard.h"
#include "persistence/AchievementManager.h"
#include "persistence/AchievementPanel.h"
#include "persistence/SaveDataController.h"

DESCRIBED_BEHAVIOUR(AchievementHandler);

namespace {
using Condition = GameData::Achievement::Condition;

/// How many levels the slot has won that count; 0 if the record asks for more than a slot can tell.
int WonLevels(const GameData::Achievement& record) {
    const Condition* mode = record.GetConditionByType(Condition::Type::Mode);
    const Condition* difficulty = record.GetConditionByType(Condition::Type::Diff);
    const Condition* stars = record.GetConditionByType(Condition::Type::Star_Scores);
    const std::size_t known = (mode ? 1 : 0) + (difficulty ? 1 : 0) + (stars ? 1 : 0);
    // Each type found accounts for one condition. Two Mode conditions, or one of another type,
    // leave known below the size, and the record yields 0.
    if (known != record.conditions.size()) return 0;
    // A missing condition falls back to the default: Story, Easy, 0 stars.
    return SaveDataController::TotalCompletedLevels(
        mode ? static_cast<SceneInfoData::Mode>(mode->valueInt) : SceneInfoData::Mode::Story,
        difficulty ? static_cast<SceneInfoData::Difficulty>(difficulty->valueInt) : SceneInfoData::Difficulty::Easy,
        stars ? stars->valueInt : 0);
}

/// All stars of the slot, once there are enough.
int EnoughStars(const GameData::Achievement& record) {
    const Condition* total = record.GetConditionByType(Condition::Type::Star_Total);
    const int stars = SaveDataController::ActiveSaveSlot()->AccumulatedStars();
    // With a Star_Total of 30, 29 stars give 0 and 31 give 31.
    return total && stars >= total->valueInt ? stars : 0;
}

int AmountInSlot(const GameData::Achievement& record, AchievementType type) {
    switch (type) {
        case AchievementType::Accumulative:
            return WonLevels(record);
        case AchievementType::One_time:
            return EnoughStars(record);
        case AchievementType::Session:
        case AchievementType::AlwaysTakeHighest:
            return 0;
    }
    return 0;
}
}  // namespace

void AchievementHandler::OnCreated() { handler = this; }

void AchievementHandler::Init() {
    if (!handler || !SaveDataController::ActiveSaveSlot()) return;
    AchievementManager* manager = AchievementManager::Instance();
    for (const auto& card : AchievementPanel::Cards()) {
        const AchievementModel* model = manager->GetAchievementModel(card->id);
        if (!model || model->achievementCount >= model->achievementGoalCount) continue;
        const GameData::Achievement* record = AchievementManager::GetGameDataAchievement(card->id);
        if (!record || record->conditions.empty()) continue;

        const auto amount = static_cast<float>(AmountInSlot(*record, model->type));
        const float count = model->achievementCount;
        // With a count of 4, a goal of 10 and an amount of 12, this adds 6.
        if (amount > count)
            manager->AddAchievementCount(card->id, std::min(amount, model->achievementGoalCount) - count);
    }
}
