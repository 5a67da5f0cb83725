#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "core/Singleton.h"
#include "engine/draw/Screen.h"

/// Keeps a copy of one save slot in the player's cloud storage. Callbacks are called at most once. If the cloud storage
/// cannot be opened, they are never called, so callers need a timeout.
class BaseCloudSaveManager : public Singleton<BaseCloudSaveManager> {
public:
    struct Result {
        bool isSuccess = false;
        std::string saveGameFile;  // the whole saved game as text, if it was read from the cloud
    };
    using Callback = std::function<void(const Result&)>;

    // ---- events, for subclasses that report results by events instead of callbacks
    /// Fires when the copy of the save slot has been read from the cloud.
    inline static Event<const Result&> ActionGameSaveLoaded;
    /// Fires when it is known whether the cloud contains a copy of the save slot.
    inline static Event<const Result&> ActionAvailableGameSavesLoaded;
    /// Fires when the copy of the save slot has been written to the cloud, or when this has failed.
    inline static Event<const Result&> ActionGameSaveResult;

    /// Writes `content`, the text of a save slot, to the cloud. The player sees the name, the description, the cover
    /// image and the playing time in the cloud service. The cover image may be empty.
    virtual void CreateNewSaveFile(const std::string& name, const std::string& description,
                                   const Screenshot& coverImage, const std::string& content, std::int64_t minutesPlayed,
                                   Callback callback) = 0;
    /// Looks for a copy of the save slot in the cloud. Once `callback` has been called, `HasCloudSaveFile` returns
    /// whether there is a copy. The text of this copy may be empty.
    virtual void PreLoadCloudSaveFile(const std::string& name, Callback callback) = 0;
    /// Reads the copy of the save slot from the cloud, and passes its text to `callback`.
    virtual void LoadCloudSavedFile(const std::string& name, Callback callback) = 0;
    virtual bool HasCloudSaveFile() const = 0;
    virtual void Init() = 0;

    virtual void OnActionGameSaveLoadedHandler(const Result& result) { ActionGameSaveLoaded(result); }
    virtual void OnActionAvailableGameSavesLoadedHandler(const Result& result) {
        ActionAvailableGameSavesLoaded(result);
    }
    virtual void OnActionGameSaveResultHandler(const Result& result) { ActionGameSaveResult(result); }
};
