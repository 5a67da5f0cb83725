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
constexpr float SECONDS_UNTIL_SCORES_DELETED = 30;  // after they have been reported again
constexpr float FULL_PROGRESS_PERCENT = 100;

constexpr const char* SIGN_IN_QUESTION =
    "Would you like to access Play Games Services? By logging in, you can access your achievements and Saved Games.";
constexpr const char* CONNECTING_MESSAGE =
    "We’re connecting you to the service right now, so hang tight!\n"
    "Once you’re logged in, please close this box and proceed again.";

const char* TrueOrFalseText(bool success) { return success ? "True" : "False"; }
}  // namespace

const std::array<const char*, 3> GooglePlayManager::LEADERBOARD_IDS{
    SaveDataController::LEADERBOARD_EASY, SaveDataController::LEADERBOARD_MEDIUM, SaveDataController::LEADERBOARD_HARD};

// ---- signing in

void GooglePlayManager::Init(OnInitComplete onComplete) {
    ShouldAutoSignIn() ? ConnectToGooglePlay(std::move(onComplete))
                       : TryConvincePlayerToLoginGooglePlay(std::move(onComplete));
}

void GooglePlayManager::TryConvincePlayerToLoginGooglePlay(OnInitComplete onComplete) {
    const auto answerCallback = [&](bool hasAgreed) {
        return WhileAlive(this, &GooglePlayManager::AutoLoginDlgOnComplete, hasAgreed, onComplete);
    };
    QMobileNativeDialog("Play Game Services", SIGN_IN_QUESTION, "YES", "NO", answerCallback(true),
                        answerCallback(false));
}

void GooglePlayManager::AutoLoginDlgOnComplete(bool hasAgreed, OnInitComplete onComplete) {
    if (!hasAgreed) return;
    ShouldAutoSignIn(true);
    ShowFirstTimeConnectGameService(std::move(onComplete));
}

void GooglePlayManager::ShowFirstTimeConnectGameService(OnInitComplete onComplete) {
    QMobileNativeMessage("Accessing Play Game Services", CONNECTING_MESSAGE, "OK",
                         WhileAlive(this, &GooglePlayManager::ConnectToGooglePlay, onComplete));
}

/// Signs the player in, then calls `onComplete`, also if signing in has failed. From now on, reports achievements to
/// the game service.
void GooglePlayManager::ConnectToGooglePlay(OnInitComplete onComplete) {
    Helper::AddOnce(AchievementManager::Instance()->OnAchievementAchieved, this,
                    &GooglePlayManager::OnAchievementAchieved);
    GameServices::Current().SignIn([onComplete](bool) {
        FireSignInEvent();  // tells the listeners whether the player is signed in now
        if (onComplete) onComplete();
    });
}

void GooglePlayManager::ManualLogin() {
    GameServices::Current().SignIn([](bool) { FireSignInEvent(); });
}

/// Does not sign the player out, because players do this in the settings of the service. Only fires the event again.
void GooglePlayManager::LogOut() { FireSignInEvent(); }

void GooglePlayManager::FireSignInEvent() {
    GameServices::Current().IsSignedIn() ? OnGooglePlayConnected() : OnGooglePlayDisconnected();
}

bool GooglePlayManager::IsConnected() const { return GameServices::Current().IsSignedIn(); }

// ---- pages of the service

/// Asks the player whether to show the achievements or the leaderboards, because the service has a page for each.
void GooglePlayManager::ShowAchsUI(bool /*showLogOutButton*/) {
    const auto showLeaderboards = [] { GameServices::Current().ShowLeaderboards(); };
    const auto showAchievements = [] { GameServices::Current().ShowAchievements(); };
    QMobileNativeDialog("Achievements & Leaderboard", "Would you like to view your achievements or the leaderboard?",
                        "Leaderboard", "Achievements", "Cancel", showLeaderboards, showAchievements,
                        /*cancelCallBack=*/{});
}

void GooglePlayManager::ShowLeaderboardUI() { GameServices::Current().ShowLeaderboards(); }

// ---- achievements

void GooglePlayManager::SubmitAchievement(const std::string& achId) {
    GameServices::Current().ReportProgress(achId, FULL_PROGRESS_PERCENT, [achId](bool success) {
        Log::Info("Achievement {} is {}", achId, TrueOrFalseText(success));
    });
}

void GooglePlayManager::OnAchievementAchieved(const AchievementModel& achModel) {
    const std::string name = achModel.achievementName, id = GetAndroidID(name);
    GameServices::Current().ReportProgress(id, FULL_PROGRESS_PERCENT, [name, id](bool success) {
        Log::Info("Achievement {} and {} is {}", name, id, TrueOrFalseText(success));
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

/// Adds a score that could not be reported to the list in the preferences.
void GooglePlayManager::SaveInPlayerPrefResubmitLater(const std::string& leaderboardId, std::int64_t scores) {
    const std::string cachedScores = Preferences::Text(leaderboardId), score = std::to_string(scores);
    if (Helper::Contains(Text::Split(cachedScores, ";"), score)) return;  // every save reports the same best score
    Preferences::Text(leaderboardId, cachedScores + score + ";");
}

void GooglePlayManager::SubmitCachedScores() {
    if (!IsConnected()) return;
    for (const char* leaderboard : LEADERBOARD_IDS) SubmitLeaderboardScoresFromPlayerPrefs(leaderboard);
    CallLater(&GooglePlayManager::DeleteCachedLeaderboardScores, SECONDS_UNTIL_SCORES_DELETED);
}

/// Reports the saved scores of one leaderboard, which could not be reported before. They are saved in the preferences
/// as a text such as "1200;3400;". This function does not delete the text: `DeleteCachedLeaderboardScores` does so
/// later.
void GooglePlayManager::SubmitLeaderboardScoresFromPlayerPrefs(const std::string& leaderboardId) {
    for (const std::string& scoreText : Text::Split(Preferences::Text(leaderboardId), ";")) {
        std::int64_t score = 0;
        const char* end = scoreText.data() + scoreText.size();
        const auto [parsedEnd, error] = std::from_chars(scoreText.data(), end, score);
        const bool isNumber = error == std::errc() && parsedEnd == end;
        if (isNumber && score > 0) GameServices::Current().ReportScore(score, leaderboardId);
    }
}

void GooglePlayManager::DeleteCachedLeaderboardScores() {
    for (const char* leaderboard : LEADERBOARD_IDS) Preferences::Delete(leaderboard);
}
