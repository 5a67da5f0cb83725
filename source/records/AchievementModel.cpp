/*
 * Fills an achievement with given values and turns it into a line of text. `Init` can be used on
 * an existing record: a reward that was already claimed stays claimed.
 */
#include "records/AchievementModel.h"

#include "engine/data/Log.h"
#include "engine/data/TypeOf.h"

/// Sets all members except `isClaimed`. The goal of an achievement that is won once is always 1.
void AchievementModel::Init(const std::string& displayName, const std::string& name, const std::string& description,
                            bool isAchievedNow, int point, AchievementType achievementType,
                            const DateTime& timeOfAchievement, float count, float goalCount,
                            const std::string& androidId) {
    achievementDisplayName = displayName;
    achievementName = name;
    achievementDescription = description;
    achievementCount = count;
    // A One_time achievement given a goal of 50 stores 1, while a Session achievement keeps 50.
    achievementGoalCount = achievementType == AchievementType::One_time ? 1 : goalCount;
    // Taken from the caller as it is, not worked out from the count and the goal.
    isAchieved = isAchievedNow;
    achievementPoint = point;
    type = achievementType;
    achievedTime = timeOfAchievement;
    androidAchId = androidId;
}

std::string AchievementModel::ToString() const {
    return fmt::format("{},{},{},{},{},{},{},{},{},{}", achievementDisplayName, achievementName, achievementDescription,
                       achievementCount, achievementGoalCount, isAchieved, achievementPoint, ToText(type),
                       ToText(achievedTime), androidAchId);
}
