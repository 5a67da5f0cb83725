#include "battle_ui/TutorialPopups.h"

#include "battle_ui/BattleOpening.h"
#include "battle_ui/SpellBookPage.h"
#include "battle_ui/StartGamePanel.h"
#include "battle_ui/Tut1Controller.h"
#include "battle_ui/Tut2Controller.h"
#include "battle_ui/Tut4Controller.h"
#include "battle_ui/UiGameController.h"
#include "battle_ui/UiGame_NotificationController.h"
#include "battle_ui/UiGame_TutorialController.h"
#include "battle_ui/UiInfoBarController.h"
#include "battle_ui/UiSpellBookController.h"
#include "battlefield/GameController.h"
#include "battlefield/Intent.h"
#include "battlefield/PathPointController.h"
#include "battlefield/SceneInfoController.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "persistence/SaveDataController.h"
#include "records/GameData.h"
#include "records/Shared.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(TutorialPopups);

using PanelType = Panel::PanelType;
using State = GameController::State;

namespace {

const std::string POPUP_TRIGGER_PREFIX = "TUT - ";
constexpr float CAMERA_FOCUS_SECONDS = 1.2f;  // a little longer than the camera needs to reach the summoner

bool CanOpenTutorial() {
    return UiGameController::CanOpenPanel(PanelType::Tutorial) && !UiGameController::PanelIsOpen(PanelType::Tut1);
}

/// Called when a popup has closed. Shows a panel again that was open before the popup.
void ReopenPanel(PanelType panel) {
    // The panel of the first lesson stays closed if the lesson has ended in the meantime.
    const bool isLessonOver = Tut0Controller::CurrentOpenTut() == Tut0Type::None;
    if (panel == PanelType::Tut0 && isLessonOver) return;

    // The panel of the start button has stayed open. Only the particles around the button are missing, and State::Show
    // switches them on. While the info bar is open, the button is hidden and needs no particles.
    if (panel == PanelType::GameStart) {
        const bool hasFightBegun = GameController::AfterEqualState(State::Start);
        const bool isInfoBarOpen = UiInfoBarController::InfoBarIsEnabled();
        const bool needsParticles = !hasFightBegun && !isInfoBarOpen && UiGameController::PanelIsOpen(panel);
        if (needsParticles) StartGamePanel::CurState(StartGamePanel::State::Show);
        return;
    }

    UiGameController::OpenPanelOverlay(panel, /*isOpen=*/true, /*resetPosition=*/true);
    // The upgrade panel contains the card with which the player buys a unit's next level. CloseUpgradeButtons hides
    // this card at first. The info bar then lets the card fade in.
    if (panel == PanelType::Upgrade) UiInfoBarController::CloseUpgradeButtons();
}
}  // namespace

// ---- popups of the stage

/// Loads the popups of this stage and those that are shown only once in a saved game. Listens to the events that need
/// an explanation.
void TutorialPopups::OnCreated() {
    tutorials = MakeSharedCopies(SceneInfoController::ActiveSceneInfo().tutorials);
    hasTutorial = !tutorials.empty();
    if (const GameData* data = MainController::GameData(); data && data->gameSettings)
        onceTutorials = MakeSharedCopies(data->gameSettings->onceTutorials);

    PathPointController::onTrigger.Add(this, &TutorialPopups::OnTrigger);
    PathPointController::onExplanationRequested.Add(this, &TutorialPopups::OnStageExplains);
    SaveDataController::onStaticTrigger.Add(this, &TutorialPopups::InitiateOnceTutorial);
}

bool TutorialPopups::HasTutorial() { return Instance() && _instance->hasTutorial; }

/// Returns the popup of this stage that the trigger opens, or null.
TutorialPopups::TutorialRecord TutorialPopups::GetTutorial(const std::string& triggerName) {
    if (!Instance()) return nullptr;
    for (const TutorialRecord& tutorial : _instance->tutorials)
        if (tutorial->triggerName == triggerName) return tutorial;
    return nullptr;
}

// ---- triggers

/// Opens the first popup of the stage whose `member`, for example its `triggerName`, is equal to `value`. Leaves out
/// popups that were opened before.
template <class Member, class Content>
void TutorialPopups::OpenFirstWith(Member member, const Content& value) {
    if (!Instance()) return;
    for (const TutorialRecord& tutorial : _instance->tutorials)
        if ((*tutorial).*member == value && !Helper::Contains(_instance->activatedTutNames, tutorial->name))
            return _instance->OpenOnce(tutorial);
}

