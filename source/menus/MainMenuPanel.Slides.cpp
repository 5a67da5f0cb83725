#include "menus/MainMenuPanel.h"
#include "core/Helper.h"
#include "core/Instant.h"
#include "core/UiButtonController.h"
#include "core/UiMenuController.h"
#include "engine/draw/Animator.h"
#include "engine/interface/Interface.h"
#include "menus/CreditManager.h"

// The three panels of the title screen share one place. A moving panel always finishes its slide. Then all panels move
// to their places in the state of that moment.

namespace {
constexpr float SHOW_TIME = 0.5f;

/// How a panel slides into its place and out of sight.
struct Slide {
    const char* whenOver;  // the function that is called by name after each slide
    float hiddenY, showDelay, hideTime;

    void Begin(Object* menu, Object* panel, bool isShow, const Argument& argument = {}) const {
        if (isShow)
            Tween::MoveLocalY(panel, 0, SHOW_TIME,
                              Instant::Hash(TweenType::easeOutBack, showDelay, whenOver, menu, argument));
        else
            Tween::MoveLocalY(panel, hiddenY, hideTime, Instant::Hash(TweenType::easeInBack, whenOver, menu, argument));
    }
};
constexpr float panelHideY = -384, panelHideYCredits = -768;
constexpr Slide MAIN{"NotShowingMainPanel", panelHideY, 0.6f, 0.3f};
constexpr Slide SLOTS{"NotShowingSaveSlotsPanel", panelHideY, 0.4f, 0.5f};
constexpr Slide CREDITS{"NotShowingCreditsPanel", panelHideYCredits, 0.6f, 0.3f};

constexpr float hideBackBtnY = -384, BACK_BTN_Z = -450;
constexpr float BACK_BTN_DELAY = 0.6f;
constexpr float BLACK_BEHIND_CREDITS_Z = -350, CREDITS_Z = -500, BLACK_Z = -1000;
constexpr float CREDITS_DIM = 0.5f;
}  // namespace

void MainMenuPanel::CurrentState(State state) {
    if (state == _currentState) return;
    _currentState = state;
    if (state == State::SlotSelect) SetupSaveSlots();
    Settle();
    useTweenOnStateChange = true;
}

void MainMenuPanel::CurrentStateStatic(State state) {
    if (mainMenu) mainMenu->_currentState = state;
}

void MainMenuPanel::Settle() {
    switch (_currentState) {
        case State::Start:
            // If another panel is still sliding, the main panel waits: Settle is called again when the other one stops.
            if (!isShowingCreditsPanel && !isShowingSaveSlotsPanel) ShowMainPanel(true);
            ShowBackBtn(false, true);
            ShowCreditsPanel(false);
            ShowSaveSlotsPanel(false);
            break;
        case State::Credit:
            ShowMainPanel(false);
            ShowBackBtn(true, true, BACK_BTN_DELAY);
            ShowCreditsPanel(true);
            break;
        case State::SlotSelect:
            ShowMainPanel(false);
            ShowBackBtn(true, true, BACK_BTN_DELAY);
            ShowSaveSlotsPanel(true);
            break;
        case State::None:
            break;
    }
}

void MainMenuPanel::SnapPanels() {
    Helper::reposLocalY(creditsPanel, CREDITS.hiddenY);
    Helper::reposLocalY(saveSlotsPanel, SLOTS.hiddenY);
    if (darkenLayer) darkenLayer->Alpha(0);
}

bool MainMenuPanel::IsTweening() {
    return mainMenu &&
           (mainMenu->isShowingMainPanel || mainMenu->isShowingCreditsPanel || mainMenu->isShowingSaveSlotsPanel);
}

// ---- the three panels

bool MainMenuPanel::HasToSlide(Object* panel, bool isShow, float hiddenY) const {
    if (!useTweenOnStateChange) Helper::reposLocalY(panel, isShow ? 0 : hiddenY);
    const float y = panel->LocalPosition().y;
    return isShow ? y < 0 : y > hiddenY;
}

void MainMenuPanel::ShowMainPanel(bool isShow) {
    if (isShowingMainPanel || !HasToSlide(mainPanel, isShow, MAIN.hiddenY)) return;
    isShowingMainPanel = true;
    MAIN.Begin(object, mainPanel, isShow);
}

void MainMenuPanel::NotShowingMainPanel() {
    Tween::CancelAll(mainPanel);
    isShowingMainPanel = false;
    ShowConfirmationPanel(false);
    if (IsOn()) Settle();
}

void MainMenuPanel::ShowSaveSlotsPanel(bool isShow) {
    if (isShowingSaveSlotsPanel) return;
    if (!useTweenOnStateChange && darkenLayer) darkenLayer->Alpha(isShow ? 1 : 0);
    if (!HasToSlide(saveSlotsPanel, isShow, SLOTS.hiddenY)) return;
    isShowingSaveSlotsPanel = true;
    FadeDarkenLayer(isShow);
    SLOTS.Begin(object, saveSlotsPanel, isShow);
}

