#include "menus/SaveSlotPanel.h"

#include <algorithm>

#include "core/BatchUIButtonColor.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "core/UiKitButtonController.h"
#include "core/UiMenuController.h"
#include "engine/interface/Interface.h"
#include "engine/time/Tween.h"
#include "menus/MainMenuPanel.h"
#include "menus/MenuController.h"
#include "menus/UiLevelCard.h"
#include "menus/UiLevelSelectController.h"
#include "persistence/Progress.h"
#include "persistence/SaveDataController.h"

DESCRIBED_BEHAVIOUR(SaveSlotPanel);

namespace {
constexpr float SETTINGS_OPEN_SECONDS = 0.2f, SETTINGS_CLOSE_SECONDS = 0.1f;
constexpr float HIDDEN_SETTING_ROW_Y = 96;
constexpr float MAP_FADE_IN_SECONDS = 1.5f;

void SetTextAndShadow(UILabel* label, UILabel* shadow, const std::string& text) {
    if (label) label->text = text;
    if (shadow) shadow->text = text;
}
void SetButtonActive(Behaviour* button, bool isActive) {
    if (button) button->object->Active(isActive);
}
void SetButtonSprite(UiKitButtonController* button, const std::string& spriteName) {
    if (const Object* sprite = button ? button->object->Child("Sprite") : nullptr)
        Helper::ChangeSprite(sprite->Get<UISprite>(), spriteName);
}
int CountUnitsInBook() {
    const GameData* data = MainController::GameData();
    return data ? static_cast<int>(std::ranges::count(data->collection.units, false, &UnitCollection::hidden)) : 0;
}
}  // namespace

/// Prepares the buttons of the panel. The panel looks like an empty slot until `Setup` is called.
void SaveSlotPanel::OnCreated() {
    saveSlotPanels.Add(this);
    SetButtonSprite(iCloudBtn, "btn_upload");
    SetButtonSprite(downloadCloudBtn, "btn_download");
    deleteBtnXBesideCloudBtn = delSaveBtn->object->LocalPosition().x;  // `ShowSettings` moves the button
    slotBtn->onButtonClick.Add(this, &SaveSlotPanel::OnSlotBtnClick);
    settingBtn->onButtonClick.Add(this, &SaveSlotPanel::OnSettingBtnClick);
    delSaveBtn->onButtonClick.Add(this, &SaveSlotPanel::OnDelSaveBtnClick);
    iCloudBtn->onButtonClick.Add(this, &SaveSlotPanel::OnICloudBtnClick);
    if (downloadCloudBtn) downloadCloudBtn->onButtonClick.Add(this, &SaveSlotPanel::OnDownloadButtonClick);
    CurrentState(State::None);
}

void SaveSlotPanel::OnStarted() { settingBtn->Enable(); }

void SaveSlotPanel::OnDisabled() {
    // The timeout of a transfer ends with the panel, so nothing else would reset the flag if the cloud never answers.
    if (isShowPreLoader) EndCloudTransferSoon();
}

// The panels are only destroyed together, with the title screen.
void SaveSlotPanel::OnDestroyed() { saveSlotPanels.Clear(); }

// ---- display

/// Shows the slot with this number, from 1 to 3: the progress of its saved game, or that a new game can start there.
void SaveSlotPanel::Setup(int newSlotIndex) {
    slotIndex = newSlotIndex;
    Helper::ChangeSprite(slotNumber, "slot" + std::to_string(newSlotIndex));
    assignedSaveSlot = SaveDataController::GetLoadedGameData(newSlotIndex);
    isFileUnreadable = !assignedSaveSlot && SaveDataController::SlotIsUnreadable(newSlotIndex);
    CurrentState(StateWithClosedSettings());
    if (damaged) damaged->Active(isFileUnreadable);  // covers the panel
    if (!assignedSaveSlot) return;
    // Adds missing levels, because the file may come from an older version of the game.
    SaveDataController::CheckSaveSlot(*assignedSaveSlot);

    SetTextAndShadow(unitCollection, unitCollectionShadow,
                     std::to_string(assignedSaveSlot->UnlockedUnitCount()) + "/" + std::to_string(CountUnitsInBook()));
    SetTextAndShadow(starCollection, starCollectionShadow,
                     std::to_string(assignedSaveSlot->AccumulatedStars()) + "/" +
                         std::to_string(assignedSaveSlot->TotalActiveLevels() * Progress::STARS_PER_LEVEL));
    DisplayPlayerOwnedCoins();
}

SaveSlotPanel::State SaveSlotPanel::StateWithClosedSettings() const {
    if (assignedSaveSlot) return State::Slot;
    // A damaged file belongs to the player, so no new game may replace it.
    return isFileUnreadable ? State::None : State::New;
}

void SaveSlotPanel::DisplayPlayerOwnedCoins() {
    SetTextAndShadow(coinCollection, coinCollectionShadow, std::to_string(assignedSaveSlot->Coins()));
}

