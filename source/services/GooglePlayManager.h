#pragma once

#include <array>

#include "services/BaseGameServiceManager.h"

struct AchievementModel;

/// Connects the game to the platform's game service. Asks players for permission before they are signed in for the
/// first time. If a score cannot be reported, the manager saves it in the preferences and reports it later.
class GooglePlayManager : public BaseGameServiceManager {
public:
    static const std::array<const char*, 3> LEADERBOARD_IDS;

    /// Fires after each attempt to sign in or out, if the player is signed in now.
    inline static Event<> OnGooglePlayConnected;
    /// Fires after each attempt to sign in or out, if the player is not signed in now.
    inline static Event<> OnGooglePlayDisconnected;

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

    /// Returns the id by which the service knows an achievement or a leaderboard, or an empty text if there is none.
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
    /// Fires `OnGooglePlayConnected` if the player is signed in, otherwise `OnGooglePlayDisconnected`.
    static void FireSignInEvent();

    DESCRIBE(GooglePlayManager, (BaseGameServiceManager), DeleteCachedLeaderboardScores, IsConnected)
};
