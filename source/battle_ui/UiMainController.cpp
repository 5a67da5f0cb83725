#include "battle_ui/UiMainController.h"

#include <cmath>

#include "core/Helper.h"
#include "core/MainController.h"
#include "engine/interface/Interface.h"
#include "engine/time/Tween.h"

DESCRIBED_BEHAVIOUR(UiMainController);

namespace {
// y of the experience bar and of the challenge label, which slide in from above the screen.
constexpr float HIDDEN_PART_Y = 150, VISIBLE_PART_Y = 0;
// y of the object with the skill buttons, which slide in from below the screen.
constexpr float HIDDEN_SKILLS_Y = UiMainController::InfoBarHide, VISIBLE_SKILLS_Y = UiMainController::InfoBarShow;
constexpr float PART_SLIDE_SECONDS = 0.5f;
constexpr float CANCEL_MARK_GROW_SECONDS = 0.25f, CANCEL_MARK_VISIBLE_SECONDS = 0.5f, CANCEL_MARK_FADE_SECONDS = 0.3f;
constexpr float DROP_GLOW_GROW_SECONDS = 0.3f;
constexpr float SHAKE_DISTANCE = 7, SHAKE_COUNT = 3, SHAKE_SECONDS = 0.35f;
constexpr vec3 MARK_START_SCALE{0.01f};
constexpr vec3 RIBBON_POSITION{0, -726, 0}, RIBBON_SCALE{236, 24, 1};

/// Gives a mark the size of its image, and returns the scale of the mark at this size. Hides the mark until it is
/// needed.
vec3 HideAndGetNaturalScale(UISprite* mark) {
    mark->MakePixelPerfect();
    mark->Enabled(false);
    return mark->object->LocalScale();
}
}  // namespace

/// Finds the parts of the interface by their names in the layout, and hides those that are only needed later.
void UiMainController::OnCreated() {
    uiMain = this;

    // Both functions return null if the layout has no such part.
    const auto findAnchor = [this](const char* name) {
        const Object* child = object->Child(name);
        return Ref(child ? child->Get<UIAnchor>() : nullptr);
    };
    const auto findPart = [](const UIAnchor* anchor, const char* name) {
        return Ref(anchor ? anchor->object->Child(std::string("offset/group/") + name) : nullptr);
    };

    parts.infoBarAnchor = findAnchor("anchor_info_bar");
    parts.challengeAnchor = findAnchor("anchor_challenge");
    parts.expBarAnchor = findAnchor("anchor_exp_bar");
    parts.settingsAnchor = findAnchor("anchor_settings");
    parts.spellBookAnchor = findAnchor("anchor_mana_spell_book");
    parts.centerInfoBarAnchor = findAnchor("anchor_center_info_bar");
    parts.skillButtons = findPart(parts.infoBarAnchor, "Button-Skill");
    parts.experienceBar = findPart(parts.expBarAnchor, "Exp Bar");
    parts.challengeLabelObject = findPart(parts.challengeAnchor, "Challenge Label");

    cancelSpriteScale = HideAndGetNaturalScale(cancelSprite);  // the cross that marks a refused order
    glowSpriteScale = HideAndGetNaturalScale(glowSprite);      // the glow where a card or unit can be dropped
    challengeLabel->Enabled(false);
}

void UiMainController::OnStarted() {
    HideUIs();
    CreateSkillsRibbon();
}

/// Creates the ribbon behind the skill buttons.
void UiMainController::CreateSkillsRibbon() {
    Object* ribbonObject = Object::Create("Ribbons", skillBtnsBox());
    auto* ribbon = ribbonObject->Add<UISprite>();
    // The image of the ribbon is in the same atlas as this flash.
    ribbon->atlas = skillBtnsBox()->Child("Skill Select Flash")->Get<UISprite>()->atlas;
    ribbon->spriteName = "frame_ribbonbg";
    ribbon->pivot = UISide::TopLeft;
    ribbon->Depth(-1);  // behind the buttons
    ribbonObject->LocalPosition(RIBBON_POSITION);
    ribbonObject->LocalScale(RIBBON_SCALE);
}

// ---- parts of the interface

/// These functions return parts of the interface that OnCreated has found in the layout.
UIAnchor* UiMainController::anchor_info_bar() { return uiMain->parts.infoBarAnchor; }
UIAnchor* UiMainController::anchor_challenge() { return uiMain->parts.challengeAnchor; }
UIAnchor* UiMainController::anchor_exp_bar() { return uiMain->parts.expBarAnchor; }
UIAnchor* UiMainController::anchor_settings() { return uiMain->parts.settingsAnchor; }
UIAnchor* UiMainController::anchor_mana_spell_book() { return uiMain->parts.spellBookAnchor; }
UIAnchor* UiMainController::anchor_center_info_bar() { return uiMain->parts.centerInfoBarAnchor; }
Object* UiMainController::skillBtnsBox() { return uiMain->parts.skillButtons; }
Object* UiMainController::ExpBar() { return uiMain->parts.experienceBar; }
Object* UiMainController::ChLabel() { return uiMain->parts.challengeLabelObject; }

