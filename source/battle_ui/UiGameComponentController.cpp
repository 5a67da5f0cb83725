#include "battle_ui/UiGameComponentController.h"

#include <array>

#include "battle_ui/BattleFingers.h"
#include "battle_ui/BattleOpening.h"
#include "battle_ui/DeveloperOverlay.h"
#include "battle_ui/UiGameController.h"
#include "battle_ui/UiHintController.h"
#include "battle_ui/UiMainController.h"
#include "battlefield/GameController.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "engine/device/Device.h"
#include "engine/interface/UISprite.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(UiGameComponentController);

namespace {
struct SkillButton {
    Skill::Type skill;
    ComponentType button;
    const char* usageHint;
};
constexpr auto SKILL_BUTTONS =
    std::to_array<SkillButton>({{Skill::Type::Heal, ComponentType::Regen, "Drag the heart to somebody who is hurt."},
                                {Skill::Type::AoE, ComponentType::Starfall, "Drag the star to your enemies."},
                                {Skill::Type::Trap, ComponentType::Trap, "Drag the trap to where enemies will walk."}});
constexpr const char *LOCKED_BUTTON_SPRITE = "activeskill_locked",
                     *BATTLE_NOT_STARTED_HINT = "Skills wait for the battle to begin.",
                     *UNLOCKS_LATER_HINT = "This skill opens later in this battle.",
                     *NOT_IN_THIS_STAGE_HINT = "This skill stays shut this time.";

void ToggleDeveloperOverlay() {
    DeveloperOverlay::SwitchDebugInterfaceOnOff();
    BattleOpening::HasActivity();  // so a hidden start button does not come back yet
}
}  // namespace

ComponentType UiGameComponentController::ButtonOf(Skill::Type skill) {
    const SkillButton* entry = Helper::FindByMember(SKILL_BUTTONS, &SkillButton::skill, skill);
    return entry ? entry->button : ComponentType::Empty;
}
Skill::Type UiGameComponentController::SkillOf(ComponentType button) {
    const SkillButton* entry = Helper::FindByMember(SKILL_BUTTONS, &SkillButton::button, button);
    return entry ? entry->skill : Skill::Type::None;
}

const char* UiGameComponentController::UsageHint(Skill::Type skill) {
    return Helper::FindByMember(SKILL_BUTTONS, &SkillButton::skill, skill)->usageHint;
}

/// Prepares the button. The one for developers is only visible if the game runs in developer mode.
void UiGameComponentController::OnCreated() {
    uiGameComponents.Add(this);
    const bool blocksBattleTouches =
        componentType == ComponentType::Pause || componentType == ComponentType::DebugInterface;
    // A touch on an object with this tag does not reach the battle behind it. Other buttons get the tag in the layout.
    if (blocksBattleTouches) object->tag = "2DGUI";
    if (componentType == ComponentType::DebugInterface) object->Active(Device::IsDebugBuild());
    // The first stretchable (sliced) image on the button is the one that ChangeSprite changes.
    for (UISprite* childSprite : object->AllBelow<UISprite>(Inactive::Include))
        if (!slicedSprite && childSprite->kind == UISprite::Kind::Sliced) slicedSprite = childSprite;
}

void UiGameComponentController::ChangeSprite(const std::string& spriteName) {
    if (slicedSprite) slicedSprite->spriteName = spriteName;
}

// ---- skills

/// Whether this is the button of an unlocked skill. The skill may be cooling down.
bool UiGameComponentController::CanPress() const {
    return SkillOf(componentType) != Skill::Type::None && sprite && sprite->spriteName != LOCKED_BUTTON_SPRITE;
}
bool UiGameComponentController::CanUseSkillButton() {
    return !GameController::GameIsPaused() && SummonerController::summoner && !SummonerController::summoner->IsDead();
}

void UiGameComponentController::OnPress(bool isPressed) {
    if (!isPressed || BattleFingers::IgnoredLastFinger() || !CanPress() || !CanUseSkillButton()) return;
    UseSkillBtnComponent(componentType);
}

/// Selects the skill of a button, so that the player can aim it, or deselects it if it is already selected. Shakes the
/// button if the skill cannot be used now.
void UiGameComponentController::UseSkillBtnComponent(ComponentType type) {
    const Skill::Type skill = SkillOf(type);
    if (skill == SummonerController::CurrentActiveSkill() || SummonerController::CanUseSkill(skill))
        return SummonerController::CurrentActiveSkill(skill);
    if (const SkillBtn* skillBtn = UiGameController::GetSkillBtn(type))
        UiMainController::ShakeButton(skillBtn->container);
}

