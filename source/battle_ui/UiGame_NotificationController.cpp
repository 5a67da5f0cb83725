#include "battle_ui/UiGame_NotificationController.h"

#include <algorithm>

#include "battle_ui/TutorialPopups.h"
#include "battlefield/GameController.h"
#include "battlefield/SceneInfoController.h"
#include "core/Helper.h"
#include "engine/interface/UISprite.h"
#include "engine/time/Tween.h"
#include "records/Tutorial.h"

DESCRIBED_BEHAVIOUR(UiGame_NotificationController);

namespace {
constexpr float BUTTON_MOVE_UP_SECONDS = 0.2f;
constexpr float SECONDS_UNTIL_BUTTON_SHRINKS = 12, SHRUNK_BUTTON_SCALE = 0.72f, BUTTON_SHRINK_SECONDS = 0.4f;
constexpr const char* DEFAULT_NOTICE_SPRITE = "notice_info";

/// Returns the name of the button's sprite. It is derived from the image in the popup: "notice_Ghost" for "tut_Ghost".
std::string NoticeSprite(const Tutorial& tutorial, const UIAtlas* atlas) {
    const std::string imageName = tutorial.tutDetails.empty() ? "" : tutorial.tutDetails.front().imageName;
    const std::string noticeSprite = "notice" + imageName.substr(std::min(imageName.find('_'), imageName.size()));
    return atlas && Helper::HasSprite(atlas, noticeSprite) ? noticeSprite : DEFAULT_NOTICE_SPRITE;
}
}  // namespace

void UiGame_NotificationController::OnCreated() {
    notifications.Add(this);
    layoutY = object->LocalPosition().y;
    object->Active(false);
}

/// Returns the y of a slot. Slot 0 is at the top.
float UiGame_NotificationController::SlotY(std::size_t slot) {
    std::vector<float> slotYs;
    for (const UiGame_NotificationController* button : notifications.All()) slotYs.push_back(button->layoutY);
    std::ranges::sort(slotYs, std::greater());
    return slotYs[slot];
}

// ---- showing

void UiGame_NotificationController::AddNotification(std::shared_ptr<Tutorial> tutorial) {
    for (UiGame_NotificationController* button : notifications.All()) {
        if (button->object->Active() || button->tutorialAssigned) continue;
        button->ShowNotification(std::move(tutorial));
        return;
    }
}

/// Shows this button for a popup that the player can open.
void UiGame_NotificationController::ShowNotification(std::shared_ptr<Tutorial> tutorial) {
    object->Active(true);
    activeButtons.emplace_back(this);

    // The button has the portrait of a new enemy, or another picture.
    const bool isEnemy = tutorial->type == TutorialType::NewEnemy;
    foreground->object->Active(isEnemy);
    info->object->Active(!isEnemy);
    for (const auto& button : activeButtons) button->mark->Active(button == this);  // only the newest one is marked
    if (isEnemy) {
        const std::string enemyName = ToText(tutorial->newEnemyClass);
        // The portrait of Dire_Wolf is the sprite "bt_DireWolf".
        Helper::ChangeSprite(foreground, "bt_" + Helper::SplitAndStitchString(enemyName, /*withSpaces=*/false));
    } else {
        Helper::ChangeSprite(info, NoticeSprite(*tutorial, info->atlas.get()));
    }

    tutorialAssigned = std::move(tutorial);
    Start(ShowButton());
}

/// Lets the button pop up below the others. After a while the button shrinks, because the player has ignored it.
Sequence UiGame_NotificationController::ShowButton() {
    Tween::CancelAll(object);
    const std::size_t lastSlot = activeButtons.size() - 1;
    Helper::reposLocalY(object, SlotY(lastSlot));
    object->LocalScale(vec3{1});
    Tween::Scale(object, vec3{1.2f}, 0.1f, {.ease = TweenType::easeOutQuad, .isRealTime = true});
    co_await Seconds(0.1f);
    Tween::Scale(object, vec3{0.8f}, 0.15f, {.ease = TweenType::easeInOutQuad, .isRealTime = true});
    co_await Seconds(0.15f);
    Tween::Scale(object, vec3{1}, 0.15f, {.ease = TweenType::easeOutQuad, .isRealTime = true});

    co_await Seconds(SECONDS_UNTIL_BUTTON_SHRINKS);
    mark->Active(false);
    Tween::Scale(object, vec3{SHRUNK_BUTTON_SCALE}, BUTTON_SHRINK_SECONDS,
                 {.ease = TweenType::easeInOutQuad, .isRealTime = true});
}

// ---- taps

void UiGame_NotificationController::OnClick() {
    const bool canOpen = !GameController::GameIsPaused() && !GameController::HasEnded();
    if (!tutorialAssigned || !canOpen || selectedButton) return;
    selectedButton = this;
    Start(CloseButton());
}

/// Lets the tapped button shrink, and then opens its popup.
Sequence UiGame_NotificationController::CloseButton() {
    Stop(&UiGame_NotificationController::ShowButton);  // it may still be changing the size of the button
    Tween::CancelAll(object);
    Tween::Scale(object, vec3{0.01f}, 0.1f, {.ease = TweenType::easeInQuad, .isRealTime = true});
    co_await Seconds(0.2f);  // until the button has shrunk, and a short pause
    const std::shared_ptr<Tutorial> tutorial = tutorialAssigned;
    FreeButton();  // the next notification can use the button
    TutorialPopups::OpenTutorial(tutorial);
}

/// Frees the button and moves up the buttons below it.
void UiGame_NotificationController::FreeButton() {
    std::erase(activeButtons, this);
    for (std::size_t slot = 0; slot < activeButtons.size(); ++slot)
        Tween::MoveLocalY(activeButtons[slot]->object, SlotY(slot), BUTTON_MOVE_UP_SECONDS, {.isRealTime = true});
    tutorialAssigned = nullptr;
    object->Active(false);
}

/// Called when a popup has closed. Only then can the player open another one with a button.
void UiGame_NotificationController::DeselectButton() { selectedButton = nullptr; }

/// Hides all buttons at the end of a battle.
void UiGame_NotificationController::ForgetBattle() {
    selectedButton = nullptr;
    for (const auto& button : std::exchange(activeButtons, {})) {
        Tween::CancelAll(button->object);
        button->tutorialAssigned = nullptr;
        button->object->Active(false);
    }
}
