#pragma once

#include <string>
#include <vector>

#include "core/Singleton.h"

struct AchievementModel;

/// Connects the game to the iPhone's game service, which has achievements and leaderboards. On other platforms, the
/// manager destroys its own object at once.
class GameCenterManager : public Singleton<GameCenterManager> {
public:
    /// Signs the player in and loads the achievements that the service knows. Does nothing if the player is signed in.
    void AuthUser();
    bool IsAchsExists(const std::string& achievementName) const;

    void OnCreated() override;
    void OnStarted() override;

private:
    void OnAchievementAchieved(const AchievementModel& achievement);
    Sequence TryRegisterListener();

    std::vector<std::string> achs;
    DESCRIBE(GameCenterManager, (CachedTransformObject), achs)
};
