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
constexpr float SETTINGS_OPEN_TIME = 0.2f, SETTINGS_CLOSE_TIME = 0.1f;
constexpr float ROW_BEHIND_PANEL_Y = 96;
constexpr float OPENING_FADE = 1.5f;

void Show(UILabel* label, UILabel* shadow, const std::string& text) {
    if (label) label->text = text;
    if (shadow) shadow->text = text;
}
void Activate(Behaviour* button, bool isActive) {
    if (button) button->object->Active(isActive);
}
void ShowPicture(UiKitButtonController* button, const std::string& spriteName) {
    if (const Object* sprite = button ? button->object->Child("Sprite") : nullptr)
        Helper::ChangeSprite(sprite->Get<UISprite>(), spriteName);
}
int UnitsInTheBook() {
    const GameData* data = MainController::GameData();
    return data ? static_cast<int>(std::ranges::count(data->collection.units, false, &UnitCollection::hidden)) : 0;
}
}  // namespace

void SaveSlotPanel::OnCreated() {
    saveSlotPanels.Add(this);
    ShowPicture(iCloudBtn, "btn_upload");
    ShowPicture(downloadCloudBtn, "btn_download");
    deleteBtnX = delSaveBtn->object->LocalPosition().x;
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
    if (isShowPreLoader) HidePreLoaderSoon();
}

void SaveSlotPanel::OnDestroyed() { saveSlotPanels.Clear(); }

// ---- display

void SaveSlotPanel::Setup(int index) {
    slotIndex = index;
    Helper::ChangeSprite(slotNumber, "slot" + std::to_string(index));
    assignedSaveSlot = SaveDataController::GetLoadedGameData(index);
    isUnreadable = !assignedSaveSlot && SaveDataController::SlotIsUnreadable(index);
    CurrentState(RestingState());
    if (damaged) damaged->Active(isUnreadable);
    if (!assignedSaveSlot) return;
    // The file may come from an older version with fewer levels.
    SaveDataController::CheckSaveSlot(*assignedSaveSlot);

    Show(unitCollection, unitCollectionShadow,
         std::to_string(assignedSaveSlot->UnlockedUnitCount()) + "/" + std::to_string(UnitsInTheBook()));
    Show(starCollection, starCollectionShadow,
         std::to_string(assignedSaveSlot->AccumulatedStars()) + "/" +
             std::to_string(assignedSaveSlot->TotalActiveLevels() * Progress::STARS_PER_LEVEL));
    DisplayPlayerOwnedCoins();
}

SaveSlotPanel::State SaveSlotPanel::RestingState() const {
    if (assignedSaveSlot) return State::Slot;
    // A damaged file belongs to the player, so no new game may replace it.
    return isUnreadable ? State::None : State::New;
}

void SaveSlotPanel::DisplayPlayerOwnedCoins() {
    Show(coinCollection, coinCollectionShadow, std::to_string(assignedSaveSlot->Coins()));
}

void SaveSlotPanel::CurrentState(State state) {
    _currentState = state;
    const bool confirms = state == State::ConfirmDeleteSlot;
    ShowSettingBtn((state != State::None || isUnreadable) && !confirms);
    if (state != State::Setting && !confirms) ShowNewGame(state != State::Slot);
    if (state == State::Setting && assignedSaveSlot) slotDetailPanel->Enabled(true);
    ShowSettings(state == State::Setting);
    if (!confirms) return;

    slotDetailPanel->Enabled(false);
    MainMenuPanel::ShowConfirmationPanel(true, object);
    // The panel is still subscribed if the last question was not answered.
    StopListeningToConfirmation();
    MainMenuPanel::ConfirmTrue()->onButtonClick.Add(this, &SaveSlotPanel::OnConfirmTrue);
    MainMenuPanel::ConfirmFalse()->onButtonClick.Add(this, &SaveSlotPanel::OnConfirmFalse);
}

void SaveSlotPanel::ShowNewGame(bool isShow) {
    newGame->Enabled(isShow);
    slotDetailPanel->Enabled(!isShow);
}

void SaveSlotPanel::ShowSettingBtn(bool isShow) {
    if (isShow)
        settingBtn->Enable();
    else
        settingBtn->Disable();
}

void SaveSlotPanel::ShowSettings(bool isShow) {
    Stop(&SaveSlotPanel::CloseSettings);
    SlideSettingRow(isShow);
    if (!isShow) {
        Start(CloseSettings());
        return;
    }
    Activate(delSaveBtn, true);
    Activate(iCloudBtn, assignedSaveSlot != nullptr);
    Activate(downloadCloudBtn, !assignedSaveSlot && !isUnreadable);
    Helper::reposLocalX(delSaveBtn->object, isUnreadable ? 0 : deleteBtnX);
    const bool canDelete = assignedSaveSlot || isUnreadable;
    for (UISprite* sprite : delSaveBtn->Sprites()) canDelete ? Helper::Whiten(sprite) : Helper::Darken(sprite);
    if (auto* tint = delSaveBtn->object->Get<BatchUIButtonColor>())
        tint->SetDefaultColor(canDelete ? Color() : Helper::dark);
    if (assignedSaveSlot)
        for (UISprite* sprite : iCloudBtn->Sprites()) sprite->MakePixelPerfect();
    Helper::ChangeSprite(settingBtnSprite, "settings_on");
}

