/*
 * Passes reading and writing of save files on to `storage` and reports each result through the
 * callback. Loading answers before it returns, but writing answers a frame later.
 */
#include "services/spare/SteamCloudManager.h"

void SteamCloudManager::Init() {
    if (storage) storage->Enable();
}

/// Reports success at once, because nothing has to be loaded in advance.
void SteamCloudManager::PreLoadCloudSaveFile(const std::string&, Callback callback) {
    const Result result{.isSuccess = true};
    OnActionAvailableGameSavesLoadedHandler(result);
    callback(result);
}

void SteamCloudManager::LoadCloudSavedFile(const std::string& name, Callback callback) {
    const std::optional<std::string> file = storage ? storage->Read(name) : std::nullopt;
    // A null storage, a missing file and an empty file all end here with an empty result.
    if (!file || file->empty()) return callback({});
    loadedSaveFile = *file;
    callback({true, loadedSaveFile});
}

void SteamCloudManager::CreateNewSaveFile(const std::string& name, const std::string&, const Screenshot&,
                                          const std::string& content, std::int64_t, Callback callback) {
    Start(Write(name, content, callback));
}

// Takes the texts by value, because `content` is still needed after the wait, when the caller's
// strings may be gone.
Sequence SteamCloudManager::Write(std::string name, std::string content, Callback callback) {
    const bool success = storage && storage->Write(name, content);
    co_await NextFrame();
    callback({success, success ? content : ""});
}
