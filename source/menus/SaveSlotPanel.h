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

/// One of the three saved games on the title screen: what it holds, and the way into it. Its settings delete it, copy
/// it to the cloud, or fetch the copy into an empty slot.
class SaveSlotPanel : public CachedTransformObject {
public:
    NESTED_ENUM(State, None, New, Slot, Setting, ConfirmDeleteSlot)
    using Result = BaseCloudSaveManager::Result;

    static constexpr const char* CLOUD_SAVE_SLOT_NAME = "cloud_save";
    inline static Registry<SaveSlotPanel> saveSlotPanels;
    /// Whose settings were opened last.
    inline static Ref<SaveSlotPanel> activeSlot;
    /// The cloud is at work; the game leaves its sound alone meanwhile.
    inline static bool isShowPreLoader = false;

    /// Shows the slot with this number, from 1 to 3.
    void Setup(int slotIndex);
    int SlotIndex() const { return slotIndex; }
    State CurrentState() const { return _currentState; }
    void CurrentState(State state);
    void ShowNewGame(bool isShow);
    void ShowSettingBtn(bool isShow);
    void ShowSettings(bool isShow);
    void DisplayPlayerOwnedCoins();

    /// Into the game: to the world map, or to the first level of a new one.
    void SelectSlot();
    void OnStandaloneButtonClick();

    void OnCreated() override;
    void OnStarted() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    /// Where the panel is when nobody asks for its settings.
    State RestingState() const;

    void OnSlotBtnClick();
    void OnSettingBtnClick();
    void OnDelSaveBtnClick();
    void OnConfirmTrue();
    void OnConfirmFalse();
    void EndConfirmation();
    void StopListeningToConfirmation();
    void SlideSettingRow(bool isShow);
    Sequence CloseSettings();

    // SaveSlotPanel.Cloud.cpp
    void OnICloudBtnClick();
    void OnDownloadButtonClick();
    void PromptUploadToCloud();
    void PromptDownloadSavedGame();
    void OnUploadToCloud(bool result);
    void OnDownloadFromCloud(bool result);
    Sequence CreateSnapShot(std::string text);
    Sequence TimeOutForCreateSnapShot();
    Sequence SaveZemFile();
    Sequence TimeOutForLoadSavedGame();
    void ActionGameSaveResult(const Result& result);
    void OnActionAvailableGameSavesLoaded(const Result& result);
    void ActionGameSaveLoaded(const Result& result);
    void HidePreLoaderSoon();

    Ref<UISprite> slotNumber, newGame;
    Ref<UILabel> unitCollection, unitCollectionShadow, starCollection, starCollectionShadow, coinCollection,
        coinCollectionShadow;
    Ref<UISprite> unitIcon, starIcon, coinIcon;
    Ref<UISprite> settingBtnSprite;
    Ref<Object> settingRow;  // what the settings open: it comes out from behind the panel
    Ref<UIPanel> slotDetailPanel;
    Ref<Object> damaged;  // shown over all that when the file cannot be read
    Ref<UiButtonController> slotBtn;
    Ref<UiKitButtonController> settingBtn, delSaveBtn, iCloudBtn, downloadCloudBtn;

    std::shared_ptr<SaveSlot> assignedSaveSlot;
    bool isUnreadable = false;  // there is a file, but no slot; all that it offers is to be given up
    float deleteBtnX = 0;       // beside the other tool
    int slotIndex = -1;
    State _currentState = State::None;

    DESCRIBE(SaveSlotPanel, (CachedTransformObject), slotNumber, newGame, unitCollection, unitCollectionShadow,
             starCollection, starCollectionShadow, coinCollection, coinCollectionShadow, unitIcon, starIcon, coinIcon,
             settingBtnSprite, settingRow, slotDetailPanel, damaged, slotBtn, settingBtn, delSaveBtn, iCloudBtn,
             downloadCloudBtn, slotIndex, _currentState, SelectSlot)
};
