#pragma once

#include <vector>

#include "services/BaseCloudSaveManager.h"

/// Stores a copy of the player's saved game in the game service of the platform.
class GoogleCloudSaveManager : public BaseCloudSaveManager {
public:
    void CreateNewSaveFile(const std::string& name, const std::string& description, const Screenshot& coverImage,
                           const std::string& content, std::int64_t minutesPlayed, Callback callback) override;
    void PreLoadCloudSaveFile(const std::string& name, Callback callback) override;
    void LoadCloudSavedFile(const std::string& name, Callback callback) override {
        PreLoadCloudSaveFile(name, callback);
    }
    /// Whether a copy of the saved game has been read from the cloud since the game was started. If not, the cloud may
    /// still contain a copy.
    bool HasCloudSaveFile() const override { return !loadedSnapshots.empty(); }
    void Init() override {}

private:
    std::vector<std::string> loadedSnapshots;
    DESCRIBE(GoogleCloudSaveManager, (CachedTransformObject), loadedSnapshots, HasCloudSaveFile)
};
