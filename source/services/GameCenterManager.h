#pragma once

#include <string>
#include <vector>

#include "core/Singleton.h"

struct AchievementModel;

/// The iPhone's social service. On every other platform its object goes as soon as it comes.
class GameCenterManager : public Singleton<GameCenterManager> {
public:
    /// Asks a player who is not signed in to do so, and learns what they have achieved.
    void AuthUser();
    bool IsAchsExists(const std::string& achName) const;

    void OnCreated() override;
    void OnStarted() override;

private:
    void OnAchievementAchieved(const AchievementModel& achModel);
    Sequence TryRegisterListener();

    std::vector<std::string> achs;
    DESCRIBE(GameCenterManager, (CachedTransformObject), achs)
};
