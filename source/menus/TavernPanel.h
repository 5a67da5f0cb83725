#pragma once

#include <vector>

#include "menus/MapScreen.h"

class QuestPanel;
class RecruitPanel;
class UILabel;
class UISprite;
class UiButtonController;
class UiButtonCustomController;
struct TavernSubPanel;

/// The tavern screen, with the quests and the units that can be hired for coins.
class TavernPanel : public MapScreen {
public:
    NESTED_ENUM(State, None, Quest, Recruit, Map)

    TavernPanel();

    inline static Ref<TavernPanel> tavern;

    static void Open();
    /// Updates the label with the player's number of coins.
    static void UpdateCoinsLabel();
    /// Hides all quest cards. Called when the player leaves his saved game, because each saved game has its own
    /// quests.
    static void CloseSubPanels();
    /// Whether the buttons and cards of the tavern react to taps. They do not react while the tavern closes, while
    /// another panel is open or about to open in front of it, or shortly before a level starts.
    static bool CanOpenNewUI();

    /// The open page of the tavern: quests (Quest), units for hire (Recruit) or a picture of a map (Map). None means
    /// that the tavern is closed.
    State CurrentState() const { return _currentState; }
    void CurrentState(State state);

    void OnCreated() override;
    void OnStarted() override;
    void OnDisabled() override;

private:
    void OnCoinsChanged(int) { UpdateCoinsLabel(); }
    void OnShown() override;
    void OnLeaving() override;
    void OnBackKey() override { OnCloseBtnClick(); }

    void SelectPage(State page);
    void OnQuestBtnClick() { SelectPage(State::Quest); }
    void OnRecruitBtnClick() { SelectPage(State::Recruit); }
    void OnMapBtnClick() { SelectPage(State::Map); }
    void OnCloseBtnClick();

    std::vector<TavernSubPanel> subPanels;
    Ref<UiButtonCustomController> questBtn, recruitBtn, mapBtn;
    Ref<UiButtonController> closeBtn;
    Ref<UILabel> coinsLabel;
    Ref<QuestPanel> questPanel;
    Ref<RecruitPanel> recruitPanel;

    State _currentState = State::None;
    DESCRIBE(TavernPanel, (MapScreen), subPanels, questBtn, recruitBtn, mapBtn, closeBtn, coinsLabel, questPanel,
             recruitPanel, _currentState)
};

/// A page of the tavern, and the label on its tab.
struct TavernSubPanel {
    TavernPanel::State type = TavernPanel::State::None;
    Ref<UIPanel> panel;
    Ref<UISprite> label;
    DESCRIBE(TavernSubPanel, (), type, panel, label)
};
