#pragma once

#include "battlefield/GameController.h"
#include "core/CachedTransformObject.h"

class UILabel;
class UISprite;
class UiKitButtonController;

/// The pause panel of a battle. It shows the name of the level. With its buttons, the player switches music and sounds
/// on or off, and resumes, restarts or quits the battle.
class UiSettingController final : public CachedTransformObject {
public:
    inline static Ref<UiSettingController> uiSetting;

    /// Prepares the panel for a new battle: shows the name of the level, and moves the panel above the screen.
    static void Init();
    /// Pauses the battle and slides the panel into the screen.
    static void Open();
    /// Lets the time run again and slides the panel off the screen. If the player does not stay in the battle, the
    /// screen remains dark.
    void Close(bool staysInBattle);

    void OnMusicToggleClick();
    void OnSoundEffectToggleClick();
    void OnRestartBtnClick();
    void OnQuitBtnClick();
    void OnResumeBtnClick();

    void OnCreated() override;
    void OnFrame() override;

private:
    void OnBattleStateChanged(GameController::State state);
    void CloseAndResumeBattle();
    void ShowLevelAndDifficulty();
    /// Shows a mark on the music button while the music is off.
    void CheckMusicStateIcon();
    /// Shows a mark on the sound button while the sounds are off.
    void CheckSoundEffectStateIcon();
    /// Closes the panel after it has slid off the screen. From then on, the menus are drawn in front of the battle
    /// interface, as before the pause.
    void CloseSettingPanel();
    /// Slides the panel off the screen, and then restarts the level or returns to the map.
    Sequence LeaveBattleAfterSlide(bool restartsLevel);

    Ref<UILabel> levelDetailLabel;
    Ref<UiKitButtonController> musicToggle, soundEffectToggle, restartBtn, quitBtn, resumeBtn;
    Ref<UISprite> musicStateIcon, soundEffectStateIcon;

    bool isExiting = false;  // the panel is sliding off the screen and ignores its buttons
    DESCRIBE(UiSettingController, (CachedTransformObject), levelDetailLabel, musicToggle, soundEffectToggle, restartBtn,
             quitBtn, resumeBtn, musicStateIcon, soundEffectStateIcon, isExiting)
};
