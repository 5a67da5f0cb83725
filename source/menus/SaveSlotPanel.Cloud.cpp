#include "menus/SaveSlotPanel.h"
#include "core/Helper.h"
#include "core/LocalizationManager.h"
#include "core/MainController.h"
#include "core/QMobileNativeDialog.h"
#include "core/QMobileNativeMessage.h"
#include "core/UiKitButtonController.h"
#include "core/UiMenuController.h"
#include "engine/device/GameServices.h"
#include "engine/draw/Screen.h"
#include "persistence/SaveDataController.h"
#include "records/XmlManager.h"
#include "services/BaseGameServiceSpawner.h"

namespace {
constexpr int UPLOAD_TIMEOUT_FRAMES = 3602, DOWNLOAD_TIMEOUT_FRAMES = 902;  // about 60 and 15 seconds
constexpr float PRE_LOADER_RESET_DELAY_SECONDS = 3;

void ShowMessage(const std::string& title, const std::string& text) {
    QMobileNativeMessage(Localized(title), Localized(text), Localized("OK"));
}
void ShowSyncFailedDialog() { BaseGameServiceSpawner::ShowOfflineMessage("Saved Games"); }
void ShowNoSaveFileFoundDialog() {
    ShowMessage("Sync Failed", "No save file was found.Check if you have uploaded a save file.");
}
void ShowUnableToSaveDialog() { ShowMessage("Unable To Save", "Please wait awhile before trying again."); }

/// Signs in to the cloud if necessary, then calls `onSignedIn`. Calls `onOffline` if there is no internet connection.
/// If signing in fails, shows the reason.
void SignInAndCall(std::function<void()> onSignedIn, const std::function<void()>& onOffline) {
    const auto onSignInFinished = [onSignedIn] {
        GameServices::Current().IsSignedIn() ? onSignedIn() : GameServices::Current().ExplainFailure();
    };
    BaseGameServiceSpawner::Connect(onSignInFinished, onOffline);
}
}  // namespace

void SaveSlotPanel::EndCloudTransferSoon() {
    // The panel may be destroyed before the delay is over, so another object runs the call.
    UiMenuController::uiMenu->CallLater([] { isShowPreLoader = false; }, PRE_LOADER_RESET_DELAY_SECONDS);
}

// ---- upload

void SaveSlotPanel::OnICloudBtnClick() {
    if (_currentState != State::Setting) return;
    MainController::GenericTapSFX(/*soundIndex=*/1);
    SignInAndCall(WhileAlive(this, &SaveSlotPanel::PromptUploadToCloud), ShowSyncFailedDialog);
}

/// Asks the player whether to replace the saved game in the cloud.
void SaveSlotPanel::PromptUploadToCloud() {
    QMobileNativeDialog(
        Localized("Google Saved Games"),
        Localized("Do you want to upload this save file to Google Saved Games?\nNote: Only one file can "
                  "be saved at a time.\nThis file will replace the previous one if there is another."),
        "YES", "NO", WhileAlive(this, &SaveSlotPanel::OnUploadToCloud, true), nullptr);
}

/// Signs in if necessary, and uploads the saved game.
void SaveSlotPanel::OnUploadToCloud(bool isConfirmed) {
    if (!isConfirmed) return;
    const std::string savedGame = SaveDataController::SlotText(slotIndex);
    // The slot could not be read. An empty text would replace the good saved game in the cloud.
    if (savedGame.empty()) return ShowUnableToSaveDialog();
    SignInAndCall(
        [panel = Ref(this), savedGame] {
            if (panel) panel->Start(panel->CreateSnapShot(savedGame));
        },
        [] { ShowMessage("Unable To Connect", "Please wait awhile before trying again."); });
}

/// Uploads the saved game to the cloud, with a picture of the screen.
Sequence SaveSlotPanel::CreateSnapShot(std::string savedGame) {
    isShowPreLoader = true;  // true while a saved game is uploaded or downloaded
    // A cloud service may report the result by this event instead of the callback below.
    Helper::AddOnce(BaseCloudSaveManager::ActionGameSaveResult, this, &SaveSlotPanel::ActionGameSaveResult);
    co_await EndOfFrame();  // the picture shows the finished frame

    if (BaseCloudSaveManager* cloud = BaseCloudSaveManager::Instance()) {
        cloud->CreateNewSaveFile(CLOUD_SAVE_SLOT_NAME, "Cloud Save", Screen::TakeScreenshot(), savedGame,
                                 /*minutesPlayed=*/0, WhileAlive(this, &SaveSlotPanel::ActionGameSaveResult));
    }
    Start(TimeOutForCreateSnapShot());
}

