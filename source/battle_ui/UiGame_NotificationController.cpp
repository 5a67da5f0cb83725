#include "battle_ui/UiGame_NotificationController.h"

#include <algorithm>

#include "battle_ui/TutorialPopups.h"
#include "battlefield/GameController.h"
#include "battlefield/SceneInfoController.h"
#include "core/Helper.h"
#include "core/Instant.h"
#include "engine/interface/UISprite.h"
#include "records/Tutorial.h"

DESCRIBED_BEHAVIOUR(UiGame_NotificationController);

using Instant::HashEST;

namespace {
constexpr float MOVE_UP_TIME = 0.2f;
constexpr float UNTIL_IT_STEPS_BACK = 12, BACK_SIZE = 0.72f, STEP_TIME = 0.4f;
constexpr const char* NOBODY_SPECIAL = "notice_info";

/// Returns the sprite that belongs to the popup's picture: "notice_Ghost" for "tut_Ghost".
std::string FaceOf(const Tutorial& tutorial, const UIAtlas* atlas) {
    const std::string picture = tutorial.tutDetails.empty() ? "" : tutorial.tutDetails.front().imageName;
    const std::string face = "notice" + picture.substr(std::min(picture.find('_'), picture.size()));
    return atlas && Helper::HasSprite(atlas, face) ? face : NOBODY_SPECIAL;
}
}  // namespace

void UiGame_NotificationController::OnCreated() {
    notifications.Add(this);
    restY = object->LocalPosition().y;
    object->Active(false);
}

/// Returns the y of a slot. Slot 0 is at the top.
float UiGame_NotificationController::Height(std::size_t slot) {
    std::vector<float> heights;
    for (const UiGame_NotificationController* button : notifications.All()) heights.push_back(button->restY);
    std::ranges::sort(heights, std::greater());
    return heights[slot];
}

// ---- showing

void UiGame_NotificationController::AddNotification(std::shared_ptr<Tutorial> tutorial) {
    for (UiGame_NotificationController* button : notifications.All()) {
        if (button->object->Active() || button->tutorialAssigned) continue;
        button->Take(std::move(tutorial));
        return;
    }
}

void UiGame_NotificationController::Take(std::shared_ptr<Tutorial> tutorial) {
    object->Active(true);
    activeButtons.emplace_back(this);
    const bool isEnemy = tutorial->type == TutorialType::NewEnemy;
    foreground->object->Active(isEnemy);
    info->object->Active(!isEnemy);
    for (const auto& button : activeButtons) button->mark->Active(button == this);  // only the newest one is marked
    if (isEnemy)
        Helper::ChangeSprite(foreground, "bt_" + Helper::SplitAndStitchString(ToText(tutorial->newEnemyClass), false));
    else
        Helper::ChangeSprite(info, FaceOf(*tutorial, info->atlas.get()));
    tutorialAssigned = std::move(tutorial);
    Start(ShowButton());
}

Sequence UiGame_NotificationController::ShowButton() {
    Tween::CancelAll(object);
    Helper::reposLocalY(object, Height(activeButtons.size() - 1));
    object->LocalScale(vec3{1});
    Tween::Scale(object, vec3{1.2f}, 0.1f, HashEST(TweenType::easeOutQuad));
    co_await Seconds(0.1f);
    Tween::Scale(object, vec3{0.8f}, 0.15f, HashEST(TweenType::easeInOutQuad));
    co_await Seconds(0.15f);
    Tween::Scale(object, vec3{1}, 0.15f, HashEST(TweenType::easeOutQuad));

    co_await Seconds(UNTIL_IT_STEPS_BACK);
    mark->Active(false);
    Tween::Scale(object, vec3{BACK_SIZE}, STEP_TIME, HashEST(TweenType::easeInOutQuad));
}

// ---- taps

void UiGame_NotificationController::OnClick() {
    const bool canOpen = !GameController::GameIsPaused() && !GameController::HasEnded();
    if (!tutorialAssigned || !canOpen || selectedButton) return;
    selectedButton = this;
    Start(CloseButton());
}

Sequence UiGame_NotificationController::CloseButton() {
    Stop(&UiGame_NotificationController::ShowButton);
    Tween::CancelAll(object);
    Tween::Scale(object, vec3{0.01f}, 0.1f, HashEST(TweenType::easeInQuad));
    co_await Seconds(0.2f);
    const std::shared_ptr<Tutorial> tutorial = tutorialAssigned;
    Leave();
    TutorialPopups::OpenTutorial(tutorial);
}

/// Frees the button and moves up the buttons below it.
void UiGame_NotificationController::Leave() {
    std::erase(activeButtons, this);
    for (std::size_t slot = 0; slot < activeButtons.size(); ++slot)
        Tween::MoveLocalY(activeButtons[slot]->object, Height(slot), MOVE_UP_TIME, HashEST());
    tutorialAssigned = nullptr;
    object->Active(false);
}

void UiGame_NotificationController::DeselectButton() { selectedButton = nullptr; }

void UiGame_NotificationController::ForgetBattle() {
    selectedButton = nullptr;
    for (const auto& button : std::exchange(activeButtons, {})) {
        Tween::CancelAll(button->object);
        button->tutorialAssigned = nullptr;
        button->object->Active(false);
    }
}