void TutorialPopups::InitiateTutorial(const std::string& triggerName) {
    OpenFirstWith(&Tutorial::triggerName, triggerName);
}

void TutorialPopups::InitiateTutorial(Tut1Type step) { OpenFirstWith(&Tutorial::pointTutorial1, step); }

void TutorialPopups::OnTrigger(const std::string& triggerName) {
    if (GameController::MoreThanReady()) InitiateTutorial(triggerName);
}

void TutorialPopups::InitiateOnceTutorial(const std::string& triggerName) {
    for (const TutorialRecord& tutorial : onceTutorials) {
        if (tutorial->triggerName != triggerName) continue;
        SaveDataController::MarkStaticTriggerUsed(triggerName);
        return OpenOnce(tutorial);
    }
}

void TutorialPopups::OpenOnce(TutorialRecord tutorial) {
    activatedTutNames.push_back(tutorial->name);
    Start(OpenAfterDelay(tutorial));
}

/// Waits for the popup's delay. Then opens the popup, or adds a notification with which the player can open it.
Sequence TutorialPopups::OpenAfterDelay(TutorialRecord tutorial) {
    co_await Seconds(tutorial->delay);
    if (tutorial->alertType == MessageAlertType::Popup) {
        OpenTutorial(tutorial);
    } else {
        MainController::PlayAudio_SoundEffect("SFX_Tutorial_Notification");
        UiGame_NotificationController::AddNotification(tutorial);
    }
}

// ---- opening and closing

/// Opens a popup. If another popup is still open, for example, the new one waits in a queue.
void TutorialPopups::OpenTutorial(TutorialRecord tutorial) {
    if (!Instance() || !tutorial) return;
    if (!CanOpenTutorial()) return _instance->popupTutorialQueue.push_back(tutorial);
    _instance->activeTutorial = tutorial;

    // The popup interrupts the player: if he is dragging something, the drag ends, and the open panels disappear.
    Intent::CancelAction();
    UiInfoBarController::CloseUpgradeButtons();  // the card for a unit's next level
    _instance->HideOpenPanels();

    // Darkens the battle, and opens the panel for popups in front of it.
    UiGameController::BlackScreenFadeIn();
    UiGameController::OpenPanelOverlay(PanelType::Tutorial, /*isOpen=*/true, /*resetPosition=*/true);

    // Some popups fire a trigger, a named event, when the player closes them.
    const bool firesTrigger = tutorial->asTrigger;
    const std::string triggerAfterClosing = firesTrigger ? POPUP_TRIGGER_PREFIX + tutorial->name : "";

    // Shows the popup. It has a list of pages (`tutDetails`) or a single page (`tutDetail`).
    const bool hasPageList = tutorial->type == TutorialType::Info;
    if (hasPageList)
        UiGame_TutorialController::MakeTutorial(tutorial->tutDetails, triggerAfterClosing);
    else
        UiGame_TutorialController::MakeTutorial(tutorial->tutDetail, triggerAfterClosing);
}

/// Hides all open panels except the main one, until CloseTutorial shows them again. The start button stays visible, but
/// loses its particles.
void TutorialPopups::HideOpenPanels() {
    for (int i = static_cast<int>(PanelType::Main) + 1; i < static_cast<int>(PanelType::None); ++i) {
        const PanelType panel{i};
        if (!UiGameController::PanelIsOpen(panel)) continue;
        beforeTutorialOpenPanels.push_back(i);
        if (panel != PanelType::GameStart)
            UiGameController::OpenPanelOverlay(panel, /*isOpen=*/false, /*resetPosition=*/true);
        else if (!GameController::AfterEqualState(State::Start))    // the fight has not begun
            StartGamePanel::CurState(StartGamePanel::State::None);  // stops the particles
    }
}

void TutorialPopups::OpenPopupTutorialQueue() {
    if (!Instance() || _instance->popupTutorialQueue.empty() || !CanOpenTutorial()) return;
    const TutorialRecord nextPopup = _instance->popupTutorialQueue.front();
    _instance->popupTutorialQueue.erase(_instance->popupTutorialQueue.begin());
    OpenTutorial(nextPopup);
}

