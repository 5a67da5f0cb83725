/*
 * Runs the tavern screen, which shows one page at a time. `OnCreated` stores the instance in
 * `tavern`, and `Open`, `UpdateCoinsLabel`, `CloseSubPanels` and `CanOpenNewUI` check this pointer
 * before they use it. `SelectPage` guards a change of page, while `CurrentState` carries it out
 * without that guard, so that `OnShown` and `OnDisabled` can set the page directly.
 */
#include "menus/TavernPanel.h"

#include "core/MainController.h"
#include "core/UiButtonCustomController.h"
#include "engine/interface/Interface.h"
#include "menus/QuestPanel.h"
#include "menus/RecruitPanel.h"
#include "menus/UiLevelDetailController.h"
#include "menus/UiLevelSelectController.h"
#include "persistence/BaseResourceManager.h"

DESCRIBED_BEHAVIOUR(TavernPanel);

namespace {
constexpr AtlasPath TAVERN_ATLASES[] = {UiAtlasManager::SHARED_BG, UiAtlasManager::TAVERN_PATH};
constexpr float INACTIVE_TAB_ALPHA = 0.5f;
}  // namespace

TavernPanel::TavernPanel() : MapScreen(MenuPanel::Type::Tavern, TAVERN_ATLASES) {}

void TavernPanel::OnCreated() {
    tavern = this;
    questBtn->onButtonClick.Add(this, &TavernPanel::OnQuestBtnClick);
    recruitBtn->onButtonClick.Add(this, &TavernPanel::OnRecruitBtnClick);
    mapBtn->onButtonClick.Add(this, &TavernPanel::OnMapBtnClick);
    closeBtn->onButtonClick.Add(this, &TavernPanel::OnCloseBtnClick);
}

void TavernPanel::OnStarted() {
    if (auto* purse = BaseResourceManager::Instance())
        purse->OnCoinChangedEventHandler.Add(this, &TavernPanel::OnCoinsChanged);
}

void TavernPanel::Open() {
    if (tavern) tavern->Show();
}

void TavernPanel::OnShown() {
    CurrentState(State::Quest);
    UpdateCoinsLabel();
}

void TavernPanel::UpdateCoinsLabel() {
    const BaseResourceManager* purse = BaseResourceManager::Instance();
    if (tavern && purse) tavern->coinsLabel->text = std::to_string(purse->Coins());
}

void TavernPanel::CloseSubPanels() {
    if (tavern) tavern->questPanel->Close();
}

bool TavernPanel::CanOpenNewUI() {
    // Both a change of page and closing depend on this test, so neither can begin while the screen
    // is already leaving or a level's details are opening.
    return tavern && !tavern->isExiting && UiMenuController::IsBottomPanel(MenuPanel::Type::Tavern) &&
           !UiLevelDetailController::IsOpening() && !UiLevelDetailController::IsPlaying() &&
           UiLevelSelectController::uiLevelSelect->CurrentState() == UiLevelSelectController::State::LevelSelect;
}

// ---- pages

void TavernPanel::SelectPage(State page) {
    // Returns before the sound, so a refused tap stays silent.
    if (page == _currentState || !CanOpenNewUI()) return;
    MainController::GenericTapSFX(/*soundIndex=*/0);
    CurrentState(page);
}

/// Shows this page of the tavern and marks its tab.
void TavernPanel::CurrentState(State state) {
    if (state == _currentState) return;
    _currentState = state;
    for (const TavernSubPanel& page : subPanels) {
        // With `State::None`, no page should match, which leaves them hidden and their labels
        // dimmed.
        page.panel->object->Active(page.type == state);
        page.label->Alpha(page.type == state ? 1 : INACTIVE_TAB_ALPHA);
    }
    questBtn->highlight->Enabled(state == State::Quest);
    recruitBtn->highlight->Enabled(state == State::Recruit);
    mapBtn->highlight->Enabled(state == State::Map);
    // The page is already active when `Init` fills it.
    if (state == State::Quest) questPanel->Init();
    if (state == State::Recruit) recruitPanel->Init();
}

// ---- closing

void TavernPanel::OnCloseBtnClick() {
    if (CanOpenNewUI()) Leave();
}

void TavernPanel::OnLeaving() { UiLevelSelectController::UpdateQuestAlert(); }

void TavernPanel::OnDisabled() {
    MapScreen::OnDisabled();
    // Without this reset, a player who left from the quest page would come back to old content:
    // `OnShown` would set the same state again, and `CurrentState` would return before `Init`.
    CurrentState(State::None);
}