void MainMenuPanel::FadeDarkenLayer(bool isShow) {
    if (!darkenLayer) return;
    Tween::CancelAll(darkenLayer->object);
    Helper::AlphaTween(darkenLayer, isShow ? 0 : 1, isShow ? 1 : 0, SHOW_TIME,
                       Instant::Hash(isShow ? SLOTS.showDelay : 0));
}

void MainMenuPanel::NotShowingSaveSlotsPanel() {
    Tween::CancelAll(saveSlotsPanel);
    isShowingSaveSlotsPanel = false;
    if (IsOn()) Settle();
}

void MainMenuPanel::ShowCreditsPanel(bool isShow) {
    if (!mainMenu || mainMenu->isShowingCreditsPanel) return;
    MainMenuPanel& menu = *mainMenu;
    Object* panel = menu.creditsPanel;
    if (!menu.useTweenOnStateChange && menu.darkenLayer) menu.darkenLayer->Alpha(isShow ? 1 : 0);
    if (!menu.HasToSlide(panel, isShow, CREDITS.hiddenY)) return;

    if (auto* roll = panel->GetBelow<CreditManager>(Inactive::Include)) roll->Enabled(isShow);
    menu.isShowingCreditsPanel = true;
    menu.creditPanelZPos = isShow ? CREDITS_Z : 0;
    if (isShow) {
        UiMenuController::BlackScreenLoadFade(0, CREDITS_DIM, UiMenuController::BlackScreenLoadTweenTime,
                                              BLACK_BEHIND_CREDITS_Z);
        Helper::reposLocalZ(panel, CREDITS_Z);
    } else {
        UiMenuController::BlackScreenLoadFade(CREDITS_DIM, 0);
    }
    const bool setBlackZ = !isShow;
    CREDITS.Begin(menu.object, panel, isShow, setBlackZ);
}

void MainMenuPanel::NotShowingCreditsPanel(bool setBlackZ) {
    Tween::CancelAll(creditsPanel);
    isShowingCreditsPanel = false;
    Helper::reposLocalZ(creditsPanel, creditPanelZPos);
    if (UISprite* black = UiMenuController::BlackScreenLoad(); black && setBlackZ)
        Helper::reposLocalZ(black->object, BLACK_Z);
    if (IsOn()) Settle();
}

// ---- the back button

void MainMenuPanel::ShowBackBtn(bool isShow, bool useTween, float delay) {
    if (!mainMenu || mainMenu->wantsBackBtn == isShow) return;
    mainMenu->wantsBackBtn = isShow;
    // A new call replaces one that is still waiting.
    mainMenu->Stop(&MainMenuPanel::TweenBackBtn);
    Object* button = mainMenu->backBtn->object;
    Tween::CancelAll(button);
    if (!useTween || !mainMenu->useTweenOnStateChange) return button->Active(isShow);
    if (isShow || button->Active()) mainMenu->Start(mainMenu->TweenBackBtn(isShow, delay));
}

Sequence MainMenuPanel::TweenBackBtn(bool isShow, float delay) {
    co_await Seconds(delay);
    Object* button = backBtn->object;
    const bool fades = backBtnTween != TweenType::Move, moves = backBtnTween != TweenType::Fade;
    const auto fade = [this](float from, float to, float time) {
        if (backBtnSprite) Helper::AlphaTween(backBtn->object, backBtnSprite, from, to, time);
    };
    if (!moves) Helper::reposLocalY(button, oriBackBtnY);

    if (isShow) {
        button->Active(true);
        if (fades) fade(0, 1, backBtnFadeTime);
        if (moves) {
            Helper::reposLocalY(button, hideBackBtnY);
            Tween::MoveLocalY(button, oriBackBtnY, backBtnUpTime, Instant::Hash(::TweenType::easeOutQuint));
        }
        Helper::reposLocalZ(button, BACK_BTN_Z);
        co_return;
    }

    if (fades) fade(1, 0, moves ? backBtnDownTime : backBtnFadeTime);
    if (moves) Tween::MoveLocalY(button, hideBackBtnY, backBtnDownTime, Instant::Hash(::TweenType::easeInQuint));
    const float time = !moves ? backBtnFadeTime : fades ? std::max(backBtnFadeTime, backBtnDownTime) : backBtnDownTime;
    co_await Seconds(time);
    backBtn->object->Active(false);
}

void MainMenuPanel::CancelTweens() {
    if (!mainMenu) return;
    if (mainMenu->backBtnSprite) Tween::CancelAll(mainMenu->backBtnSprite->object);
    if (mainMenu->darkenLayer) Tween::CancelAll(mainMenu->darkenLayer->object);
    for (const Object* object :
         {mainMenu->object, mainMenu->mainPanel.Get(), mainMenu->creditsPanel.Get(), mainMenu->saveSlotsPanel.Get()})
        Tween::CancelAll(object);
    mainMenu->Stop(&MainMenuPanel::PlayLogoShine);
    if (AnimatedSprite* shine = mainMenu->LogoShine()) shine->Visible(false);
}
