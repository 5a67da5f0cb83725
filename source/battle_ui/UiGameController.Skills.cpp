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
#include "core/MainController.h"
#include "engine/data/Text.h"
#include "engine/draw/Camera.h"
#include "engine/interface/Interface.h"
#include "engine/time/Tween.h"
#include "things/ParticleController.h"
#include "units/SummonerController.h"

namespace {
using ButtonState = SkillBtn::State;

constexpr vec3 SKILL_CARD_SCALE{62, 82, 1}, SKILL_FRAME_SCALE{64, 83, 1};
constexpr vec3 PARTICLES_OFFSET{0, 0, -20};
constexpr float TOUCH_AREA_SHIFT = 6;  // moves the touch area of a skill button to the middle of its images
constexpr float COOLDOWN_COVER_ALPHA = 0.6f, COOLDOWN_TINT_ALPHA = 0.4f;
// The cover on a button shrinks from the first height to the second during the cooldown.
constexpr float MAX_COVER_HEIGHT = 82, MIN_COVER_HEIGHT = 12;
constexpr float SKILL_BUTTON_MOVE_SECONDS = 0.2f, TINT_FADE_IN_SECONDS = 0.2f, TINT_FADE_OUT_SECONDS = 1,
                LIGHT_BLINK_SECONDS = 1;
constexpr Color AFFORDABLE_PRICE_COLOR{1, 0.973f, 0.902f, 1}, TOO_EXPENSIVE_PRICE_COLOR{1, 0.45f, 0.42f, 1};
constexpr const char *LOCKED_SKILL_SPRITE = "activeskill_locked", *READY_CRYSTAL_SPRITE = "activeskill_crystal",
                     *CANCEL_CRYSTAL_SPRITE = "activeskill_cancel";

std::string SkillCardSprite(ComponentType type) { return "activeskill_" + Text::Lower(ToText(type)); }

/// Moves the button, with its light and its crystal, to about this distance from the upper edge of the screen.
void MoveButton(const SkillBtn& button, float distanceFromTop) {
    Object* buttonObject = button.component->object;
    const float targetY = -distanceFromTop, distance = targetY - buttonObject->LocalPosition().y;
    for (Object* part : {buttonObject, button.activeLight->object, button.activeCrystal->object}) {
        Tween::CancelAll(part);  // the part may still be moving
        if (distance == 0) continue;
        const TweenOptions realTimeOptions{.isRealTime = true};
        Tween::MoveLocalY(part, part->LocalPosition().y + distance, SKILL_BUTTON_MOVE_SECONDS, realTimeOptions);
    }
}
bool IsCooldownShown(const SkillBtn& button) { return button.coolDown->object->Active(); }
/// Shows how many seconds remain until the skill is ready, or no number if it is not cooling down.
void ShowSecondsLeft(const SkillBtn& button, float seconds) {
    button.secondsLeft->object->Active(IsCooldownShown(button));
    if (IsCooldownShown(button)) button.secondsLeft->text = std::to_string(static_cast<int>(std::ceil(seconds)));
}
void SetPayable(SkillBtn& button, bool isPayable) {
    button.isPayable = isPayable;
    isPayable ? Helper::Whiten(button.card) : Helper::Darken(button.card);
    button.price->color = isPayable ? AFFORDABLE_PRICE_COLOR : TOO_EXPENSIVE_PRICE_COLOR;
}
void ShowCrystal(const SkillBtn& button, const std::string& spriteName) {
    Helper::SetActive(button.activeCrystal, true);
    Helper::ChangeSprite(button.activeCrystal, spriteName);
}
/// Switches the blinking light of a button on or off. TweenActiveLight changes its alpha.
void SwitchBlinkingLight(const SkillBtn& button, bool isOn) {
    button.activeLight->Enabled(isOn);
    if (!isOn) button.activeLight->Alpha(0);
}

/// A lesson may point at a skill button. Hides this pointer when the player selects the skill. Shows the pointer again
/// when he deselects the skill without having used it.
void UpdateLessons(ComponentType type, bool isSelected) {
    // Regen is the healing skill.
    if (type == ComponentType::Regen && isSelected)
        Lessons::Report(LessonEvent::HealSkillSelected);
    else if (type == ComponentType::Regen)
        Lessons::Report(LessonEvent::HealSkillCancelled);
    else if (type == ComponentType::Starfall)
        isSelected ? Tut2Controller::CloseTut() : Tut2Controller::InitTut(Tut2Type::PointAtStarfallSpell);
    else if (type == ComponentType::Trap)
        isSelected ? Tut4Controller::CloseTut() : Tut4Controller::InitTut(Tut4Type::PointAtTrapSpell);
}
}  // namespace

