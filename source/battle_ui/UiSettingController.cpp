#include "battle_ui/UiSettingController.h"

#include "battle_ui/UiGameController.h"
#include "battlefield/AnalyticsObserver.h"
#include "battlefield/GameController.h"
#include "battlefield/SceneInfoController.h"
#include "core/Helper.h"
#include "core/LocalizationManager.h"
#include "core/MainController.h"
#include "core/UiKitButtonController.h"
#include "core/UiMenuController.h"
#include "engine/input/Input.h"
#include "engine/interface/Interface.h"
#include "engine/time/Tween.h"
#include "persistence/SaveDataController.h"

DESCRIBED_BEHAVIOUR(UiSettingController);

using PanelType = Panel::PanelType;

namespace {
constexpr float CLOSED_SETTINGS_Y = 768;
constexpr float SETTINGS_SLIDE_SECONDS = 0.4f;
}  // namespace

void UiSettingController::OnCreated() {
    uiSetting = this;
    GameController::onStateChanged.Add(this, &UiSettingController::OnBattleStateChanged);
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

/// Prepares the panel for a new battle: shows the name of the level, and moves the panel above the screen.
void UiSettingController::Init() {
    if (!uiSetting) return;
    uiSetting->isExiting = false;  // still true if the player has left the last battle through this panel
    uiSetting->ShowLevelAndDifficulty();
    uiSetting->CheckMusicStateIcon();        // marks the music button while the music is off
    uiSetting->CheckSoundEffectStateIcon();  // the same for the sounds
    Tween::CancelAll(uiSetting->object);
    Helper::reposLocalY(uiSetting->object, CLOSED_SETTINGS_Y);
}

void UiSettingController::ShowLevelAndDifficulty() {
    const auto difficulty = MainController::Difficulty();
    // The saved progress of a level also contains the level's name.
    const SceneProgress* levelProgress = SaveDataController::GetSceneProgress(SceneInfoController::CurrentSceneName(),
                                                                              difficulty, MainController::Mode());
    if (!levelProgress) return;
    levelDetailLabel->text = Localized(levelProgress->sceneNameForDisplay) + " - " + Localized(DisplayName(difficulty));
}

/// Darkens and pauses the battle, and slides the panel in.
void UiSettingController::Open() {
    if (!uiSetting) return;
    UiGameController::BlackScreenFadeIn();                                    // the dark background
    UiGameController::OpenPanelOverlay(PanelType::Setting, /*isOpen=*/true);  // the panel itself

    // The player may still be choosing his units for the battle. That menu would cover the settings.
    UiGameController::DrawInFrontOfMenus(/*shouldBeInFront=*/true);

    Object* panel = uiSetting->object;
    Tween::CancelAll(panel);
    Helper::reposLocalY(panel, CLOSED_SETTINGS_Y);
    const TweenOptions realTimeOptions{.ease = TweenType::easeOutBack,
                                       .isRealTime = true};  // slides although time stands still
    Tween::MoveLocalY(panel, 0, SETTINGS_SLIDE_SECONDS, realTimeOptions);
    GameController::PauseGame(/*pauseAudio=*/false);  // sounds that are playing go on
}

/// Lets the time run again and slides the panel off the screen. The dark background only fades out if the player stays
/// in the battle.
void UiSettingController::Close(bool staysInBattle) {
    GameController::UnpauseGame(/*resumeAudio=*/true);  // a level-up card may have left the sounds paused
    if (staysInBattle) UiGameController::BlackScreenFadeOut();
    Tween::CancelAll(object);
    TweenOptions realTimeOptions{.ease = TweenType::easeInBack, .isRealTime = true};
    // If the player leaves, the panel closes together with the battle.
    if (staysInBattle) realTimeOptions.then = WhileAlive(this, &UiSettingController::CloseSettingPanel);
    Tween::MoveLocalY(object, CLOSED_SETTINGS_Y, SETTINGS_SLIDE_SECONDS, realTimeOptions);
}

/// Closes the panel when the battle ends, because the panel with the result follows.
void UiSettingController::OnBattleStateChanged(GameController::State state) {
    if (state == GameController::State::End && UiGameController::PanelIsOpen(PanelType::Setting))
        CloseAndResumeBattle();
}

void UiSettingController::CloseAndResumeBattle() {
    if (isExiting) return;
    Close(/*staysInBattle=*/true);
    isExiting = true;  // until the panel has slid off the screen
}

/// Closes the panel after it has slid off the screen.
void UiSettingController::CloseSettingPanel() {
    UiGameController::OpenPanelOverlay(PanelType::Setting, /*isOpen=*/false, /*resetPosition=*/true);
    UiGameController::DrawInFrontOfMenus(/*shouldBeInFront=*/false);
    isExiting = false;
}

// ---- buttons

void UiSettingController::OnMusicToggleClick() {
    if (isExiting) return;
    MainController::GenericTapSFX(/*soundIndex=*/0);
    MainController::CanPlayMusic(!MainController::CanPlayMusic());
    CheckMusicStateIcon();
}
void UiSettingController::OnSoundEffectToggleClick() {
    if (isExiting) return;
    MainController::GenericTapSFX(/*soundIndex=*/0);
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
    MainController::GenericTapSFX(/*soundIndex=*/0);
    CloseAndResumeBattle();
}
void UiSettingController::OnRestartBtnClick() {
    if (isExiting) return;
    MainController::GenericTapSFX(/*soundIndex=*/0);
    AnalyticsObserver::SendRestartButtonEvent();
    Start(LeaveBattleAfterSlide(/*restartsLevel=*/true));
}
void UiSettingController::OnQuitBtnClick() {
    if (isExiting) return;
    MainController::GenericTapSFX(/*soundIndex=*/0);
    AnalyticsObserver::SendGameEndEvent(AnalyticsObserver::GameResult::Quit);
    Start(LeaveBattleAfterSlide(/*restartsLevel=*/false));
}

/// Slides this panel off the screen, and then restarts the level or returns to the map.
Sequence UiSettingController::LeaveBattleAfterSlide(bool restartsLevel) {
    isExiting = true;  // the buttons of this panel do nothing from now on
    Close(/*staysInBattle=*/false);
    co_await RealSeconds(SETTINGS_SLIDE_SECONDS);  // until the panel has left the screen
    restartsLevel ? GameController::Restart() : GameController::Quit();

    // If the player leaves while he is still choosing his units, the menu for this choice now slides off the screen.
    // Meanwhile the battle interface stays in front of the menus, because its dark background covers this menu.
    // Otherwise the menu would become bright again for a moment.
    while (UiMenuController::PanelIsOpen(MenuPanel::Type::UnitSelect)) co_await NextFrame();
    UiGameController::DrawInFrontOfMenus(/*shouldBeInFront=*/false);
}
