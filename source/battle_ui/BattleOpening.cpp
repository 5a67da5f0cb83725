#include "battle_ui/BattleOpening.h"

#include <algorithm>

#include "battle_ui/ComicPanel.h"
#include "battle_ui/DeveloperOverlay.h"
#include "battle_ui/Lessons.h"
#include "battle_ui/SpellBookPage.h"
#include "battle_ui/StartGamePanel.h"
#include "battle_ui/SummonCardsPanel.h"
#include "battle_ui/Tut1Controller.h"
#include "battle_ui/Tut2Controller.h"
#include "battle_ui/Tut4Controller.h"
#include "battle_ui/TutorialPopups.h"
#include "battle_ui/UiGameController.h"
#include "battle_ui/UiGame_ExpBarController.h"
#include "battle_ui/UiInfoBarController.h"
#include "battle_ui/UiMainController.h"
#include "battle_ui/UiSettingController.h"
#include "battle_ui/UiUnitSelectionController.h"
#include "battlefield/Intent.h"
#include "battlefield/MapPanController.h"
#include "battlefield/SceneInfoController.h"
#include "core/MainController.h"
#include "core/TextureResourceManager.h"
#include "core/UiMenuController.h"
#include "engine/input/Input.h"
#include "engine/interface/UISprite.h"
#include "records/ComponentType.h"

DESCRIBED_BEHAVIOUR(BattleOpening);

using PanelType = Panel::PanelType;

namespace {
constexpr float OPENING_FADE_TIME = 1.5f, COMIC_FADE_TIME = 0.3f;
constexpr float inactiveTimeMax = 5;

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

/// Whether a question is open over the battle. The back key then answers the question.
bool IsAsked() {
    return UiMenuController::PanelIsOpen(MenuPanel::Type::Confirmation) ||
           UiMenuController::PanelIsOpen(MenuPanel::Type::NotEnoughResource);
}

/// Whether the start button's panel is open before the fight. The button itself may be hidden.
bool CanOpenStartButtonTut() {
    return !GameController::AfterEqualState(GameController::State::Start) &&
           UiGameController::PanelIsOpen(PanelType::GameStart);
}
}  // namespace

void BattleOpening::OnCreated() {
    GameController::onSetUp.Add(this, &BattleOpening::OnSetUp);
    GameController::onStateChanged.Add(this, &BattleOpening::OnState);
    GameController::onEnemySelected.Add(this, &BattleOpening::OnEnemySelected);
    Intent::onChanged.Add(this, &BattleOpening::OnIntent);
}

void BattleOpening::OnStarted() {
    if (GameController::FixedDeck().empty()) UiUnitSelectionController::CachedUnitSelectSprite();
}

void BattleOpening::OnFrame() {
    if (!step) return;
    if (Input::BackDown() && !activeComicPanel && !IsAsked()) return MainController::PauseGame();
    if (GameController::GameState() == State::Ready) CountInactivity();
    (this->*step)();
}

// ---- loading screen

Sequence BattleOpening::RunUpgradeGame_FadeOut() {
    PreparePanels();
    const std::string comic = SceneInfoController::ComicID();
    if (const ComicPanel* page = ComicPanel::Find(comic)) page->PlayMusic();  // before its pictures are loaded
    co_await LoadAtlas("Atlas/Zem/Zem_Atlas");
    if (comic.find("Intro") != std::string::npos) co_await LoadAtlas("Atlas/Comic_OP/Comic_OP");
    ShowComic(comic);
    if (TutorialPopups::HasTutorial()) co_await LoadAtlas("Atlas/Battle_Guides/Battle_Guide_Atlas");
    UiGameController::OpenPanelOverlay(PanelType::Main, true, true);
    step = &BattleOpening::UpdateGame_FadeOut;
}

void BattleOpening::PreparePanels() {
    UiInfoBarController::InfoBarIsEnabled(false);
    ArrangeExpBar();
    UiSettingController::Init();
}

