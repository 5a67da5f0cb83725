#include "battle_ui/UiGame_TutorialController.h"

#include "battle_ui/TutorialPopups.h"
#include "battle_ui/UiGameController.h"
#include "battlefield/GameController.h"
#include "battlefield/PathPointController.h"
#include "battlefield/SceneInfoController.h"
#include "core/Helper.h"
#include "core/LocalizationManager.h"
#include "core/MainController.h"
#include "core/TextureResourceManager.h"
#include "core/UiButtonController.h"
#include "core/ZemHelper.h"
#include "engine/input/Input.h"
#include "engine/interface/Interface.h"
#include "engine/time/Tween.h"

DESCRIBED_BEHAVIOUR(UiGame_TutorialController);

namespace {
constexpr float POPUP_TWEEN_SECONDS = 0.3f;
constexpr float POPUP_START_SCALE = 0.8f, POPUP_END_SCALE = 0.01f;
constexpr float POPUP_IMAGE_Z = -1;

void SetButtonVisible(UiButtonController* button, bool isVisible) {
    if (button) button->object->Active(isVisible);
}
}  // namespace

/// Connects the buttons. The popup for new enemies has only a close button, so the others may be null.
void UiGame_TutorialController::OnCreated() {
    tutorials.Add(this);
    for (UiButtonController* button : {okayButton.Get(), arrowButtonLeft.Get(), arrowButtonRight.Get()})
        SetButtonVisible(button, false);
    object->Active(false);
    using Popup = UiGame_TutorialController;
    for (UiButtonController* button : {closeButton.Get(), okayButton.Get()})
        if (button) button->onButtonClick.Add(this, &Popup::OnCloseBtnClick);
    if (arrowButtonLeft) arrowButtonLeft->onButtonClick.Add(this, &Popup::OnLeftArrowBtnClick);
    if (arrowButtonRight) arrowButtonRight->onButtonClick.Add(this, &Popup::OnRightArrowBtnClick);
}

void UiGame_TutorialController::OnFrame() {
    if (Input::BackDown()) OnCloseBtnClick();
}

// ---- opening

bool UiGame_TutorialController::CanMakeTutorial() {
    for (const UiGame_TutorialController* popup : tutorials.All())
        if (popup->object->Active()) return false;
    return true;
}

void UiGame_TutorialController::MakeTutorial(const TutorialDetail& page, const std::string& triggerAfterClosing) {
    Show(TutorialType::NewEnemy, {page}, triggerAfterClosing);
}
void UiGame_TutorialController::MakeTutorial(const std::vector<TutorialDetail>& pages,
                                             const std::string& triggerAfterClosing) {
    Show(TutorialType::Info, pages, triggerAfterClosing);
}

/// Opens the popup for this type, and hides the other one.
void UiGame_TutorialController::Show(TutorialType type, const std::vector<TutorialDetail>& pages,
                                     const std::string& triggerAfterClosing) {
    if (pages.empty()) return;
    MainController::PlayAudio_SoundEffect_UI("SFX_Tutorial_Open");
    for (UiGame_TutorialController* popup : tutorials.All()) {
        const bool hasRightType = popup->templateType == type;
        popup->object->Active(hasRightType);
        if (!hasRightType) continue;
        popup->asTrigger = triggerAfterClosing;
        popup->isExiting = false;
        popup->tutDetails = pages;

        // The first page never has an okay button. ShowPage has shown the button if there is only one page.
        popup->ShowPage(0);
        SetButtonVisible(popup->okayButton, false);

        popup->Start(popup->TutorialTweenIn());
    }
}