void SaveSlotPanel::SlideSettingRow(bool isShow) {
    if (!settingRow) return;
    Tween::CancelAll(settingRow);
    Tween::MoveLocalY(settingRow, isShow ? 0 : ROW_BEHIND_PANEL_Y, isShow ? SETTINGS_OPEN_TIME : SETTINGS_CLOSE_TIME,
                      Instant::Hash(isShow ? TweenType::easeOutQuad : TweenType::easeInQuad));
}

Sequence SaveSlotPanel::CloseSettings() {
    co_await Seconds(SETTINGS_CLOSE_TIME);
    Activate(delSaveBtn, false);
    Activate(iCloudBtn, false);
    Activate(downloadCloudBtn, false);
    Helper::ChangeSprite(settingBtnSprite, "settings_off");
}

// ---- starting the game

void SaveSlotPanel::OnSlotBtnClick() {
    if (MainMenuPanel::CurrentStateStatic() == MainMenuPanel::State::None || MainMenuPanel::IsTweening()) return;
    if (_currentState == State::Setting) {
        MainController::GenericTapSFX(1);
        return CurrentState(RestingState());
    }
    if ((_currentState != State::New && _currentState != State::Slot) || slotIndex < 0) return;
    // The file may have been replaced since the panel opened.
    const State seen = _currentState;
    Setup(slotIndex);
    if (_currentState != seen) return;

    MainController::GenericTapSFX(1);
    MainMenuPanel::UnloadAtlases();
    if (assignedSaveSlot) {
        UiMenuController::SimulateLoadingTransition(object, "SelectSlot", OPENING_FADE);
        MainMenuPanel::ShowBackBtn(false, true);
    } else {
        SelectSlot();
    }
    MainMenuPanel::CurrentStateStatic(MainMenuPanel::State::None);
}

void SaveSlotPanel::SelectSlot() {
    SaveDataController::LoadGameData(assignedSaveSlot, slotIndex);
    UiLevelSelectController::CanShowBackBtn(true);
    UiLevelSelectController::WorldMapUiIsOpen(false);
    MenuController::IsLoaded(true);
    if (assignedSaveSlot) {
        UiMenuController::OpenPanel(MenuPanel::Type::MainMenu, false);
        return UiLevelSelectController::Open();
    }
    // The title screen stays visible until the screen is dark, and is closed with all other panels.
    MainController::Mode(SceneInfoData::Mode::Story);
    UiLevelCard::selectedScene = "Level 0";
    UiLevelSelectController::LoadSelectedScene();
}

// ---- settings

void SaveSlotPanel::OnSettingBtnClick() {
    if (activeSlot != this) {
        if (activeSlot) activeSlot->CurrentState(activeSlot->RestingState());
        MainMenuPanel::ShowConfirmationPanel(false);
        activeSlot = this;
    }
    if (_currentState != RestingState() && _currentState != State::Setting) return;
    MainController::GenericTapSFX(1);
    CurrentState(_currentState == State::Setting ? RestingState() : State::Setting);
}

void SaveSlotPanel::OnDelSaveBtnClick() {
    if (_currentState != State::Setting || (!assignedSaveSlot && !isUnreadable)) return;
    OnStandaloneButtonClick();
}

void SaveSlotPanel::OnStandaloneButtonClick() {
    MainController::GenericTapSFX(1);
    CurrentState(State::ConfirmDeleteSlot);
}

void SaveSlotPanel::OnConfirmTrue() {
    if (_currentState != State::ConfirmDeleteSlot) return;
    MainController::GenericTapSFX(1);
    SaveDataController::DeleteSlot(slotIndex);
    Setup(slotIndex);
    EndConfirmation();
    object->GetOrAdd<UIQuestion>()
        ->StartTouchDelay();  // ignores taps for a moment: a second tap would start a new game here
}

void SaveSlotPanel::OnConfirmFalse() {
    if (_currentState != State::ConfirmDeleteSlot) return;
    MainController::GenericTapSFX(1);
    CurrentState(State::Setting);
    EndConfirmation();
}

void SaveSlotPanel::EndConfirmation() {
    StopListeningToConfirmation();
    MainMenuPanel::ShowConfirmationPanel(false);
}

void SaveSlotPanel::StopListeningToConfirmation() {
    MainMenuPanel::ConfirmTrue()->onButtonClick.Remove(this, &SaveSlotPanel::OnConfirmTrue);
    MainMenuPanel::ConfirmFalse()->onButtonClick.Remove(this, &SaveSlotPanel::OnConfirmFalse);
}
