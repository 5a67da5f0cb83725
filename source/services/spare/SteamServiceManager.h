#pragma once

#include <stdexcept>

#include "services/BaseGameServiceManager.h"

/// A placeholder for the desktop store's game service, which is not implemented yet. Every function throws, so that
/// using it by mistake is noticed at the first call.
class SteamServiceManager : public BaseGameServiceManager {
public:
    void Init() override { NotImplemented(); }
    void Init(OnInitComplete) override { NotImplemented(); }
    void ShowAchsUI(bool) override { NotImplemented(); }
    void LogOut() override { NotImplemented(); }
    void ManualLogin() override { NotImplemented(); }
    void SubmitScore(const std::string&, std::int64_t) override { NotImplemented(); }
    void ShowLeaderboardUI() override { NotImplemented(); }
    bool IsConnected() const override { NotImplemented(); }
    void SubmitCachedScores() override { NotImplemented(); }
    void SubmitAchievement(const std::string&) override { NotImplemented(); }

private:
    [[noreturn]] static void NotImplemented() {
        throw std::logic_error("the desktop store's game service is not implemented");
    }
};