/// Writes the texts of a page, and shows its image.
void UiGame_TutorialController::ChangeTutorialContent(const TutorialDetail& page) {
    title->text = Localized(page.title);
    description->text = Localized(page.description);
    tip->text = Localized(page.tip);

    const bool isHighResolution = ZemHelper::IsHD();
    const std::string name = page.imageName + (isHighResolution ? "_HD" : "");
    Helper::ChangeTexture(image, GetCachedTexture(name, page.imagePath));
    Helper::reposLocalZ(image->object, POPUP_IMAGE_Z);
    // An image with twice the resolution would appear twice as large. ChangeTexture has just reset the scale.
    if (isHighResolution) image->object->LocalScale(image->object->LocalScale() * 0.5f);
}

std::shared_ptr<Texture> UiGame_TutorialController::GetCachedTexture(const std::string& name, const std::string& path) {
    std::shared_ptr<Texture>& texture = cachedTextures[name];
    if (!texture) texture = TextureResourceManager::Instance()->LoadTextureFromResources(path + "/" + name);
    return texture;
}

void UiGame_TutorialController::ChangePaperScale(float value) {
    Tween::CancelAll(object);
    object->LocalScale(vec3{value});
}
void UiGame_TutorialController::ChangeAllWidgetsAlpha(float value) {
    for (UIWidget* widget : object->AllBelow<UIWidget>(Inactive::Include)) widget->Alpha(value);
}

/// Lets the popup grow, and then pauses the battle.
Sequence UiGame_TutorialController::TutorialTweenIn() {
    UiGameController::BlackScreenFadeIn();
    ChangePaperScale(POPUP_START_SCALE);
    Tween::Scale(object, vec3{1}, POPUP_TWEEN_SECONDS, {.ease = TweenType::easeOutBack});
    co_await Seconds(POPUP_TWEEN_SECONDS);
    GameController::PauseGame(/*pauseAudio=*/true);
}

// ---- pages

/// Shows a page, with arrow buttons that lead to its neighbours. The last page has an "okay" button to close the popup.
void UiGame_TutorialController::ShowPage(int index) {
    const int lastIndex = static_cast<int>(tutDetails.size()) - 1;
    if (index < 0 || index > lastIndex) return;
    tutIndex = index;
    SetButtonVisible(arrowButtonLeft, index > 0);
    SetButtonVisible(arrowButtonRight, index < lastIndex);
    SetButtonVisible(okayButton, index == lastIndex);
    ChangeTutorialContent(tutDetails[index]);
}

void UiGame_TutorialController::OnLeftArrowBtnClick() {
    MainController::PlayAudio_SoundEffect_UI("SFX_Tutorial_Arrow");
    ShowPage(tutIndex - 1);
}
void UiGame_TutorialController::OnRightArrowBtnClick() {
    MainController::PlayAudio_SoundEffect_UI("SFX_Tutorial_Arrow");
    ShowPage(tutIndex + 1);
}

// ---- closing

void UiGame_TutorialController::OnCloseBtnClick() {
    if (isExiting) return;
    MainController::PlayAudio_SoundEffect_UI("SFX_Tutorial_Close");
    // TutorialTweenIn would still pause the battle, and the pause would stop the closing animation.
    Stop(&UiGame_TutorialController::TutorialTweenIn);
    Start(TutorialTweenOut());
}

/// Closes the popup and continues the battle. Then fires the trigger for which the stage waits, if there is one.
Sequence UiGame_TutorialController::TutorialTweenOut() {
    isExiting = true;
    GameController::UnpauseGame(/*resumeAudio=*/true);  // a pause would also stop the closing animation
    UiGameController::BlackScreenFadeOut();
    Tween::CancelAll(object);
    Tween::Scale(object, vec3{POPUP_END_SCALE}, POPUP_TWEEN_SECONDS, {.ease = TweenType::easeInBack});
    co_await Seconds(POPUP_TWEEN_SECONDS);

    // The next popup may use this object again.
    const std::string trigger = std::exchange(asTrigger, {});
    isExiting = false;
    cachedTextures.clear();
    object->Active(false);

    TutorialPopups::CloseTutorial();
    if (!trigger.empty()) PathPointController::InitiateTriggerEvent(trigger);
}