/// Called when the battle is ready. The challenge label, the experience bar and the skill buttons slide into the
/// screen.
void UiMainController::ShowHiddenUIs() {
    if (!uiMain) return;
    const TweenOptions realTimeEase{.ease = TweenType::easeOutBack, .isRealTime = true};
    Tween::MoveLocalY(ChLabel(), VISIBLE_PART_Y, PART_SLIDE_SECONDS, realTimeEase);
    Tween::MoveLocalY(ExpBar(), VISIBLE_PART_Y, PART_SLIDE_SECONDS, realTimeEase);
    Tween::MoveLocalY(skillBtnsBox(), VISIBLE_SKILLS_Y, PART_SLIDE_SECONDS, realTimeEase);
}

/// Hides the challenge label, the experience bar and the skill buttons until the next battle is ready.
void UiMainController::HideUIs() {
    if (!uiMain) return;
    for (Object* part : {ChLabel(), ExpBar(), skillBtnsBox()}) Tween::CancelAll(part);
    Helper::reposLocalY(ChLabel(), HIDDEN_PART_Y);
    Helper::reposLocalY(ExpBar(), HIDDEN_PART_Y);
    Helper::reposLocalY(skillBtnsBox(), HIDDEN_SKILLS_Y);
}

void UiMainController::ShowChallengeLabel(bool isVisible) {
    if (uiMain) uiMain->challengeLabel->Enabled(isVisible);
}

// ---- refused orders

/// Shakes a button and plays a sound, to show that the button cannot be used now.
void UiMainController::ShakeButton(Object* button) {
    MainController::PlayAudio_SoundEffect_UI("SFX_Upgrade_Locked");
    if (Tween::IsTweening(button)) return;  // it still moves, so startX would be wrong
    const float startX = button->LocalPosition().x;
    const auto shake = [button = Ref(button), startX](float progress) {
        const float swing = std::sin(progress * SHAKE_COUNT * 2 * glm::pi<float>());  // -1 is left, 1 is right
        // The button swings less and less, and comes to rest where it started.
        Helper::reposLocalX(button, startX + SHAKE_DISTANCE * swing * (1 - progress));
    };
    Tween::Value(button, 0, 1, SHAKE_SECONDS, shake);
}

/// Shows a cross where the player has given an order that was refused. The cross grows quickly, and begins to fade out
/// after half a second.
void UiMainController::ShowCancelSprite(vec3 position) {
    UISprite* cross = uiMain->cancelSprite;
    if (cross->Enabled()) return;  // the previous cross is still visible

    // At first, the cross is tiny and invisible.
    Tween::CancelAll(cross->object);
    cross->Enabled(true);
    cross->Alpha(0);
    cross->object->LocalPosition({position.x, position.y, 0});
    cross->object->LocalScale(MARK_START_SCALE);

    // Then the cross appears and grows to its full size.
    const TweenOptions growOptions{.ease = TweenType::easeOutBack};
    Helper::AlphaTween(cross, 0, 1, CANCEL_MARK_GROW_SECONDS);
    Tween::Scale(cross->object, uiMain->cancelSpriteScale, CANCEL_MARK_GROW_SECONDS, growOptions);
    uiMain->CallLater(&UiMainController::FadeOutCancelSprite, CANCEL_MARK_VISIBLE_SECONDS);
}
void UiMainController::FadeOutCancelSprite() {
    UISprite* cross = uiMain->cancelSprite;
    Tween::CancelAll(cross->object);
    TweenOptions options;
    options.then = &UiMainController::HideCancelSprite;
    Helper::AlphaTween(cross, 1, 0, CANCEL_MARK_FADE_SECONDS, options);
}
void UiMainController::HideCancelSprite() { uiMain->cancelSprite->Enabled(false); }

// ---- places where something can be dropped

/// Shows or hides the glow where the player can drop a card or unit. ReposGlowSprite sets the position of the glow.
void UiMainController::ShowGlowSprite(bool isVisible) {
    if (!uiMain) return;
    UISprite* dropGlow = uiMain->glowSprite;
    if (dropGlow->Enabled() == isVisible) return;
    dropGlow->Enabled(isVisible);
    if (!isVisible) return;
    // The glow fades in and grows to its full size.
    Tween::CancelAll(dropGlow->object);
    dropGlow->Alpha(0);
    dropGlow->object->LocalScale(MARK_START_SCALE);
    Tween::Scale(dropGlow->object, uiMain->glowSpriteScale, DROP_GLOW_GROW_SECONDS);
    Helper::AlphaTween(dropGlow, 0, 1, DROP_GLOW_GROW_SECONDS);
}
void UiMainController::ReposGlowSprite(vec3 position, int depth) {
    uiMain->glowSprite->object->LocalPosition(position);
    uiMain->glowSprite->Depth(depth);
}