// ---- the buttons

/// Finds the parts of a skill button in the layout, and locks the button.
void UiGameController::SetupSkillBtn(SkillBtn& button) const {
    Object* buttonObject = button.container->Child("Button");
    button.component = buttonObject->Get<UiGameComponentController>();

    // The touch area has to move a little to the right, to the middle of the images. For this purpose, the whole button
    // moves to the right, and each image on the button moves back.
    const vec3 layoutPosition = buttonObject->LocalPosition();
    const float buttonX = layoutPosition.x + TOUCH_AREA_SHIFT;
    const float buttonY = -normalHeight;  // `normalHeight` is the distance from the top of the screen
    buttonObject->LocalPosition({buttonX, buttonY, layoutPosition.z});
    const auto setUpImage = [buttonObject](const char* name, vec3 scale) {
        Object* image = buttonObject->Child(name);
        image->LocalScale(scale);
        Helper::reposLocalX(image, -TOUCH_AREA_SHIFT);
        return image->Get<UISprite>();
    };
    button.card = setUpImage("Background", SKILL_CARD_SCALE);
    button.card->Depth(1);
    button.coolDown = setUpImage("Cool Down", SKILL_CARD_SCALE);
    button.coolDown->Alpha(COOLDOWN_COVER_ALPHA);
    button.tint = setUpImage("Tint", SKILL_CARD_SCALE);
    button.frame = setUpImage("Frame", SKILL_FRAME_SCALE);

    // The other parts need no changes.
    const auto findSprite = [&button](const char* name) { return button.container->Child(name)->Get<UISprite>(); };
    button.activeCrystal = findSprite("Active Crystal");
    button.activeLight = findSprite("Active Light");
    button.activeRibbon = findSprite("Active Ribbon");
    button.price = button.container->Child("Price")->Get<UILabel>();
    button.secondsLeft = buttonObject->Child("Seconds")->Get<UILabel>();

    LockSkillBtn(button);
}

/// Lets the lights of all ready skills blink together.
void UiGameController::TweenActiveLight() {
    const auto setAlpha = [this](float alpha) {
        for (const SkillBtn& button : skillBtns)
            if (button.activeLight->Enabled()) button.activeLight->Alpha(alpha);
    };
    Tween::Value(this, 0, 1, LIGHT_BLINK_SECONDS, setAlpha,
                 {.ease = TweenType::linear, .loopType = TweenType::pingPong});
}

/// Shows a skill button as locked, and hides everything that belongs to a skill on it.
void UiGameController::LockSkillBtn(SkillBtn& button) {
    button.state = ButtonState::Disabled;
    // The button is dark if the player could not pay for the skill. A locked button is always bright.
    SetPayable(button, /*isPayable=*/true);
    button.component->Enabled(false);
    Helper::ChangeSprite(button.card, LOCKED_SKILL_SPRITE);

    // Hides the cooldown: the cover that shrinks, and the number of seconds.
    Helper::SetActive(button.coolDown, false);
    ShowSecondsLeft(button, 0);

    Helper::SetActive(button.activeCrystal, false);
    Tween::CancelAll(button.tint->object);
    button.tint->Alpha(0);
    SwitchBlinkingLight(button, /*isOn=*/false);
    button.price->text.clear();
    button.particles = nullptr;  // selecting a skill creates new particles
}

/// Shows the picture and the price of the button's skill, and makes the button ready.
void UiGameController::UnlockSkillBtn(SkillBtn& button) const {
    const ComponentType type = button.component->componentType;
    Helper::ChangeSprite(button.card, SkillCardSprite(type));
    Helper::ChangeSprite(button.activeLight, SkillCardSprite(type) + "_selected");
    const Skill* skill = SummonerController::GetSkillByType(UiGameComponentController::SkillOf(type));
    button.price->text = skill ? std::to_string(skill->manaCost) : "";
    ShowSkillBtnReady(button);
}

void UiGameController::ShowSkillBtnReady(SkillBtn& button) const {
    button.state = ButtonState::Ready;
    button.component->Enabled(true);
    MoveButton(button, normalHeight);
    ShowCrystal(button, READY_CRYSTAL_SPRITE);
    SwitchBlinkingLight(button, button.isPayable);
}

