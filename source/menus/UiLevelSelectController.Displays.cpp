#include <cmath>

#include "core/Helper.h"
#include "core/Instant.h"
#include "core/UiKitButtonController.h"
#include "core/UiMenuController.h"
#include "engine/interface/Interface.h"
#include "menus/AchievementPanel.h"
#include "menus/UiLevelSelectController.h"
#include "persistence/BaseResourceManager.h"
#include "persistence/Progress.h"
#include "persistence/SaveDataController.h"

namespace {
constexpr float DISPLAY_HIDDEN_X = 200, DISPLAY_TIME = 0.2f;
constexpr float BACK_BTN_HIDDEN_X = -80, BACK_BTN_TIME = 0.2f;
constexpr float alertScale = 1.1f, alertScaleSpeed = 0.15f;
constexpr float PULSE_TIME = 0.6f, PULSE_REST = 2;
constexpr vec3 UPGRADE_LABEL_PLACE{0, -2, -10};

void ResetScale(const UIPanel* badge) {
    Tween::CancelAll(badge->object);
    badge->object->LocalScale(vec3(1));
}

void UpdateAlert(UIPanel* badge, int count) {
    if (!badge) return;
    ResetScale(badge);
    badge->Enabled(count > 0);
}
}  // namespace

void UiLevelSelectController::UpdateDisplayStars() {
    const SaveSlot* slot = SaveDataController::ActiveSaveSlot();
    if (!slot || !uiLevelSelect || !uiLevelSelect->displayStarLabel) return;
    uiLevelSelect->displayStarLabel->text = std::to_string(slot->AccumulatedStars()) + "/" +
                                            std::to_string(slot->TotalActiveLevels() * Progress::STARS_PER_LEVEL);
}

void UiLevelSelectController::UpdateDisplayCoins() {
    const BaseResourceManager* purse = BaseResourceManager::Instance();
    if (!purse || !uiLevelSelect || !uiLevelSelect->displayCoinLabel) return;
    uiLevelSelect->displayCoinLabel->text = std::to_string(purse->Coins());
    for (UIWidget* widget : std::initializer_list<UIWidget*>{
             uiLevelSelect->displayCoinLabel, uiLevelSelect->displayCoinIcon, uiLevelSelect->displayCoinDeco})
        if (widget) widget->Enabled(true);
}

void UiLevelSelectController::ShowCurrencyContainers(bool _isShow) {
    if (!uiLevelSelect) return;
    for (Object* container : {uiLevelSelect->displayStarContainer.Get(), uiLevelSelect->displayCoinContainer.Get()}) {
        if (!container) continue;
        Tween::CancelAll(container);
        Tween::MoveLocalX(container, _isShow ? 0 : DISPLAY_HIDDEN_X, DISPLAY_TIME);
    }
}

// ---- badges

std::vector<UIPanel*> UiLevelSelectController::Alerts() const {
    std::vector<UIPanel*> alerts;
    for (UIPanel* badge : {upgradeAlert.Get(), achievementAlert.Get(), questAlert.Get()})
        if (badge) alerts.push_back(badge);
    return alerts;
}

void UiLevelSelectController::PlaceBadge(UIPanel* badge) {
    if (badge == upgradeAlert)
        if (Object* label = badge->object->Child("upgrade label")) label->LocalPosition(UPGRADE_LABEL_PLACE);
    if (Object* ground = badge->object->Child("zbg")) {
        // The badge is scaled around its centre.
        ground->Get<UISprite>()->MovePivot(UISide::Center);
        const vec3 size = ground->LocalScale();
        badge->object->LocalPosition(badge->object->LocalPosition() + vec3(size.x / 2, -size.y / 2, 0));
        ground->LocalPosition({0, 0, -2});
    }
    if (Object* icon = badge->object->Child("icon")) {
        icon->Get<UISprite>()->MovePivot(UISide::Center);
        icon->LocalPosition({0, 0, -3});
    }
}

void UiLevelSelectController::UpdateUpgradeAlert() {
    const BaseResourceManager* purse = BaseResourceManager::Instance();
    if (!uiLevelSelect || !purse) return;
    UIPanel* badge = uiLevelSelect->upgradeAlert;
    UpdateAlert(badge, purse->Stars());
    if (const Object* label = badge ? badge->object->Child("upgrade label") : nullptr)
        label->Get<UILabel>()->text = std::to_string(purse->Stars());
}
void UiLevelSelectController::UpdateAchievementAlert() {
    if (uiLevelSelect) UpdateAlert(uiLevelSelect->achievementAlert, AchievementPanel::CompletedAchievementCount());
}
void UiLevelSelectController::UpdateQuestAlert() {
    if (uiLevelSelect) UpdateAlert(uiLevelSelect->questAlert, SaveDataController::NotifiableQuestCount());
}

void UiLevelSelectController::ScaleTweenAlertIcons() {
    if (!uiLevelSelect || !uiLevelSelect->object->ActiveWithParents()) return;
    uiLevelSelect->Stop(&UiLevelSelectController::ScaleTweenAlertIcons_c);
    uiLevelSelect->Start(uiLevelSelect->ScaleTweenAlertIcons_c());
}

Sequence UiLevelSelectController::ScaleTweenAlertIcons_c() {
    for (const UIPanel* badge : Alerts()) {
        if (!badge->Enabled()) continue;
        ResetScale(badge);
        Tween::Scale(badge->object, vec3(alertScale), alertScaleSpeed, Instant::Hash(TweenType::pingPong));
    }
    co_await Seconds(PULSE_TIME);
    CancelTweens();
    co_await Seconds(PULSE_REST);
    ScaleTweenAlertIcons();
}

void UiLevelSelectController::CancelTweens() {
    for (const UIPanel* badge : Alerts()) ResetScale(badge);
}

// ---- the back button

void UiLevelSelectController::CanShowBackBtn(bool canShow) {
    if (uiLevelSelect) uiLevelSelect->_canShowBackBtn = canShow;
}

void UiLevelSelectController::ShowBackBtn(bool _isShow, bool _withTween) {
    if (!uiLevelSelect || !uiLevelSelect->backBtn) return;
    if ((_isShow && !uiLevelSelect->_canShowBackBtn) || UiMenuController::OpenedPanelAmt() > 1) return;
    Object* button = uiLevelSelect->backBtn->object;
    const float x = _isShow ? 0 : BACK_BTN_HIDDEN_X;
    Tween::Cancel(uiLevelSelect->backBtnTween);
    if (!_withTween) return Helper::reposLocalX(button, x);
    const float left = std::abs(button->LocalPosition().x - x);
    uiLevelSelect->backBtnTween = Tween::MoveLocalX(button, x, BACK_BTN_TIME * left / -BACK_BTN_HIDDEN_X);
}

void UiLevelSelectController::ForceShowBackBtn() {
    CanShowBackBtn(true);
    ShowBackBtn(true, true);
}
