#pragma once

#include <array>
#include <string>

#include "core/CachedTransformObject.h"
#include "records/GameMode.h"

class UILabel;
class UISprite;
class UiButtonController;

/// Asks the player once per saved game whether the pace is right. The second page gives advice and offers another
/// difficulty.
class UiDifficultiesPanel : public CachedTransformObject {
public:
    NESTED_ENUM(State, None, GamePacing, FastChoice, OkayChoice, SlowChoice)

    inline static Ref<UiDifficultiesPanel> uiDifficulties;
    inline static Event<> onPanelClose;

    /// Opens the panel after the second level. Returns whether it has opened.
    static bool Open(const std::string& levelName);
    State CurState() const { return _curState; }
    /// Opens the page for this state.
    void CurState(State state);

    void OnCreated() override;
    void OnFrame() override;

private:
    struct ChoicePG2 {
        Ref<Object> parent;
        Ref<UISprite> icon;
        Ref<UiButtonController> button;
        /// Shows this choice with the icon of a difficulty.
        void ChangeDifficultySprite(GameDifficulty difficulty) const;
    };
    static constexpr int CHOICE_COUNT = 3;

    void FindParts();
    void HideAll();
    void ListenToButtons();
    /// Whether the question has been answered or closed before in this saved game. `HasOpened` is always false while
    /// everything is unlocked for tests.
    static bool HasOpened();
    static bool GetHasOpened();
    Sequence OpenSequence();
    Sequence OpenMainContainer(Ref<Object> previousPage);
    void DisplayGuide();
    void DisplayGuide_ChangeDifficulty(GameDifficulty currentDifficulty, GameDifficulty offeredDifficulty);
    void DisplayGuide_CurrentDifficulty();

    void PG1_Choice_Fast();
    void PG1_Choice_Okay();
    void PG1_Choice_Slow();
    void AnswerPaceQuestion(State answer);
    void KeepDifficultyBtn();
    void ChangeDifficultyBtn();
    void OnCloseBtnClick();
    void Close();

    State _curState = State::None;
    bool isTweening = false;
    Ref<Object> containerMain, containerPG1, containerPG2;  // the open page, and both pages
    Ref<UiButtonController> closePG1, closePG2;
    std::array<Ref<UiButtonController>, CHOICE_COUNT> choicesPG1;
    std::array<Ref<Object>, CHOICE_COUNT> difficultyIconsPG2;
    std::array<ChoicePG2, CHOICE_COUNT> choicesPG2;
    Ref<UILabel> contentLabelPG2;
    GameDifficulty newDifficulty = GameDifficulty::Easy;
    DESCRIBE(UiDifficultiesPanel, (CachedTransformObject), _curState, isTweening, Close)
};
