#pragma once

#include <array>

#include "services/BaseGameServiceManager.h"

struct AchievementModel;

/// Uses the platform's game services client. Players who have never been signed in are asked first. Scores that could
/// not be reported are kept in the preferences.
class GooglePlayManager : public BaseGameServiceManager {
public:
    static const std::array<const char*, 3> LEADERBOARD_IDS;

    /// Fire after an attempt to sign in or out: the first if the player is signed in now, the second if not.
    inline static Event<> OnGooglePlayConnected, OnGooglePlayDisconnected;

    void Init() override { ConnectToGooglePlay({}); }
    void Init(OnInitComplete onComplete) override;
    void ShowAchsUI(bool showLogOutButton) override;
    void LogOut() override;
    void ManualLogin() override;
    void SubmitScore(const std::string& leaderboardId, std::int64_t scores) override;
    void ShowLeaderboardUI() override;
    bool IsConnected() const override;
    void SubmitCachedScores() override;
    void SubmitAchievement(const std::string& achId) override;

    /// Returns the service's id of an achievement or a leaderboard, or an empty text if it has none.
    static std::string GetAndroidID(const std::string& achId);

private:
    void ConnectToGooglePlay(OnInitComplete onComplete);
    void TryConvincePlayerToLoginGooglePlay(OnInitComplete onComplete);
    void AutoLoginDlgOnComplete(bool hasAgreed, OnInitComplete onComplete);
    void ShowFirstTimeConnectGameService(OnInitComplete onComplete);
    void OnAchievementAchieved(const AchievementModel& achModel);
    static void SaveInPlayerPrefResubmitLater(const std::string& leaderboardId, std::int64_t scores);
    static void SubmitLeaderboardScoresFromPlayerPrefs(const std::string& leaderboardId);
    static void DeleteCachedLeaderboardScores();
    /// Fires the event for the current state: signed in or not.
    static void FireSignInEvent();

    DESCRIBE(GooglePlayManager, (BaseGameServiceManager), DeleteCachedLeaderboardScores, IsConnected)
};
