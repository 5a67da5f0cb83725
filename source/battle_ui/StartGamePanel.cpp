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
#include "core/Instant.h"
#include "core/MainController.h"
#include "core/ParticleHandler.h"
#include "core/UiButtonController.h"
#include "core/UiMenuController.h"
#include "engine/interface/Interface.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(StartGamePanel);

namespace {
constexpr float SLIDE_TIME = 0.5f;
constexpr float SHOWN_Z = -10, HIDDEN_Z = 10;
constexpr float CRYSTAL_X = 515, CRYSTAL_LIFT = 5;
constexpr float HOVER_WAY = 5, HOVER_TIME = 2;
}  // namespace

void StartGamePanel::OnCreated() {
    panel = this;
    if (const Object* sparks = object->Child("Container/Start Button Particles"))
        particles = sparks->Get<ParticleHandler>();
    startButton->onButtonClick.Add(this, &StartGamePanel::OnStartBtnClick);
}
void StartGamePanel::OnDisabled() {
    CancelTweens();
    Tween::CancelAll(object);
}

// ---- states

StartGamePanel::State StartGamePanel::CurState() { return panel ? panel->_curState : State::None; }
bool StartGamePanel::CheckTut() { return panel && panel->_checkTut; }
void StartGamePanel::CheckTut(bool check) {
    if (panel) panel->_checkTut = check;
}

void StartGamePanel::CurState(State state) {
    if (!panel || state == panel->_curState) return;
    panel->_curState = state;
    ParticleHandler* particles = panel->particles;
    if (particles) particles->Enabled(state == State::Show);

    if (state == State::Show) {
        if (particles) particles->Emit(true);
        panel->Show(true);
        panel->Float();
    } else if (state == State::Hide) {
        if (CheckTut()) ShowPointArrow(false);
        panel->Show(false);
        panel->CancelTweens();
    }
}

void StartGamePanel::Init() {
    if (panel) Helper::reposLocalY(panel->object, OutOfSight());
    CurState(State::None);
}

void StartGamePanel::Close() {
    CurState(State::Hide);
    if (panel)
        panel->CallLater([] { UiGameController::OpenPanelOverlay(Panel::PanelType::GameStart, false, true); },
                         SLIDE_TIME);
}

// ---- sliding and hovering

float StartGamePanel::OutOfSight() { return -0.5f * UiMenuController::ManualScreenSize().height; }

void StartGamePanel::Show(bool isShow) {
    if (!UiGameController::PanelIsOpen(Panel::PanelType::GameStart)) return;
    Tween::CancelAll(object);
    Helper::reposLocalZ(object, isShow ? SHOWN_Z : HIDDEN_Z);
    if (!isShow && rest) {
        Helper::reposLocalY(startButton->object, rest->button.y);
        Helper::reposLocalY(crystalSprite->object, rest->crystal.y);
    }
    TweenOptions options = Instant::HashEST(isShow ? TweenType::easeOutBack : TweenType::easeInBack);
    if (isShow) options.then = [] { ShowPointArrow(true); };
    Tween::MoveLocalY(object, isShow ? 0 : OutOfSight(), SLIDE_TIME, options);
}

void StartGamePanel::Float() {
    if (!rest) {
        const vec3 crystal = crystalSprite->object->LocalPosition();
        rest = Rest{startButton->object->LocalPosition(), {CRYSTAL_X, crystal.y + CRYSTAL_LIFT, crystal.z}};
    }
    CancelTweens();
    crystalSprite->Enabled(true);
    startButton->object->LocalPosition(rest->button);
    crystalSprite->object->LocalPosition(rest->crystal);
    const TweenOptions options = Instant::HashLoop(TweenType::easeInOutSine, TweenType::pingPong);
    Tween::MoveLocalY(startButton->object, rest->button.y + HOVER_WAY, HOVER_TIME, options);
    Tween::MoveLocalY(crystalSprite->object, rest->crystal.y - HOVER_WAY, HOVER_TIME, options);
}
void StartGamePanel::CancelTweens() {
    Tween::CancelAll(startButton->object);
    Tween::CancelAll(crystalSprite->object);
}

vec3 StartGamePanel::StartBtnPos() {
    const Object* button = panel->startButton->object;
    return button->LocalPosition() + button->Parent()->LocalPosition();
}

/// Shows or hides the arrow of the lesson that points at the button. The crystal is hidden while the arrow is shown.
void StartGamePanel::ShowPointArrow(bool isShow) {
    const bool isFirst = Tut0Controller::TutIsOpen(Tut0Type::PointAtStartButton);
    const bool isSecond = Tut1Controller::TutIsOpen(Tut1Type::PointAtStartButton);
    if (isFirst) Tut0Controller::ShowPointArrow(isShow);
    if (isSecond) Tut1Controller::ShowPointArrow(isShow);
    panel->crystalSprite->Enabled(!isShow || (!isFirst && !isSecond));
}

// ---- start of the fight

void StartGamePanel::OnStartBtnClick() {
    if (UiGameController::PanelIsOpen(Panel::PanelType::Setting)) return;
    // In Level 1 the lesson cannot continue without a unit that is on the field or being summoned.
    const bool isAlone = PlayerController::enabledFollowers.Empty() && !SummonerController::IsSummoning();
    if (isAlone && SceneInfoController::CurrentSceneName() == "Level 1" && SpellBookPage::SpellBook_CanSummon()) {
        GameController::ReturnToSummoner();  // units are summoned beside her, so she has to be on the screen
        return UiHintController::Answer("Call a friend first.",
                                        [] { return PlayerController::enabledFollowers.Empty(); });
    }

    MainController::PlayAudio_SoundEffect("SFX_To_Battle");
    Lessons::Did(Deed::StartButtonWent);
    if (UiGameController::PanelIsOpen(Panel::PanelType::Tut0)) return;
    CancelTweens();
    GameController::StartGame();
    // Closes the book if a lesson does not allow summoning yet.
    if (!Permit::Allows(Permit::Action::SummonInFight)) SpellBookPage::CurSpellBookState(SpellBookState::Close);
}