/// Sets the state of the panel, and shows the parts that belong to this state:
///
///     None                `Setup` has not been called yet, or the slot's file cannot be read
///     New                 the slot is empty
///     Slot                the slot has a saved game
///     Setting             the settings are open
///     ConfirmDeleteSlot   the panel asks whether to delete the saved game
void SaveSlotPanel::CurrentState(State state) {
    _currentState = state;
    switch (state) {
        case State::None:
            ShowSettingBtn(isFileUnreadable);  // the settings can delete an unreadable file
            ShowNewGame(true);                 // if the file is unreadable, `Setup` shows a message in front of this
            ShowSettings(false);
            break;
        case State::New:
            ShowSettingBtn(true);
            ShowNewGame(true);
            ShowSettings(false);
            break;
        case State::Slot:
            ShowSettingBtn(true);
            ShowNewGame(false);  // shows the saved game instead
            ShowSettings(false);
            break;
        case State::Setting:
            ShowSettingBtn(true);
            // The question below hides the saved game. After the answer "no", show the saved game again.
            if (assignedSaveSlot) slotDetailPanel->Enabled(true);
            ShowSettings(true);
            break;
        case State::ConfirmDeleteSlot:
            ShowSettingBtn(false);
            ShowSettings(false);
            slotDetailPanel->Enabled(false);  // hides the saved game
            MainMenuPanel::ShowConfirmationPanel(true, object);
            StopListeningToConfirmation();  // the panel may still listen if an earlier question was not answered
            MainMenuPanel::ConfirmTrue()->onButtonClick.Add(this, &SaveSlotPanel::OnConfirmTrue);
            MainMenuPanel::ConfirmFalse()->onButtonClick.Add(this, &SaveSlotPanel::OnConfirmFalse);
            break;
    }
}

void SaveSlotPanel::ShowNewGame(bool shouldShow) {
    newGame->Enabled(shouldShow);
    slotDetailPanel->Enabled(!shouldShow);
}

void SaveSlotPanel::ShowSettingBtn(bool shouldShow) {
    if (shouldShow)
        settingBtn->Enable();
    else
        settingBtn->Disable();
}

/// Slides the row of settings buttons in or out. The buttons delete, upload or download the saved game.
void SaveSlotPanel::ShowSettings(bool shouldShow) {
    Stop(&SaveSlotPanel::HideSettingsAfterSlide);
    SlideSettingRow(shouldShow);
    if (!shouldShow) {
        Start(HideSettingsAfterSlide());
        return;
    }

    // The slot has a saved game, has a file that cannot be read, or is empty.
    const bool hasSavedGame = assignedSaveSlot != nullptr;
    const bool isEmpty = !hasSavedGame && !isFileUnreadable;
    SetButtonActive(delSaveBtn, true);
    SetButtonActive(iCloudBtn, hasSavedGame);
    SetButtonActive(downloadCloudBtn, isEmpty);
    // An unreadable file can only be deleted. Its only button is in the middle.
    Helper::reposLocalX(delSaveBtn->object, isFileUnreadable ? 0 : deleteBtnXBesideCloudBtn);

    // Darken the delete button if there is nothing to delete.
    for (UISprite* sprite : delSaveBtn->Sprites()) isEmpty ? Helper::Darken(sprite) : Helper::Whiten(sprite);
    if (auto* tint = delSaveBtn->object->Get<BatchUIButtonColor>())
        tint->SetDefaultColor(isEmpty ? Helper::dark : Color());

    if (hasSavedGame)
        for (UISprite* sprite : iCloudBtn->Sprites()) sprite->MakePixelPerfect();
    Helper::ChangeSprite(settingBtnSprite, "settings_on");
}

void SaveSlotPanel::SlideSettingRow(bool shouldShow) {
    if (!settingRow) return;
    Tween::CancelAll(settingRow);
    Tween::MoveLocalY(settingRow, shouldShow ? 0 : HIDDEN_SETTING_ROW_Y,
                      shouldShow ? SETTINGS_OPEN_SECONDS : SETTINGS_CLOSE_SECONDS,
                      {.ease = shouldShow ? TweenType::easeOutQuad : TweenType::easeInQuad});
}

Sequence SaveSlotPanel::HideSettingsAfterSlide() {
    co_await Seconds(SETTINGS_CLOSE_SECONDS);
    SetButtonActive(delSaveBtn, false);
    SetButtonActive(iCloudBtn, false);
    SetButtonActive(downloadCloudBtn, false);
    Helper::ChangeSprite(settingBtnSprite, "settings_off");
}

// ---- starting the game

