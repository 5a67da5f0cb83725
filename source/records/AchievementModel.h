#pragma once

#include <string>

#include "engine/data/DateTime.h"
#include "engine/data/Describe.h"

/// How the progress of an achievement is counted: once, within one battle, over all battles, or as the best value so
/// far.
ENUM(AchievementType, One_time, Session, Accumulative, AlwaysTakeHighest)

/// An achievement and the player's progress towards it.
struct AchievementModel {
    std::string achievementDisplayName;
    std::string achievementName;  // the key, for example "ach_001"
    std::string achievementDescription;
    float achievementCount = 0, achievementGoalCount = 0;
    bool isAchieved = false, isClaimed = false;
    int achievementPoint = 0;
    AchievementType type = AchievementType::One_time;
    DateTime achievedTime;
    std::string androidAchId;
    DESCRIBE(AchievementModel, (), achievementDisplayName, achievementName, achievementDescription, achievementCount,
             achievementGoalCount, isAchieved, isClaimed, achievementPoint, type, achievedTime, androidAchId)

    // ---- for later (AchievementModel.cpp)
    /// Sets all members. The goal of a One_time achievement is always 1.
    void Init(const std::string& displayName, const std::string& name, const std::string& description,
              bool isAchievedNow, int point, AchievementType achievementType, const DateTime& timeOfAchievement,
              float count, float goalCount, const std::string& androidId);
    /// Returns all members on one line, for the log.
    std::string ToString() const;
};

/// Sorts the latest achievement first.
struct AchievementDateTimeComparer {
    bool operator()(const AchievementModel& a, const AchievementModel& b) const {
        return a.achievedTime > b.achievedTime;
    }
};
