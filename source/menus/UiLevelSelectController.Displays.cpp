#include <cmath>

#include "core/Helper.h"
#include "core/UiKitButtonController.h"
#include "core/UiMenuController.h"
#include "engine/interface/Interface.h"
#include "engine/time/Tween.h"
#include "menus/AchievementPanel.h"
#include "menus/UiLevelSelectController.h"
#include "persistence/BaseResourceManager.h"
#include "persistence/Progress.h"
#include "persistence/SaveDataController.h"

namespace {
constexpr float HIDDEN_CURRENCY_X = 200, CURRENCY_SLIDE_SECONDS = 0.2f;
constexpr float HIDDEN_BACK_BTN_X = -80, BACK_BTN_SLIDE_SECONDS = 0.2f;
constexpr float LARGEST_BADGE_SCALE = 1.1f, BADGE_GROW_SECONDS = 0.15f;
constexpr float BADGE_PULSE_SECONDS = 0.6f, SECONDS_BETWEEN_BADGE_PULSES = 2;
constexpr float BADGE_BACKGROUND_Z = -2, BADGE_ICON_Z = -3;  // the icon lies in front of the background
constexpr vec3 BADGE_NUMBER_POSITION{0, -2, -10};            // relative to the centre of the badge

void StopPulse(const UIPanel* badge) {
    Tween::CancelAll(badge->object);
    badge->object->LocalScale(vec3(1));
}

void ShowBadgeIfAny(UIPanel* badge, int count) {
    if (!badge) return;
    StopPulse(badge);
    badge->Enabled(count > 0);
}
}  // namespace

void UiLevelSelectController::UpdateDisplayStars() {
    const SaveSlot* slot = SaveDataController::ActiveSaveSlot();
    if (!slot || !uiLevelSelect || !uiLevelSelect->displayStarLabel) return;
    uiLevelSelect->displayStarLabel->text = std::to_string(slot->AccumulatedStars()) + "/" +
                                            std::to_string(slot->TotalActiveLevels() * Progress::STARS_PER_LEVEL);
}

/// Shows the player's number of coins. `purse` holds his stars and coins.
void UiLevelSelectController::UpdateDisplayCoins() {
    const BaseResourceManager* purse = BaseResourceManager::Instance();
    if (!purse || !uiLevelSelect || !uiLevelSelect->displayCoinLabel) return;
    uiLevelSelect->displayCoinLabel->text = std::to_string(purse->Coins());
    // Show the number, its icon and the plate behind them, in case the layout hides them at first.
    for (UIWidget* widget : std::initializer_list<UIWidget*>{
             uiLevelSelect->displayCoinLabel, uiLevelSelect->displayCoinIcon, uiLevelSelect->displayCoinDeco})
        if (widget) widget->Enabled(true);
}

/// Slides the numbers of stars and coins in or out.
void UiLevelSelectController::ShowCurrencyContainers(bool shouldShow) {
    if (!uiLevelSelect) return;
    for (Object* container : {uiLevelSelect->displayStarContainer.Get(), uiLevelSelect->displayCoinContainer.Get()}) {
        if (!container) continue;
        Tween::CancelAll(container);
        Tween::MoveLocalX(container, shouldShow ? 0 : HIDDEN_CURRENCY_X, CURRENCY_SLIDE_SECONDS);
    }
}

// ---- badges

std::vector<UIPanel*> UiLevelSelectController::Badges() const {
    std::vector<UIPanel*> badges;
    for (UIPanel* badge : {upgradeAlert.Get(), achievementAlert.Get(), questAlert.Get()})
        if (badge) badges.push_back(badge);
    return badges;
}

/// Moves the origin of a badge from its upper left corner to its centre, because the badge pulses around its origin.
void UiLevelSelectController::SetBadgeOriginToCentre(UIPanel* badge) {
    // The parts of the badge are placed relative to its origin, so they need new positions.
    const bool hasNumber = badge == upgradeAlert;
    if (hasNumber)
        if (Object* number = badge->object->Child("upgrade label")) number->LocalPosition(BADGE_NUMBER_POSITION);

    if (Object* background = badge->object->Child("zbg")) {
        background->Get<UISprite>()->MovePivot(UISide::Center);
        const vec3 size = background->LocalScale();  // width and height: a sprite is as large as its scale
        const vec3 fromCornerToCentre(size.x / 2, -size.y / 2, 0);
        badge->object->LocalPosition(badge->object->LocalPosition() + fromCornerToCentre);
        background->LocalPosition({0, 0, BADGE_BACKGROUND_Z});
    }

    if (Object* icon = badge->object->Child("icon")) {
        icon->Get<UISprite>()->MovePivot(UISide::Center);
        icon->LocalPosition({0, 0, BADGE_ICON_Z});
    }
}