/// Called when the player taps the panel. Starts the game of this slot, or closes the settings if they are open.
void SaveSlotPanel::OnSlotBtnClick() {
    const bool isTitleScreenClosing = MainMenuPanel::CurrentStateStatic() == MainMenuPanel::State::None;
    if (isTitleScreenClosing || MainMenuPanel::IsTweening()) return;
    if (_currentState == State::Setting) {
        MainController::GenericTapSFX(/*soundIndex=*/1);
        return CurrentState(StateWithClosedSettings());
    }
    const bool canStartGame = _currentState == State::New || _currentState == State::Slot;
    if (!canStartGame || slotIndex < 0) return;

    // Read the slot's file again. If a saved game has appeared there, or is gone, the panel now shows this. The player
    // then has to tap again.
    const State shownState = _currentState;
    Setup(slotIndex);
    if (_currentState != shownState) return;

    // Start the game.
    MainController::GenericTapSFX(/*soundIndex=*/1);
    MainMenuPanel::UnloadAtlases();  // the title screen no longer needs its images
    if (assignedSaveSlot) {
        // Show the loading panel, and call `SelectSlot` behind this panel. That function opens the world map.
        UiMenuController::SimulateLoadingTransition(object, "SelectSlot", MAP_FADE_IN_SECONDS);
        MainMenuPanel::ShowBackBtn(false, /*isAnimated=*/true);
    } else {
        SelectSlot();  // starts the first battle of a new game
    }
    MainMenuPanel::CurrentStateStatic(MainMenuPanel::State::None);  // the title screen ignores further taps
}

/// Starts the game: opens the world map, or the first level if the slot is empty.
void SaveSlotPanel::SelectSlot() {
    SaveDataController::LoadGameData(assignedSaveSlot, slotIndex);
    // Prepare the world map for this game.
    UiLevelSelectController::CanShowBackBtn(/*canShow=*/true);
    UiLevelSelectController::WorldMapUiIsOpen(/*isOpen=*/false);
    MenuController::IsLoaded(/*hasChosenSlot=*/true);
    if (assignedSaveSlot) {
        UiMenuController::OpenPanel(MenuPanel::Type::MainMenu, /*shouldOpen=*/false);
        return UiLevelSelectController::Open();
    }
    // A new game begins with a battle. Loading the battle also closes the title screen.
    MainController::Mode(SceneInfoData::Mode::Story);
    UiLevelCard::selectedScene = "Level 0";
    UiLevelSelectController::LoadSelectedScene();
}

// ---- settings

/// Opens the settings of this slot, or closes them if they are open. Closes the settings of another slot.
void SaveSlotPanel::OnSettingBtnClick() {
    if (activeSlot != this) {
        if (activeSlot) activeSlot->CurrentState(activeSlot->StateWithClosedSettings());
        MainMenuPanel::ShowConfirmationPanel(false);
        activeSlot = this;
    }
    const bool isOpen = _currentState == State::Setting;
    const bool isClosed = _currentState == StateWithClosedSettings();
    if (!isOpen && !isClosed) return;  // the panel asks whether to delete the saved game
    MainController::GenericTapSFX(/*soundIndex=*/1);
    CurrentState(isOpen ? StateWithClosedSettings() : State::Setting);
}

void SaveSlotPanel::OnDelSaveBtnClick() {
    if (_currentState != State::Setting || (!assignedSaveSlot && !isFileUnreadable)) return;
    OnStandaloneButtonClick();
}

/// Asks the player whether to delete the saved game.
void SaveSlotPanel::OnStandaloneButtonClick() {
    MainController::GenericTapSFX(/*soundIndex=*/1);
    CurrentState(State::ConfirmDeleteSlot);
}

/// Deletes the saved game, because the player has answered the question with "yes".
void SaveSlotPanel::OnConfirmTrue() {
    if (_currentState != State::ConfirmDeleteSlot) return;
    MainController::GenericTapSFX(/*soundIndex=*/1);
    SaveDataController::DeleteSlot(slotIndex);
    Setup(slotIndex);  // shows the slot as empty
    CloseConfirmation();
    // The slot is empty now, so an accidental second tap would start a new game. Ignore taps for a moment.
    object->GetOrAdd<UIQuestion>()->StartTouchDelay();
}

/// Keeps the saved game, because the player has answered the question with "no".
void SaveSlotPanel::OnConfirmFalse() {
    if (_currentState != State::ConfirmDeleteSlot) return;
    MainController::GenericTapSFX(/*soundIndex=*/1);
    CurrentState(State::Setting);
    CloseConfirmation();
}

void SaveSlotPanel::CloseConfirmation() {
    StopListeningToConfirmation();
    MainMenuPanel::ShowConfirmationPanel(false);
}

void SaveSlotPanel::StopListeningToConfirmation() {
    MainMenuPanel::ConfirmTrue()->onButtonClick.Remove(this, &SaveSlotPanel::OnConfirmTrue);
    MainMenuPanel::ConfirmFalse()->onButtonClick.Remove(this, &SaveSlotPanel::OnConfirmFalse);
}
