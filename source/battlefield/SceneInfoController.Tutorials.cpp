// Popups that a stage's triggers open.
#include <algorithm>

#include "battle_ui/StartGamePanel.h"
#include "battle_ui/SummonCard.h"
#include "battle_ui/Tut0Controller.h"
#include "battle_ui/Tut1Controller.h"
#include "battle_ui/UiGameController.h"
#include "battle_ui/UiGame_NotificationController.h"
#include "battle_ui/UiGame_TutorialController.h"
#include "battle_ui/UiInfoBarController.h"
#include "battle_ui/UiMainController.h"
#include "battle_ui/UiSpellBookController.h"
#include "battlefield/GameController.h"
#include "battlefield/PathPointController.h"
#include "battlefield/SceneInfoController.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "units/SummonerController.h"

using PanelType = Panel::PanelType;
using State = GameController::State;

namespace {

const std::string TutPrefix = "TUT - ";

// Both OpenTutorial and OpenPopupTutorialQueue ask this. A popup that may not open now is put in
// the queue instead of being dropped.
bool CanOpenTutorial() {
    return UiGame_TutorialController::CanMakeTutorial() && !UiGameController::PanelIsOpen(PanelType::Setting) &&
           !UiGameController::PanelIsOpen(PanelType::CardUnlock) && !UiGameController::PanelIsOpen(PanelType::Tut1);
}

// Clears the chosen card, the summon in progress, the tap state and the selected skill, so that
// the player's next tap after the popup does not complete something begun before it.
void DropHalfDoneActions() {
    SummonCard::ActiveCard(nullptr);
    UiMainController::ShowGlowSprite(false);
    GameController::CancelSummon();
    GameController::CurrentTapState(GameController::TapState::Normal);
    SummonerController::DeselectCurrentSkill();
}

// Undoes PutPanelsAway for one panel. The start panel was not closed there, only set to the state
// `None`. So it is shown again only if the battle has not started, the panel is still open and the
// info bar is not in use.
void Reopen(PanelType panel) {
    if (panel != PanelType::GameStart) {
        UiGameController::OpenPanelOverlay(panel, true, true);
        if (panel == PanelType::Upgrade) UiInfoBarController::CloseUpgradeButtons();
    } else if (!GameController::AfterEqualState(State::Start) && UiGameController::PanelIsOpen(panel) &&
               !UiInfoBarController::InfoBarIsEnabled()) {
        StartGamePanel::CurState(StartGamePanel::State::Show);
    }
}

void PointAtWhatWasExplained(const Tutorial& tutorial) {
    PathPointController::CheckTutorial_0(tutorial.pointTutorial0);
    PathPointController::CheckTutorial_2(tutorial.pointTutorial2);
    PathPointController::CheckTutorial_4(tutorial.pointTutorial4);
    const PlayerController* chosen = PlayerController::ChosenUnit();
    // A tutorial that points at an available unit has nothing left to show if the player has
    // already chosen a unit other than the summoner. In that case the pointer goes on to the
    // level-up card.
    const bool isChosen = tutorial.pointTutorial1 == Tut1Type::PointAtAvailableUnit && chosen && !chosen->IsSummoner();
    Tut1Controller::InitTut(isChosen ? Tut1Type::PointAtLevelUpCard : tutorial.pointTutorial1);
}

}  // namespace

// ---- which there are

bool SceneInfoController::HasTutorial() {
    auto& known = Its(&SceneInfoController::_hasTutorial);
    // The answer is worked out on the first call and then kept. It stays true even after
    // CloseTutorial has removed the last tutorial from the list.
    if (!known) known = !Its(&SceneInfoController::tutorials).empty();
    return *known;
}

SceneInfoController::TutorialRecord SceneInfoController::GetTutorial(const std::string& triggerName) {
    for (const TutorialRecord& tutorial : Its(&SceneInfoController::tutorials))
        if (tutorial->triggerName == triggerName) return tutorial;
    return nullptr;
}

// ---- they begin

template <class Member, class Content>
void SceneInfoController::BeginFirst(Member member, const Content& content) {
    // `member` picks the field to compare. Tutorials whose names are in `activatedTutNames` are
    // passed over, so if two tutorials share a trigger, the first call begins the first, the
    // second call begins the second, and a third call does nothing.
    for (const TutorialRecord& tutorial : Its(&SceneInfoController::tutorials))
        if ((*tutorial).*member == content && !Helper::Contains(sceneInfo->activatedTutNames, tutorial->name))
            return sceneInfo->Begin(tutorial);
}

void SceneInfoController::InitiateTutorial(const std::string& triggerName) {
    BeginFirst(&Tutorial::triggerName, triggerName);
}

void SceneInfoController::InitiateTutorial(Tut1Type pointTutorial) {
    BeginFirst(&Tutorial::pointTutorial1, pointTutorial);
}

bool SceneInfoController::InitiateOnceTutorial(const std::string& triggerName) {
    for (const TutorialRecord& tutorial : Its(&SceneInfoController::onceTutorials)) {
        if (tutorial->triggerName != triggerName) continue;
        sceneInfo->Begin(tutorial);
        return true;
    }
    return false;
}

