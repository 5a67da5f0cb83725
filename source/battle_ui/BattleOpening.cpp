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
constexpr float OPENING_FADE_SECONDS = 1.5f, COMIC_FADE_SECONDS = 0.3f;
constexpr float START_BUTTON_RETURN_SECONDS = 5;

Sequence LoadAtlas(std::string atlas) {
    if (auto* textures = TextureResourceManager::Instance()) co_await textures->LoadTexture(atlas);
}

void ShowComicBackground(bool isShown) {
    if (UISprite* background = UiMenuController::ComicBG()) background->Alpha(isShown ? 1 : 0);
}

void OpenComicPage(ComicPanel* page) {
    page->Enabled(true);
    page->ElementCount(0);
    ShowComicBackground(true);
}

/// Whether a menu asks the player a question over the battle. The back key then answers the question.
bool IsQuestionOpen() {
    return UiMenuController::PanelIsOpen(MenuPanel::Type::Confirmation) ||
           UiMenuController::PanelIsOpen(MenuPanel::Type::NotEnoughResource);
}

/// Whether the fight has not begun and the panel of the start button is open. The button itself may be hidden.
bool CanOpenStartButtonTut() {
    return !GameController::AfterEqualState(GameController::State::Start) &&
           UiGameController::PanelIsOpen(PanelType::GameStart);
}
}  // namespace

void BattleOpening::OnCreated() {
    GameController::onSetUp.Add(this, &BattleOpening::OnSetUp);
    GameController::onStateChanged.Add(this, &BattleOpening::OnStateChanged);
    GameController::onEnemySelected.Add(this, &BattleOpening::OnEnemySelected);
    Intent::onChanged.Add(this, &BattleOpening::OnIntentChanged);
}

void BattleOpening::OnStarted() {
    if (GameController::FixedDeck().empty()) UiUnitSelectionController::CachedUnitSelectSprite();
}

void BattleOpening::OnFrame() {
    if (!updateFunction) return;
    if (Input::BackDown() && !activeComicPanel && !IsQuestionOpen()) return MainController::PauseGame();
    if (GameController::GameState() == State::Ready) CountInactivity();
    (this->*updateFunction)();
}

// ---- loading screen

/// Loads the interface and the comic behind the loading screen. After that, UpdateGame_FadeOut runs in every frame, and
/// fades out the black screen.
Sequence BattleOpening::RunUpgradeGame_FadeOut() {
    PreparePanels();
    const std::string comic = SceneInfoController::ComicID();
    // The music of the comic can already be heard during the loading screen.
    if (const ComicPanel* page = ComicPanel::Find(comic)) page->PlayMusic();
    co_await LoadAtlas("Atlas/Zem/Zem_Atlas");  // the pictures of the battle interface
    const bool isIntro = comic.find("Intro") != std::string::npos;
    if (isIntro) co_await LoadAtlas("Atlas/Comic_OP/Comic_OP");  // the pictures of the intro
    ShowComic(comic);
    if (TutorialPopups::HasTutorial()) co_await LoadAtlas("Atlas/Battle_Guides/Battle_Guide_Atlas");
    UiGameController::OpenPanelOverlay(PanelType::Main, /*isOpen=*/true, /*resetPosition=*/true);
    updateFunction = &BattleOpening::UpdateGame_FadeOut;
}

void BattleOpening::PreparePanels() {
    UiInfoBarController::InfoBarIsEnabled(false);
    ArrangeExpBar();
    UiSettingController::Init();
}

