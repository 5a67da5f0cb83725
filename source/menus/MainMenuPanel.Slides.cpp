#include "menus/MainMenuPanel.h"
#include "core/Helper.h"
#include "core/UiButtonController.h"
#include "core/UiMenuController.h"
#include "engine/draw/Animator.h"
#include "engine/interface/Interface.h"
#include "engine/time/Tween.h"
#include "menus/CreditManager.h"

// The three panels of the title screen share one place. A sliding panel finishes its slide even if the player changes
// the state meanwhile. Then the panels start to slide to their places in the new state.

namespace {
constexpr float PANEL_SHOW_SECONDS = 0.5f;

/// How a panel slides into its place and out of sight.
struct Slide {
    const char* onComplete;  // name of the function that is called after each slide
    float hiddenY, showDelaySeconds, hideSeconds;

    void Start(Object* menu, Object* panel, bool shouldShow, const Argument& onCompleteArgument = {}) const {
        if (shouldShow)
            Tween::MoveLocalY(panel, 0, PANEL_SHOW_SECONDS,
                              {.ease = TweenType::easeOutBack,
                               .delay = showDelaySeconds,
                               .onComplete = onComplete,
                               .onCompleteTarget = menu,
                               .onCompleteParam = onCompleteArgument});
        else
            Tween::MoveLocalY(panel, hiddenY, hideSeconds,
                              {.ease = TweenType::easeInBack,
                               .onComplete = onComplete,
                               .onCompleteTarget = menu,
                               .onCompleteParam = onCompleteArgument});
    }
};
constexpr float panelHideY = -384, panelHideYCredits = -768;
constexpr Slide MAIN_PANEL_SLIDE{"NotShowingMainPanel", panelHideY, 0.6f, 0.3f};
constexpr Slide SLOTS_PANEL_SLIDE{"NotShowingSaveSlotsPanel", panelHideY, 0.4f, 0.5f};
constexpr Slide CREDITS_PANEL_SLIDE{"NotShowingCreditsPanel", panelHideYCredits, 0.6f, 0.3f};

constexpr float hideBackBtnY = -384, BACK_BTN_Z = -450;
constexpr float BACK_BTN_DELAY_SECONDS = 0.6f;
constexpr TweenType BACK_BTN_UP_EASE = TweenType::easeOutQuint, BACK_BTN_DOWN_EASE = TweenType::easeInQuint;
constexpr float CREDITS_BLACK_SCREEN_Z = -350, CREDITS_Z = -500, BLACK_SCREEN_Z = -1000;
constexpr float CREDITS_BLACK_SCREEN_ALPHA = 0.5f;
}  // namespace

/// Slides the panels to their places in this state.
void MainMenuPanel::CurrentState(State state) {
    if (state == _currentState) return;
    _currentState = state;
    if (state == State::SlotSelect) SetupSaveSlots();
    SlidePanelsForState();
    useTweenOnStateChange = true;  // `Open` switches the slides off for a single change
}

void MainMenuPanel::CurrentStateStatic(State state) {
    if (mainMenu) mainMenu->_currentState = state;
}

/// Starts to slide the panels to their places in the current state. Called when the state changes, and again whenever a
/// panel has stopped sliding.
void MainMenuPanel::SlidePanelsForState() {
    switch (_currentState) {
        case State::Start: {
            // Despite their names, these flags are true only while their panel is sliding. A sliding panel cannot turn
            // back, so the calls below do not hide it yet, and the main panel waits. When the sliding panel has
            // stopped, this function runs again: it hides that panel and shows the main panel.
            const bool isOtherPanelStillSliding = isShowingCreditsPanel || isShowingSaveSlotsPanel;
            if (!isOtherPanelStillSliding) ShowMainPanel(true);
            ShowBackBtn(false, /*isAnimated=*/true);
            ShowCreditsPanel(false);
            ShowSaveSlotsPanel(false);
            break;
        }
        case State::Credit:
            ShowMainPanel(false);
            ShowBackBtn(true, /*isAnimated=*/true, BACK_BTN_DELAY_SECONDS);
            ShowCreditsPanel(true);
            break;
        case State::SlotSelect:
            ShowMainPanel(false);
            ShowBackBtn(true, /*isAnimated=*/true, BACK_BTN_DELAY_SECONDS);
            ShowSaveSlotsPanel(true);
            break;
        case State::None:
            break;
    }
}

