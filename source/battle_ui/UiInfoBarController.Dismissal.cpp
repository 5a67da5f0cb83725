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

void UiInfoBarController::ShowDismissButton(bool isVisible) {
    if (dismissBtn->Active() == isVisible) return;
    dismissBtn->Active(isVisible);
    ShowDismissQuestion(false);
}

Object* UiInfoBarController::GetDismissButton() {
    return uiInfoBar && uiInfoBar->dismissBtn->Active() ? uiInfoBar->dismissBtn.Get() : nullptr;
}

/// Shows the question whether to dismiss the selected unit. Called when a finger that has pressed the dismiss button
/// moves.
void UiInfoBarController::ReposDismissButton(float) {
    PlayerController* unit = GameController::HitObj_Player();
    if (!unit || !GetDismissButton() || uiInfoBar->dismissInfo->object->Active()) return;
    uiInfoBar->WriteDismissQuestion(unit->DismissalRefund());
    uiInfoBar->ShowDismissQuestion(true);
}
/// Reports a tap on the dismiss button to HandleDismissTap.
void UiInfoBarController::ResetDismissButton() { uiInfoBar->slideDismissBtnBackToStart = true; }

/// Called in every frame. The first tap on the dismiss button shows a question, and the second dismisses the unit.
void UiInfoBarController::HandleDismissTap() {
    const bool isTapped = slideDismissBtnBackToStart && infoBarBody->Active();  // see ResetDismissButton
    slideDismissBtnBackToStart = false;
    if (!isTapped) return;

    MainController::GenericTapSFX(0);
    const bool isConfirmed =
        _dismissButtonState == dismissButtonState::Activate && UIQuestion::AcceptsTouches(*dismissInfo->object);
    _dismissButtonState = isConfirmed ? dismissButtonState::Dismiss : dismissButtonState::Activate;
    Start(HideDismissQuestionLater());
    if (!isConfirmed) return;

    UiGameController::OpenPanelOverlay(Panel::PanelType::UpgradeInfo, /*isOpen=*/false);
    if (PlayerController* unit = GameController::HitObj_Player()) unit->DisableFollower();
    InfoBarIsEnabled(false);
}

/// Hides the question if the player does not tap the dismiss button again in time.
Sequence UiInfoBarController::HideDismissQuestionLater() {
    co_await Seconds(DISMISS_QUESTION_SECONDS);
    if (_dismissButtonState != dismissButtonState::Activate) co_return;
    _dismissButtonState = dismissButtonState::Disable;
    ShowDismissQuestion(false);
}

void UiInfoBarController::CancelDismissal() {
    Stop(&UiInfoBarController::HideDismissQuestionLater);
    _dismissButtonState = dismissButtonState::Disable;
    ShowDismissQuestion(false);
}

/// Shows the question whether to dismiss the unit in place of its stats, or shows the stats again.
void UiInfoBarController::ShowDismissQuestion(bool isVisible) {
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

    // TextSize does not include a space at the end.
    const float fontSize = dismissInfo->object->LocalScale().x;
    const float spaceWidth = dismissInfo->text.ends_with(' ') ? SPACE_WIDTH : 0;
    const float questionWidth = (dismissInfo->TextSize().x + spaceWidth) * fontSize;
    const float refundWidth = refundLabel->TextSize().x * fontSize;
    Helper::reposLocalX(dismissInfo->object, -(questionWidth + refundWidth) / 2);
    Helper::reposLocalX(refundLabel->object, (questionWidth - refundWidth) / 2);
}
