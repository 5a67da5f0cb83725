#include "menus/TutLevelSelectController.h"

#include "core/Helper.h"
#include "core/ZemHelper.h"
#include "engine/interface/Interface.h"
#include "engine/time/Tween.h"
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

/// Also true if the saved game does not contain this achievement.
bool HasFirstAchievement() {
    AchievementManager* achievements = AchievementManager::Instance();
    const AchievementModel* model = achievements ? achievements->GetAchievementModel(FIRST_ACHIEVEMENT) : nullptr;
    return !model || model->isAchieved;
}
}  // namespace

/// Remembers the places of the buttons, because `HideBtns` moves the buttons out of sight.
void TutLevelSelectController::OnCreated() {
    tutLevelSelect = this;
    upgradePos = upgradeBtn->LocalPosition();
    collectionPos = collectionBtn->LocalPosition();
    achievementPos = achievementBtn->LocalPosition();
    tavernPos = tavernBtn->LocalPosition();
    HideNewLabel();
    object->LocalPosition(vec3(0));  // changes nothing: the layout has the same position
}

/// Moves all buttons out of sight at once.
void TutLevelSelectController::HideBtns() {
    if (!tutLevelSelect) return;
    for (Object* button : {tutLevelSelect->upgradeBtn.Get(), tutLevelSelect->collectionBtn.Get(),
                           tutLevelSelect->achievementBtn.Get(), tutLevelSelect->tavernBtn.Get()}) {
        Tween::CancelAll(button);
        Helper::reposLocalY(button, HIDDEN_BUTTON_Y);
    }
}

/// Slides in the unlocked buttons at the bottom of the map, one after the other. The buttons for upgrades and for the
/// tavern get the label "new" if the last battle has unlocked them.
void TutLevelSelectController::CheckFeatureBtns() {
    if (!tutLevelSelect) return;
    if (!tutLevelSelect->lockFeatureBtns) return;
    HideBtns();
    const bool isEverythingUnlocked = ZemHelper::IsGameUnlockAll();
    TutLevelSelectController& controller = *tutLevelSelect;
    float delay = 0;

    if (isEverythingUnlocked || ZemHelper::IsLevelComplete("Level 0")) {
        controller.upgradeNewIsOn = justDoneLevel0;
        controller.SlideButtonIn(controller.upgradeBtn, controller.upgradePos, delay, /*isNew=*/justDoneLevel0);
        delay += SECONDS_BETWEEN_BUTTONS;
        controller.SlideButtonIn(controller.collectionBtn, controller.collectionPos, delay, /*isNew=*/false);
        if (justDoneLevel0) UiUpgradeController::ShowToolTips(true);  // a hint that shows where to spend stars
    }
    if (isEverythingUnlocked || ZemHelper::IsLevelComplete("Level 1")) {
        controller.tavernNewIsOn = justDoneLevel1;
        delay += SECONDS_BETWEEN_BUTTONS;
        controller.SlideButtonIn(controller.tavernBtn, controller.tavernPos, delay, /*isNew=*/justDoneLevel1);
    }
    if (isEverythingUnlocked || HasFirstAchievement()) {
        delay += SECONDS_BETWEEN_BUTTONS;
        controller.SlideButtonIn(controller.achievementBtn, controller.achievementPos, delay, /*isNew=*/false);
    }

    // When all buttons have arrived, the badges on them start to pulse.
    controller.CallLater(UiLevelSelectController::ScaleTweenAlertIcons, delay + SECONDS_BEFORE_BADGES_PULSE);
    justDoneLevel0 = justDoneLevel1 = false;
}

/// Slides a button up to its place after a delay. If it is new, it gets the label "new" when it has arrived.
void TutLevelSelectController::SlideButtonIn(Object* button, vec3 shownPosition, float delaySeconds, bool isNew) {
    const char* functionAtEnd = isNew ? "ShowNewLabel" : "";
    Tween::MoveLocalY(button, shownPosition.y, BUTTON_SLIDE_SECONDS,
                      {.ease = TweenType::easeOutQuint,
                       .delay = delaySeconds,
                       .onComplete = functionAtEnd,
                       .onCompleteTarget = object,
                       .onCompleteParam = button});
}

// ---- the label

/// Shows the label "new" at the upper left corner of the button's picture, and makes the label move up and down.
void TutLevelSelectController::ShowNewLabel(Object* button) {
    if (!button || !newLabel) return;

    // Place the label half a picture's width to the right of the button's position. The layout is made so that the
    // label then sits on the corner of the picture.
    const vec3 buttonPosition = button->Parent()->LocalPosition() + button->LocalPosition();
    const Object* picture = button->Child("Card");
    const float halfPictureWidth = picture ? picture->LocalScale().x / 2 : 0;
    Object* label = newLabel->object;
    label->LocalPosition({buttonPosition.x + halfPictureWidth, buttonPosition.y, NEW_LABEL_Z});

    // Fade the label in while it begins to move.
    newLabel->Enabled(true);
    Tween::MoveLocalY(label, label->LocalPosition().y + NEW_LABEL_BOB_HEIGHT, NEW_LABEL_BOB_SECONDS,
                      {.ease = TweenType::easeInQuad, .loopType = TweenType::pingPong});
    Helper::AlphaTween(newLabel, 0, 1, NEW_LABEL_BOB_SECONDS);
}

void TutLevelSelectController::HideNewLabel() {
    if (!newLabel) return;
    Tween::CancelAll(newLabel->object);
    newLabel->Enabled(false);
    newLabel->Alpha(0);
}

/// Hides the label "new", no matter which button has it.
void TutLevelSelectController::CloseTut() {
    if (!tutLevelSelect) return;
    tutLevelSelect->activeTut = TutLevelSelectType::None;
    tutLevelSelect->HideNewLabel();
}

/// With `hideUpgradeLabel`, hides the label "new" if the upgrade button has it. With `hideTavernLabel`, hides it if the
/// tavern button has it.
void TutLevelSelectController::CloseTut(bool hideUpgradeLabel, bool hideTavernLabel) {
    if (!tutLevelSelect) return;
    const auto hideLabelAtButton = [](bool& isLabelAtButton) {
        if (isLabelAtButton) tutLevelSelect->HideNewLabel();
        isLabelAtButton = false;
    };
    if (hideUpgradeLabel) hideLabelAtButton(tutLevelSelect->upgradeNewIsOn);
    if (hideTavernLabel) hideLabelAtButton(tutLevelSelect->tavernNewIsOn);
}

TutLevelSelectController::TutLevelSelectType TutLevelSelectController::CurrentActiveTut() {
    return tutLevelSelect ? tutLevelSelect->activeTut : TutLevelSelectType::None;
}