// ---- clicks

/// Called when the player taps the button.
void UiGameComponentController::OnClick() {
    const GameController::State battleState = GameController::GameState();
    const bool isLoading = battleState == GameController::State::Fade;
    if (isLoading) return;
    const bool isBattleOver = battleState >= GameController::State::End;
    if (isBattleOver && componentType != ComponentType::EndGame) return;

    // For later: no layout has buttons of these two types yet. The first tap on a disabled LevelUp_Follower button
    // turns it into a Confirm_Selection button, and the second tap turns it back.
    if (componentType == ComponentType::Confirm_Selection) return Confirm();
    const bool isDisabled = !Enabled();
    if (isDisabled && componentType == ComponentType::LevelUp_Follower) BecomeConfirmButton();

    // A disabled button does nothing, unless it belongs to a skill. Then the button shakes. If the skill is locked, a
    // hint explains why.
    if (isDisabled) {
        const bool isSkillButton = sprite && sprite->spriteName.starts_with("activeskill_");
        if (!isSkillButton) return;
        UiMainController::ShakeButton(object->Parent());
        const bool isLocked = sprite->spriteName == LOCKED_BUTTON_SPRITE;
        if (isLocked) ShowWhyLocked();
        return;
    }

    // A tap does not use a skill: the player has to drag the skill to a target. A hint tells him so.
    const bool isUnlockedSkillButton = CanPress();
    if (isUnlockedSkillButton) return ShowHowToUse();

    // What the other buttons do.
    static constexpr std::pair<ComponentType, void (*)()> ACTIONS[] = {
        {ComponentType::Pause, &MainController::PauseGame},
        {ComponentType::OpenCardSelection, [] { OpenCardSelection(true); }},
        {ComponentType::CloseCardSelection, [] { OpenCardSelection(false); }},
        {ComponentType::DebugInterface, &ToggleDeveloperOverlay}};
    for (const auto& [buttonType, action] : ACTIONS)
        if (buttonType == componentType) return action();
}

/// Shows a hint that explains why the skill button is locked.
void UiGameComponentController::ShowWhyLocked() const {
    const bool isBattleStarted = GameController::GameStarted(), hasNoSkill = componentType == ComponentType::Empty;
    const char* reason = !isBattleStarted ? BATTLE_NOT_STARTED_HINT
                         : hasNoSkill     ? NOT_IN_THIS_STAGE_HINT
                                          : UNLOCKS_LATER_HINT;
    // The hint disappears as soon as the fight begins or ends, or the skill is unlocked.
    const auto stillApplies = [isBattleStarted, icon = sprite] {
        return GameController::GameStarted() == isBattleStarted && icon->spriteName == LOCKED_BUTTON_SPRITE;
    };
    UiHintController::ShowNow(reason, stillApplies);
}

/// Shows a hint that explains how to use the skill, because a tap only selects and deselects it.
void UiGameComponentController::ShowHowToUse() const {
    const Skill::Type skill = SkillOf(componentType);
    if (!CanUseSkillButton() || !SummonerController::CanUseSkill(skill)) return;
    UiMainController::ShakeButton(object->Parent());
    UiHintController::ShowNow(UsageHint(skill));
}

void UiGameComponentController::OpenCardSelection(bool isOpen) {
    UiGameController::OpenPanelOverlay(Panel::PanelType::CardSelection, isOpen, /*resetPosition=*/true);
    UiGameController::OpenPanelOverlay(Panel::PanelType::CardSelectionInactive, !isOpen, /*resetPosition=*/true);
}

/// The next click on the button calls `Confirm`.
void UiGameComponentController::BecomeConfirmButton() {
    activeComponent = componentType;
    componentType = ComponentType::Confirm_Selection;
}

/// Called by the second click on a button that asked for confirmation. No button of the type Dismiss does so yet.
void UiGameComponentController::Confirm() {
    if (Enabled() && activeComponent == ComponentType::Dismiss) {
        PlayerController::DisableSelectedFollower();
        if (sprite) sprite->spriteName = "btn_dismiss";
    }
    componentType = activeComponent;
}