/// Shows the experience bar in Story mode, except in endless stages. Marks on the bar show when the player gets stars.
void BattleOpening::ArrangeExpBar() {
    const bool isStory = MainController::Mode() == GameMode::Story, isEndless = SceneInfoController::isEndless();
    const bool hasExpBar = isStory && !isEndless, isChallenge = !isStory && !isEndless;
    UiGame_ExpBarController::UpdateExpBar(0);
    UiGame_ExpBarController::Show(hasExpBar);
    UiMainController::ShowChallengeLabel(isChallenge);
    if (!hasExpBar) return;

    // Positions on the bar, from 0 to 1. The second star is in the middle if the stage does not place it, and the third
    // is always at the end.
    std::vector<float> starMarks;
    for (const auto& condition : SceneInfoController::GetStarScoreConditions())
        if (condition.type == SceneInfoData::StarScoreCondition::Type::EXP)
            starMarks.push_back(static_cast<float>(condition.value) / SceneInfoController::MaxExpPoints());
    if (starMarks.empty()) return;
    const float secondMark = starMarks.size() > 1 ? starMarks[1] : 0.5f;
    UiGame_ExpBarController::SetStarValues(starMarks[0], secondMark, 1);
}

/// Called in every frame after loading. Fades out the black screen. Then the player reads the comic, if there is one.
/// At the end, RunGame prepares the battle.
void BattleOpening::UpdateGame_FadeOut() {
    if (UiMenuController::PanelIsOpen(MenuPanel::Type::Loading)) return;

    const float fadeTime = activeComicPanel ? COMIC_FADE_SECONDS : OPENING_FADE_SECONDS;
    fadeOutAlpha = std::max(fadeOutAlpha - Time::Delta() / fadeTime, 0.0f);
    if (UISprite* blackScreen = UiMenuController::BlackScreenLoad()) blackScreen->Alpha(fadeOutAlpha);
    if (fadeOutAlpha > 0) return;

    // ComicControl turns the pages when the player taps. The result is false only when the last page is over.
    const bool hasTurnedLastPage = !ComicControl();
    const bool hasComic = activeComicPanel;
    if (hasTurnedLastPage) {
        updateFunction = nullptr;
        Start(FadeScreenInOut());  // closes the comic, and then calls RunGame
    } else if (!hasComic) {
        RunGame();
    }
}

/// Fades from the last comic page to the battle.
Sequence BattleOpening::FadeScreenInOut() {
    UiMenuController::BlackScreenLoadFadeIn();  // the screen becomes black
    co_await Seconds(COMIC_FADE_SECONDS);

    CloseComic();
    UiMenuController::BlackScreenLoadFadeOut(OPENING_FADE_SECONDS);  // the battle appears
    co_await Seconds(OPENING_FADE_SECONDS);
    RunGame();
}

// ---- comic

/// Opens the comic at the page with this id, and calls `onDone` after the last page. Returns false if there is no
/// page to show. If the comic is open already, `id` is ignored: the comic stays at its page, the new `onDone` replaces
/// the earlier one, and the function returns true.
bool BattleOpening::ShowComic(const std::string& id, std::function<void()> onDone) {
    if (!Instance()) return false;
    Ref<ComicPanel>& page = _instance->activeComicPanel;
    if (!page && !id.empty()) page = ComicPanel::Find(id);
    if (!page) return false;
    _instance->onComicDone = std::move(onDone);
    if (!page->Enabled()) OpenComicPage(page);
    return true;
}

/// Shows the next picture or page of the comic when the player taps. Returns false after the last page.
bool BattleOpening::ComicControl() {
    const bool hasTapped = Input::PointerDown() || Input::BackDown();
    if (!activeComicPanel || !hasTapped) return true;
    // A tap ends the pause before the next picture. After the last picture, a tap turns the page.
    activeComicPanel->ShowNextComic();
    const bool isPageOver = activeComicPanel->ElementCountIsMax();
    if (!isPageOver) return true;

    MainController::PlayAudio_SoundEffect_UI("SFX_Tutorial_Arrow");
    ComicPanel* nextPage = activeComicPanel->GoToNextPage();
    if (!nextPage) return false;
    activeComicPanel->Enabled(false);
    activeComicPanel = nextPage;
    OpenComicPage(nextPage);
    return true;
}

void BattleOpening::CloseComic() {
    ShowComicBackground(false);
    if (activeComicPanel) activeComicPanel->Enabled(false);
    activeComicPanel = nullptr;
}

