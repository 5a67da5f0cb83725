#include "battle_ui/UiGame_TutorialController.h"

#include "battle_ui/TutorialPopups.h"
#include "battle_ui/UiGameController.h"
#include "battlefield/GameController.h"
#include "battlefield/PathPointController.h"
#include "battlefield/SceneInfoController.h"
#include "core/Helper.h"
#include "core/Instant.h"
#include "core/LocalizationManager.h"
#include "core/MainController.h"
#include "core/TextureResourceManager.h"
#include "core/UiButtonController.h"
#include "core/ZemHelper.h"
#include "engine/input/Input.h"
#include "engine/interface/Interface.h"

DESCRIBED_BEHAVIOUR(UiGame_TutorialController);

namespace {
constexpr float TWEEN_TIME = 0.3f;
constexpr float FIRST_SIZE = 0.8f, LAST_SIZE = 0.01f;
constexpr float IMAGE_Z = -1;

void Show(UiButtonController* button, bool isShown) {
    if (button) button->object->Active(isShown);
}
}  // namespace

void UiGame_TutorialController::OnCreated() {
    tutorials.Add(this);
    for (UiButtonController* button : {okayButton.Get(), arrowButtonLeft.Get(), arrowButtonRight.Get()})
        ::Show(button, false);
    object->Active(false);
    using Me = UiGame_TutorialController;
    for (UiButtonController* button : {closeButton.Get(), okayButton.Get()})
        if (button) button->onButtonClick.Add(this, &Me::OnCloseBtnClick);
    if (arrowButtonLeft) arrowButtonLeft->onButtonClick.Add(this, &Me::OnLeftArrowBtnClick);
    if (arrowButtonRight) arrowButtonRight->onButtonClick.Add(this, &Me::OnRightArrowBtnClick);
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

void UiGame_TutorialController::MakeTutorial(const TutorialDetail& page, const std::string& asTriggerName) {
    Show(TutorialType::NewEnemy, {page}, asTriggerName);
}
void UiGame_TutorialController::MakeTutorial(const std::vector<TutorialDetail>& pages,
                                             const std::string& asTriggerName) {
    Show(TutorialType::Info, pages, asTriggerName);
}

void UiGame_TutorialController::Show(TutorialType type, const std::vector<TutorialDetail>& pages,
                                     const std::string& asTriggerName) {
    if (pages.empty()) return;
    MainController::PlayAudio_SoundEffect_UI("SFX_Tutorial_Open");
    for (UiGame_TutorialController* popup : tutorials.All()) {
        const bool isAsked = popup->templateType == type;
        popup->object->Active(isAsked);
        if (!isAsked) continue;
        popup->asTrigger = asTriggerName;
        popup->isExiting = false;
        popup->tutDetails = pages;
        popup->ShowPage(0);
        ::Show(popup->okayButton, false);
        popup->Start(popup->TutorialTweenIn());
    }
}

void UiGame_TutorialController::ChangeTutorialContent(const TutorialDetail& page) {
    title->text = Localized(page.title);
    description->text = Localized(page.description);
    tip->text = Localized(page.tip);

    const std::string name = page.imageName + (ZemHelper::IsHD() ? "_HD" : "");
    Helper::ChangeTexture(image, GetCachedTexture(name, page.imagePath));
    Helper::reposLocalZ(image->object, IMAGE_Z);
    if (ZemHelper::IsHD()) image->object->LocalScale(image->object->LocalScale() * 0.5f);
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

Sequence UiGame_TutorialController::TutorialTweenIn() {
    UiGameController::BlackScreenFadeIn();
    ChangePaperScale(FIRST_SIZE);
    Tween::Scale(object, vec3{1}, TWEEN_TIME, Instant::Hash(TweenType::easeOutBack));
    co_await Seconds(TWEEN_TIME);
    GameController::PauseGame(true);
}

// ---- pages

void UiGame_TutorialController::ShowPage(int index) {
    const int last = static_cast<int>(tutDetails.size()) - 1;
    if (index < 0 || index > last) return;
    tutIndex = index;
    ::Show(arrowButtonLeft, index > 0);
    ::Show(arrowButtonRight, index < last);
    ::Show(okayButton, index == last);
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
    // TutorialTweenIn would still pause the battle, and then this popup could never close.
    Stop(&UiGame_TutorialController::TutorialTweenIn);
    Start(TutorialTweenOut());
}

Sequence UiGame_TutorialController::TutorialTweenOut() {
    isExiting = true;
    GameController::UnpauseGame(true);
    UiGameController::BlackScreenFadeOut();
    Tween::CancelAll(object);
    Tween::Scale(object, vec3{LAST_SIZE}, TWEEN_TIME, Instant::Hash(TweenType::easeInBack));
    co_await Seconds(TWEEN_TIME);

    // Reset first, because the next popup may use this same object.
    const std::string trigger = std::exchange(asTrigger, {});
    isExiting = false;
    cachedTextures.clear();
    object->Active(false);
    TutorialPopups::CloseTutorial();
    if (!trigger.empty()) PathPointController::InitiateTriggerEvent(trigger);
}
