#include "battle_ui/StartGamePanel.h"

#include "battle_ui/Lessons.h"
#include "battle_ui/SpellBookPage.h"
#include "battle_ui/Tut1Controller.h"
#include "battle_ui/UiGameController.h"
#include "battle_ui/UiHintController.h"
#include "battlefield/GameController.h"
#include "battlefield/Permit.h"
#include "battlefield/SceneInfoController.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "core/ParticleHandler.h"
#include "core/UiButtonController.h"
#include "core/UiMenuController.h"
#include "engine/interface/Interface.h"
#include "engine/time/Tween.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(StartGamePanel);

namespace {
constexpr float START_BUTTON_SLIDE_SECONDS = 0.5f;
constexpr float Z_IN_FRONT_OF_INFO_BAR = -10, Z_BEHIND_INFO_BAR = 10;
constexpr float CRYSTAL_X = 515, CRYSTAL_RISE = 5;
constexpr float HOVER_HEIGHT = 5, HOVER_SECONDS = 2;
}  // namespace

void StartGamePanel::OnCreated() {
    panel = this;
    if (const Object* particlesObject = object->Child("Container/Start Button Particles"))
        particles = particlesObject->Get<ParticleHandler>();
    startButton->onButtonClick.Add(this, &StartGamePanel::OnStartBtnClick);
}
void StartGamePanel::OnDisabled() {
    CancelTweens();
    Tween::CancelAll(object);
}

// ---- states

StartGamePanel::State StartGamePanel::CurState() { return panel ? panel->_curState : State::None; }
bool StartGamePanel::CheckTut() { return panel && panel->_checkTut; }
void StartGamePanel::CheckTut(bool hidesLessonArrow) {
    if (panel) panel->_checkTut = hidesLessonArrow;
}

/// Slides the panel with the start button into the screen (`Show`) or out of the screen (`Hide`). `None` does not move
/// the panel, and only ends the particles around the button.
void StartGamePanel::CurState(State state) {
    if (!panel || state == panel->_curState) return;
    panel->_curState = state;
    ParticleHandler* particles = panel->particles;
    if (particles) particles->Enabled(state == State::Show);

    if (state == State::Show) {
        if (particles) particles->Emit(/*disableAfterwards=*/true);
        panel->Show(true);  // slides the panel in, and then shows the arrow of a lesson, if there is one
        panel->Float();     // lets the button hover on the panel
    } else if (state == State::Hide) {
        // The arrow of a lesson may point at the button. CheckTut() returns whether the arrow disappears with the
        // button.
        const bool hidesLessonArrow = CheckTut();
        if (hidesLessonArrow) ShowPointArrow(false);
        panel->Show(false);     // slides the panel out
        panel->CancelTweens();  // the button no longer hovers on the panel
    }
}

void StartGamePanel::Init() {
    if (panel) Helper::reposLocalY(panel->object, HiddenY());
    CurState(State::None);
}

/// Slides the start button away. The panel closes when the button is gone.
void StartGamePanel::Close() {
    CurState(State::Hide);
    if (panel)
        panel->CallLater(
            [] {
                UiGameController::OpenPanelOverlay(Panel::PanelType::GameStart, /*isOpen=*/false,
                                                   /*resetPosition=*/true);
            },
            START_BUTTON_SLIDE_SECONDS);
}

// ---- sliding and hovering

float StartGamePanel::HiddenY() { return -0.5f * UiMenuController::ManualScreenSize().height; }

/// Slides the panel with the start button into the screen, or below it.
void StartGamePanel::Show(bool isShown) {
    if (!UiGameController::PanelIsOpen(Panel::PanelType::GameStart)) return;
    Tween::CancelAll(object);
    Helper::reposLocalZ(object, isShown ? Z_IN_FRONT_OF_INFO_BAR : Z_BEHIND_INFO_BAR);
    if (!isShown && restPositions) {
        // The button and its crystal stop hovering.
        Helper::reposLocalY(startButton->object, restPositions->button.y);
        Helper::reposLocalY(crystalSprite->object, restPositions->crystal.y);
    }
    // In real time, so that the button also slides while the game is paused.
    TweenOptions slideOptions{.ease = isShown ? TweenType::easeOutBack : TweenType::easeInBack, .isRealTime = true};
    if (isShown) slideOptions.then = [] { ShowPointArrow(true); };
    const float targetY = isShown ? 0 : HiddenY();
    Tween::MoveLocalY(object, targetY, START_BUTTON_SLIDE_SECONDS, slideOptions);
}

