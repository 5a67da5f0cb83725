#include "battle_ui/UiGameController.h"

#include <cmath>

#include "battle_ui/Lessons.h"
#include "battle_ui/Tut2Controller.h"
#include "battle_ui/Tut4Controller.h"
#include "battle_ui/UiGameComponentController.h"
#include "battle_ui/UiMainController.h"
#include "battlefield/GameController.h"
#include "battlefield/Intent.h"
#include "battlefield/SceneInfoController.h"
#include "core/AddMaths.h"
#include "core/Helper.h"
#include "core/Instant.h"
#include "core/MainController.h"
#include "engine/data/Text.h"
#include "engine/draw/Camera.h"
#include "engine/interface/Interface.h"
#include "things/ParticleController.h"
#include "units/SummonerController.h"

namespace {
using ButtonState = SkillBtn::State;

constexpr vec3 FACE_SIZE{62, 82, 1}, FRAME_SIZE{64, 83, 1};
constexpr vec3 IN_FRONT{0, 0, -20};
constexpr float INSET = 6;  // the button moves by this much, and the parts on it move back
constexpr float CURTAIN_ALPHA = 0.6f, TINT_ALPHA = 0.4f;
constexpr float CURTAIN_HEIGHT = 82, LOWEST_CURTAIN = 12;  // at the start and at the end of the cooldown
constexpr float MOVE_TIME = 0.2f, DARKEN_TIME = 0.2f, BRIGHTEN_TIME = 1, BLINK_TIME = 1;
constexpr Color AFFORDABLE{1, 0.973f, 0.902f, 1}, TOO_DEAR{1, 0.45f, 0.42f, 1};
constexpr const char *LOCKED_SKILL = "activeskill_locked", *CRYSTAL = "activeskill_crystal",
                     *CANCEL = "activeskill_cancel";

std::string FaceOf(ComponentType type) { return "activeskill_" + Text::Lower(ToText(type)); }

/// Moves the button to a height, with its light and the sign above it.
void MoveTo(const SkillBtn& button, float height) {
    Object* disc = button.component->object;
    const float way = -height - disc->LocalPosition().y;
    for (Object* part : {disc, button.activeLight->object, button.activeCrystal->object}) {
        Tween::CancelAll(part);  // the part may still be moving
        if (way != 0) Tween::MoveLocalY(part, part->LocalPosition().y + way, MOVE_TIME, Instant::HashEST());
    }
}
bool CoolsDown(const SkillBtn& button) { return button.coolDown->object->Active(); }
/// Shows the seconds until the skill is ready. A dark button without a number waits for mana.
void ShowSecondsLeft(const SkillBtn& button, float seconds) {
    button.secondsLeft->object->Active(CoolsDown(button));
    if (CoolsDown(button)) button.secondsLeft->text = std::to_string(static_cast<int>(std::ceil(seconds)));
}
void ShowPayable(SkillBtn& button, bool isPayable) {
    button.isPayable = isPayable;
    isPayable ? Helper::Whiten(button.card) : Helper::Darken(button.card);
    button.price->color = isPayable ? AFFORDABLE : TOO_DEAR;
}
void ShowCrystal(const SkillBtn& button, const std::string& picture) {
    Helper::SetActive(button.activeCrystal, true);
    Helper::ChangeSprite(button.activeCrystal, picture);
}
/// Switches the blinking light on or off. All lights blink in step.
void SetSkillLightFadeInOut(const SkillBtn& button, bool blinks) {
    button.activeLight->Enabled(blinks);
    if (!blinks) button.activeLight->Alpha(0);
}

/// Tells the lessons that the player has selected a skill or put it back.
void FollowTutorials(ComponentType type, bool isSelected) {
    if (type == ComponentType::Regen && isSelected)
        Lessons::Did(Deed::TookHeal);
    else if (type == ComponentType::Regen)
        Lessons::Did(Deed::PutHealBack);
    else if (type == ComponentType::Starfall)
        isSelected ? Tut2Controller::CloseTut() : Tut2Controller::InitTut(Tut2Type::PointAtStarfallSpell);
    else if (type == ComponentType::Trap)
        isSelected ? Tut4Controller::CloseTut() : Tut4Controller::InitTut(Tut4Type::PointAtTrapSpell);
}
}  // namespace

// ---- the buttons

