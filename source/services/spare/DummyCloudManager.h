#pragma once

#include "services/BaseCloudSaveManager.h"

/// For platforms without cloud storage. Does nothing, and never calls a callback.
class DummyCloudManager : public BaseCloudSaveManager {
public:
    void CreateNewSaveFile(const std::string&, const std::string&, const Screenshot&, const std::string&, std::int64_t,
                           Callback) override {}
    void PreLoadCloudSaveFile(const std::string&, Callback) override {}
    void LoadCloudSavedFile(const std::string&, Callback) override {}
    bool HasCloudSaveFile() const override { return false; }
    void Init() override {}
};