void MainMenuPanel::HideSlidingPanels() {
    Helper::reposLocalY(creditsPanel, CREDITS_PANEL_SLIDE.hiddenY);
    Helper::reposLocalY(saveSlotsPanel, SLOTS_PANEL_SLIDE.hiddenY);
    if (darkenLayer) darkenLayer->Alpha(0);
}

bool MainMenuPanel::IsTweening() {
    return mainMenu &&
           (mainMenu->isShowingMainPanel || mainMenu->isShowingCreditsPanel || mainMenu->isShowingSaveSlotsPanel);
}

// ---- the three panels

bool MainMenuPanel::PrepareSlide(Object* panel, bool shouldShow, float hiddenY) const {
    if (!useTweenOnStateChange) Helper::reposLocalY(panel, shouldShow ? 0 : hiddenY);
    const float y = panel->LocalPosition().y;
    return shouldShow ? y < 0 : y > hiddenY;
}

void MainMenuPanel::ShowMainPanel(bool shouldShow) {
    if (isShowingMainPanel || !PrepareSlide(mainPanel, shouldShow, MAIN_PANEL_SLIDE.hiddenY)) return;
    isShowingMainPanel = true;  // until the slide has ended, into view or out of it
    MAIN_PANEL_SLIDE.Start(object, mainPanel, shouldShow);
}

void MainMenuPanel::NotShowingMainPanel() {
    Tween::CancelAll(mainPanel);
    isShowingMainPanel = false;
    ShowConfirmationPanel(false);
    if (IsOn()) SlidePanelsForState();
}

/// Slides the panel of the saved games in or out. Does nothing while it is sliding.
void MainMenuPanel::ShowSaveSlotsPanel(bool shouldShow) {
    const bool isSliding = isShowingSaveSlotsPanel;
    if (isSliding) return;
    const bool changesAtOnce = !useTweenOnStateChange;
    if (changesAtOnce && darkenLayer) darkenLayer->Alpha(shouldShow ? 1 : 0);
    const bool hasToSlide = PrepareSlide(saveSlotsPanel, shouldShow, SLOTS_PANEL_SLIDE.hiddenY);
    if (!hasToSlide) return;  // the panel is at its place

    isShowingSaveSlotsPanel = true;  // until the slide has ended
    FadeDarkenLayer(shouldShow);
    SLOTS_PANEL_SLIDE.Start(object, saveSlotsPanel, shouldShow);
}

void MainMenuPanel::FadeDarkenLayer(bool shouldShow) {
    if (!darkenLayer) return;
    Tween::CancelAll(darkenLayer->object);
    Helper::AlphaTween(darkenLayer, shouldShow ? 0 : 1, shouldShow ? 1 : 0, PANEL_SHOW_SECONDS,
                       {.delay = shouldShow ? SLOTS_PANEL_SLIDE.showDelaySeconds : 0});
}

void MainMenuPanel::NotShowingSaveSlotsPanel() {
    Tween::CancelAll(saveSlotsPanel);
    isShowingSaveSlotsPanel = false;
    if (IsOn()) SlidePanelsForState();
}

/// Slides the credits into view, or out again. Does nothing if they are still sliding.
void MainMenuPanel::ShowCreditsPanel(bool shouldShow) {
    if (!mainMenu) return;
    MainMenuPanel& menu = *mainMenu;
    const bool areStillSliding = menu.isShowingCreditsPanel;
    if (areStillSliding) return;
    Object* panel = menu.creditsPanel;

    // While the title screen opens, nothing slides. The dark layer behind its panels then changes at once, and
    // `PrepareSlide` moves the credits to their place.
    const bool isOpening = !menu.useTweenOnStateChange;
    if (isOpening && menu.darkenLayer) menu.darkenLayer->Alpha(shouldShow ? 1 : 0);
    const bool hasToSlide = menu.PrepareSlide(panel, shouldShow, CREDITS_PANEL_SLIDE.hiddenY);
    if (!hasToSlide) return;

    // Start or stop the text, which rolls through the panel.
    if (auto* rollingText = panel->GetBelow<CreditManager>(Inactive::Include)) rollingText->Enabled(shouldShow);
    menu.isShowingCreditsPanel = true;                  // until the slide has ended
    menu.creditPanelZPos = shouldShow ? CREDITS_Z : 0;  // `NotShowingCreditsPanel` sets this z after the slide

    // While the credits are visible, a black layer dims the title screen. It is the one that also hides changes of
    // screens. The credits lie in front of this layer.
    if (shouldShow) {
        UiMenuController::BlackScreenLoadFade(/*startAlpha=*/0, /*endAlpha=*/CREDITS_BLACK_SCREEN_ALPHA,
                                              UiMenuController::BlackScreenLoadTweenTime, CREDITS_BLACK_SCREEN_Z);
        Helper::reposLocalZ(panel, CREDITS_Z);
    } else {
        UiMenuController::BlackScreenLoadFade(/*startAlpha=*/CREDITS_BLACK_SCREEN_ALPHA, /*endAlpha=*/0);
    }

    // Start the slide. After the credits have slid out, `NotShowingCreditsPanel` also moves the black layer back to its
    // usual z.
    const bool resetBlackScreenZ = !shouldShow;
    CREDITS_PANEL_SLIDE.Start(menu.object, panel, shouldShow, resetBlackScreenZ);
}

