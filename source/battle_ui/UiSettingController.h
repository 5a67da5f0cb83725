#pragma once

#include "battlefield/GameController.h"
#include "core/CachedTransformObject.h"

class UILabel;
class UISprite;
class UiKitButtonController;

/// The pause panel of a battle. It shows which level is played, switches for music and sounds, and buttons to resume,
/// restart and quit.
class UiSettingController final : public CachedTransformObject {
public:
    inline static Ref<UiSettingController> uiSetting;

    /// Shows which level is being played, and moves the panel above the screen.
    static void Init();
    static void Open();
    /// Continues the battle and slides the panel off the screen. Without `closePanelAfterSlide`, the panel counts as
    /// open until the scene changes, because the player is leaving the battle.
    void Close(bool closePanelAfterSlide);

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
    void CheckMusicStateIcon();
    void CheckSoundEffectStateIcon();
    void CloseSettingPanel();
    /// Closes the panel, and then restarts the level or returns to the map.
    Sequence LeaveBattleAfterSlide(bool restartsLevel);

    Ref<UILabel> levelDetailLabel;
    Ref<UiKitButtonController> musicToggle, soundEffectToggle, restartBtn, quitBtn, resumeBtn;
    Ref<UISprite> musicStateIcon, soundEffectStateIcon;

    bool isExiting = false;  // the panel is closing and ignores its buttons
    DESCRIBE(UiSettingController, (CachedTransformObject), levelDetailLabel, musicToggle, soundEffectToggle, restartBtn,
             quitBtn, resumeBtn, musicStateIcon, soundEffectStateIcon, isExiting)
};
