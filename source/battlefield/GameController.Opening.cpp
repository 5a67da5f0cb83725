// From the loading picture to the fight: the tale, the deck, the start button.
#include "battlefield/GameController.h"
#include "battle_ui/ComicPanel.h"
#include "battle_ui/StartGamePanel.h"
#include "battle_ui/SummonCardsPanel.h"
#include "battle_ui/Tut0Controller.h"
#include "battle_ui/Tut1Controller.h"
#include "battle_ui/Tut2Controller.h"
#include "battle_ui/Tut4Controller.h"
#include "battle_ui/UiGameController.h"
#include "battle_ui/UiInfoBarController.h"
#include "battle_ui/UiMainController.h"
#include "battle_ui/UiUnitSelectionController.h"
#include "battlefield/BattleCamera.h"
#include "battlefield/DepthSorting.h"
#include "battlefield/DeveloperOverlay.h"
#include "battlefield/EndPointController.h"
#include "battlefield/MapPanController.h"
#include "battlefield/PathPointController.h"
#include "battlefield/SceneInfoController.h"
#include "core/TextureResourceManager.h"
#include "core/UiMenuController.h"
#include "engine/input/Input.h"
#include "engine/interface/UISprite.h"
#include "units/PlayerController.h"
#include "units/SummonerController.h"

namespace {

// The screen clears in 0.3 s when a tale waits behind it and in 1.5 s otherwise.
constexpr float FADE_TIME = 1.5f, FADE_TIME_TO_COMIC = 0.3f;
// Seconds without activity before the start button comes back.
constexpr float inactiveTimeMax = 5;
using PanelType = Panel::PanelType;

// Takes the path by value because a coroutine can run on after the caller's argument is gone.
Sequence LoadAtlas(std::string path) {
    if (auto* textures = TextureResourceManager::Instance()) co_await textures->LoadTexture(path);
}

void ShowComicGround(bool show) {
    if (UISprite* ground = UiMenuController::ComicBG()) ground->Alpha(show ? 1 : 0);
}

void OpenPage(ComicPanel* page) {
    page->Enabled(true);
    page->ElementCount(0);
    ShowComicGround(true);
}

}  // namespace

// Sets `updateDelegate` last, so the fade begins only after the atlases are loaded and the first
// page, if there is one, is open. If ShowComic finds no page, `activeComicPanel` stays null, which
// later selects the long fade and leads straight to RunGame.
Sequence GameController::RunUpgradeGame_FadeOut() {
    co_await LoadAtlas("Atlas/Zem/Zem_Atlas");
    const std::string comic = SceneInfoController::ComicID();
    if (comic.find("Intro") != std::string::npos) co_await LoadAtlas("Atlas/Comic_OP/Comic_OP");
    ShowComic(comic);
    if (SceneInfoController::HasTutorial()) co_await LoadAtlas("Atlas/Battle_Guides/Battle_Guide_Atlas");
    UiGameController::OpenPanelOverlay(PanelType::Main, true, true);
    updateDelegate = &GameController::UpdateGame_FadeOut;
}

void GameController::UpdateGame_FadeOut() {
    depthSorting->InitAndGroupSprites();
    if (UiMenuController::PanelIsOpen(MenuPanel::Type::Loading)) return;

    const float fadeTime = activeComicPanel ? FADE_TIME_TO_COMIC : FADE_TIME;
    // Time-based, so the frame rate does not matter: with a fade time of 1.5 s, a frame of 0.03 s
    // takes off 0.02. The clamp lets the check for 0 below succeed after an overshoot.
    fadeOutAlpha = std::max(fadeOutAlpha - Time::Delta() / fadeTime, 0.0f);
    if (UISprite* black = UiMenuController::BlackScreenLoad()) black->Alpha(fadeOutAlpha);
    // Until the picture is clear, ComicControl is not reached, so a press during the fade turns no
    // page.
    if (fadeOutAlpha > 0) return;

    if (!ComicControl()) {
        // Without this, the next frame could start the sequence a second time. RunGame sets the
        // delegate again.
        updateDelegate = nullptr;
        Start(FadeScreenInOut());
    } else if (!activeComicPanel) {
        RunGame();
    }
}

/// From the last page to the battle.
Sequence GameController::FadeScreenInOut() {
    UiMenuController::BlackScreenLoadFadeIn();
    co_await Seconds(FADE_TIME_TO_COMIC);

    // The page goes only after the wait for the black screen, so the player does not see it
    // vanish.
    CloseComic();
    UiMenuController::BlackScreenLoadFadeOut(FADE_TIME);
    co_await Seconds(FADE_TIME);
    RunGame();
}

// ---- the comic

bool GameController::ShowComic(const std::string& id, std::function<void()> onDone) {
    // Returns whether a page is showing. A page that is already active stays and `id` is then
    // ignored, but `onDone` still replaces the earlier callback.
    if (!gameController) return false;
    Ref<ComicPanel>& page = gameController->activeComicPanel;
    if (!page && !id.empty()) page = ComicPanel::Find(id);
    if (!page) return false;
    gameController->onComicDone = std::move(onDone);
    if (!page->Enabled()) OpenPage(page);
    return true;
}

