#include "records/AchievementModel.h"

#include "engine/data/Log.h"
#include "engine/data/TypeOf.h"

void AchievementModel::Init(const std::string& displayName, const std::string& name, const std::string& description,
                            bool achieved, int point, AchievementType countsAs, const DateTime& when, float count,
                            float goalCount, const std::string& androidId) {
    achievementDisplayName = displayName;
    achievementName = name;
    achievementDescription = description;
    achievementCount = count;
    achievementGoalCount = countsAs == AchievementType::One_time ? 1 : goalCount;
    isAchieved = achieved;
    achievementPoint = point;
    type = countsAs;
    achievedTime = when;
    androidAchId = androidId;
}

std::string AchievementModel::ToString() const {
    return fmt::format("{},{},{},{},{},{},{},{},{},{}", achievementDisplayName, achievementName, achievementDescription,
                       achievementCount, achievementGoalCount, isAchieved, achievementPoint, ToText(type),
                       ToText(achievedTime), androidAchId);
}