/// Called in every frame from the deck selection on. Turns the pages of the comic after the battle, and closes the last
/// one.
void BattleOpening::UpdateGame_Normal() {
    const bool isComicOver = activeComicPanel && !ComicControl();  // turns the pages when the player taps
    if (!isComicOver) return;
    if (const auto onDone = std::exchange(onComicDone, {}))
        onDone();  // closes the comic, too
    else
        CloseComic();
}

// ---- deck and start button

/// Starts the preparation of the battle: the player chooses a deck, unless the stage has a fixed one.
void BattleOpening::RunGame() {
    if (GameController::GameState() == State::Closed) return;  // the player left the battle during the comic
    updateFunction = &BattleOpening::UpdateGame_Normal;
    GameController::GameState(State::Prepare);
    fadeOutAlpha = 0;  // the fade from black is over
    if (GameController::FixedDeck().empty()) {
        UiGameController::OpenPanelOverlay(PanelType::Main, /*isOpen=*/true, /*resetPosition=*/true);
        UiUnitSelectionController::Open();
    } else {
        UiUnitSelectionController::AllowedFollowers(GameController::FixedDeck());  // sets the player's deck
        InitializeGame();
    }
}

/// Called when the deck has been chosen. Prepares the cards, and opens the stage's first popup or the start button.
void BattleOpening::InitializeGame() {
    GameController::ReturnToSummoner();  // moves the camera back to her
    SummonCardsPanel::SetupSummonCards();
    SummonCardsPanel::SetupUpgradeCard();
    HasActivity();  // reports that the player is active

    // If there is a popup for the point where the summoner starts, the stage begins with this popup.
    const std::string startPointName = SummonerController::StartPoint()->name;
    if (const auto firstPopup = TutorialPopups::GetTutorial(startPointName)) {
        TutorialPopups::OpenTutorial(firstPopup);  // the start button appears when the player has closed the popup
    } else {
        SpellBookPage::AutoOpenSpellBook();
        // In the first two levels, a lesson asks the player to summon a unit. The start button appears after that.
        const bool hasSummonLesson = Tut0Controller::CanOpen() || Tut1Controller::CanOpen();
        if (!hasSummonLesson) OpenGameStartPanel();
    }

    const bool isSecondLevel = SceneInfoController::CurrentSceneName() == "Level 1";  // the first one is "Level 0"
    if (isSecondLevel) Tut1Controller::InitTut(Tut1Type::PointAtDragCardToSlot);      // begins the level's lesson
    UiMainController::ShowHiddenUIs();  // the skill buttons and the experience bar
    GameController::GameState(State::Ready);
}

/// Shows the button that starts the fight. A lesson can point at this button with an arrow.
void BattleOpening::OpenGameStartPanel() {
    UiGameController::OpenPanelOverlay(PanelType::GameStart, /*isOpen=*/true, /*resetPosition=*/true);

    // The panel that was opened last lies in front. Open the lesson again, so that its arrow is not behind the button.
    for (const PanelType lessonPanel : {PanelType::Tut0, PanelType::Tut1}) {
        if (!UiGameController::PanelIsOpen(lessonPanel)) continue;
        UiGameController::OpenPanelOverlay(lessonPanel, /*isOpen=*/false);
        UiGameController::OpenPanelOverlay(lessonPanel, /*isOpen=*/true, /*resetPosition=*/true);
    }

    // Slide the button in. CheckTut sets whether the arrow disappears when the button is hidden.
    StartGamePanel::Init();
    StartGamePanel::CheckTut(/*hidesLessonArrow=*/false);  // not yet
    StartGamePanel::CurState(StartGamePanel::State::Show);
    StartGamePanel::CheckTut(/*hidesLessonArrow=*/true);  // from now on
}