/// Updates the badge of the upgrade button. It shows how many stars the player can spend, and is hidden if he has none.
void UiLevelSelectController::UpdateUpgradeAlert() {
    const BaseResourceManager* purse = BaseResourceManager::Instance();
    if (!uiLevelSelect || !purse) return;
    UIPanel* badge = uiLevelSelect->upgradeAlert;
    ShowBadgeIfAny(badge, purse->Stars());
    if (const Object* label = badge ? badge->object->Child("upgrade label") : nullptr)
        label->Get<UILabel>()->text = std::to_string(purse->Stars());
}
void UiLevelSelectController::UpdateAchievementAlert() {
    if (uiLevelSelect) ShowBadgeIfAny(uiLevelSelect->achievementAlert, AchievementPanel::CompletedAchievementCount());
}
void UiLevelSelectController::UpdateQuestAlert() {
    if (uiLevelSelect) ShowBadgeIfAny(uiLevelSelect->questAlert, SaveDataController::NotifiableQuestCount());
}

void UiLevelSelectController::ScaleTweenAlertIcons() {
    if (!uiLevelSelect || !uiLevelSelect->object->ActiveWithParents()) return;
    uiLevelSelect->Stop(&UiLevelSelectController::ScaleTweenAlertIcons_c);
    uiLevelSelect->Start(uiLevelSelect->ScaleTweenAlertIcons_c());
}

/// Makes the badges pulse for a moment. After a pause, `ScaleTweenAlertIcons` starts this sequence again.
Sequence UiLevelSelectController::ScaleTweenAlertIcons_c() {
    for (const UIPanel* badge : Badges()) {
        if (!badge->Enabled()) continue;
        StopPulse(badge);
        // With `pingPong`, the badge grows and shrinks again and again.
        Tween::Scale(badge->object, vec3(LARGEST_BADGE_SCALE), BADGE_GROW_SECONDS, {.loopType = TweenType::pingPong});
    }
    co_await Seconds(BADGE_PULSE_SECONDS);
    CancelTweens();  // stops the pulse of all badges
    co_await Seconds(SECONDS_BETWEEN_BADGE_PULSES);
    ScaleTweenAlertIcons();
}

void UiLevelSelectController::CancelTweens() {
    for (const UIPanel* badge : Badges()) StopPulse(badge);
}

// ---- the back button

void UiLevelSelectController::CanShowBackBtn(bool canShow) {
    if (uiLevelSelect) uiLevelSelect->_canShowBackBtn = canShow;
}

/// Slides the back button in or out. Does nothing while another screen is open.
void UiLevelSelectController::ShowBackBtn(bool shouldShow, bool isAnimated) {
    if (!uiLevelSelect || !uiLevelSelect->backBtn) return;
    // The button stays hidden while the map plays the animations for a won battle.
    if (shouldShow && !uiLevelSelect->_canShowBackBtn) return;
    const bool isOtherScreenOpen = UiMenuController::OpenedPanelAmt() > 1;  // the map itself counts as one panel
    if (isOtherScreenOpen) return;
    Object* button = uiLevelSelect->backBtn->object;
    const float targetX = shouldShow ? 0 : HIDDEN_BACK_BTN_X;
    Tween::Cancel(uiLevelSelect->backBtnTween);
    if (!isAnimated) return Helper::reposLocalX(button, targetX);
    // The button always moves at the same speed, so a shorter way takes less time.
    const float remainingDistance = std::abs(button->LocalPosition().x - targetX);
    const float wholeDistance = -HIDDEN_BACK_BTN_X;  // the visible button is at 0
    uiLevelSelect->backBtnTween =
        Tween::MoveLocalX(button, targetX, BACK_BTN_SLIDE_SECONDS * remainingDistance / wholeDistance);
}

void UiLevelSelectController::ForceShowBackBtn() {
    CanShowBackBtn(/*canShow=*/true);
    ShowBackBtn(/*shouldShow=*/true, /*isAnimated=*/true);
}
