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
constexpr float HIDDEN_Y = -10;
constexpr float RISE_TIME = 0.2f, BETWEEN_BUTTONS = 0.2f;
constexpr float BEFORE_THE_BADGES = 2.2f;
constexpr float LABEL_Z = -10, LABEL_BOB = 10, LABEL_TIME = 0.5f;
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
        Helper::reposLocalY(button, HIDDEN_Y);
    }
}

void TutLevelSelectController::CheckFeatureBtns() {
    if (!tutLevelSelect || !tutLevelSelect->lockFeatureBtns) return;
    HideBtns();
    const bool allOpen = ZemHelper::IsGameUnlockAll();
    TutLevelSelectController& tut = *tutLevelSelect;
    float delay = 0;
    if (allOpen || ZemHelper::IsLevelComplete("Level 0")) {
        tut.upgradeNewIsOn = justDoneLevel0;
        tut.Rise(tut.upgradeBtn, tut.upgradePos, delay, justDoneLevel0);
        tut.Rise(tut.collectionBtn, tut.collectionPos, delay += BETWEEN_BUTTONS, false);
        if (justDoneLevel0) UiUpgradeController::ShowToolTips(true);
    }
    if (allOpen || ZemHelper::IsLevelComplete("Level 1")) {
        tut.tavernNewIsOn = justDoneLevel1;
        tut.Rise(tut.tavernBtn, tut.tavernPos, delay += BETWEEN_BUTTONS, justDoneLevel1);
    }
    if (allOpen || HasFirstAchievement())
        tut.Rise(tut.achievementBtn, tut.achievementPos, delay += BETWEEN_BUTTONS, false);
    tut.CallLater(UiLevelSelectController::ScaleTweenAlertIcons, delay + BEFORE_THE_BADGES);
    justDoneLevel0 = justDoneLevel1 = false;
}

void TutLevelSelectController::Rise(Object* button, vec3 place, float delay, bool isNew) {
    Tween::MoveLocalY(button, place.y, RISE_TIME,
                      Instant::Hash(TweenType::easeOutQuint, delay, isNew ? "ShowNewLabel" : "", object, button));
}

// ---- the label

void TutLevelSelectController::ShowNewLabel(Object* _target) {
    if (!_target || !newLabel) return;
    const vec3 holder = _target->Parent()->LocalPosition(), button = _target->LocalPosition();
    const Object* card = _target->Child("Card");
    const float half = card ? card->LocalScale().x / 2 : 0;
    Object* label = newLabel->object;
    label->LocalPosition({holder.x + button.x + half, holder.y + button.y, LABEL_Z});
    newLabel->Enabled(true);

    Tween::MoveLocalY(label, label->LocalPosition().y + LABEL_BOB, LABEL_TIME,
                      Instant::HashLoop(TweenType::easeInQuad, TweenType::pingPong));
    Helper::AlphaTween(newLabel, 0, 1, LABEL_TIME);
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

void TutLevelSelectController::CloseTut(bool _upgradeTut, bool _tavernTut) {
    if (!tutLevelSelect) return;
    const auto close = [](bool wanted, bool& isOn) {
        if (wanted && isOn) tutLevelSelect->HideNewLabel();
        if (wanted) isOn = false;
    };
    close(_upgradeTut, tutLevelSelect->upgradeNewIsOn);
    close(_tavernTut, tutLevelSelect->tavernNewIsOn);
}

TutLevelSelectController::TutLevelSelectType TutLevelSelectController::CurrentActiveTut() {
    return tutLevelSelect ? tutLevelSelect->activeTut : TutLevelSelectType::None;
}
