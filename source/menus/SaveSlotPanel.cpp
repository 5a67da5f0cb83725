#include "menus/SaveSlotPanel.h"

#include <algorithm>

#include "core/BatchUIButtonColor.h"
#include "core/Helper.h"
#include "core/Instant.h"
#include "core/MainController.h"
#include "core/UiKitButtonController.h"
#include "core/UiMenuController.h"
#include "engine/interface/Interface.h"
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

/// Prepares the buttons of the panel. It looks like an empty slot until `Setup` gives it a slot to show.
void SaveSlotPanel::OnCreated() {
    saveSlotPanels.Add(this);
    SetButtonSprite(iCloudBtn, "btn_upload");
    SetButtonSprite(downloadCloudBtn, "btn_download");
    deleteBtnXBesideCloudBtn = delSaveBtn->object->LocalPosition().x;  // stored, because `ShowSettings` moves it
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

/// Shows the parts of the panel that belong to this state.
void SaveSlotPanel::CurrentState(State state) {
    _currentState = state;
    const bool isAskingToDelete = state == State::ConfirmDeleteSlot;
    const bool areSettingsOpen = state == State::Setting;
    // A slot with an unreadable file has the state None, but needs the settings, where the player can delete the file.
    const bool hasSettings = state != State::None || isFileUnreadable;
    ShowSettingBtn(hasSettings && !isAskingToDelete);

    const bool hasSavedGame = state == State::Slot;
    if (!areSettingsOpen && !isAskingToDelete) ShowNewGame(!hasSavedGame);  // with false, shows the saved game
    // After the answer "no", the settings open again. The question has hidden the saved game, so show it again.
    if (areSettingsOpen && assignedSaveSlot) slotDetailPanel->Enabled(true);
    ShowSettings(areSettingsOpen);
    if (!isAskingToDelete) return;

    slotDetailPanel->Enabled(false);  // the question takes its place
    MainMenuPanel::ShowConfirmationPanel(true, object);
    // The panel is still subscribed if the last question was not answered.
    StopListeningToConfirmation();
    MainMenuPanel::ConfirmTrue()->onButtonClick.Add(this, &SaveSlotPanel::OnConfirmTrue);
    MainMenuPanel::ConfirmFalse()->onButtonClick.Add(this, &SaveSlotPanel::OnConfirmFalse);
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

/// Slides the row of settings buttons in or out. They can delete or upload a saved game, download one into an empty
/// slot, or delete a file that cannot be read.
void SaveSlotPanel::ShowSettings(bool shouldShow) {
    Stop(&SaveSlotPanel::HideSettingsAfterSlide);
    SlideSettingRow(shouldShow);
    if (!shouldShow) {
        Start(HideSettingsAfterSlide());
        return;
    }
    const bool hasSavedGame = assignedSaveSlot != nullptr;
    const bool isEmpty = !hasSavedGame && !isFileUnreadable;
    SetButtonActive(delSaveBtn, true);
    SetButtonActive(iCloudBtn, hasSavedGame);
    SetButtonActive(downloadCloudBtn, isEmpty);
    // For an unreadable file, the delete button is alone and in the middle. For an empty slot, the button is dark,
    // because there is nothing to delete.
    Helper::reposLocalX(delSaveBtn->object, isFileUnreadable ? 0 : deleteBtnXBesideCloudBtn);
    for (UISprite* sprite : delSaveBtn->Sprites()) isEmpty ? Helper::Darken(sprite) : Helper::Whiten(sprite);
    // The button returns to its default colour after each tap, so this must be dark, too.
    if (auto* tint = delSaveBtn->object->Get<BatchUIButtonColor>())
        tint->SetDefaultColor(isEmpty ? Helper::dark : Color());
    if (hasSavedGame)  // gives the upload button the size of its image
        for (UISprite* sprite : iCloudBtn->Sprites()) sprite->MakePixelPerfect();
    Helper::ChangeSprite(settingBtnSprite, "settings_on");
}

void SaveSlotPanel::SlideSettingRow(bool shouldShow) {
    if (!settingRow) return;
    Tween::CancelAll(settingRow);
    Tween::MoveLocalY(settingRow, shouldShow ? 0 : HIDDEN_SETTING_ROW_Y,
                      shouldShow ? SETTINGS_OPEN_SECONDS : SETTINGS_CLOSE_SECONDS,
                      Instant::Hash(shouldShow ? TweenType::easeOutQuad : TweenType::easeInQuad));
}

Sequence SaveSlotPanel::HideSettingsAfterSlide() {
    co_await Seconds(SETTINGS_CLOSE_SECONDS);
    SetButtonActive(delSaveBtn, false);
    SetButtonActive(iCloudBtn, false);
    SetButtonActive(downloadCloudBtn, false);
    Helper::ChangeSprite(settingBtnSprite, "settings_off");
}

// ---- starting the game

/// Starts the game of this slot, or closes the settings if they are open.
void SaveSlotPanel::OnSlotBtnClick() {
    const bool isTitleScreenClosing = MainMenuPanel::CurrentStateStatic() == MainMenuPanel::State::None;
    if (isTitleScreenClosing || MainMenuPanel::IsTweening()) return;
    if (_currentState == State::Setting) {
        MainController::GenericTapSFX(/*soundIndex=*/1);
        return CurrentState(StateWithClosedSettings());
    }
    const bool canStartGame = _currentState == State::New || _currentState == State::Slot;
    if (!canStartGame || slotIndex < 0) return;
    // A saved game may have been copied into this slot since the panel opened, for example from another device.
    const State shownState = _currentState;
    Setup(slotIndex);                         // reads the slot again
    if (_currentState != shownState) return;  // the player first sees what is in the slot now

    MainController::GenericTapSFX(/*soundIndex=*/1);
    MainMenuPanel::UnloadAtlases();  // only marks the images as unused; they are still visible
    if (assignedSaveSlot) {
        // Shows the loading panel, and calls SelectSlot behind it.
        UiMenuController::SimulateLoadingTransition(object, "SelectSlot", MAP_FADE_IN_SECONDS);
        MainMenuPanel::ShowBackBtn(false, /*isAnimated=*/true);
    } else {
        SelectSlot();  // starts the first battle, whose loading panel replaces the title screen with all its buttons
    }
    MainMenuPanel::CurrentStateStatic(MainMenuPanel::State::None);  // the title screen ignores further taps
}

/// Starts the game: opens the world map, or the first level if the slot is empty.
void SaveSlotPanel::SelectSlot() {
    SaveDataController::LoadGameData(assignedSaveSlot, slotIndex);
    // Prepares the world map for this game. These functions set values, although their names sound like questions.
    UiLevelSelectController::CanShowBackBtn(true);
    UiLevelSelectController::WorldMapUiIsOpen(false);
    MenuController::IsLoaded(/*hasChosenSlot=*/true);
    if (assignedSaveSlot) {
        UiMenuController::OpenPanel(MenuPanel::Type::MainMenu, /*shouldOpen=*/false);
        return UiLevelSelectController::Open();
    }
    // A new game begins with a battle. When the screen is dark, the title screen is closed with all other panels.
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
    // A second tap would start a new game here. So the panel ignores taps for a moment, like a question that has just
    // appeared.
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
