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
    const char* use;
};
constexpr auto SKILL_BUTTONS =
    std::to_array<SkillButton>({{Skill::Type::Heal, ComponentType::Regen, "Drag the heart to somebody who is hurt."},
                                {Skill::Type::AoE, ComponentType::Starfall, "Drag the star to your enemies."},
                                {Skill::Type::Trap, ComponentType::Trap, "Drag the trap to where enemies will walk."}});
constexpr const char *LOCKED = "activeskill_locked", *NOT_YET = "Skills wait for the battle to begin.",
                     *LATER = "This skill opens later in this battle.", *NEVER = "This skill stays shut this time.";

void SwitchOverlay() {
    DeveloperOverlay::SwitchDebugInterfaceOnOff();
    BattleOpening::HasActivity();
}
}  // namespace

ComponentType UiGameComponentController::ButtonOf(Skill::Type skill) {
    const SkillButton* found = Helper::FindByMember(SKILL_BUTTONS, &SkillButton::skill, skill);
    return found ? found->button : ComponentType::Empty;
}
Skill::Type UiGameComponentController::SkillOf(ComponentType button) {
    const SkillButton* found = Helper::FindByMember(SKILL_BUTTONS, &SkillButton::button, button);
    return found ? found->skill : Skill::Type::None;
}

const char* UiGameComponentController::UseOf(Skill::Type skill) {
    return Helper::FindByMember(SKILL_BUTTONS, &SkillButton::skill, skill)->use;
}

void UiGameComponentController::OnCreated() {
    uiGameComponents.Add(this);
    const bool isSeenByBattle = componentType == ComponentType::Pause || componentType == ComponentType::DebugInterface;
    if (isSeenByBattle) object->tag = "2DGUI";
    if (componentType == ComponentType::DebugInterface) object->Active(Device::IsDebugBuild());
    for (UISprite* below : object->AllBelow<UISprite>(Inactive::Include))
        if (!slicedSprite && below->kind == UISprite::Kind::Sliced) slicedSprite = below;
}

void UiGameComponentController::ChangeSprite(const std::string& spriteName) {
    if (slicedSprite) slicedSprite->spriteName = spriteName;
}

// ---- skills

bool UiGameComponentController::CanPress() const {
    return SkillOf(componentType) != Skill::Type::None && sprite && sprite->spriteName != LOCKED;
}
bool UiGameComponentController::CanUseSkillButton() {
    return !GameController::GameIsPaused() && SummonerController::summoner && !SummonerController::summoner->IsDead();
}

void UiGameComponentController::OnPress(bool isPressed) {
    if (!isPressed || BattleFingers::IsSecond() || !CanPress() || !CanUseSkillButton()) return;
    UseSkillBtnComponent(componentType);
}

void UiGameComponentController::UseSkillBtnComponent(ComponentType type) {
    const Skill::Type skill = SkillOf(type);
    if (skill == SummonerController::CurrentActiveSkill() || SummonerController::CanUseSkill(skill))
        return SummonerController::CurrentActiveSkill(skill);
    if (const SkillBtn* button = UiGameController::GetSkillBtn(type)) UiMainController::Refuse(button->container);
}

// ---- clicks

void UiGameComponentController::OnClick() {
    const GameController::State battle = GameController::GameState();
    if (battle == GameController::State::Fade) return;
    if (battle >= GameController::State::End && componentType != ComponentType::EndGame) return;

    if (componentType == ComponentType::Confirm_Selection) return Confirm();
    if (!Enabled()) {
        if (componentType == ComponentType::LevelUp_Follower) AskToConfirm();
        // The skill is locked or still cooling down.
        if (sprite && sprite->spriteName.starts_with("activeskill_")) UiMainController::Refuse(object->Parent());
        if (sprite && sprite->spriteName == LOCKED) SayWhyLocked();
        return;
    }
    if (CanPress()) return SayHowToUse();
    static constexpr std::pair<ComponentType, void (*)()> CLICKS[] = {
        {ComponentType::Pause, &MainController::PauseGame},
        {ComponentType::OpenCardSelection, [] { OpenCardSelection(true); }},
        {ComponentType::CloseCardSelection, [] { OpenCardSelection(false); }},
        {ComponentType::DebugInterface, &SwitchOverlay}};
    for (const auto& [button, click] : CLICKS)
        if (button == componentType) return click();
}

/// Explains why the button is locked. An Empty button has no skill in this stage. Others stay locked until a lesson
/// introduces their skill.
void UiGameComponentController::SayWhyLocked() const {
    const bool hasBegun = GameController::GameStarted();
    UiHintController::Answer(
        !hasBegun                               ? NOT_YET
        : componentType == ComponentType::Empty ? NEVER
                                                : LATER,
        [hasBegun, face = sprite] { return GameController::GameStarted() == hasBegun && face->spriteName == LOCKED; });
}

/// Explains how to use the skill, because a tap only selects it and puts it back.
void UiGameComponentController::SayHowToUse() const {
    const Skill::Type skill = SkillOf(componentType);
    if (!CanUseSkillButton() || !SummonerController::CanUseSkill(skill)) return;
    UiMainController::Refuse(object->Parent());
    UiHintController::Answer(UseOf(skill));
}

void UiGameComponentController::OpenCardSelection(bool isOpen) {
    UiGameController::OpenPanelOverlay(Panel::PanelType::CardSelection, isOpen, true);
    UiGameController::OpenPanelOverlay(Panel::PanelType::CardSelectionInactive, !isOpen, true);
}

void UiGameComponentController::AskToConfirm() {
    activeComponent = componentType;
    componentType = ComponentType::Confirm_Selection;
}

void UiGameComponentController::Confirm() {
    if (Enabled() && activeComponent == ComponentType::Dismiss) {
        PlayerController::DisableSelectedFollower();
        if (sprite) sprite->spriteName = "btn_dismiss";
    }
    componentType = activeComponent;
}
