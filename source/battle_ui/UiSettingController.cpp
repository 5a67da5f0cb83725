#include "battle_ui/UiSettingController.h"

#include "battle_ui/UiGameController.h"
#include "battlefield/AnalyticsObserver.h"
#include "battlefield/GameController.h"
#include "battlefield/SceneInfoController.h"
#include "core/Helper.h"
#include "core/Instant.h"
#include "core/LocalizationManager.h"
#include "core/MainController.h"
#include "core/UiKitButtonController.h"
#include "core/UiMenuController.h"
#include "engine/input/Input.h"
#include "engine/interface/Interface.h"
#include "persistence/SaveDataController.h"

DESCRIBED_BEHAVIOUR(UiSettingController);

using PanelType = Panel::PanelType;

namespace {
constexpr float PARKED_Y = 768;
constexpr float SETTINGS_SLIDE_TIME = 0.4f;
}  // namespace

void UiSettingController::OnCreated() {
    uiSetting = this;
    GameController::onStateChanged.Add(this, &UiSettingController::OnState);
    musicToggle->onButtonClick.Add(this, &UiSettingController::OnMusicToggleClick);
    soundEffectToggle->onButtonClick.Add(this, &UiSettingController::OnSoundEffectToggleClick);
    restartBtn->onButtonClick.Add(this, &UiSettingController::OnRestartBtnClick);
    quitBtn->onButtonClick.Add(this, &UiSettingController::OnQuitBtnClick);
    resumeBtn->onButtonClick.Add(this, &UiSettingController::OnResumeBtnClick);
}

void UiSettingController::OnFrame() {
    if (Input::BackDown()) OnResumeBtnClick();
}

// ---- opening and closing

void UiSettingController::Init() {
    if (!uiSetting) return;
    uiSetting->isExiting = false;
    uiSetting->WriteLevel();
    uiSetting->CheckMusicStateIcon();
    uiSetting->CheckSoundEffectStateIcon();
    Tween::CancelAll(uiSetting->object);
    Helper::reposLocalY(uiSetting->object, PARKED_Y);
}

void UiSettingController::WriteLevel() {
    const auto difficulty = MainController::Difficulty();
    const SceneProgress* level = SaveDataController::GetSceneProgress(SceneInfoController::CurrentSceneName(),
                                                                      difficulty, MainController::Mode());
    if (!level) return;
    levelDetailLabel->text = Localized(level->sceneNameForDisplay) + " - " + Localized(DisplayName(difficulty));
}

void UiSettingController::Open() {
    if (!uiSetting) return;
    UiGameController::BlackScreenFadeIn();
    UiGameController::OpenPanelOverlay(PanelType::Setting, true);
    UiGameController::InFrontOfMenus(true);
    Object* panel = uiSetting->object;
    Tween::CancelAll(panel);
    Helper::reposLocalY(panel, PARKED_Y);
    Tween::MoveLocalY(panel, 0, SETTINGS_SLIDE_TIME, Instant::HashEST(TweenType::easeOutBack));
    GameController::PauseGame(false);
}

void UiSettingController::Close(bool _closeSettingPanel) {
    GameController::UnpauseGame(true);
    // The battle stays dark if the player leaves it.
    if (_closeSettingPanel) UiGameController::BlackScreenFadeOut();
    Tween::CancelAll(object);
    TweenOptions options = Instant::HashEST(TweenType::easeInBack);
    if (_closeSettingPanel) options.then = WhileAlive(this, &UiSettingController::CloseSettingPanel);
    Tween::MoveLocalY(object, PARKED_Y, SETTINGS_SLIDE_TIME, options);
}

/// Closes the panel when the battle ends. Otherwise the player could leave and lose a victory.
void UiSettingController::OnState(GameController::State state) {
    if (state == GameController::State::End && UiGameController::PanelIsOpen(PanelType::Setting)) Resume();
}

void UiSettingController::Resume() {
    if (isExiting) return;
    Close(true);
    isExiting = true;
}

void UiSettingController::CloseSettingPanel() {
    UiGameController::OpenPanelOverlay(PanelType::Setting, false, true);
    UiGameController::InFrontOfMenus(false);
    isExiting = false;
}

// ---- buttons

void UiSettingController::OnMusicToggleClick() {
    if (isExiting) return;
    MainController::GenericTapSFX(0);
    MainController::CanPlayMusic(!MainController::CanPlayMusic());
    CheckMusicStateIcon();
}
void UiSettingController::OnSoundEffectToggleClick() {
    if (isExiting) return;
    MainController::GenericTapSFX(0);
    MainController::CanPlaySoundEffect(!MainController::CanPlaySoundEffect());
    CheckSoundEffectStateIcon();
}
void UiSettingController::CheckMusicStateIcon() {
    Helper::SetActive(musicStateIcon->object, !MainController::CanPlayMusic());
}
void UiSettingController::CheckSoundEffectStateIcon() {
    Helper::SetActive(soundEffectStateIcon->object, !MainController::CanPlaySoundEffect());
}

void UiSettingController::OnResumeBtnClick() {
    if (isExiting) return;
    MainController::GenericTapSFX(0);
    Resume();
}
void UiSettingController::OnRestartBtnClick() {
    if (isExiting) return;
    MainController::GenericTapSFX(0);
    AnalyticsObserver::SendRestartButtonEvent();
    Start(SlowExit(true));
}
void UiSettingController::OnQuitBtnClick() {
    if (isExiting) return;
    MainController::GenericTapSFX(0);
    AnalyticsObserver::SendGameEndEvent(AnalyticsObserver::GameResult::Quit);
    Start(SlowExit(false));
}

Sequence UiSettingController::SlowExit(bool _isRestart) {
    isExiting = true;
    Close(false);
    co_await RealSeconds(SETTINGS_SLIDE_TIME);  // another popup may stop time meanwhile
    _isRestart ? GameController::Restart() : GameController::Quit();
    // The panel stays in front until the deck selection has closed.
    while (UiMenuController::PanelIsOpen(MenuPanel::Type::UnitSelect)) co_await NextFrame();
    UiGameController::InFrontOfMenus(false);
}
