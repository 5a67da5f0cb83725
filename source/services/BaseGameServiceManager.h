#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "core/Singleton.h"

/// The interface to the platform's online service: sign-in, achievements and leaderboards. Each service has its own
/// subclass.
class BaseGameServiceManager : public Singleton<BaseGameServiceManager> {
public:
    NESTED_ENUM(State, Idle, Disconnected, Connected)
    using OnInitComplete = std::function<void()>;

    static constexpr const char* PLAYER_PREF_AUTO_LOGIN = "auto_login";

    State CurrenState() const { return currentState; }
    /// Whether the player has agreed to be signed in automatically.
    static bool ShouldAutoSignIn();
    static void ShouldAutoSignIn(bool shouldAutoSignIn);

    /// Signs the player in without asking.
    virtual void Init() = 0;
    /// Signs the player in, and may first ask him whether he wants this. Calls `onComplete` after the attempt, even if
    /// it has failed. If the player does not want to sign in, `onComplete` is never called.
    virtual void Init(OnInitComplete onComplete) = 0;
    /// Lets the player choose between the achievements and the leaderboards, then opens the chosen page.
    /// `showLogOutButton` has no effect yet.
    virtual void ShowAchsUI(bool showLogOutButton) = 0;
    virtual void LogOut() = 0;
    /// Signs the player in after a tap on the sign-in button. Does not ask him whether he wants this, because he has
    /// tapped the button.
    virtual void ManualLogin() = 0;
    /// Reports a score to a leaderboard: "endless_easy", "endless_medium" or "endless_hard".
    virtual void SubmitScore(const std::string& leaderboardId, std::int64_t scores) = 0;
    virtual void ShowLeaderboardUI() = 0;
    virtual bool IsConnected() const = 0;
    /// Reports all scores again that could not be reported before.
    virtual void SubmitCachedScores() = 0;
    virtual void SubmitAchievement(const std::string& achId) = 0;

protected:
    State currentState = State::Idle;
    DESCRIBE(BaseGameServiceManager, (CachedTransformObject), currentState)
};
