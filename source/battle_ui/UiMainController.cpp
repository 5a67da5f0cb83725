#include "battle_ui/UiMainController.h"

#include <cmath>

#include "core/Helper.h"
#include "core/Instant.h"
#include "core/MainController.h"
#include "engine/interface/Interface.h"

DESCRIBED_BEHAVIOUR(UiMainController);

namespace {
constexpr float HIDDEN_ABOVE = 150;  // y of the groups at the upper edge while they are hidden
constexpr float REVEAL_TIME = 0.5f;
constexpr float CANCEL_POP_TIME = 0.25f, CANCEL_STAYS = 0.5f, CANCEL_FADE_TIME = 0.3f;
constexpr float GLOW_POP_TIME = 0.3f;
constexpr float SHAKE_WAY = 7, SHAKES = 3, SHAKE_TIME = 0.35f;
constexpr vec3 NOTHING{0.01f};  // the scale from which marks grow
constexpr vec3 RIBBON_PLACE{0, -726, 0}, RIBBON_SIZE{236, 24, 1};

vec3 NaturalSize(UISprite* mark) {
    mark->MakePixelPerfect();
    mark->Enabled(false);
    return mark->object->LocalScale();
}
}  // namespace

void UiMainController::OnCreated() {
    uiMain = this;
    const auto anchor = [this](const char* name) {
        const Object* found = object->Child(name);
        return Ref(found ? found->Get<UIAnchor>() : nullptr);
    };
    const auto group = [](const UIAnchor* below, const char* name) {
        return Ref(below ? below->object->Child(std::string("offset/group/") + name) : nullptr);
    };
    groups.infoBar = anchor("anchor_info_bar");
    groups.challenge = anchor("anchor_challenge");
    groups.expBar = anchor("anchor_exp_bar");
    groups.settings = anchor("anchor_settings");
    groups.manaSpellBook = anchor("anchor_mana_spell_book");
    groups.centerInfoBar = anchor("anchor_center_info_bar");
    groups.skills = group(groups.infoBar, "Button-Skill");
    groups.expBarBody = group(groups.expBar, "Exp Bar");
    groups.challengeLabel = group(groups.challenge, "Challenge Label");

    cancelSpriteScale = NaturalSize(cancelSprite);
    glowSpriteScale = NaturalSize(glowSprite);
    challengeLabel->Enabled(false);
}

void UiMainController::OnStarted() {
    HideUIs();
    MakeRibbon();
}

/// Creates the band behind the skills.
void UiMainController::MakeRibbon() {
    Object* band = Object::Create("Ribbons", SkillsHolder());
    auto* ribbon = band->Add<UISprite>();
    ribbon->atlas = SkillsHolder()->Child("Skill Select Flash")->Get<UISprite>()->atlas;
    ribbon->spriteName = "frame_ribbonbg";
    ribbon->pivot = UISide::TopLeft;
    ribbon->Depth(-1);
    band->LocalPosition(RIBBON_PLACE);
    band->LocalScale(RIBBON_SIZE);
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

void UiMainController::ShowHiddenUIs() {
    if (!uiMain) return;
    const TweenOptions options = Instant::HashEST(TweenType::easeOutBack);
    Tween::MoveLocalY(ChLabel(), 0, REVEAL_TIME, options);
    Tween::MoveLocalY(ExpBar(), 0, REVEAL_TIME, options);
    Tween::MoveLocalY(SkillsHolder(), InfoBarShow, REVEAL_TIME, options);
}

void UiMainController::HideUIs() {
    if (!uiMain) return;
    for (Object* group : {ChLabel(), ExpBar(), SkillsHolder()}) Tween::CancelAll(group);
    Helper::reposLocalY(ChLabel(), HIDDEN_ABOVE);
    Helper::reposLocalY(ExpBar(), HIDDEN_ABOVE);
    Helper::reposLocalY(SkillsHolder(), InfoBarHide);
}

void UiMainController::ShowChallengeLabel(bool isShow) {
    if (uiMain) uiMain->challengeLabel->Enabled(isShow);
}

// ---- refused orders

void UiMainController::Refuse(Object* button) {
    MainController::PlayAudio_SoundEffect_UI("SFX_Upgrade_Locked");
    if (Tween::IsTweening(button)) return;  // otherwise the button would end beside its place
    const float place = button->LocalPosition().x;
    const auto step = [button = Ref(button), place](float part) {
        Helper::reposLocalX(button, place + SHAKE_WAY * std::sin(part * SHAKES * 2 * glm::pi<float>()) * (1 - part));
    };
    Tween::Value(button, 0, 1, SHAKE_TIME, step);
}

void UiMainController::ShowCancelSprite(vec3 position) {
    UISprite* mark = uiMain->cancelSprite;
    if (mark->Enabled()) return;
    Tween::CancelAll(mark->object);
    mark->Enabled(true);
    mark->Alpha(0);
    mark->object->LocalPosition({position.x, position.y, 0});
    mark->object->LocalScale(NOTHING);
    Helper::AlphaTween(mark, 0, 1, CANCEL_POP_TIME);
    Tween::Scale(mark->object, uiMain->cancelSpriteScale, CANCEL_POP_TIME, Instant::Hash(TweenType::easeOutBack));
    uiMain->CallLater(&UiMainController::FadeOutCancelSprite, CANCEL_STAYS);
}
void UiMainController::FadeOutCancelSprite() {
    UISprite* mark = uiMain->cancelSprite;
    Tween::CancelAll(mark->object);
    TweenOptions options;
    options.then = &UiMainController::HideCancelSprite;
    Helper::AlphaTween(mark, 1, 0, CANCEL_FADE_TIME, options);
}
void UiMainController::HideCancelSprite() { uiMain->cancelSprite->Enabled(false); }

// ---- places where something can be dropped

void UiMainController::ShowGlowSprite(bool isShow) {
    if (!uiMain) return;
    UISprite* mark = uiMain->glowSprite;
    if (mark->Enabled() == isShow) return;
    mark->Enabled(isShow);
    if (!isShow) return;
    Tween::CancelAll(mark->object);
    mark->Alpha(0);
    mark->object->LocalScale(NOTHING);
    Tween::Scale(mark->object, uiMain->glowSpriteScale, GLOW_POP_TIME);
    Helper::AlphaTween(mark, 0, 1, GLOW_POP_TIME);
}
void UiMainController::ReposGlowSprite(vec3 position, int depth) {
    uiMain->glowSprite->object->LocalPosition(position);
    uiMain->glowSprite->Depth(depth);
}
