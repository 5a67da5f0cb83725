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

/// The tavern: quests hang on its wall, and friends wait for coins.
class TavernPanel : public MapScreen {
public:
    NESTED_ENUM(State, None, Quest, Recruit, Map)

    TavernPanel();

    inline static Ref<TavernPanel> tavern;

    static void Open();
    /// Whoever changes the purse says so.
    static void UpdateCoinsLabel();
    /// Takes the quests down: another saved game may follow.
    static void CloseSubPanels();
    /// It neither closes, nor does anything lie in front of it or is about to.
    static bool CanOpenNewUI();

    /// The page that shows.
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

    void Choose(State state);
    void OnQuestBtnClick() { Choose(State::Quest); }
    void OnRecruitBtnClick() { Choose(State::Recruit); }
    void OnMapBtnClick() { Choose(State::Map); }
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

/// A page of the tavern, and the sign on its bookmark.
struct TavernSubPanel {
    TavernPanel::State type = TavernPanel::State::None;
    Ref<UIPanel> panel;
    Ref<UISprite> label;
    DESCRIBE(TavernSubPanel, (), type, panel, label)
};