/// Before the fight, the start button is hidden while a character is selected. So this function is called with
/// `isShown` = false when the player selects a character, and with true when he deselects one.
///
/// `shouldChange` is false if one character was deselected, but another one is selected now. The button then stays
/// hidden.
void BattleOpening::ShowStartButton(bool isShown, bool shouldChange) {
    const bool hasStartButton = CanOpenStartButtonTut();  // false when the fight has begun
    if (!shouldChange || !hasStartButton) return;

    if (isShown) {
        GameController::NullifiedHitObj_Player();  // closes the info bar, which would cover the button
        // In the first two levels, a lesson points at the button.
        Tut0Controller::CheckPointAtStartButton();
        Tut1Controller::CheckPointAtStartButton();
    } else {
        Lessons::Report(LessonEvent::StartButtonHidden);  // ends a lesson that points at the button
    }
    StartGamePanel::CurState(isShown ? StartGamePanel::State::Show : StartGamePanel::State::Hide);
    HasActivity();  // a hidden button comes back after some seconds without activity, counted from now
}

void BattleOpening::OnIntentChanged(const Intent& before, const Intent& after) {
    if (before.unit == after.unit) return;
    const bool isEnemySelected = GameController::HitObj_Enemy();
    ShowStartButton(!after.unit, after.unit || !isEnemySelected);
}
void BattleOpening::OnEnemySelected(EnemyController* enemy) {
    const bool isUnitSelected = PlayerController::ChosenUnit();
    ShowStartButton(!enemy, enemy || !isUnitSelected);
}

/// Sets after how many inactive seconds the hidden start button comes back. With 0 or less, shows the button now.
void BattleOpening::InactiveTimer(float seconds) {
    const bool hasFightBegun = GameController::AfterState(State::Ready);
    if (hasFightBegun || seconds == _inactiveTimer) return;
    const bool isLessonOpen =
        UiGameController::PanelIsOpen(PanelType::Tut0) || UiGameController::PanelIsOpen(PanelType::Tut1);
    const bool hasStartButton = UiGameController::PanelIsOpen(PanelType::GameStart);  // even if the button is hidden
    if (isLessonOpen || !hasStartButton) return;

    _inactiveTimer = seconds;
    if (seconds > 0) return;

    StartGamePanel::CurState(StartGamePanel::State::Show);
    GameController::DeselectCurrentPlayer();  // deselects the unit
    GameController::NullfiedHitObj_Enemy();   // deselects the enemy
    _inactiveTimer = 0;                       // deselecting may have restarted the timer
}

void BattleOpening::HasActivity() {
    if (Instance()) _instance->InactiveTimer(START_BUTTON_RETURN_SECONDS);
}

void BattleOpening::CountInactivity() {
    const bool isBusy = UiInfoBarController::ActiveUpgradeButton() || PlayerController::FollowersAreLevellingUp() ||
                        MapPanController::MapIsPanning();
    InactiveTimer(isBusy ? START_BUTTON_RETURN_SECONDS : _inactiveTimer - Time::Delta());
}

// ---- battle states

/// Adapts the interface when the fight begins or ends, or when the player leaves the battle.
void BattleOpening::OnStateChanged(State state) {
    switch (state) {
        case State::Start:
            StartGamePanel::Close();
            DeveloperOverlay::Close();  // time stands still while the overlay is open
            EnableSkills();
            break;
        case State::End:
            UiInfoBarController::CloseUpgradeButtons();
            UiGameController::OpenPanelOverlay(PanelType::Upgrade, /*isOpen=*/false);
            UiGameController::DisableSkills();
            // The lessons about two new skills, with signs above their buttons.
            Tut2Controller::CloseTut();
            Tut4Controller::CloseTut();
            break;
        case State::Closed:
            UiUnitSelectionController::Close();
            activeComicPanel = nullptr;
            updateFunction = nullptr;
            break;
        default:
            break;
    }
}

/// Enables the skills of the stage, except those that a lesson is about to introduce.
void BattleOpening::EnableSkills() {
    UiGameController::EnableAllowableSkillBtns();
    if (Tut0Controller::CanOpen()) UiGameController::EnableSkillBtn(ComponentType::Regen, /*isUnlocked=*/false);
    if (Tut2Controller::CanOpen()) UiGameController::EnableSkillBtn(ComponentType::Starfall, /*isUnlocked=*/false);
    if (Tut4Controller::CanOpen()) UiGameController::EnableSkillBtn(ComponentType::Trap, /*isUnlocked=*/false);
}
