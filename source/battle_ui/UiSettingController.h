#pragma once

#include "battlefield/GameController.h"
#include "core/CachedTransformObject.h"

class UILabel;
class UISprite;
class UiKitButtonController;

/// The pause panel of a battle: which level is played, the two switches for music and sounds, and the ways on and out.
class UiSettingController final : public CachedTransformObject {
public:
    inline static Ref<UiSettingController> uiSetting;

    /// Writes which level is played, and waits above the screen.
    static void Init();
    static void Open();
    /// The battle goes on. Without `_closeSettingPanel` another scene is about to close the panel.
    void Close(bool _closeSettingPanel);

    void OnMusicToggleClick();
    void OnSoundEffectToggleClick();
    void OnRestartBtnClick();
    void OnQuitBtnClick();
    void OnResumeBtnClick();

    void OnCreated() override;
    void OnFrame() override;

private:
    void OnState(GameController::State state);
    void Resume();
    void WriteLevel();
    void CheckMusicStateIcon();
    void CheckSoundEffectStateIcon();
    void CloseSettingPanel();
    Sequence SlowExit(bool _isRestart);

    Ref<UILabel> levelDetailLabel;
    Ref<UiKitButtonController> musicToggle, soundEffectToggle, restartBtn, quitBtn, resumeBtn;
    Ref<UISprite> musicStateIcon, soundEffectStateIcon;

    bool isExiting = false;  // no button reacts any more
    DESCRIBE(UiSettingController, (CachedTransformObject), levelDetailLabel, musicToggle, soundEffectToggle, restartBtn,
             quitBtn, resumeBtn, musicStateIcon, soundEffectStateIcon, isExiting)
};
