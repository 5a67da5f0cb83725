#include "menus/ShowVantorelInfoButton.h"

#include "core/BlockInputScreen.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "core/QMobileNativeRateUs.h"
#include "core/SwitchAtlasPanel.h"
#include "core/TextureResourceManager.h"
#include "core/UiButtonController.h"
#include "engine/device/Device.h"
#include "engine/input/Input.h"
#include "engine/interface/UIAnchor.h"
#include "engine/time/Tween.h"
#include "menus/CreditManager.h"

DESCRIBED_BEHAVIOUR(ShowVantorelInfoButton);

namespace {
constexpr float TAP_LOCK_SECONDS = 0.7f;
constexpr float CREDITS_SLIDE_SECONDS = 0.5f;
constexpr float CREDITS_HIDDEN_Y = -1500;
constexpr float SECONDS_BEFORE_CREDITS_CLOSE = 1;  // longer than the slide
}  // namespace

/// Shows a prompt with two buttons and "Back". The answer is RATED for `firstButton` and REMIND for `secondButton`.
void ShowVantorelInfoButton::ShowPrompt(const std::string& title, const std::string& message,
                                        const std::string& firstButton, const std::string& secondButton,
                                        AnswerHandler onAnswered) {
    const auto callWith = [&](NativeDialogResult result) { return WhileAlive(this, onAnswered, result); };
    QMobileNativeRateUs(title, message, firstButton, secondButton, "Back", callWith(NativeDialogResult::DECLINED),
                        callWith(NativeDialogResult::RATED), callWith(NativeDialogResult::REMIND));
}

/// Shows the first of three prompts about the developer.
void ShowVantorelInfoButton::OnClick() {
    MainController::GenericTapSFX(/*soundIndex=*/0);
    if (!canClick) return;
    canClick = false;  // ignores further taps for a moment
    CallLater([this] { canClick = true; }, RealSeconds(TAP_LOCK_SECONDS));
    ShowPrompt("Marrowvale", "A game developed by Vantorel.", /*firstButton=*/"Vantorel", /*secondButton=*/"Rate",
               &ShowVantorelInfoButton::OnCompleteFirst);
    MainController::PlayAudio_SoundEffect_UI(buttonSound);
}

/// Handles the answer to the first prompt. RATED stands for its button "Vantorel", REMIND for "Rate".
void ShowVantorelInfoButton::OnCompleteFirst(NativeDialogResult result) {
    if (result == NativeDialogResult::REMIND) Device::OpenAddress(storeURL);
    if (result == NativeDialogResult::RATED)
        ShowPrompt("Vantorel",
                   "Visit " + webSite + " for more details, follow us for updates or check out more of our games!",
                   "Follow Us", "Our Games", &ShowVantorelInfoButton::OnCompleteSecond);
}

/// Handles the answer to the second prompt. RATED stands for its button "Follow Us", REMIND for "Our Games".
void ShowVantorelInfoButton::OnCompleteSecond(NativeDialogResult result) {
    if (result == NativeDialogResult::REMIND) Device::OpenAddress(developerURL);
    if (result == NativeDialogResult::RATED)
        ShowPrompt("Follow Us", "Keep updated with Marrowvale and our other games on social media.", "Twitter",
                   "Facebook", &ShowVantorelInfoButton::OnCompleteThird);
}

/// Handles the answer to the third prompt. RATED stands for its button "Twitter", REMIND for "Facebook".
void ShowVantorelInfoButton::OnCompleteThird(NativeDialogResult result) {
    if (result == NativeDialogResult::RATED) Device::OpenAddress(twitterURL);
    if (result == NativeDialogResult::REMIND) Device::OpenAddress(faceBookURL);
}

// ---- the panel with credits

/// Slides in the panel with the rolling credits.
Sequence ShowVantorelInfoButton::ShowCreditPanel() {
    if (!creditPanel || !creditBackBtn) co_return;
    co_await TextureResourceManager::Instance()->LoadTexture("Atlas/Main_Menu/AtlasMainMenu");

    creditPanel->Active(true);
    // Block the buttons behind the panel.
    if (BlockInputScreen* blocker = BlockInputScreen::blockInputScreens.First())
        blocker->Activate(/*showLoadingSprite=*/false, SwitchAtlasPanel::AtlasType::None);
    Tween::MoveLocalY(creditPanel, 0, CREDITS_SLIDE_SECONDS, {.ease = TweenType::easeOutBack});
    // Closing the panel disables this anchor.
    if (auto* anchor = creditPanel->GetBelow<UIAnchor>(Inactive::Include)) anchor->Enabled(true);
    Helper::AddOnce(creditBackBtn->onButtonClick, this, &ShowVantorelInfoButton::CreditBackBtn_onButtonClick);

    const auto startRolling = [this] {
        if (auto* credits = creditPanel->GetBelow<CreditManager>(Inactive::Include)) credits->Enabled(true);
    };
    CallLater(startRolling, RealSeconds(CREDITS_SLIDE_SECONDS));
}

/// Slides the panel with the credits out of sight.
void ShowVantorelInfoButton::CreditBackBtn_onButtonClick() {
    MainController::GenericTapSFX(/*soundIndex=*/0);
    if (!canUsebutton || !creditPanel) return;
    canUsebutton = false;  // ignores further taps for a moment
    CallLater([this] { canUsebutton = true; }, TAP_LOCK_SECONDS);

    Tween::MoveLocalY(creditPanel, CREDITS_HIDDEN_Y, CREDITS_SLIDE_SECONDS, {.ease = TweenType::easeInBack});
    // An anchor keeps its object at the same place on the screen, even while the panel around the object moves. Switch
    // the anchor off, so that its object can slide away, too.
    if (auto* anchor = creditPanel->GetBelow<UIAnchor>(Inactive::Include)) {
        anchor->Enabled(false);
        Tween::MoveLocalY(anchor->object, CREDITS_HIDDEN_Y, CREDITS_SLIDE_SECONDS, {.ease = TweenType::easeInBack});
    }

    const auto hidePanel = [this] {
        creditPanel->Active(false);
        if (BlockInputScreen* blocker = BlockInputScreen::blockInputScreens.First()) blocker->DeActivate();
    };
    CallLater(hidePanel, SECONDS_BEFORE_CREDITS_CLOSE);
}

void ShowVantorelInfoButton::OnFrame() {
    if (creditPanel && creditPanel->ActiveWithParents() && Input::BackDown()) CreditBackBtn_onButtonClick();
}
