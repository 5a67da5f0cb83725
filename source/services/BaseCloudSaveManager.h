#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "core/Singleton.h"
#include "engine/draw/Screen.h"

/// Keeps a copy of one save slot in the player's cloud storage. Callbacks are called at most once. If the service does
/// not start an operation, its callback is never called, so callers need a timeout.
class BaseCloudSaveManager : public Singleton<BaseCloudSaveManager> {
public:
    struct Result {
        bool isSuccess = false;
        std::string saveGameFile;  // the slot's text
    };
    using Callback = std::function<void(const Result&)>;

    /// For subclasses that report results by events, too. ActionGameSaveLoaded: the copy has been read.
    /// ActionAvailableGameSavesLoaded: it is known whether there is a copy. ActionGameSaveResult: writing has ended.
    inline static Event<const Result&> ActionGameSaveLoaded, ActionAvailableGameSavesLoaded, ActionGameSaveResult;

    /// Writes the copy. An empty cover image is left out.
    virtual void CreateNewSaveFile(const std::string& name, const std::string& description,
                                   const Screenshot& coverImage, const std::string& content, std::int64_t minutesPlayed,
                                   Callback callback) = 0;
    /// Looks for the copy. Afterwards, HasCloudSaveFile tells whether there is one.
    virtual void PreLoadCloudSaveFile(const std::string& name, Callback callback) = 0;
    /// Reads the copy.
    virtual void LoadCloudSavedFile(const std::string& name, Callback callback) = 0;
    virtual bool HasCloudSaveFile() const = 0;
    virtual void Init() = 0;

    virtual void OnActionGameSaveLoadedHandler(const Result& result) { ActionGameSaveLoaded(result); }
    virtual void OnActionAvailableGameSavesLoadedHandler(const Result& result) {
        ActionAvailableGameSavesLoaded(result);
    }
    virtual void OnActionGameSaveResultHandler(const Result& result) { ActionGameSaveResult(result); }
};