/// Makes sure that the buttons of all other skills are enabled, unless they are locked or cooling down.
void UiGameController::EnableOtherSkillBtns(const SkillBtn& ownButton) const {
    for (const SkillBtn& button : skillBtns)
        if (&button != &ownButton && button.state != ButtonState::Disabled && !IsCooldownShown(button))
            button.component->Enabled(true);
}

std::vector<SkillBtn>& UiGameController::SkillBtns() { return uiGame->skillBtns; }

/// Returns the button for this skill, or null. Buttons without a skill have the type Empty, and are never returned.
SkillBtn* UiGameController::GetSkillBtn(ComponentType type) {
    if (uiGame && type != ComponentType::Empty)
        for (SkillBtn& button : SkillBtns())
            if (button.component->componentType == type) return &button;
    return nullptr;
}

// ---- skills of the stage

/// Gives each button a skill that the stage allows, and unlocks it. Buttons without a skill stay locked.
void UiGameController::EnableAllowableSkillBtns() {
    if (!uiGame) return;
    const std::vector<ComponentType>& skills = SceneInfoController::GetAllowableSkills();
    if (skills.empty()) return;
    std::size_t skillIndex = 0;  // the first button gets the first skill, and so on
    for (SkillBtn& button : SkillBtns()) {
        const bool hasSkill = skillIndex < skills.size();
        button.component->componentType = hasSkill ? skills[skillIndex] : ComponentType::Empty;
        if (hasSkill) uiGame->UnlockSkillBtn(button);
        ++skillIndex;
    }
}

vec3 UiGameController::EnableSkillBtn(ComponentType type, bool isUnlocked) {
    SkillBtn* button = GetSkillBtn(type);
    if (!button) return {};
    isUnlocked ? uiGame->UnlockSkillBtn(*button) : LockSkillBtn(*button);
    return button->component->object->LocalPosition();
}

void UiGameController::DisableSkills() {
    for (SkillBtn& button : SkillBtns()) LockSkillBtn(button);
}

void UiGameController::DisableSkillLights() {
    for (const SkillBtn& button : SkillBtns()) SwitchBlinkingLight(button, /*isOn=*/false);
}

// ---- selection and cooldown

/// Shows that the player is aiming this skill.
void UiGameController::SkillBtnSelected(ComponentType type) {
    SkillBtn* button = GetSkillBtn(type);
    if (!button || !button->component->Enabled()) return;
    MainController::GenericTapSFX(/*soundIndex=*/0);
    UpdateLessons(type, /*isSelected=*/true);
    button->state = ButtonState::Selected;
    MoveButton(*button, uiGame->selectedHeight);
    ShowCrystal(*button, CANCEL_CRYSTAL_SPRITE);  // a cross: the player cancels the skill by lifting the finger here
    SwitchBlinkingLight(*button, /*isOn=*/false);
    const vec3 particlePosition = button->component->object->PointToWorld(SkillBtn::CENTER_OFFSET + PARTICLES_OFFSET);
    if (!button->particles)
        button->particles = ParticleController::Emit(ParticleController::Type::SelectCard, particlePosition);
}

/// Shows the skill as ready again, because the player no longer aims it.
void UiGameController::SkillBtnDeselected(ComponentType type) {
    SkillBtn* button = GetSkillBtn(type);
    if (!button || !button->component->Enabled()) return;
    UpdateLessons(type, /*isSelected=*/false);
    uiGame->ShowSkillBtnReady(*button);
    button->particles = nullptr;            // the sparkles end by themselves
    uiGame->EnableOtherSkillBtns(*button);  // except locked skills, and those that are cooling down
}

/// Called when the summoner has used a skill. Darkens the skill's button for the cooldown.
void UiGameController::SkillBtnUsed(ComponentType type) {
    SkillBtn* button = GetSkillBtn(type);
    if (!button) return;
    button->state = ButtonState::CoolDown;
    button->component->Enabled(false);
    MoveButton(*button, uiGame->coolDownHeight);  // SkillBtnCoolDown then moves it back to the normal height
    SwitchBlinkingLight(*button, /*isOn=*/false);
    Helper::SetActive(button->activeCrystal, false);

    // Two dark images cover the button: `tint` fades in, and `coolDown` shrinks until the skill is ready again.
    Tween::CancelAll(button->tint->object);
    Helper::AlphaTween(button->tint, 0, COOLDOWN_TINT_ALPHA, TINT_FADE_IN_SECONDS);
    Helper::rescaleY(button->coolDown->object, MAX_COVER_HEIGHT);

    button->particles = nullptr;  // selecting the skill again creates new particles
    uiGame->EnableOtherSkillBtns(*button);
}

