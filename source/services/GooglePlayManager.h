#pragma once

#include <array>

#include "services/BaseGameServiceManager.h"

struct AchievementModel;

/// Talks to the platform's game services client. A player who was never signed in is asked first. Scores that could not
/// be reported wait among the preferences.
class GooglePlayManager : public BaseGameServiceManager {
public:
    static const std::array<const char*, 3> LEADERBOARD_IDS;

    /// What came of an attempt to sign in or out.
    inline static Event<> OnGooglePlayConnected, OnGooglePlayDisconnected;

    void Init() override { ConnectToGooglePlay({}); }
    void Init(OnInitComplete then) override;
    void ShowAchsUI(bool showLogOutButton) override;
    void LogOut() override;
    void ManualLogin() override;
    void SubmitScore(const std::string& leaderboardId, std::int64_t scores) override;
    void ShowLeaderboardUI() override;
    bool IsConnected() const override;
    void SubmitCachedScores() override;
    void SubmitAchievement(const std::string& achId) override;

    /// How the service calls an achievement or a leaderboard; empty for what it does not have.
    static std::string GetAndroidID(const std::string& achId);

private:
    void ConnectToGooglePlay(OnInitComplete then);
    void TryConvincePlayerToLoginGooglePlay(OnInitComplete then);
    void AutoLoginDlgOnComplete(bool result, OnInitComplete then);
    void ShowFirstTimeConnectGameService(OnInitComplete then);
    void OnAchievementAchieved(const AchievementModel& achModel);
    static void SaveInPlayerPrefResubmitLater(const std::string& leaderboardId, std::int64_t scores);
    static void SubmitLeaderboardScoresFromPlayerPrefs(const std::string& leaderboardId);
    static void DeleteCachedLeaderboardScores();
    static void TellState();

    DESCRIBE(GooglePlayManager, (BaseGameServiceManager), DeleteCachedLeaderboardScores, IsConnected)
};