/// Called when the popup has closed. Shows the hidden panels again and continues the battle.
void TutorialPopups::CloseTutorial() {
    if (!Instance()) return;
    GameController::UnpauseGame(/*resumeAudio=*/true);
    UiGame_NotificationController::DeselectButton();  // the player can open the next notification
    UiGameController::OpenPanelOverlay(PanelType::Tutorial, /*isOpen=*/false, /*resetPosition=*/true);
    UiGameController::BlackScreenFadeOut();
    for (int panel : std::exchange(_instance->beforeTutorialOpenPanels, {})) ReopenPanel(PanelType{panel});

    if (const TutorialRecord closedPopup = std::exchange(_instance->activeTutorial, nullptr)) {
        std::erase(_instance->tutorials, closedPopup);  // a popup opens only once
        _instance->OpenLessonsOf(*closedPopup);
    }

    const bool hasFightBegun = GameController::AfterEqualState(State::Start);
    if (hasFightBegun)
        ContinueBattle();
    else
        ContinueOpening();
    SpellBookPage::CheckSpellBookState(/*opensClosedBook=*/false);  // turns an open spell book to the page needed now
}

/// Opens the lesson steps that belong to a closed popup. The value `None` opens nothing.
void TutorialPopups::OpenLessonsOf(const Tutorial& tutorial) {
    Start(CheckTutorial_0(tutorial.pointTutorial0));  // the lesson of the first level
    CheckTutorial_2(tutorial.pointTutorial2);         // the lesson about the Starfall spell
    CheckTutorial_4(tutorial.pointTutorial4);         // the lesson about the Trap spell

    // The lesson of the second level. Its step PointAtAvailableUnit asks the player to select a unit.
    const PlayerController* selectedUnit = PlayerController::ChosenUnit();
    const bool isUnitSelectedAlready =
        tutorial.pointTutorial1 == Tut1Type::PointAtAvailableUnit && selectedUnit && !selectedUnit->IsSummoner();
    Tut1Controller::InitTut(isUnitSelectedAlready ? Tut1Type::PointAtLevelUpCard : tutorial.pointTutorial1);
}

/// Opens a step of the first lesson. If the camera does not show the summoner, moves it to her first.
Sequence TutorialPopups::CheckTutorial_0(Tut0Type step) {
    if (step == Tut0Type::None) co_return;
    if (const SummonerController* summoner = SummonerController::summoner) {
        const vec3 position = summoner->object->Position();
        const bool isOnScreen = GameController::IsCameraFocused(position, /*margin=*/vec2(0));
        if (!isOnScreen) {
            GameController::CameraFocusTo(position);
            co_await Seconds(CAMERA_FOCUS_SECONDS);
        }
    }
    Tut0Controller::InitTut(step);  // does nothing if this battle has no first lesson (CanOpen)
    const bool mustMoveCamera = step == Tut0Type::PointAtMapPan;  // the player learns to look around
    if (mustMoveCamera && Tut0Controller::CanOpen()) GameController::AllowCameraMove(true);
}

void TutorialPopups::CheckTutorial_2(Tut2Type step) { Tut2Controller::InitTut(step); }
void TutorialPopups::CheckTutorial_4(Tut4Type step) { Tut4Controller::InitTut(step); }

/// Called when a popup has closed during the fight. Restarts two movements that the popup has interrupted: the spell
/// book floats up and down, and the hand of the first lesson shows what to do.
void TutorialPopups::ContinueBattle() {
    UiSpellBookController::Float();

    const Tut0Type currentStep = Tut0Controller::CurrentOpenTut();
    const bool isLessonOpen = currentStep != Tut0Type::None;
    if (!isLessonOpen) return;
    // The hand starts again when the step is closed and opened.
    Tut0Controller::Disable();  // as a side effect, fires the trigger (the event) of this step
    Tut0Controller::InitTut(currentStep);
}

/// Called when a popup has closed before the fight. Opens the spell book and shows the start button.
void TutorialPopups::ContinueOpening() {
    // In levels with a lesson, the lesson does both.
    const bool levelHasLesson = Tut0Controller::CanOpen() || Tut1Controller::CanOpen();
    if (!levelHasLesson) {
        SpellBookPage::AutoOpenSpellBook();
        const bool isButtonCovered = UiInfoBarController::InfoBarIsEnabled();  // by the info bar
        if (!isButtonCovered) BattleOpening::OpenGameStartPanel();
    }

    // While the battle was loading, the first point of the path fired its trigger, a named event. NPCs and camera
    // movements could not react then, so the trigger fires again for them.
    const auto& pathPoints = SceneInfoController::GetPathPoints();
    if (!pathPoints.empty()) PathPointController::InitiateTriggerEvent(pathPoints.front()->name);
}
