#include "services/GoogleCloudSaveManager.h"

#include "engine/data/Text.h"
#include "engine/device/GameServices.h"

DESCRIBED_BEHAVIOUR(GoogleCloudSaveManager);

/// Writes a copy of the save slot to the player's cloud storage. `content` is the text of the slot. If the storage
/// cannot be opened, the callback is never called.
void GoogleCloudSaveManager::CreateNewSaveFile(const std::string& name, const std::string& description,
                                               const Screenshot& coverImage, const std::string& content,
                                               std::int64_t minutesPlayed, Callback callback) {
    const CloudSave save{.name = name,
                         .description = description,
                         .minutesPlayed = minutesPlayed,
                         .cover = coverImage.pixels.empty() ? "" : coverImage.ToPng(),
                         .data = Text::ToUtf16(content)};  // saves in the cloud are always UTF-16
    GameServices::Current().OpenSave(name, [save, content, callback](bool isOpen) {
        if (!isOpen) return;
        GameServices::Current().WriteSave(save, [content, callback](bool success) { callback({success, content}); });
    });
}

/// Reads the copy of the save slot from the player's cloud storage, and passes it to the callback. If the storage
/// cannot be opened, the callback is never called.
void GoogleCloudSaveManager::PreLoadCloudSaveFile(const std::string& name, Callback callback) {
    GameServices::Current().OpenSave(name, [manager = Ref(this), name, callback](bool isOpen) {
        if (!isOpen) return;
        GameServices::Current().ReadSave(name, [manager, callback](bool success, const std::string& data) {
            Result result{.isSuccess = success};
            if (success) result.saveGameFile = Text::FromUtf16(data);
            // `HasCloudSaveFile` uses this list to find out whether the cloud has a copy.
            if (success && manager) manager->loadedSnapshots.push_back(result.saveGameFile);
            callback(result);
        });
    });
}
