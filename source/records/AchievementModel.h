#pragma once

#include <string>

#include "engine/data/DateTime.h"
#include "engine/data/Describe.h"

/// How an achievement counts: once, within one battle, for ever, or by its best value.
ENUM(AchievementType, One_time, Session, Accumulative, AlwaysTakeHighest)

/// An achievement and how far the player has come with it.
struct AchievementModel {
    std::string achievementDisplayName;
    std::string achievementName;  // "ach_001": its key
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
    /// Whatever happens only once has a goal of 1.
    void Init(const std::string& displayName, const std::string& name, const std::string& description, bool achieved,
              int point, AchievementType countsAs, const DateTime& when, float count, float goalCount,
              const std::string& androidId);
    /// In one line, for a log.
    std::string ToString() const;
};

/// The latest first.
struct AchievementDateTimeComparer {
    bool operator()(const AchievementModel& a, const AchievementModel& b) const {
        return a.achievedTime > b.achievedTime;
    }
};