/// Lets the start button and its crystal hover up and down, in opposite directions.
void StartGamePanel::Float() {
    if (!restPositions) {
        // The crystal rests a little higher than in the layout.
        const vec3 crystal = crystalSprite->object->LocalPosition();
        restPositions =
            RestPositions{startButton->object->LocalPosition(), {CRYSTAL_X, crystal.y + CRYSTAL_RISE, crystal.z}};
    }
    CancelTweens();
    crystalSprite->Enabled(true);
    startButton->object->LocalPosition(restPositions->button);
    crystalSprite->object->LocalPosition(restPositions->crystal);
    const TweenOptions hoverOptions{.ease = TweenType::easeInOutSine, .loopType = TweenType::pingPong};
    Tween::MoveLocalY(startButton->object, restPositions->button.y + HOVER_HEIGHT, HOVER_SECONDS, hoverOptions);
    Tween::MoveLocalY(crystalSprite->object, restPositions->crystal.y - HOVER_HEIGHT, HOVER_SECONDS, hoverOptions);
}
void StartGamePanel::CancelTweens() {
    Tween::CancelAll(startButton->object);
    Tween::CancelAll(crystalSprite->object);
}

vec3 StartGamePanel::StartBtnPos() {
    const Object* button = panel->startButton->object;
    return button->LocalPosition() + button->Parent()->LocalPosition();
}

/// Shows or hides the arrow of the lesson that points at the start button. The arrow takes the
/// place of the crystal, which is hidden meanwhile.
void StartGamePanel::ShowPointArrow(bool isShown) {
    const bool isFirstLesson = Tut0Controller::TutIsOpen(Tut0Type::PointAtStartButton);
    const bool isSecondLesson = Tut1Controller::TutIsOpen(Tut1Type::PointAtStartButton);
    if (isFirstLesson) Tut0Controller::ShowPointArrow(isShown);
    if (isSecondLesson) Tut1Controller::ShowPointArrow(isShown);
    const bool isArrowShown = isShown && (isFirstLesson || isSecondLesson);
    panel->crystalSprite->Enabled(!isArrowShown);
}

// ---- start of the fight

/// Starts the fight, unless a lesson has to come first.
void StartGamePanel::OnStartBtnClick() {
    if (UiGameController::PanelIsOpen(Panel::PanelType::Setting)) return;

    // The lesson of Level 1 cannot continue without a unit.
    const bool hasNoUnits = PlayerController::enabledFollowers.Empty() && !SummonerController::IsSummoning();
    const bool needsUnit = hasNoUnits && SceneInfoController::CurrentSceneName() == "Level 1";
    if (needsUnit && SpellBookPage::SpellBook_CanSummon()) {
        GameController::ReturnToSummoner();
        return UiHintController::ShowNow("Call a friend first.",
                                         /*stillApplies=*/[] { return PlayerController::enabledFollowers.Empty(); });
    }

    MainController::PlayAudio_SoundEffect("SFX_To_Battle");
    Lessons::Report(LessonEvent::StartButtonHidden);  // ends a lesson that points at the button
    const bool isLessonStillOpen = UiGameController::PanelIsOpen(Panel::PanelType::Tut0);
    if (isLessonStillOpen) return;

    CancelTweens();
    GameController::StartGame();
    const bool isSummoningForbidden = !Permit::Allows(Permit::Action::SummonInFight);
    if (isSummoningForbidden) SpellBookPage::CurSpellBookState(SpellBookState::Close);
}
