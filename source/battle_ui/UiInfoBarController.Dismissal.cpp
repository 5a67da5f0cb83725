#include "battle_ui/UiInfoBarController.h"
#include "battle_ui/UiGameController.h"
#include "battlefield/GameController.h"
#include "battlefield/Permit.h"
#include "battlefield/SceneInfoController.h"
#include "core/Helper.h"
#include "core/LocalizationManager.h"
#include "core/MainController.h"
#include "engine/interface/Interface.h"
#include "units/PlayerController.h"

namespace {
constexpr float DISMISS_QUESTION_SECONDS = 2;
constexpr Color REFUND_COLOR{37 / 255.0f, 212 / 255.0f, 201 / 255.0f, 1};
constexpr float SPACE_WIDTH = 0.28f;  // width of a space, in font sizes
}  // namespace

bool UiInfoBarController::CanBeDismissed(const PlayerController* player) {
    return !player->IsSummoner() && !player->IsNPC() && SceneInfoController::ActiveSceneInfo().sceneName != "Level 0" &&
           Permit::Allows(Permit::Action::Dismiss, player);
}

void UiInfoBarController::SetDismissButtonVisible(bool isVisible) {
    if (dismissBtn->Active() == isVisible) return;
    dismissBtn->Active(isVisible);
    SetDismissQuestionVisible(false);
}

Object* UiInfoBarController::GetDismissButton() {
    return uiInfoBar && uiInfoBar->dismissBtn->Active() ? uiInfoBar->dismissBtn.Get() : nullptr;
}

/// Called while a finger presses the dismiss button. Shows the question whether to dismiss the selected unit. The
/// button itself does not move.
void UiInfoBarController::ReposDismissButton(float) {
    PlayerController* unit = GameController::HitObj_Player();
    if (!unit || !GetDismissButton() || uiInfoBar->dismissInfo->object->Active()) return;
    uiInfoBar->WriteDismissQuestion(unit->DismissalRefund());
    uiInfoBar->SetDismissQuestionVisible(true);
}
/// Called when the player has tapped the dismiss button. Despite the names, nothing is reset and nothing slides: the
/// flag only tells HandleDismissTap about the tap.
void UiInfoBarController::ResetDismissButton() { uiInfoBar->slideDismissBtnBackToStart = true; }

/// Called in every frame. The first tap on the dismiss button asks whether to dismiss the selected unit, and the second
/// tap dismisses it.
void UiInfoBarController::HandleDismissTap() {
    const bool wasTapped = slideDismissBtnBackToStart;  // set by ResetDismissButton
    slideDismissBtnBackToStart = false;
    if (!wasTapped || !infoBarBody->Active()) return;
    MainController::GenericTapSFX(/*soundIndex=*/0);

    // The state is `Activate` after the first tap, and `Dismiss` after the second. A second tap that comes too soon may
    // be an accident, and counts as a first tap.
    const bool isSecondTap = _dismissButtonState == dismissButtonState::Activate;
    const bool isConfirmed = isSecondTap && UIQuestion::AcceptsTouches(*dismissInfo->object);
    _dismissButtonState = isConfirmed ? dismissButtonState::Dismiss : dismissButtonState::Activate;
    Start(HideDismissQuestionLater());  // does nothing if the unit is dismissed now
    if (!isConfirmed) return;

    // Dismisses the unit, and closes what the interface shows about it.
    UiGameController::OpenPanelOverlay(Panel::PanelType::UpgradeInfo, /*isOpen=*/false);
    if (PlayerController* unit = GameController::HitObj_Player()) unit->DisableFollower();
    InfoBarIsEnabled(false);
}

/// Hides the question if the player does not tap the dismiss button again in time.
Sequence UiInfoBarController::HideDismissQuestionLater() {
    co_await Seconds(DISMISS_QUESTION_SECONDS);
    if (_dismissButtonState != dismissButtonState::Activate) co_return;
    _dismissButtonState = dismissButtonState::Disable;
    SetDismissQuestionVisible(false);
}

void UiInfoBarController::CancelDismissal() {
    Stop(&UiInfoBarController::HideDismissQuestionLater);
    _dismissButtonState = dismissButtonState::Disable;
    SetDismissQuestionVisible(false);
}

/// Shows the question whether to dismiss the unit in place of its stats, or shows the stats again.
void UiInfoBarController::SetDismissQuestionVisible(bool isVisible) {
    statsUiBody->Active(!isVisible);
    dismissInfo->object->Active(isVisible);
    if (refundLabel) refundLabel->object->Active(isVisible);
}

/// Writes the question whether to dismiss the unit. It consists of two labels, because the refund has its own color.
void UiInfoBarController::WriteDismissQuestion(int manaRefund) {
    if (!refundLabel) {
        Object* refundObject = dismissInfo->object->Copy(dismissInfo->object->Parent());
        refundObject->name = dismissInfo->object->name + " - 2";
        refundLabel = refundObject->Get<UILabel>();
        refundLabel->color = REFUND_COLOR;
    }
    dismissInfo->text = Localized("Tap again to dismiss unit for ");
    refundLabel->text = fmt::format("{} {}", manaRefund, Localized("mana"));

    // Places the labels side by side, with the middle of the whole text at x = 0. If the question is 30 wide and the
    // refund 10, the text reaches from -20 to 20: the question begins at -20, and the refund at 10.
    const float fontSize = dismissInfo->object->LocalScale().x;
    const float lastSpaceWidth = dismissInfo->text.ends_with(' ') ? SPACE_WIDTH : 0;  // missing in TextSize
    const float questionWidth = (dismissInfo->TextSize().x + lastSpaceWidth) * fontSize;
    const float refundWidth = refundLabel->TextSize().x * fontSize;
    const float questionLeft = -(questionWidth + refundWidth) / 2, refundLeft = (questionWidth - refundWidth) / 2;
    Helper::reposLocalX(dismissInfo->object, questionLeft);
    Helper::reposLocalX(refundLabel->object, refundLeft);
}