void SceneInfoController::Begin(TutorialRecord tutorial) {
    // The name is noted before the delay starts. Otherwise, the same trigger could begin the
    // tutorial again while it still waits.
    activatedTutNames.push_back(tutorial->name);
    Start(OpenLater(tutorial));
}

Sequence SceneInfoController::OpenLater(TutorialRecord tutorial) {
    co_await Seconds(tutorial->delay);
    if (tutorial->alertType == MessageAlertType::Popup) {
        OpenTutorial(tutorial);
    } else {
        MainController::PlayAudio_SoundEffect("SFX_Tutorial_Notification");
        UiGame_NotificationController::AddNotification(tutorial);
    }
}

// ---- they open and close

void SceneInfoController::OpenTutorial(TutorialRecord tutorial) {
    // The delay in OpenLater gives the battle time to end, so the stage and the game state are
    // checked here and not when the tutorial begins.
    if (!sceneInfo || !tutorial || GameController::GameState() == State::Closed) return;
    // CloseTutorial tries the queue again as its last step.
    if (!CanOpenTutorial()) return sceneInfo->popupTutorialQueue.push_back(tutorial);
    sceneInfo->activeTutorial = tutorial;
    DropHalfDoneActions();
    // Must run before the tutorial panel opens, or that panel could be among the open ones that
    // are put away.
    sceneInfo->PutPanelsAway();
    UiGameController::BlackScreenFadeIn();
    UiGameController::OpenPanelOverlay(PanelType::Tutorial, true, true);

    // A tutorial named "Mana" that acts as a trigger passes on "TUT - Mana".
    const std::string trigger = tutorial->asTrigger ? TutPrefix + tutorial->name : "";
    if (tutorial->type == TutorialType::Info)
        UiGame_TutorialController::MakeTutorial(tutorial->tutDetails, trigger);
    else
        UiGame_TutorialController::MakeTutorial(tutorial->tutDetail, trigger);
}

void SceneInfoController::PutPanelsAway() {
    // Relies on the order of the enum: it visits the panels declared after `Main` and before
    // `None`. A panel type outside this range stays open under the tutorial.
    for (int i = static_cast<int>(PanelType::Main) + 1; i < static_cast<int>(PanelType::None); ++i) {
        const PanelType panel{i};
        if (!UiGameController::PanelIsOpen(panel)) continue;
        beforeTutorialOpenPanels.push_back(i);
        if (panel != PanelType::GameStart)
            UiGameController::OpenPanelOverlay(panel, false, true);
        else if (!GameController::AfterEqualState(State::Start))
            StartGamePanel::CurState(StartGamePanel::State::None);
    }
}

void SceneInfoController::OpenPopupTutorialQueue() {
    if (!sceneInfo || sceneInfo->popupTutorialQueue.empty() || !CanOpenTutorial()) return;
    const TutorialRecord next = sceneInfo->popupTutorialQueue.front();
    // The entry is removed before OpenTutorial runs, because that function may append to the same
    // queue. One call opens at most one tutorial; the others wait until it closes.
    sceneInfo->popupTutorialQueue.erase(sceneInfo->popupTutorialQueue.begin());
    OpenTutorial(next);
}

void SceneInfoController::CloseTutorial() {
    if (!sceneInfo) return;
    GameController::UnpauseGame(true);
    UiGame_NotificationController::DeselectButton();
    UiGameController::OpenPanelOverlay(PanelType::Tutorial, false, true);
    UiGameController::BlackScreenFadeOut();
    // The exchange empties the list first, so the next tutorial starts with a fresh one and no
    // panel is reopened twice.
    for (int panel : std::exchange(sceneInfo->beforeTutorialOpenPanels, {})) Reopen(PanelType{panel});

    if (const TutorialRecord closed = std::exchange(sceneInfo->activeTutorial, nullptr)) {
        // A tutorial that has been shown leaves the list, so GetTutorial and BeginFirst no longer
        // find it.
        std::erase(sceneInfo->tutorials, closed);
        PointAtWhatWasExplained(*closed);
    }
    if (GameController::AfterEqualState(State::Start))
        ContinueBattle();
    else
        ContinueOpening();
    GameController::CheckSpellBookState(false);
    // Comes last, when the panels are back, so that a queued tutorial can put them away and note
    // them for itself.
    OpenPopupTutorialQueue();
}

void SceneInfoController::ContinueBattle() {
    UiSpellBookController::Float();
    const Tut0Type step = Tut0Controller::CurrentOpenTut();
    if (step == Tut0Type::None) return;
    Tut0Controller::Disable();
    Tut0Controller::InitTut(step);  // what it points at may have moved
}

void SceneInfoController::ContinueOpening() {
    // The spell book and the start panel wait while one of the pointing tutorials can still open.
    // The trigger of the first path point is fired again in either case; that is the first point
    // in the list, which need not be the one of type `Start`.
    if (!Tut0Controller::CanOpen() && !Tut1Controller::CanOpen()) {
        GameController::AutoOpenSpellBook();
        GameController::OpenGameStartPanel();
    }
    // Some did not listen yet when the battle was set up.
    if (!GetPathPoints().empty()) PathPointController::InitiateTriggerEvent(GetPathPoints().front()->name);
}
