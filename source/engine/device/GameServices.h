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
    std::string cover;  // a PNG file; may be empty
    std::string data;
};

/// The platform's service for its players: signing in, achievements, leaderboards and saved games. Each callback is
/// called once, in a later frame.
class GameServices {
public:
    using Done = std::function<void(bool success)>;

    virtual ~GameServices() = default;
    virtual void SignIn(Done then) = 0;
    virtual bool IsSignedIn() const = 0;
    /// Tells the player why signing in has failed, unless the service does so itself.
    virtual void ExplainFailure() {}

    virtual void LoadAchievements(std::function<void(std::vector<std::string>)> then) = 0;
    virtual void ReportProgress(std::string achievement, float percent, Done then = {}) = 0;
    virtual void ReportScore(std::int64_t score, std::string leaderboard, Done then = {}) = 0;
    virtual void ShowAchievements() = 0;
    virtual void ShowLeaderboards() = 0;

    /// Opens a saved game, or creates an empty one. If there are two versions, the one with the longer playing time is
    /// kept.
    virtual void OpenSave(std::string name, Done then) = 0;
    virtual void WriteSave(CloudSave save, Done then) = 0;
    virtual void ReadSave(std::string name, std::function<void(bool success, std::string data)> then) = 0;

    /// Returns the service of this platform.
    static GameServices& Current();
    /// Replaces the service until the world ends.
    static void Use(std::unique_ptr<GameServices> services);
};

/// The service of a desktop, which has none. All requests fail, and the player is told why.
class NoGameServices : public GameServices {
public:
    void SignIn(Done then) override;
    bool IsSignedIn() const override { return false; }
    void ExplainFailure() override;
    void LoadAchievements(std::function<void(std::vector<std::string>)> then) override;
    void ReportProgress(std::string achievement, float percent, Done then) override;
    void ReportScore(std::int64_t score, std::string leaderboard, Done then) override;
    void ShowAchievements() override;
    void ShowLeaderboards() override;
    void OpenSave(std::string name, Done then) override;
    void WriteSave(CloudSave save, Done then) override;
    void ReadSave(std::string name, std::function<void(bool, std::string)> then) override;
};

/// A service in memory, for tests.
class MemoryGameServices : public GameServices {
public:
    bool reachable = true;  // if false, every request fails
    bool signedIn = false;
    std::map<std::string, float> progress;
    std::vector<std::pair<std::string, std::int64_t>> scores;  // leaderboard and score, in the order of reporting
    std::map<std::string, CloudSave> saves;
    std::string shown;  // the view opened last: "Achievements" or "Leaderboards"

    void SignIn(Done then) override;
    bool IsSignedIn() const override { return signedIn; }
    void LoadAchievements(std::function<void(std::vector<std::string>)> then) override;
    void ReportProgress(std::string achievement, float percent, Done then) override;
    void ReportScore(std::int64_t score, std::string leaderboard, Done then) override;
    void ShowAchievements() override { shown = "Achievements"; }
    void ShowLeaderboards() override { shown = "Leaderboards"; }
    void OpenSave(std::string name, Done then) override;
    void WriteSave(CloudSave save, Done then) override;
    void ReadSave(std::string name, std::function<void(bool, std::string)> then) override;
};
