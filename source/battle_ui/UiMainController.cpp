#include "battle_ui/UiMainController.h"

#include <cmath>

#include "core/Helper.h"
#include "core/Instant.h"
#include "core/MainController.h"
#include "engine/interface/Interface.h"

DESCRIBED_BEHAVIOUR(UiMainController);

namespace {
constexpr float HIDDEN_GROUP_Y = 150;  // y of the groups at the upper edge while they are hidden
constexpr float GROUP_SLIDE_SECONDS = 0.5f;
constexpr float CANCEL_MARK_GROW_SECONDS = 0.25f, CANCEL_MARK_VISIBLE_SECONDS = 0.5f, CANCEL_MARK_FADE_SECONDS = 0.3f;
constexpr float DROP_GLOW_GROW_SECONDS = 0.3f;
constexpr float SHAKE_DISTANCE = 7, SHAKE_COUNT = 3, SHAKE_SECONDS = 0.35f;
constexpr vec3 MARK_START_SCALE{0.01f};
constexpr vec3 RIBBON_POSITION{0, -726, 0}, RIBBON_SCALE{236, 24, 1};

/// Gives a mark the size of its texture and returns the scale for that. Hides the mark until it is needed.
vec3 HideAndGetNaturalScale(UISprite* mark) {
    mark->MakePixelPerfect();
    mark->Enabled(false);
    return mark->object->LocalScale();
}
}  // namespace

void UiMainController::OnCreated() {
    uiMain = this;
    const auto findAnchor = [this](const char* name) {
        const Object* child = object->Child(name);
        return Ref(child ? child->Get<UIAnchor>() : nullptr);
    };
    const auto findGroup = [](const UIAnchor* anchor, const char* name) {
        return Ref(anchor ? anchor->object->Child(std::string("offset/group/") + name) : nullptr);
    };
    groups.infoBar = findAnchor("anchor_info_bar");
    groups.challenge = findAnchor("anchor_challenge");
    groups.expBar = findAnchor("anchor_exp_bar");
    groups.settings = findAnchor("anchor_settings");
    groups.manaSpellBook = findAnchor("anchor_mana_spell_book");
    groups.centerInfoBar = findAnchor("anchor_center_info_bar");
    groups.skills = findGroup(groups.infoBar, "Button-Skill");
    groups.expBarBody = findGroup(groups.expBar, "Exp Bar");
    groups.challengeLabel = findGroup(groups.challenge, "Challenge Label");

    cancelSpriteScale = HideAndGetNaturalScale(cancelSprite);
    glowSpriteScale = HideAndGetNaturalScale(glowSprite);
    challengeLabel->Enabled(false);
}

void UiMainController::OnStarted() {
    HideUIs();
    CreateSkillsRibbon();
}

/// Creates the ribbon behind the skill buttons.
void UiMainController::CreateSkillsRibbon() {
    Object* ribbonObject = Object::Create("Ribbons", SkillsHolder());
    auto* ribbon = ribbonObject->Add<UISprite>();
    ribbon->atlas = SkillsHolder()->Child("Skill Select Flash")->Get<UISprite>()->atlas;
    ribbon->spriteName = "frame_ribbonbg";
    ribbon->pivot = UISide::TopLeft;
    ribbon->Depth(-1);
    ribbonObject->LocalPosition(RIBBON_POSITION);
    ribbonObject->LocalScale(RIBBON_SCALE);
}

// ---- groups

UIAnchor* UiMainController::anchor_info_bar() { return uiMain->groups.infoBar; }
UIAnchor* UiMainController::anchor_challenge() { return uiMain->groups.challenge; }
UIAnchor* UiMainController::anchor_exp_bar() { return uiMain->groups.expBar; }
UIAnchor* UiMainController::anchor_settings() { return uiMain->groups.settings; }
UIAnchor* UiMainController::anchor_mana_spell_book() { return uiMain->groups.manaSpellBook; }
UIAnchor* UiMainController::anchor_center_info_bar() { return uiMain->groups.centerInfoBar; }
Object* UiMainController::skillBtnsBox() { return uiMain->groups.skills; }
Object* UiMainController::ExpBar() { return uiMain->groups.expBarBody; }
Object* UiMainController::ChLabel() { return uiMain->groups.challengeLabel; }

