/*
 * Runs the sign that leads the player to a new skill. A derived class calls Open, which unlocks
 * the button and starts the sign bobbing above it; OnFrame then keeps the sign over the button,
 * and a tap on it leads to Explain. Close hides the sign but lets Open show it again, while
 * EndForGood also sets `isUsed`, which blocks the sign until a save slot is chosen.
 */
#include "battle_ui/SkillTutorial.h"

#include "battle_ui/TutorialPopups.h"
#include "battle_ui/UiGameComponentController.h"
#include "battle_ui/UiGameController.h"
#include "battle_ui/UiMainController.h"
#include "battlefield/SceneInfoController.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "core/UiButtonController.h"
#include "engine/input/Collider.h"
#include "engine/interface/Interface.h"
#include "engine/time/Tween.h"
#include "persistence/SaveDataController.h"

DESCRIBED_BEHAVIOUR(SkillTutorial);

namespace {
constexpr vec3 SIGN_OFFSET{0, 100, 0};
constexpr float SIGN_BOB_HEIGHT = 15, SIGN_BOB_SECONDS = 0.5f;
}  // namespace

vec3 SkillTutorial::SkillButtonCentre(ComponentType skill) {
    const SkillBtn* button = UiGameController::GetSkillBtn(skill);
    if (!button) return vec3{0};
    // Adds plain local positions, so a scale or rotation of these parents would not be counted.
    return UiMainController::anchor_info_bar()->object->LocalPosition() +
           UiMainController::skillBtnsBox()->LocalPosition() + button->component->object->LocalPosition() +
           SkillBtn::CENTER_OFFSET;
}

void SkillTutorial::OnCreated() {
    if (auto* sign = newSkillSign->object->Get<UiButtonController>())
        sign->onButtonClick.Add(this, &SkillTutorial::Explain);
    SaveDataController::onSlotChosen.Add(this, &SkillTutorial::OnSaveSlotChosen);
    Close();
}
void SkillTutorial::OnFrame() {
    // The window may have been resized.
    if (isOpen) Helper::reposLocalX(newSkillSign->object, SkillButtonCentre(taughtSkill).x);
}

bool SkillTutorial::IsLessonActive(const char* level, bool isAllowedBySettings) {
    return isAllowedBySettings && MainController::Mode() == SceneInfoData::Mode::Story &&
           SceneInfoController::CurrentSceneName() == level;
}

/// Unlocks the skill. Shows the bobbing sign above its button, unless the player has used the skill before.
void SkillTutorial::Open(ComponentType skill) {
    const SkillBtn* button = UiGameController::GetSkillBtn(skill);
    // While the sign is shown, a further call changes nothing, so the bobbing does not restart.
    if (!button || isOpen) return;
    // This comes before the check of `isUsed`, so the skill is unlocked even if no sign follows.
    if (button->state == SkillBtn::State::Disabled) UiGameController::EnableSkillBtn(skill, /*isUnlocked=*/true);
    if (isUsed) return;
    isOpen = true;
    taughtSkill = skill;
    const vec3 signPosition = SkillButtonCentre(skill) + SIGN_OFFSET;
    Object* sign = newSkillSign->object;
    Tween::CancelAll(sign);
    ShowSign(true);
    sign->LocalPosition(signPosition);
    // The options of a tween that moves the sign down and up again and again.
    const TweenOptions upAndDown{.ease = TweenType::easeInQuad, .loopType = TweenType::pingPong};
    // With a button centre at y = -300, the sign starts at -200 and swings down to -215.
    Tween::MoveLocalY(sign, signPosition.y - SIGN_BOB_HEIGHT, SIGN_BOB_SECONDS, upAndDown);
}

void SkillTutorial::ShowSign(bool isShown) const {
    newSkillSign->Enabled(isShown);
    // The collider follows the sign, so that a hidden sign takes no taps.
    if (auto* collider = newSkillSign->object->Get<BoxCollider>()) collider->Enabled(isShown);
}

/// Opens the popup of this stage that introduces a skill.
void SkillTutorial::Explain() {
    // The first popup with either pointer set wins; without one, the tap opens nothing.
    for (const Tutorial& popup : SceneInfoController::ActiveSceneInfo().tutorials)
        if (popup.pointTutorial2 != Tut2Type::None || popup.pointTutorial4 != Tut4Type::None)
            return TutorialPopups::OpenTutorial(std::make_shared<Tutorial>(popup));
}

void SkillTutorial::EndForGood() {
    isUsed = true;
    Close();
}
void SkillTutorial::Close() {
    isOpen = false;
    ShowSign(false);
    Tween::CancelAll(newSkillSign->object);
}
