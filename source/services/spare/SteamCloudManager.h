#pragma once

#include <memory>
#include <optional>

#include "services/BaseCloudSaveManager.h"

/// The cloud storage of a desktop game store. The game only reads and writes files. The store's own program copies them
/// to and from the cloud.
class RemoteStorage {
public:
    virtual ~RemoteStorage() = default;
    virtual void Enable() = 0;
    virtual int FileCount() const = 0;
    /// Returns the content of a file, or nullopt if there is no such file.
    virtual std::optional<std::string> Read(const std::string& name) const = 0;
    virtual bool Write(const std::string& name, const std::string& bytes) = 0;
};

/// Keeps a copy of one save slot in the cloud storage of a desktop game store. If `storage` is null, reading and
/// writing the copy fail.
class SteamCloudManager : public BaseCloudSaveManager {
public:
    std::shared_ptr<RemoteStorage> storage;  // has to be set before `Init` is called

    void CreateNewSaveFile(const std::string& name, const std::string& description, const Screenshot& coverImage,
                           const std::string& content, std::int64_t minutesPlayed, Callback callback) override;
    void PreLoadCloudSaveFile(const std::string& name, Callback callback) override;
    void LoadCloudSavedFile(const std::string& name, Callback callback) override;
    bool HasCloudSaveFile() const override { return storage && storage->FileCount() > 0; }
    void Init() override;

private:
    Sequence Write(std::string name, std::string content, Callback callback);
    std::string loadedSaveFile;
};
