#pragma once

#include "services/BaseGameServiceManager.h"

/// For platforms without a game service. Does nothing, and the player is never signed in.
class DummyGameServiceManager : public BaseGameServiceManager {
public:
    void Init() override {}
    void Init(OnInitComplete) override {}
    void ShowAchsUI(bool) override {}
    void LogOut() override {}
    void ManualLogin() override {}
    void SubmitScore(const std::string&, std::int64_t) override {}
    void ShowLeaderboardUI() override {}
    bool IsConnected() const override { return false; }
    void SubmitCachedScores() override {}
    void SubmitAchievement(const std::string&) override {}
};