void BattleOpening::ArrangeExpBar() {
    const bool isStory = MainController::Mode() == GameMode::Story, isEndless = SceneInfoController::isEndless();
    UiGame_ExpBarController::UpdateExpBar(0);
    UiGame_ExpBarController::Show(isStory && !isEndless);
    UiMainController::ShowChallengeLabel(!isStory && !isEndless);
    if (!isStory || isEndless) return;

    std::vector<float> marks;
    for (const auto& condition : SceneInfoController::GetStarScoreConditions())
        if (condition.type == SceneInfoData::StarScoreCondition::Type::EXP)
            marks.push_back(static_cast<float>(condition.value) / SceneInfoController::MaxExpPoints());
    if (marks.empty()) return;
    UiGame_ExpBarController::SetStarValues(marks[0], marks.size() > 1 ? marks[1] : 0.5f, 1);
}

void BattleOpening::UpdateGame_FadeOut() {
    if (UiMenuController::PanelIsOpen(MenuPanel::Type::Loading)) return;

    const float fadeTime = activeComicPanel ? COMIC_FADE_TIME : OPENING_FADE_TIME;
    fadeOutAlpha = std::max(fadeOutAlpha - Time::Delta() / fadeTime, 0.0f);
    if (UISprite* black = UiMenuController::BlackScreenLoad()) black->Alpha(fadeOutAlpha);
    if (fadeOutAlpha > 0) return;

    if (!ComicControl()) {
        step = nullptr;
        Start(FadeScreenInOut());
    } else if (!activeComicPanel) {
        RunGame();
    }
}

/// Fades from the last comic page to the battle.
Sequence BattleOpening::FadeScreenInOut() {
    UiMenuController::BlackScreenLoadFadeIn();
    co_await Seconds(COMIC_FADE_TIME);

    CloseComic();
    UiMenuController::BlackScreenLoadFadeOut(OPENING_FADE_TIME);
    co_await Seconds(OPENING_FADE_TIME);
    RunGame();
}

// ---- comic

bool BattleOpening::ShowComic(const std::string& id, std::function<void()> onDone) {
    if (!Instance()) return false;
    Ref<ComicPanel>& page = _instance->activeComicPanel;
    if (!page && !id.empty()) page = ComicPanel::Find(id);
    if (!page) return false;
    _instance->onComicDone = std::move(onDone);
    if (!page->Enabled()) OpenPage(page);
    return true;
}

bool BattleOpening::ComicControl() {
    if (!activeComicPanel || !(Input::PointerDown() || Input::BackDown())) return true;
    activeComicPanel->ShowNextComic();
    if (!activeComicPanel->ElementCountIsMax()) return true;

    MainController::PlayAudio_SoundEffect_UI("SFX_Tutorial_Arrow");
    ComicPanel* next = activeComicPanel->GoToNextPage();
    if (!next) return false;
    activeComicPanel->Enabled(false);
    activeComicPanel = next;
    OpenPage(next);
    return true;
}

void BattleOpening::CloseComic() {
    ShowComicGround(false);
    if (activeComicPanel) activeComicPanel->Enabled(false);
    activeComicPanel = nullptr;
}

/// Runs the comic after the battle. If there is a callback, it is the callback that closes the last page.
void BattleOpening::UpdateGame_Normal() {
    if (!activeComicPanel || ComicControl()) return;
    if (const auto done = std::exchange(onComicDone, {}))
        done();
    else
        CloseComic();
}

// ---- deck and start button

void BattleOpening::RunGame() {
    if (GameController::GameState() == State::Closed) return;  // the player left the battle during the comic
    step = &BattleOpening::UpdateGame_Normal;
    GameController::GameState(State::Prepare);
    fadeOutAlpha = 0;
    if (GameController::FixedDeck().empty()) {
        UiGameController::OpenPanelOverlay(PanelType::Main, true, true);
        UiUnitSelectionController::Open();
    } else {
        UiUnitSelectionController::AllowedFollowers(GameController::FixedDeck());
        InitializeGame();
    }
}

void BattleOpening::InitializeGame() {
    GameController::ReturnToSummoner();
    SummonCardsPanel::SetupSummonCards();
    SummonCardsPanel::SetupUpgradeCard();
    HasActivity();
    if (const auto tutorial = TutorialPopups::GetTutorial(SummonerController::StartPoint()->name)) {
        TutorialPopups::OpenTutorial(tutorial);
    } else {
        SpellBookPage::AutoOpenSpellBook();
        if (!Tut0Controller::CanOpen() && !Tut1Controller::CanOpen()) OpenGameStartPanel();
    }
    if (SceneInfoController::CurrentSceneName() == "Level 1") Tut1Controller::InitTut(Tut1Type::PointAtDragCardToSlot);
    UiMainController::ShowHiddenUIs();
    GameController::GameState(State::Ready);
}

