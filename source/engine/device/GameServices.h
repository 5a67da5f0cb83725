#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

/// A saved game in the player's cloud.
struct CloudSave {
    std::string name;
    std::string description;
    std::int64_t minutesPlayed = 0;
    std::string cover;  // a picture as a PNG file; may be empty
    std::string data;
};

/// The online service that a platform offers to its players: signing in, achievements, leaderboards and saved games.
/// Each callback is called once, in a later frame.
class GameServices {
public:
    using ResultCallback = std::function<void(bool success)>;

    virtual ~GameServices() = default;
    virtual void SignIn(ResultCallback onDone) = 0;
    virtual bool IsSignedIn() const = 0;
    /// Tells the player why signing in has failed, unless the service does so itself.
    virtual void ExplainFailure() {}

    virtual void LoadAchievements(std::function<void(std::vector<std::string>)> onLoaded) = 0;
    virtual void ReportProgress(std::string achievement, float percent, ResultCallback onDone = {}) = 0;
    virtual void ReportScore(std::int64_t score, std::string leaderboard, ResultCallback onDone = {}) = 0;
    virtual void ShowAchievements() = 0;
    virtual void ShowLeaderboards() = 0;

    /// Opens the saved game with this name in the player's cloud, or creates an empty one. If two devices have saved
    /// different versions, keeps the one with the longer playing time.
    virtual void OpenSave(std::string name, ResultCallback onDone) = 0;
    virtual void WriteSave(CloudSave save, ResultCallback onDone) = 0;
    virtual void ReadSave(std::string name, std::function<void(bool success, std::string data)> onRead) = 0;

    /// Returns the game services of this platform.
    static GameServices& Current();
    /// Replaces the game services until the game ends. Null brings back those of the platform.
    static void SetCurrent(std::unique_ptr<GameServices> services);
};

/// Used on platforms without an online service for players, such as desktop computers. Every request fails.
class NoGameServices : public GameServices {
public:
    void SignIn(ResultCallback onDone) override;
    bool IsSignedIn() const override { return false; }
    void ExplainFailure() override;
    void LoadAchievements(std::function<void(std::vector<std::string>)> onLoaded) override;
    void ReportProgress(std::string achievement, float percent, ResultCallback onDone) override;
    void ReportScore(std::int64_t score, std::string leaderboard, ResultCallback onDone) override;
    void ShowAchievements() override;
    void ShowLeaderboards() override;
    void OpenSave(std::string name, ResultCallback onDone) override;
    void WriteSave(CloudSave save, ResultCallback onDone) override;
    void ReadSave(std::string name, std::function<void(bool, std::string)> onRead) override;
};

/// Game services for tests, which keep everything in memory.
class MemoryGameServices : public GameServices {
public:
    /// If false, these fail: signing in, reporting progress or scores, and everything with saved games.
    bool isReachable = true;
    bool signedIn = false;
    std::map<std::string, float> progress;
    std::vector<std::pair<std::string, std::int64_t>> scores;  // leaderboard and score, in the order of reporting
    std::map<std::string, CloudSave> saves;
    std::string lastShownView;  // "Achievements" or "Leaderboards"

    void SignIn(ResultCallback onDone) override;
    bool IsSignedIn() const override { return signedIn; }
    void LoadAchievements(std::function<void(std::vector<std::string>)> onLoaded) override;
    void ReportProgress(std::string achievement, float percent, ResultCallback onDone) override;
    void ReportScore(std::int64_t score, std::string leaderboard, ResultCallback onDone) override;
    void ShowAchievements() override { lastShownView = "Achievements"; }
    void ShowLeaderboards() override { lastShownView = "Leaderboards"; }
    void OpenSave(std::string name, ResultCallback onDone) override;
    void WriteSave(CloudSave save, ResultCallback onDone) override;
    void ReadSave(std::string name, std::function<void(bool, std::string)> onRead) override;
};