/// Slides the challenge label, the experience bar and the skill buttons into the screen.
void UiMainController::ShowHiddenUIs() {
    if (!uiMain) return;
    const TweenOptions realTimeEase = Instant::HashEST(TweenType::easeOutBack);
    Tween::MoveLocalY(ChLabel(), 0, GROUP_SLIDE_SECONDS, realTimeEase);
    Tween::MoveLocalY(ExpBar(), 0, GROUP_SLIDE_SECONDS, realTimeEase);
    Tween::MoveLocalY(SkillsHolder(), InfoBarShow, GROUP_SLIDE_SECONDS, realTimeEase);
}

void UiMainController::HideUIs() {
    if (!uiMain) return;
    for (Object* group : {ChLabel(), ExpBar(), SkillsHolder()}) Tween::CancelAll(group);
    Helper::reposLocalY(ChLabel(), HIDDEN_GROUP_Y);
    Helper::reposLocalY(ExpBar(), HIDDEN_GROUP_Y);
    Helper::reposLocalY(SkillsHolder(), InfoBarHide);
}

void UiMainController::ShowChallengeLabel(bool isVisible) {
    if (uiMain) uiMain->challengeLabel->Enabled(isVisible);
}

// ---- refused orders

/// Shakes a button and plays a sound, because the button cannot be used now.
void UiMainController::ShakeButton(Object* button) {
    MainController::PlayAudio_SoundEffect_UI("SFX_Upgrade_Locked");
    if (Tween::IsTweening(button)) return;  // the new movement would start beside the button's position
    const float startX = button->LocalPosition().x;
    const auto shake = [button = Ref(button), startX](float progress) {
        Helper::reposLocalX(
            button, startX + SHAKE_DISTANCE * std::sin(progress * SHAKE_COUNT * 2 * glm::pi<float>()) * (1 - progress));
    };
    Tween::Value(button, 0, 1, SHAKE_SECONDS, shake);
}

/// Shows a cross for half a second where the player has given an order that was refused.
void UiMainController::ShowCancelSprite(vec3 position) {
    UISprite* mark = uiMain->cancelSprite;
    if (mark->Enabled()) return;
    Tween::CancelAll(mark->object);
    mark->Enabled(true);
    mark->Alpha(0);
    mark->object->LocalPosition({position.x, position.y, 0});
    mark->object->LocalScale(MARK_START_SCALE);
    Helper::AlphaTween(mark, 0, 1, CANCEL_MARK_GROW_SECONDS);
    Tween::Scale(mark->object, uiMain->cancelSpriteScale, CANCEL_MARK_GROW_SECONDS,
                 Instant::Hash(TweenType::easeOutBack));
    uiMain->CallLater(&UiMainController::FadeOutCancelSprite, CANCEL_MARK_VISIBLE_SECONDS);
}
void UiMainController::FadeOutCancelSprite() {
    UISprite* mark = uiMain->cancelSprite;
    Tween::CancelAll(mark->object);
    TweenOptions options;
    options.then = &UiMainController::HideCancelSprite;
    Helper::AlphaTween(mark, 1, 0, CANCEL_MARK_FADE_SECONDS, options);
}
void UiMainController::HideCancelSprite() { uiMain->cancelSprite->Enabled(false); }

// ---- places where something can be dropped

/// Shows or hides the glow that marks where the player can drop something.
void UiMainController::ShowGlowSprite(bool isVisible) {
    if (!uiMain) return;
    UISprite* mark = uiMain->glowSprite;
    if (mark->Enabled() == isVisible) return;
    mark->Enabled(isVisible);
    if (!isVisible) return;
    Tween::CancelAll(mark->object);
    mark->Alpha(0);
    mark->object->LocalScale(MARK_START_SCALE);
    Tween::Scale(mark->object, uiMain->glowSpriteScale, DROP_GLOW_GROW_SECONDS);
    Helper::AlphaTween(mark, 0, 1, DROP_GLOW_GROW_SECONDS);
}
void UiMainController::ReposGlowSprite(vec3 position, int depth) {
    uiMain->glowSprite->object->LocalPosition(position);
    uiMain->glowSprite->Depth(depth);
}
