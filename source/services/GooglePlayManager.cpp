#include "services/GooglePlayManager.h"

#include <algorithm>
#include <charconv>

#include "core/Helper.h"
#include "core/QMobileNativeDialog.h"
#include "core/QMobileNativeMessage.h"
#include "engine/data/Preferences.h"
#include "engine/data/Text.h"
#include "engine/device/GameServices.h"
#include "persistence/SaveDataController.h"
#include "services/AchievementManager.h"

DESCRIBED_BEHAVIOUR(GooglePlayManager);

namespace {
constexpr float KEEP_SCORES = 30;  // seconds until scores that were reported again are deleted
constexpr float ACHIEVED = 100;    // per cent

constexpr const char* INVITATION =
    "Would you like to access Play Games Services? By logging in, you can access your achievements and Saved Games.";
constexpr const char* CONNECTING =
    "We’re connecting you to the service right now, so hang tight!\n"
    "Once you’re logged in, please close this box and proceed again.";

const char* YesOrNo(bool success) { return success ? "True" : "False"; }
}  // namespace

const std::array<const char*, 3> GooglePlayManager::LEADERBOARD_IDS{
    SaveDataController::LEADERBOARD_EASY, SaveDataController::LEADERBOARD_MEDIUM, SaveDataController::LEADERBOARD_HARD};

// ---- signing in

void GooglePlayManager::Init(OnInitComplete then) {
    ShouldAutoSignIn() ? ConnectToGooglePlay(std::move(then)) : TryConvincePlayerToLoginGooglePlay(std::move(then));
}

void GooglePlayManager::TryConvincePlayerToLoginGooglePlay(OnInitComplete then) {
    const auto answer = [&](bool result) {
        return WhileAlive(this, &GooglePlayManager::AutoLoginDlgOnComplete, result, then);
    };
    QMobileNativeDialog("Play Game Services", INVITATION, "YES", "NO", answer(true), answer(false));
}

void GooglePlayManager::AutoLoginDlgOnComplete(bool result, OnInitComplete then) {
    if (!result) return;
    ShouldAutoSignIn(true);
    ShowFirstTimeConnectGameService(std::move(then));
}

void GooglePlayManager::ShowFirstTimeConnectGameService(OnInitComplete then) {
    QMobileNativeMessage("Accessing Play Game Services", CONNECTING, "OK",
                         WhileAlive(this, &GooglePlayManager::ConnectToGooglePlay, then));
}

void GooglePlayManager::ConnectToGooglePlay(OnInitComplete then) {
    Helper::AddOnce(AchievementManager::Instance()->OnAchievementAchieved, this,
                    &GooglePlayManager::OnAchievementAchieved);
    GameServices::Current().SignIn([then](bool) {
        TellState();
        if (then) then();
    });
}

void GooglePlayManager::ManualLogin() {
    GameServices::Current().SignIn([](bool) { TellState(); });
}

/// Only fires the event for the present state. Players sign out in the settings of the service.
void GooglePlayManager::LogOut() { TellState(); }

void GooglePlayManager::TellState() {
    GameServices::Current().IsSignedIn() ? OnGooglePlayConnected() : OnGooglePlayDisconnected();
}

bool GooglePlayManager::IsConnected() const { return GameServices::Current().IsSignedIn(); }

// ---- pages of the service

void GooglePlayManager::ShowAchsUI(bool) {
    QMobileNativeDialog(
        "Achievements & Leaderboard", "Would you like to view your achievements or the leaderboard?", "Leaderboard",
        "Achievements", "Cancel", [] { GameServices::Current().ShowLeaderboards(); },
        [] { GameServices::Current().ShowAchievements(); }, {});
}

void GooglePlayManager::ShowLeaderboardUI() { GameServices::Current().ShowLeaderboards(); }

// ---- achievements

void GooglePlayManager::SubmitAchievement(const std::string& achId) {
    GameServices::Current().ReportProgress(
        achId, ACHIEVED, [achId](bool success) { Log::Info("Achievement {} is {}", achId, YesOrNo(success)); });
}

void GooglePlayManager::OnAchievementAchieved(const AchievementModel& achModel) {
    const std::string name = achModel.achievementName, id = GetAndroidID(name);
    GameServices::Current().ReportProgress(id, ACHIEVED, [name, id](bool success) {
        Log::Info("Achievement {} and {} is {}", name, id, YesOrNo(success));
    });
}

std::string GooglePlayManager::GetAndroidID(const std::string& achId) {
    const bool isLeaderboard =
        std::find(LEADERBOARD_IDS.begin(), LEADERBOARD_IDS.end(), achId) != LEADERBOARD_IDS.end();
    return isLeaderboard ? achId : AchievementManager::GetAchievementId(achId);
}

// ---- scores

void GooglePlayManager::SubmitScore(const std::string& leaderboardId, std::int64_t scores) {
    GameServices::Current().ReportScore(scores, leaderboardId, [leaderboardId, scores](bool success) {
        if (!success) SaveInPlayerPrefResubmitLater(leaderboardId, scores);
    });
}

void GooglePlayManager::SaveInPlayerPrefResubmitLater(const std::string& leaderboardId, std::int64_t scores) {
    const std::string waiting = Preferences::Text(leaderboardId), score = std::to_string(scores);
    if (Helper::Contains(Text::Split(waiting, ";"), score)) return;  // every save reports the same best score
    Preferences::Text(leaderboardId, waiting + score + ";");
}

void GooglePlayManager::SubmitCachedScores() {
    if (!IsConnected()) return;
    for (const char* leaderboard : LEADERBOARD_IDS) SubmitLeaderboardScoresFromPlayerPrefs(leaderboard);
    CallLater(&GooglePlayManager::DeleteCachedLeaderboardScores, KEEP_SCORES);
}

void GooglePlayManager::SubmitLeaderboardScoresFromPlayerPrefs(const std::string& leaderboardId) {
    for (const std::string& piece : Text::Split(Preferences::Text(leaderboardId), ";")) {
        std::int64_t score = 0;
        const char* end = piece.data() + piece.size();
        const auto [last, error] = std::from_chars(piece.data(), end, score);
        if (error == std::errc() && last == end && score > 0) GameServices::Current().ReportScore(score, leaderboardId);
    }
}

void GooglePlayManager::DeleteCachedLeaderboardScores() {
    for (const char* leaderboard : LEADERBOARD_IDS) Preferences::Delete(leaderboard);
}
