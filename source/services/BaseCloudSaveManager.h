#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "core/Singleton.h"
#include "engine/draw/Screen.h"

/// Keeps a copy of one save slot in the player's cloud. Callbacks are called at most once; an operation that the
/// service does not even begin never answers, so callers wait only for so long.
class BaseCloudSaveManager : public Singleton<BaseCloudSaveManager> {
public:
    struct Result {
        bool isSuccess = false;
        std::string saveGameFile;  // the slot's text
    };
    using Callback = std::function<void(const Result&)>;

    // A text was loaded; it is known what there is; a write has ended.
    inline static Event<const Result&> ActionGameSaveLoaded, ActionAvailableGameSavesLoaded, ActionGameSaveResult;

    /// An empty cover is left out. `time` is what was played, in minutes.
    virtual void CreateNewSaveFile(const std::string& name, const std::string& description, const Photo& coverImage,
                                   const std::string& content, std::int64_t time, Callback callback) = 0;
    /// Finds the copy and reads it.
    virtual void PreLoadCloudSaveFile(const std::string& name, Callback callback) = 0;
    virtual void LoadCloudSavedFile(const std::string& name, Callback callback) = 0;
    virtual bool HasCloudSaveFile() const = 0;
    virtual void Init() = 0;

    virtual void OnActionGameSaveLoadedHandler(const Result& result) { ActionGameSaveLoaded(result); }
    virtual void OnActionAvailableGameSavesLoadedHandler(const Result& result) {
        ActionAvailableGameSavesLoaded(result);
    }
    virtual void OnActionGameSaveResultHandler(const Result& result) { ActionGameSaveResult(result); }
};