/// Shows that the upload has failed if the cloud does not answer in time.
Sequence SaveSlotPanel::TimeOutForCreateSnapShot() {
    for (int frame = 0; frame < UPLOAD_TIMEOUT_FRAMES; ++frame) co_await NextFrame();
    ShowUnableToSaveDialog();
    BaseCloudSaveManager::ActionGameSaveResult.Remove(this, &SaveSlotPanel::ActionGameSaveResult);
    EndCloudTransferSoon();
}

/// Called when the upload has ended. Tells the player whether it was successful.
void SaveSlotPanel::ActionGameSaveResult(const Result& result) {
    BaseCloudSaveManager::ActionGameSaveResult.Remove(this, &SaveSlotPanel::ActionGameSaveResult);
    Stop(&SaveSlotPanel::TimeOutForCreateSnapShot);
    if (result.isSuccess) {
        ShowMessage(
            "Upload Successful",
            "Your save file has been successfully uploaded!\nDo remember that you can only have one file stored at a "
            "time.");
    } else {
        Log::Info("Result is unsuccessful");
        ShowUnableToSaveDialog();
    }
    EndCloudTransferSoon();
}

// ---- download

void SaveSlotPanel::OnDownloadButtonClick() {
    if (_currentState != State::Setting || assignedSaveSlot) return;
    SignInAndCall(WhileAlive(this, &SaveSlotPanel::PromptDownloadSavedGame), ShowSyncFailedDialog);
}

void SaveSlotPanel::PromptDownloadSavedGame() {
    QMobileNativeDialog(Localized("Saved Game Download"),
                        Localized("Do you want to download the file from Saved Games?"), "YES", "NO",
                        WhileAlive(this, &SaveSlotPanel::OnDownloadFromCloud, true), nullptr);
}

void SaveSlotPanel::OnDownloadFromCloud(bool isConfirmed) {
    if (isConfirmed) Start(SaveZemFile());
}

/// The first step of a download from the cloud: asks the cloud whether it has a saved game. The cloud answers later, by
/// calling `OnActionAvailableGameSavesLoaded`. That function downloads the saved game into this slot. The name
/// `SaveZemFile` is misleading, because nothing is saved here.
Sequence SaveSlotPanel::SaveZemFile() {
    isShowPreLoader = true;            // a transfer is running
    Start(TimeOutForLoadSavedGame());  // tells the player if the cloud does not answer in time
    if (BaseCloudSaveManager* cloud = BaseCloudSaveManager::Instance()) {
        cloud->PreLoadCloudSaveFile(CLOUD_SAVE_SLOT_NAME,
                                    WhileAlive(this, &SaveSlotPanel::OnActionAvailableGameSavesLoaded));
    }
    co_return;  // without waiting for the answer
}

/// Shows that the download has failed if the cloud does not answer in time.
Sequence SaveSlotPanel::TimeOutForLoadSavedGame() {
    for (int frame = 0; frame < DOWNLOAD_TIMEOUT_FRAMES; ++frame) co_await NextFrame();
    ShowSyncFailedDialog();
    EndCloudTransferSoon();
}

/// Called when the cloud has told whether it has a saved game. Downloads it, or shows why this is not possible.
void SaveSlotPanel::OnActionAvailableGameSavesLoaded(const Result& result) {
    Stop(&SaveSlotPanel::TimeOutForLoadSavedGame);
    BaseCloudSaveManager* cloud = BaseCloudSaveManager::Instance();
    if (result.isSuccess && cloud && cloud->HasCloudSaveFile()) {
        try {
            return cloud->LoadCloudSavedFile(CLOUD_SAVE_SLOT_NAME,
                                             WhileAlive(this, &SaveSlotPanel::ActionGameSaveLoaded));
        } catch (const std::exception& error) {
            Log::Warning("The copy in the cloud cannot be read: {}", error.what());
        }
    }
    if (result.isSuccess)
        ShowNoSaveFileFoundDialog();  // also if the saved game cannot be read
    else
        ShowSyncFailedDialog();
    EndCloudTransferSoon();
}

/// Called when the download has ended. Writes the saved game to the slot if this version of the game can read it.
void SaveSlotPanel::ActionGameSaveLoaded(const Result& result) {
    if (!result.isSuccess) {
        ShowSyncFailedDialog();
    } else if (result.saveGameFile.empty() || !SaveDataController::CanBeRead(result.saveGameFile, slotIndex)) {
        ShowNoSaveFileFoundDialog();  // a file that cannot be used counts as none
    } else if (XmlManager::SaveXMLPersistentDataPath(SaveDataController::SlotName(slotIndex) + ".xml",
                                                     result.saveGameFile)) {
        Setup(slotIndex);  // shows the downloaded game
    } else {
        ShowUnableToSaveDialog();
    }
    EndCloudTransferSoon();
}
