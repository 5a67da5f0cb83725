#include "menus/TutLevelSelectController.h"

#include "core/Helper.h"
#include "core/Instant.h"
#include "core/ZemHelper.h"
#include "engine/interface/Interface.h"
#include "menus/UiLevelSelectController.h"
#include "menus/UiUpgradeController.h"
#include "persistence/UnlockQueries.h"
#include "services/AchievementManager.h"

DESCRIBED_BEHAVIOUR(TutLevelSelectController);

namespace {
constexpr float HIDDEN_BUTTON_Y = -10;
constexpr float BUTTON_SLIDE_SECONDS = 0.2f, SECONDS_BETWEEN_BUTTONS = 0.2f;
constexpr float SECONDS_BEFORE_BADGES_PULSE = 2.2f;
constexpr float NEW_LABEL_Z = -10, NEW_LABEL_BOB_HEIGHT = 10, NEW_LABEL_BOB_SECONDS = 0.5f;
constexpr const char* FIRST_ACHIEVEMENT = "ach_001";

bool HasFirstAchievement() {
    AchievementManager* achievements = AchievementManager::Instance();
    const AchievementModel* model = achievements ? achievements->GetAchievementModel(FIRST_ACHIEVEMENT) : nullptr;
    return !model || model->isAchieved;
}
}  // namespace

void TutLevelSelectController::OnCreated() {
    tutLevelSelect = this;
    upgradePos = upgradeBtn->LocalPosition();
    collectionPos = collectionBtn->LocalPosition();
    achievementPos = achievementBtn->LocalPosition();
    tavernPos = tavernBtn->LocalPosition();
    HideNewLabel();
    object->LocalPosition(vec3(0));
}

void TutLevelSelectController::HideBtns() {
    if (!tutLevelSelect) return;
    for (Object* button : {tutLevelSelect->upgradeBtn.Get(), tutLevelSelect->collectionBtn.Get(),
                           tutLevelSelect->achievementBtn.Get(), tutLevelSelect->tavernBtn.Get()}) {
        Tween::CancelAll(button);
        Helper::reposLocalY(button, HIDDEN_BUTTON_Y);
    }
}

/// Shows the buttons that the player has unlocked, one after the other. A new one gets a label.
void TutLevelSelectController::CheckFeatureBtns() {
    if (!tutLevelSelect || !tutLevelSelect->lockFeatureBtns) return;
    HideBtns();
    const bool isEverythingUnlocked = ZemHelper::IsGameUnlockAll();
    TutLevelSelectController& controller = *tutLevelSelect;
    float delay = 0;
    if (isEverythingUnlocked || ZemHelper::IsLevelComplete("Level 0")) {
        controller.upgradeNewIsOn = justDoneLevel0;
        controller.SlideButtonIn(controller.upgradeBtn, controller.upgradePos, delay, justDoneLevel0);
        controller.SlideButtonIn(controller.collectionBtn, controller.collectionPos, delay += SECONDS_BETWEEN_BUTTONS,
                                 /*isNew=*/false);
        if (justDoneLevel0) UiUpgradeController::ShowToolTips(true);
    }
    if (isEverythingUnlocked || ZemHelper::IsLevelComplete("Level 1")) {
        controller.tavernNewIsOn = justDoneLevel1;
        controller.SlideButtonIn(controller.tavernBtn, controller.tavernPos, delay += SECONDS_BETWEEN_BUTTONS,
                                 justDoneLevel1);
    }
    if (isEverythingUnlocked || HasFirstAchievement())
        controller.SlideButtonIn(controller.achievementBtn, controller.achievementPos, delay += SECONDS_BETWEEN_BUTTONS,
                                 /*isNew=*/false);
    controller.CallLater(UiLevelSelectController::ScaleTweenAlertIcons, delay + SECONDS_BEFORE_BADGES_PULSE);
    justDoneLevel0 = justDoneLevel1 = false;
}

void TutLevelSelectController::SlideButtonIn(Object* button, vec3 shownPosition, float delaySeconds, bool isNew) {
    Tween::MoveLocalY(
        button, shownPosition.y, BUTTON_SLIDE_SECONDS,
        Instant::Hash(TweenType::easeOutQuint, delaySeconds, isNew ? "ShowNewLabel" : "", object, button));
}

// ---- the label

/// Shows the label for new buttons at this button, where it moves up and down.
void TutLevelSelectController::ShowNewLabel(Object* button) {
    if (!button || !newLabel) return;
    const vec3 groupPosition = button->Parent()->LocalPosition(), buttonPosition = button->LocalPosition();
    const Object* card = button->Child("Card");
    const float halfButtonWidth = card ? card->LocalScale().x / 2 : 0;
    Object* label = newLabel->object;
    label->LocalPosition(
        {groupPosition.x + buttonPosition.x + halfButtonWidth, groupPosition.y + buttonPosition.y, NEW_LABEL_Z});
    newLabel->Enabled(true);

    Tween::MoveLocalY(label, label->LocalPosition().y + NEW_LABEL_BOB_HEIGHT, NEW_LABEL_BOB_SECONDS,
                      Instant::HashLoop(TweenType::easeInQuad, TweenType::pingPong));
    Helper::AlphaTween(newLabel, 0, 1, NEW_LABEL_BOB_SECONDS);
}

void TutLevelSelectController::HideNewLabel() {
    if (!newLabel) return;
    Tween::CancelAll(newLabel->object);
    newLabel->Enabled(false);
    newLabel->Alpha(0);
}

void TutLevelSelectController::CloseTut() {
    if (!tutLevelSelect) return;
    tutLevelSelect->activeTut = TutLevelSelectType::None;
    tutLevelSelect->HideNewLabel();
}

/// Hides the label for new buttons if it is at the upgrade button, or if it is at the tavern button.
void TutLevelSelectController::CloseTut(bool hideUpgradeLabel, bool hideTavernLabel) {
    if (!tutLevelSelect) return;
    const auto hideLabel = [](bool shouldHide, bool& isLabelShown) {
        if (shouldHide && isLabelShown) tutLevelSelect->HideNewLabel();
        if (shouldHide) isLabelShown = false;
    };
    hideLabel(hideUpgradeLabel, tutLevelSelect->upgradeNewIsOn);
    hideLabel(hideTavernLabel, tutLevelSelect->tavernNewIsOn);
}

TutLevelSelectController::TutLevelSelectType TutLevelSelectController::CurrentActiveTut() {
    return tutLevelSelect ? tutLevelSelect->activeTut : TutLevelSelectType::None;
}
