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
constexpr float ASKS_FOR = 2;  // seconds
constexpr Color MANA_COLOR{37 / 255.0f, 212 / 255.0f, 201 / 255.0f, 1};
constexpr float BLANK = 0.28f;  // width of a space, in font sizes
}  // namespace

bool UiInfoBarController::CanBeDismissed(const PlayerController* player) {
    return !player->IsSummoner() && !player->IsNPC() && SceneInfoController::ActiveSceneInfo().sceneName != "Level 0" &&
           Permit::Allows(Permit::Action::Dismiss, player);
}

void UiInfoBarController::ShowDismissButton(bool isShow) {
    if (dismissBtn->Active() == isShow) return;
    dismissBtn->Active(isShow);
    ShowDismissInfo(false);
}

Object* UiInfoBarController::GetDismissButton() {
    return uiInfoBar && uiInfoBar->dismissBtn->Active() ? uiInfoBar->dismissBtn.Get() : nullptr;
}

void UiInfoBarController::ReposDismissButton(float) {
    PlayerController* unit = GameController::HitObj_Player();
    if (!unit || !GetDismissButton() || uiInfoBar->dismissInfo->object->Active()) return;
    uiInfoBar->WriteDismissInfo(unit->DismissalRefund());
    uiInfoBar->ShowDismissInfo(true);
}
void UiInfoBarController::ResetDismissButton() { uiInfoBar->slideDismissBtnBackToStart = true; }

void UiInfoBarController::CheckDismissTap() {
    const bool isTapped = slideDismissBtnBackToStart && infoBarBody->Active();
    slideDismissBtnBackToStart = false;
    if (!isTapped) return;

    MainController::GenericTapSFX(0);
    const bool isConfirmed =
        _dismissButtonState == dismissButtonState::Activate && UIQuestion::AcceptsTouches(*dismissInfo->object);
    _dismissButtonState = isConfirmed ? dismissButtonState::Dismiss : dismissButtonState::Activate;
    Start(DismissDelay());
    if (!isConfirmed) return;

    UiGameController::OpenPanelOverlay(Panel::PanelType::UpgradeInfo, false);
    if (PlayerController* unit = GameController::HitObj_Player()) unit->DisableFollower();
    InfoBarIsEnabled(false);
}

Sequence UiInfoBarController::DismissDelay() {
    co_await Seconds(ASKS_FOR);
    if (_dismissButtonState != dismissButtonState::Activate) co_return;
    _dismissButtonState = dismissButtonState::Disable;
    ShowDismissInfo(false);
}

void UiInfoBarController::ForgetDismissal() {
    Stop(&UiInfoBarController::DismissDelay);
    _dismissButtonState = dismissButtonState::Disable;
    ShowDismissInfo(false);
}

/// Shows the question in place of the stats.
void UiInfoBarController::ShowDismissInfo(bool isShow) {
    statsUiBody->Active(!isShow);
    dismissInfo->object->Active(isShow);
    if (dismissMana) dismissMana->object->Active(isShow);
}

void UiInfoBarController::WriteDismissInfo(int mana) {
    if (!dismissMana) {
        Object* second = dismissInfo->object->Copy(dismissInfo->object->Parent());
        second->name = dismissInfo->object->name + " - 2";
        dismissMana = second->Get<UILabel>();
        dismissMana->color = MANA_COLOR;
    }
    dismissInfo->text = Localized("Tap again to dismiss unit for ");
    dismissMana->text = fmt::format("{} {}", mana, Localized("mana"));

    // TextSize does not include a space at the end.
    const float typeSize = dismissInfo->object->LocalScale().x;
    const float blank = dismissInfo->text.ends_with(' ') ? BLANK : 0;
    const float first = (dismissInfo->TextSize().x + blank) * typeSize;
    const float second = dismissMana->TextSize().x * typeSize;
    Helper::reposLocalX(dismissInfo->object, -(first + second) / 2);
    Helper::reposLocalX(dismissMana->object, (first - second) / 2);
}
