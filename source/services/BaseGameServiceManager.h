#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "core/Singleton.h"

/// The platform's online service as the game knows it: sign-in, achievements and leaderboards. Which one there is
/// depends on the platform.
class BaseGameServiceManager : public Singleton<BaseGameServiceManager> {
public:
    NESTED_ENUM(State, Idle, Disconnected, Connected)
    using OnInitComplete = std::function<void()>;

    static constexpr const char* PLAYER_PREF_AUTO_LOGIN = "auto_login";

    State CurrenState() const { return currentState; }
    /// The player has once agreed to be signed in.
    static bool ShouldAutoSignIn();
    static void ShouldAutoSignIn(bool should);

    /// Signs in. With a callback the player may be asked first; it is called when the attempt has ended, however that
    /// went, and not at all if the player declines.
    virtual void Init() = 0;
    virtual void Init(OnInitComplete then) = 0;
    /// Lets the player choose between achievements and leaderboards.
    virtual void ShowAchsUI(bool showLogOutButton) = 0;
    virtual void LogOut() = 0;
    virtual void ManualLogin() = 0;
    /// "endless_easy", "endless_medium" or "endless_hard"
    virtual void SubmitScore(const std::string& leaderboardId, std::int64_t scores) = 0;
    virtual void ShowLeaderboardUI() = 0;
    virtual bool IsConnected() const = 0;
    /// Reports once more what could not be reported.
    virtual void SubmitCachedScores() = 0;
    virtual void SubmitAchievement(const std::string& achId) = 0;

protected:
    State currentState = State::Idle;
    DESCRIBE(BaseGameServiceManager, (CachedTransformObject), currentState)
};