void BattleOpening::OpenGameStartPanel() {
    UiGameController::OpenPanelOverlay(PanelType::GameStart, true, true);
    for (const PanelType lesson : {PanelType::Tut0, PanelType::Tut1}) {
        if (!UiGameController::PanelIsOpen(lesson)) continue;
        // Opens the lesson again, so that its arrow lies in front of the button.
        UiGameController::OpenPanelOverlay(lesson, false);
        UiGameController::OpenPanelOverlay(lesson, true, true);
    }
    StartGamePanel::Init();
    StartGamePanel::CheckTut(false);
    StartGamePanel::CurState(StartGamePanel::State::Show);
    StartGamePanel::CheckTut(true);
}

void BattleOpening::ShowStartButton(bool isShow, bool extraLogic) {
    if (!extraLogic || !CanOpenStartButtonTut()) return;
    if (isShow) {
        GameController::NullifiedHitObj_Player();  // the info bar of a selected unit would cover the button
        Tut0Controller::CheckPointAtStartButton();
        Tut1Controller::CheckPointAtStartButton();
    } else {
        Lessons::Did(Deed::StartButtonWent);
    }
    StartGamePanel::CurState(isShow ? StartGamePanel::State::Show : StartGamePanel::State::Hide);
    HasActivity();
}

void BattleOpening::OnIntent(const Intent& before, const Intent& after) {
    if (before.unit == after.unit) return;
    ShowStartButton(!after.unit, after.unit || !GameController::HitObj_Enemy());
}
void BattleOpening::OnEnemySelected(EnemyController* enemy) {
    ShowStartButton(!enemy, enemy || !PlayerController::ChosenUnit());
}

/// Sets the timer that brings the start button back before the fight if the player does nothing for a while.
void BattleOpening::InactiveTimer(float seconds) {
    if (GameController::AfterState(State::Ready) || seconds == _inactiveTimer) return;
    if (UiGameController::PanelIsOpen(PanelType::Tut0) || UiGameController::PanelIsOpen(PanelType::Tut1)) return;
    if (!UiGameController::PanelIsOpen(PanelType::GameStart)) return;
    _inactiveTimer = seconds;
    if (seconds > 0) return;
    StartGamePanel::CurState(StartGamePanel::State::Show);
    GameController::DeselectCurrentPlayer();
    GameController::NullfiedHitObj_Enemy();
    _inactiveTimer = 0;
}

void BattleOpening::HasActivity() {
    if (Instance()) _instance->InactiveTimer(inactiveTimeMax);
}

void BattleOpening::CountInactivity() {
    const bool isBusy = UiInfoBarController::ActiveUpgradeButton() || PlayerController::FollowersAreLevellingUp() ||
                        MapPanController::MapIsPanning();
    InactiveTimer(isBusy ? inactiveTimeMax : _inactiveTimer - Time::Delta());
}

// ---- battle states

void BattleOpening::OnState(State state) {
    switch (state) {
        case State::Start:
            StartGamePanel::Close();
            DeveloperOverlay::Close();
            EnableSkills();
            break;
        case State::End:
            UiInfoBarController::CloseUpgradeButtons();
            UiGameController::OpenPanelOverlay(PanelType::Upgrade, false);
            UiGameController::DisableSkills();
            Tut2Controller::CloseTut();
            Tut4Controller::CloseTut();
            break;
        case State::Closed:
            UiUnitSelectionController::Close();
            activeComicPanel = nullptr;
            step = nullptr;
            break;
        default:
            break;
    }
}

/// Enables the skills of the stage, except those that a lesson is about to introduce.
void BattleOpening::EnableSkills() {
    UiGameController::EnableAllowableSkillBtns();
    if (Tut0Controller::CanOpen()) UiGameController::EnableSkillBtn(ComponentType::Regen, false);
    if (Tut2Controller::CanOpen()) UiGameController::EnableSkillBtn(ComponentType::Starfall, false);
    if (Tut4Controller::CanOpen()) UiGameController::EnableSkillBtn(ComponentType::Trap, false);
}
