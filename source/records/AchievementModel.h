#pragma once

#include <string>

#include "engine/data/DateTime.h"
#include "engine/data/Describe.h"

/// How the progress towards an achievement is counted.
///
/// - One_time: a single event is enough.
/// - Session: counts events within one battle.
/// - Accumulative: counts all events in a saved game, not only those in battles.
/// - AlwaysTakeHighest: keeps the highest number so far.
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
    /// Sets all members except `isClaimed`. If the type is One_time, the goal is 1 instead of `goalCount`.
    void Init(const std::string& displayName, const std::string& name, const std::string& description,
              bool isAchievedNow, int point, AchievementType achievementType, const DateTime& timeOfAchievement,
              float count, float goalCount, const std::string& androidId);
    /// Returns all members except `isClaimed` on one line, for the log.
    std::string ToString() const;
};

/// Compares two achievements by their dates, so that sorting puts the latest one first.
struct AchievementDateTimeComparer {
    bool operator()(const AchievementModel& a, const AchievementModel& b) const {
        return a.achievedTime > b.achievedTime;
    }
};