// Returns false only when a press has finished the last page. No page, no press and a turned page
// all give true, so callers must check `activeComicPanel` as well. The press that brings the count
// to its maximum also turns the page.
bool GameController::ComicControl() {
    if (!activeComicPanel || !(Input::PointerDown() || Input::BackDown())) return true;
    activeComicPanel->ShowNextComic();
    if (!activeComicPanel->ElementCountIsMax()) return true;

    ComicPanel* next = activeComicPanel->GoToNextPage();
    // The last page stays open and active here; the caller decides when to close it.
    if (!next) return false;
    activeComicPanel->Enabled(false);
    activeComicPanel = next;
    OpenPage(next);
    return true;
}

void GameController::CloseComic() {
    ShowComicGround(false);
    if (activeComicPanel) activeComicPanel->Enabled(false);
    activeComicPanel = nullptr;
}

// ---- the deck and the start button

void GameController::RunGame() {
    if (_state == State::Closed) return;  // it was left during the tale
    updateDelegate = &GameController::UpdateGame_Normal;
    GameState(State::Prepare);
    fadeOutAlpha = 0;
    // With a choice to make, the battle stays in Prepare until InitializeGame is called after it.
    // With a fixed deck, that happens at once.
    if (minAllowedUnits.empty()) {
        UiGameController::OpenPanelOverlay(PanelType::Main, true, true);
        UiUnitSelectionController::Open();
    } else {
        UiUnitSelectionController::AllowedFollowers(minAllowedUnits);
        InitializeGame();
    }
}

void GameController::InitializeGame() {
    TheCamera().ReturnToSummoner();
    SummonCardsPanel::SetupSummonCards();
    SummonCardsPanel::SetupUpgradeCard();
    HasActivity();
    // A tutorial that belongs to the start point takes the place of the spell book and the start
    // panel.
    if (const auto tutorial = SceneInfoController::GetTutorial(SummonerController::StartPoint()->name)) {
        SceneInfoController::OpenTutorial(tutorial);
    } else {
        AutoOpenSpellBook();
        if (!Tut0Controller::CanOpen() && !Tut1Controller::CanOpen()) OpenGameStartPanel();
    }
    if (SceneInfoController::CurrentSceneName() == "Level 1") Tut1Controller::InitTut(Tut1Type::PointAtDragCardToSlot);
    UiMainController::ShowHiddenUIs();
    GameState(State::Ready);
}

// InactiveTimer counts only while this panel is open.
void GameController::OpenGameStartPanel() {
    UiGameController::OpenPanelOverlay(PanelType::GameStart, true, true);
    StartGamePanel::Init();
    StartGamePanel::CheckTut(false);
    StartGamePanel::CurState(StartGamePanel::State::Show);
    StartGamePanel::CheckTut(true);
}

void GameController::StartGame() {
    TheCamera().ReturnToSummoner();
    GameState(State::Start);
    StartGamePanel::Close();
    if (SceneInfoController::isEndless())
        SummonerController::StayInBattle(SummonerController::StartPoint()->stayInBattleCond);
    UnpauseGame(true);
    DeveloperOverlay::Close();

    // The general call must come first, because after the exceptions below it could switch their
    // buttons on again.
    UiGameController::EnableAllowableSkillBtns();
    if (Tut0Controller::CanOpen()) UiGameController::EnableSkillBtn(ComponentType::Regen, false);
    if (Tut2Controller::CanOpen()) UiGameController::EnableSkillBtn(ComponentType::Starfall, false);
    if (Tut4Controller::CanOpen()) UiGameController::EnableSkillBtn(ComponentType::Trap, false);
    EndPointController::OnJor(true);
}

/// Before the fight the start button comes back when the player has done nothing for a while.
void GameController::InactiveTimer(float seconds) {
    // Once the fight has started, the timer is ignored.
    if (AfterState(State::Ready) || seconds == _inactiveTimer) return;
    if (UiGameController::PanelIsOpen(PanelType::Tut0) || UiGameController::PanelIsOpen(PanelType::Tut1)) return;
    if (!UiGameController::PanelIsOpen(PanelType::GameStart)) return;
    _inactiveTimer = seconds;
    // The time may drop below 0: with 0.01 s left, a frame of 0.02 s gives -0.01, which also
    // counts as run out.
    if (seconds > 0) return;
    StartGamePanel::CurState(StartGamePanel::State::Show);
    DeselectCurrentPlayer();
    NullfiedHitObj_Enemy();
    _inactiveTimer = 0;
}

void GameController::HasActivity() {
    if (gameController) gameController->InactiveTimer(inactiveTimeMax);
}

// Being busy refills the full 5 s, so the countdown starts afresh afterwards.
void GameController::CountInactivity() {
    const bool isBusy = UiInfoBarController::ActiveUpgradeButton() || PlayerController::FollowersAreLevellingUp() ||
                        MapPanController::MapIsPanning() || Tut0Controller::CanOpen();
    InactiveTimer(isBusy ? inactiveTimeMax : _inactiveTimer - Time::Delta());
}

// ---- the fight, frame by frame

void GameController::UpdateGame_Normal() {
    // An open page holds up the rest of this function. The callback is taken out of `onComicDone`
    // before it runs, so it can register a new one through ShowComic without losing it.
    if (activeComicPanel) {
        if (ComicControl()) return;
        // Whoever waits for the end of the tale closes its last page, too.
        if (const auto done = std::exchange(onComicDone, {}))
            done();
        else
            CloseComic();
    }
    SummonerController::SetupSummonSlotsTapBoxes();
    PathPointController::CheckImpact(summoner->object->Position());
}
