#pragma once

#include "battlefield/GameController.h"
#include "core/CachedTransformObject.h"

class UILabel;
class UiKitButtonController;

/// The panel that shows how a battle ended, with buttons to restart or to leave. After a victory, both buttons first
/// open the comic at the end of the level, if there is one.
class UiGameOverController final : public CachedTransformObject {
public:
    NESTED_ENUM(GameOverState, Victory, Defeated)

    inline static Ref<UiGameOverController> uiGameOver;

    static void Victory();
    static void Defeated();
    /// Writes the difficulty of the battle on the panel for a victory.
    static void SetVictoryModeLabel();
    /// Writes the difficulty of the battle on the panel for a defeat.
    static void SetLoseModeLabel();

    void OnRestartBtnClick();
    void OnQuitBtnClick();

    void OnBattleResult(bool isWon) { isWon ? Victory() : Defeated(); }
    void OnBattleStateChanged(GameController::State state);

    void OnCreated() override;

private:
    /// A step that runs after the result panel has closed.
    using ExitStep = void (UiGameOverController::*)();

    void Init(GameOverState state);
    void PlayVictoryMusic();
    void PlayDefeatMusic();
    void ShowTipOrScore();
    void CloseResultPanel(ExitStep afterVictory, ExitStep afterDefeat);
    void ComicCheck() { Start(ShowEndComic(&UiGameOverController::Quit)); }
    void ComicCheckRestart() { Start(ShowEndComic(&UiGameOverController::Restart)); }
    Sequence ShowEndComic(ExitStep afterComic);
    Sequence LoadEndComicTextures();
    void Restart();
    void Quit();
    void DisableAll();

    Ref<Object> winUiContainer, loseUiContainer;
    Ref<UiKitButtonController> winUiRestartBtn, winUiQuitBtn, loseUiRestartBtn, loseUiQuitBtn;
    Ref<UILabel> winUiGameModeLabel, loseUiGameModeLabel, loseUiTipsLabel;
    DESCRIBE(UiGameOverController, (CachedTransformObject), winUiContainer, winUiGameModeLabel, winUiRestartBtn,
             winUiQuitBtn, loseUiContainer, loseUiGameModeLabel, loseUiTipsLabel, loseUiRestartBtn, loseUiQuitBtn)
};
