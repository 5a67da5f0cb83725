#pragma once

#include <array>
#include <string>

#include "core/CachedTransformObject.h"
#include "records/GameMode.h"

class UILabel;
class UISprite;
class UiButtonController;

/// A panel that asks the player once in each saved game whether the game is too hard or too easy. Its first page (PG1)
/// asks the question. The second page (PG2) gives advice, and may offer another difficulty.
class UiDifficultiesPanel : public CachedTransformObject {
public:
    NESTED_ENUM(State, None, GamePacing, FastChoice, OkayChoice, SlowChoice)

    inline static Ref<UiDifficultiesPanel> uiDifficulties;
    inline static Event<> onPanelClose;

    /// Called when the player has won the level `levelName`. Opens the panel after the second level of the game, unless
    /// he has already answered or closed the question. Returns whether the panel opens.
    static bool Open(const std::string& levelName);
    State CurState() const { return _curState; }
    /// Opens the page for `state`. GamePacing is the page with the question. FastChoice, OkayChoice and SlowChoice are
    /// the player's answers, and open the page with advice. None hides both pages.
    void CurState(State state);

    void OnCreated() override;
    void OnFrame() override;

private:
    /// A difficulty that the second page offers to the player.
    struct ChoicePG2 {
        Ref<Object> parent;
        Ref<UISprite> icon;
        Ref<UiButtonController> button;
        /// Makes this choice visible, with the icon for `difficulty`.
        void ChangeDifficultySprite(GameDifficulty difficulty) const;
    };
    static constexpr int CHOICE_COUNT = 3;

    void FindParts();
    void HideAll();
    void ListenToButtons();
    /// The panel asks the player once in each saved game whether the game is too hard or too easy. Returns true if he
    /// has already answered or closed this question. Always returns false if all levels are unlocked from the start.
    static bool HasOpened();
    /// Returns whether the player has answered or closed the question in this saved game. To decide whether the panel
    /// may open, use `HasOpened`.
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
    Ref<Object> containerMain;  // the page that is open or opening; null while the panel is closed
    Ref<Object> containerPG1, containerPG2;
    Ref<UiButtonController> closePG1, closePG2;
    std::array<Ref<UiButtonController>, CHOICE_COUNT> choicesPG1;
    std::array<Ref<Object>, CHOICE_COUNT> difficultyIconsPG2;
    std::array<ChoicePG2, CHOICE_COUNT> choicesPG2;
    Ref<UILabel> contentLabelPG2;
    GameDifficulty newDifficulty = GameDifficulty::Easy;
    DESCRIBE(UiDifficultiesPanel, (CachedTransformObject), _curState, isTweening, Close)
};