void UiGameController::SetupSkillBtn(SkillBtn& button) const {
    Object* disc = button.container->Child("Button");
    button.component = disc->Get<UiGameComponentController>();
    disc->LocalPosition({disc->LocalPosition().x + INSET, -normalHeight, disc->LocalPosition().z});

    const auto onDisc = [disc](const char* name, vec3 size) {
        Object* part = disc->Child(name);
        part->LocalScale(size);
        Helper::reposLocalX(part, -INSET);
        return part->Get<UISprite>();
    };
    button.card = onDisc("Background", FACE_SIZE);
    button.card->Depth(1);
    button.coolDown = onDisc("Cool Down", FACE_SIZE);
    button.coolDown->Alpha(CURTAIN_ALPHA);
    button.tint = onDisc("Tint", FACE_SIZE);
    button.frame = onDisc("Frame", FRAME_SIZE);

    const auto beside = [&button](const char* name) { return button.container->Child(name)->Get<UISprite>(); };
    button.activeCrystal = beside("Active Crystal");
    button.activeLight = beside("Active Light");
    button.activeRibbon = beside("Active Ribbon");
    button.price = button.container->Child("Price")->Get<UILabel>();
    button.secondsLeft = disc->Child("Seconds")->Get<UILabel>();
    LockSkillBtn(button);
}

void UiGameController::TweenActiveLight() {
    const auto step = [this](float alpha) {
        for (const SkillBtn& button : skillBtns)
            if (button.activeLight->Enabled()) button.activeLight->Alpha(alpha);
    };
    Tween::Value(this, 0, 1, BLINK_TIME, step, Instant::HashLoop(TweenType::linear, TweenType::pingPong));
}

void UiGameController::LockSkillBtn(SkillBtn& button) {
    button.state = ButtonState::Disabled;
    ShowPayable(button, true);
    button.component->Enabled(false);
    Helper::ChangeSprite(button.card, LOCKED_SKILL);
    Helper::SetActive(button.coolDown, false);
    ShowSecondsLeft(button, 0);
    Helper::SetActive(button.activeCrystal, false);
    Tween::CancelAll(button.tint->object);
    button.tint->Alpha(0);
    SetSkillLightFadeInOut(button, false);
    button.price->text.clear();
    button.particles = nullptr;
}

void UiGameController::UnlockSkillBtn(SkillBtn& button) const {
    const ComponentType type = button.component->componentType;
    Helper::ChangeSprite(button.card, FaceOf(type));
    Helper::ChangeSprite(button.activeLight, FaceOf(type) + "_selected");
    const Skill* skill = SummonerController::GetSkillByType(UiGameComponentController::SkillOf(type));
    button.price->text = skill ? std::to_string(skill->manaCost) : "";
    ShowSkillBtnReady(button);
}

void UiGameController::ShowSkillBtnReady(SkillBtn& button) const {
    button.state = ButtonState::Ready;
    button.component->Enabled(true);
    MoveTo(button, normalHeight);
    ShowCrystal(button, CRYSTAL);
    SetSkillLightFadeInOut(button, button.isPayable);
}

void UiGameController::EnableIdleSkillBtns(const SkillBtn& except) const {
    for (const SkillBtn& button : skillBtns)
        if (&button != &except && button.state != ButtonState::Disabled && !CoolsDown(button))
            button.component->Enabled(true);
}

std::vector<SkillBtn>& UiGameController::SkillBtns() { return uiGame->skillBtns; }

SkillBtn* UiGameController::GetSkillBtn(ComponentType type) {
    if (uiGame && type != ComponentType::Empty)
        for (SkillBtn& button : SkillBtns())
            if (button.component->componentType == type) return &button;
    return nullptr;
}

// ---- skills of the stage

void UiGameController::EnableAllowableSkillBtns() {
    if (!uiGame) return;
    const std::vector<ComponentType>& skills = SceneInfoController::GetAllowableSkills();
    if (skills.empty()) return;
    std::size_t place = 0;
    for (SkillBtn& button : SkillBtns()) {
        const bool hasSkill = place < skills.size();
        button.component->componentType = hasSkill ? skills[place] : ComponentType::Empty;
        if (hasSkill) uiGame->UnlockSkillBtn(button);
        ++place;
    }
}

vec3 UiGameController::EnableSkillBtn(ComponentType type, bool isEnable) {
    SkillBtn* button = GetSkillBtn(type);
    if (!button) return {};
    isEnable ? uiGame->UnlockSkillBtn(*button) : LockSkillBtn(*button);
    return button->component->object->LocalPosition();
}

void UiGameController::DisableSkills() {
    for (SkillBtn& button : SkillBtns()) LockSkillBtn(button);
}

void UiGameController::DisableSkillLights() {
    for (const SkillBtn& button : SkillBtns()) SetSkillLightFadeInOut(button, false);
}

// ---- selection and cooldown

