#pragma once

#include <memory>
#include <string>

#include "core/CachedTransformObject.h"
#include "persistence/SaveSlot.h"
#include "services/BaseCloudSaveManager.h"

class UILabel;
class UIPanel;
class UISprite;
class UiButtonController;
class UiKitButtonController;

/// The panel of one of the three slots for saved games, on the title screen. A tap continues the saved game, or starts
/// a new one if the slot is empty. The panel's settings have buttons that delete the saved game, upload it to the
/// cloud, or download one from the cloud into an empty slot.
class SaveSlotPanel : public CachedTransformObject {
public:
    NESTED_ENUM(State, None, New, Slot, Setting, ConfirmDeleteSlot)
    using Result = BaseCloudSaveManager::Result;

    static constexpr const char* CLOUD_SAVE_SLOT_NAME = "cloud_save";
    inline static Registry<SaveSlotPanel> saveSlotPanels;
    /// The panel whose settings were opened last. Null if no settings have been opened yet.
    inline static Ref<SaveSlotPanel> activeSlot;
    /// True while a saved game is being uploaded or downloaded, and for a few seconds after that. During this time, the
    /// game is neither paused nor muted when it goes to the background.
    inline static bool isShowPreLoader = false;

    /// Shows the slot with this number, from 1 to 3.
    void Setup(int slotIndex);
    int SlotIndex() const { return slotIndex; }
    State CurrentState() const { return _currentState; }
    void CurrentState(State state);
    /// With true, shows that a new game can start here. With false, shows the progress of the saved game.
    void ShowNewGame(bool shouldShow);
    void ShowSettingBtn(bool shouldShow);
    void ShowSettings(bool shouldShow);
    void DisplayPlayerOwnedCoins();

    /// Starts the game: opens the world map, or the first level if the slot is empty.
    void SelectSlot();
    /// Asks the player whether to delete the saved game. Called by the delete button, despite its name.
    void OnStandaloneButtonClick();

    void OnCreated() override;
    void OnStarted() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    State StateWithClosedSettings() const;

    void OnSlotBtnClick();
    void OnSettingBtnClick();
    void OnDelSaveBtnClick();
    void OnConfirmTrue();
    void OnConfirmFalse();
    void CloseConfirmation();
    void StopListeningToConfirmation();
    void SlideSettingRow(bool shouldShow);
    Sequence HideSettingsAfterSlide();

    // SaveSlotPanel.Cloud.cpp
    void OnICloudBtnClick();
    void OnDownloadButtonClick();
    void PromptUploadToCloud();
    void PromptDownloadSavedGame();
    void OnUploadToCloud(bool isConfirmed);
    void OnDownloadFromCloud(bool isConfirmed);
    /// Uploads the saved game to the cloud, with a picture of the screen.
    Sequence CreateSnapShot(std::string savedGame);
    Sequence TimeOutForCreateSnapShot();
    /// Despite its name, starts to download the saved game from the cloud into this slot.
    Sequence SaveZemFile();
    Sequence TimeOutForLoadSavedGame();
    /// Called when the upload has ended. Tells the player whether it was successful.
    void ActionGameSaveResult(const Result& result);
    /// Called when the cloud has answered whether it has a saved game. Downloads the saved game if there is one.
    void OnActionAvailableGameSavesLoaded(const Result& result);
    /// Called when the download has ended. Writes the saved game to the slot if the download was successful.
    void ActionGameSaveLoaded(const Result& result);
    /// Sets `isShowPreLoader` to false after a few seconds. Called when an upload or download has ended.
    void EndCloudTransferSoon();

    Ref<UISprite> slotNumber, newGame;
    Ref<UILabel> unitCollection, unitCollectionShadow, starCollection, starCollectionShadow, coinCollection,
        coinCollectionShadow;
    Ref<UISprite> unitIcon, starIcon, coinIcon;
    Ref<UISprite> settingBtnSprite;
    Ref<Object> settingRow;  // the row of settings buttons, which slides out from behind the panel
    Ref<UIPanel> slotDetailPanel;
    Ref<Object> damaged;  // shown over the panel if the slot's file cannot be read
    Ref<UiButtonController> slotBtn;
    Ref<UiKitButtonController> settingBtn, delSaveBtn, iCloudBtn, downloadCloudBtn;

    std::shared_ptr<SaveSlot> assignedSaveSlot;
    bool isFileUnreadable = false;       // the slot's file cannot be read; the panel only offers to delete the file
    float deleteBtnXBesideCloudBtn = 0;  // local x position of the delete button while another button is beside it
    int slotIndex = -1;
    State _currentState = State::None;

    DESCRIBE(SaveSlotPanel, (CachedTransformObject), slotNumber, newGame, unitCollection, unitCollectionShadow,
             starCollection, starCollectionShadow, coinCollection, coinCollectionShadow, unitIcon, starIcon, coinIcon,
             settingBtnSprite, settingRow, slotDetailPanel, damaged, slotBtn, settingBtn, delSaveBtn, iCloudBtn,
             downloadCloudBtn, slotIndex, _currentState, SelectSlot)
};