/// Called when the credits have stopped sliding, and also when the title screen closes. If `resetBlackScreenZ` is true,
/// the black layer behind the credits returns to its usual depth.
void MainMenuPanel::NotShowingCreditsPanel(bool resetBlackScreenZ) {
    Tween::CancelAll(creditsPanel);  // when the title screen closes, the credits may still be sliding
    isShowingCreditsPanel = false;
    Helper::reposLocalZ(creditsPanel, creditPanelZPos);
    if (UISprite* blackScreen = UiMenuController::BlackScreenLoad(); blackScreen && resetBlackScreenZ)
        Helper::reposLocalZ(blackScreen->object, BLACK_SCREEN_Z);

    // Other panels may have waited until the credits stopped. Slide these panels now.
    const bool isTitleScreenOpen = IsOn();
    if (isTitleScreenOpen) SlidePanelsForState();
}

// ---- the back button

/// Shows or hides the back button, at once or with an animation after a delay.
void MainMenuPanel::ShowBackBtn(bool shouldShow, bool isAnimated, float delaySeconds) {
    if (!mainMenu || mainMenu->shouldShowBackBtn == shouldShow) return;
    mainMenu->shouldShowBackBtn = shouldShow;
    // An earlier animation may still be waiting or running.
    mainMenu->Stop(&MainMenuPanel::AnimateBackBtn);
    Object* button = mainMenu->backBtn->object;
    Tween::CancelAll(button);
    const bool changesAtOnce = !isAnimated || !mainMenu->useTweenOnStateChange;
    if (changesAtOnce) return button->Active(shouldShow);
    const bool isHiddenAlready = !shouldShow && !button->Active();
    if (!isHiddenAlready) mainMenu->Start(mainMenu->AnimateBackBtn(shouldShow, delaySeconds));
}

/// Shows or hides the back button after a delay. `backBtnTween` tells whether the button fades, moves, or does both.
Sequence MainMenuPanel::AnimateBackBtn(bool shouldShow, float delaySeconds) {
    co_await Seconds(delaySeconds);
    Object* button = backBtn->object;
    const bool fades = backBtnTween != TweenType::Move;  // Fade or Both
    const bool moves = backBtnTween != TweenType::Fade;  // Move or Both
    const auto fade = [this](float startAlpha, float endAlpha, float seconds) {
        if (backBtnSprite) Helper::AlphaTween(backBtn->object, backBtnSprite, startAlpha, endAlpha, seconds);
    };
    const float usualY = oriBackBtnY;
    if (!moves) Helper::reposLocalY(button, usualY);  // a button that only fades is always at this place

    // Show the button.
    if (shouldShow) {
        button->Active(true);
        if (fades) fade(0, 1, backBtnFadeTime);
        if (moves) {
            Helper::reposLocalY(button, hideBackBtnY);
            Tween::MoveLocalY(button, usualY, backBtnUpTime, {.ease = BACK_BTN_UP_EASE});
        }
        Helper::reposLocalZ(button, BACK_BTN_Z);  // in front of the layer that dims the screen
        co_return;
    }

    // Hide the button. Deactivate it when the animation is over.
    const float hideSeconds = moves ? backBtnDownTime : backBtnFadeTime;
    if (fades) fade(1, 0, hideSeconds);
    if (moves) Tween::MoveLocalY(button, hideBackBtnY, hideSeconds, {.ease = BACK_BTN_DOWN_EASE});
    // If the button does both, wait for the longer of the two times.
    const float waitSeconds = fades ? std::max(backBtnFadeTime, hideSeconds) : hideSeconds;
    co_await Seconds(waitSeconds);
    backBtn->object->Active(false);
}

/// Stops the slides of the three panels, and hides the shine on the logo. Not used yet.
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