void UiGameController::SkillBtnSelected(ComponentType type) {
    SkillBtn* button = GetSkillBtn(type);
    if (!button || !button->component->Enabled()) return;
    MainController::GenericTapSFX(0);
    FollowTutorials(type, true);
    button->state = ButtonState::Selected;
    MoveTo(*button, uiGame->selectedHeight);
    ShowCrystal(*button, CANCEL);
    SetSkillLightFadeInOut(*button, false);
    const vec3 place = button->component->object->PointToWorld(SkillBtn::MIDDLE + IN_FRONT);
    if (!button->particles) button->particles = ParticleController::Emit(ParticleController::Type::SelectCard, place);
}

void UiGameController::SkillBtnDeselected(ComponentType type) {
    SkillBtn* button = GetSkillBtn(type);
    if (!button || !button->component->Enabled()) return;
    FollowTutorials(type, false);
    uiGame->ShowSkillBtnReady(*button);
    button->particles = nullptr;
    uiGame->EnableIdleSkillBtns(*button);
}

void UiGameController::SkillBtnUsed(ComponentType type) {
    SkillBtn* button = GetSkillBtn(type);
    if (!button) return;
    button->state = ButtonState::CoolDown;
    button->component->Enabled(false);
    MoveTo(*button, uiGame->coolDownHeight);
    SetSkillLightFadeInOut(*button, false);
    Helper::SetActive(button->activeCrystal, false);
    Tween::CancelAll(button->tint->object);
    Helper::AlphaTween(button->tint, 0, TINT_ALPHA, DARKEN_TIME);
    Helper::rescaleY(button->coolDown->object, CURTAIN_HEIGHT);
    button->particles = nullptr;
    uiGame->EnableIdleSkillBtns(*button);
}

void UiGameController::OnSkillUsed(Skill::Type skill) { SkillBtnUsed(UiGameComponentController::ButtonOf(skill)); }

void UiGameController::OnIntent(const Intent& before, const Intent& after) {
    if (before.skill == after.skill) return;
    Helper::SetActive(_skillSelectFlash, false);
    SkillBtnDeselected(UiGameComponentController::ButtonOf(before.skill));
    SkillBtnSelected(UiGameComponentController::ButtonOf(after.skill));
}

void UiGameController::ShowSkills() {
    for (const SkillBtn& button : skillBtns) {
        const ComponentType type = button.component->componentType;
        if (type == ComponentType::Empty) continue;
        const Skill* skill = SummonerController::GetSkillByType(UiGameComponentController::SkillOf(type));
        if (!skill) continue;
        SkillBtnCoolDown(type, skill->coolDownTimer, skill->timeToCoolDown);
        ShowSecondsLeft(*GetSkillBtn(type), skill->activeTimer + skill->coolDownTimer);
        SkillBtnPayable(type, SummonerController::Mana() >= skill->manaCost);
    }
}

void UiGameController::SkillBtnCoolDown(ComponentType type, float current, float max) {
    SkillBtn* button = GetSkillBtn(type);
    if (!button || button->state == ButtonState::Disabled) return;
    if (current > 0) {
        if (!CoolsDown(*button)) {
            Helper::SetActive(button->coolDown, true);
            MoveTo(*button, uiGame->normalHeight);
            SetSkillLightFadeInOut(*button, false);
        }
        const float height = current / max * (CURTAIN_HEIGHT - LOWEST_CURTAIN) + LOWEST_CURTAIN;
        Helper::rescaleY(button->coolDown->object, height);
    } else if (CoolsDown(*button)) {
        uiGame->ShowSkillBtnReady(*button);
        Tween::CancelAll(button->tint->object);
        Helper::AlphaTween(button->tint, TINT_ALPHA, 0, BRIGHTEN_TIME);
        Helper::SetActive(button->coolDown, false);
    }
}

void UiGameController::SkillBtnPayable(ComponentType type, bool isPayable) {
    SkillBtn* button = GetSkillBtn(type);
    if (!button || button->state == ButtonState::Disabled || isPayable == button->isPayable) return;
    ShowPayable(*button, isPayable);
    if (button->state == ButtonState::Ready) SetSkillLightFadeInOut(*button, isPayable);
}

// ---- the mark for points out of reach

UISprite* UiGameController::SkillSelectFlash() { return uiGame->_skillSelectFlash; }

void UiGameController::EnableSkillFlash(vec2 fingerPos) {
    UISprite* flash = SkillSelectFlash();
    Helper::SetActive(flash, true);
    flash->object->LocalScale(uiGame->flashOriScale * 0.5f);

    const UIAnchor* anchor = UiMainController::anchor_info_bar();
    const vec3 finger = AddMaths::InputToUiPos(fingerPos, anchor->side);
    const float anchorX = UiCamera()->WorldToScreen(anchor->object->Position()).x;
    flash->object->LocalPosition({finger.x - anchorX, finger.y, flash->object->LocalPosition().z});
}