void UiGameController::OnSkillUsed(Skill::Type skill) { SkillBtnUsed(UiGameComponentController::ButtonOf(skill)); }

/// Called when the player has begun to do something else. He may have selected or deselected a skill.
void UiGameController::OnIntentChanged(const Intent& before, const Intent& after) {
    if (before.skill == after.skill) return;
    Helper::SetActive(_skillSelectFlash, false);  // the mark for a point out of reach
    // These two do nothing if there is no skill.
    SkillBtnDeselected(UiGameComponentController::ButtonOf(before.skill));
    SkillBtnSelected(UiGameComponentController::ButtonOf(after.skill));
}

/// Called in every frame of the fight. Shows on each skill button the cooldown, and whether the mana suffices.
void UiGameController::UpdateSkillBtns() {
    for (const SkillBtn& button : skillBtns) {
        const ComponentType type = button.component->componentType;
        if (type == ComponentType::Empty) continue;
        const Skill* skill = SummonerController::GetSkillByType(UiGameComponentController::SkillOf(type));
        if (!skill) continue;
        SkillBtnCoolDown(type, skill->coolDownTimer, skill->timeToCoolDown);
        // `coolDownTimer` stands still until the effect of the skill has ended (`activeTimer`), so both times add up.
        ShowSecondsLeft(button, skill->activeTimer + skill->coolDownTimer);
        UpdateSkillBtnPayable(type, SummonerController::Mana() >= skill->manaCost);
    }
}

/// Lets the dark cover of a button shrink during the cooldown. Shows the skill as ready afterwards.
void UiGameController::SkillBtnCoolDown(ComponentType type, float secondsLeft, float totalSeconds) {
    SkillBtn* button = GetSkillBtn(type);
    if (!button || button->state == ButtonState::Disabled) return;
    if (secondsLeft > 0) {
        const bool hasJustBegun = !IsCooldownShown(*button);  // the cover is still hidden
        if (hasJustBegun) {
            Helper::SetActive(button->coolDown, true);
            MoveButton(*button, uiGame->normalHeight);
            SwitchBlinkingLight(*button, /*isOn=*/false);
        }
        const float height = secondsLeft / totalSeconds * (MAX_COVER_HEIGHT - MIN_COVER_HEIGHT) + MIN_COVER_HEIGHT;
        Helper::rescaleY(button->coolDown->object, height);
    } else if (IsCooldownShown(*button)) {
        uiGame->ShowSkillBtnReady(*button);
        Tween::CancelAll(button->tint->object);
        Helper::AlphaTween(button->tint, COOLDOWN_TINT_ALPHA, 0, TINT_FADE_OUT_SECONDS);
        Helper::SetActive(button->coolDown, false);
    }
}

void UiGameController::UpdateSkillBtnPayable(ComponentType type, bool isPayable) {
    SkillBtn* button = GetSkillBtn(type);
    if (!button || button->state == ButtonState::Disabled || isPayable == button->isPayable) return;
    SetPayable(*button, isPayable);
    if (button->state == ButtonState::Ready) SwitchBlinkingLight(*button, isPayable);
}

// ---- the mark for points out of reach

UISprite* UiGameController::SkillSelectFlash() { return uiGame->_skillSelectFlash; }

/// Shows a mark under the finger while the player aims a skill at a point out of reach.
void UiGameController::EnableSkillFlash(vec2 fingerPos) {
    UISprite* mark = SkillSelectFlash();
    Helper::SetActive(mark, true);
    mark->object->LocalScale(uiGame->flashOriScale * 0.5f);  // half as large as in the layout

    // Converts the position of the finger from pixels to units of the interface.
    const UIAnchor* anchor = UiMainController::anchor_info_bar();
    const vec3 finger = AddMaths::InputToUiPos(fingerPos, anchor->side);
    // The mark is placed relative to the anchor, which is at the left edge of the screen, where x is 0.
    const float anchorX = UiCamera()->WorldToScreen(anchor->object->Position()).x;
    mark->object->LocalPosition({finger.x - anchorX, finger.y, mark->object->LocalPosition().z});
}
