#include "battle_ui/SkillTutorial.h"

#include "battle_ui/TutorialPopups.h"
#include "battle_ui/UiGameComponentController.h"
#include "battle_ui/UiGameController.h"
#include "battle_ui/UiMainController.h"
#include "battlefield/SceneInfoController.h"
#include "core/Helper.h"
#include "core/Instant.h"
#include "core/MainController.h"
#include "core/UiButtonController.h"
#include "engine/input/Collider.h"
#include "engine/interface/Interface.h"
#include "persistence/SaveDataController.h"

DESCRIBED_BEHAVIOUR(SkillTutorial);

namespace {
constexpr vec3 SIGN_ABOVE{0, 100, 0};
constexpr float BOB_WAY = 15, SIGN_BOBS_FOR = 0.5f;
}  // namespace

vec3 SkillTutorial::SkillButtonPlace(ComponentType skill) {
    const SkillBtn* button = UiGameController::GetSkillBtn(skill);
    if (!button) return vec3{0};
    return UiMainController::anchor_info_bar()->object->LocalPosition() +
           UiMainController::skillBtnsBox()->LocalPosition() + button->component->object->LocalPosition() +
           SkillBtn::MIDDLE;
}

void SkillTutorial::OnCreated() {
    if (auto* sign = newSkillSign->object->Get<UiButtonController>())
        sign->onButtonClick.Add(this, &SkillTutorial::Explain);
    SaveDataController::onSlotChosen.Add(this, &SkillTutorial::ForgetPlayer);
    Close();
}
void SkillTutorial::OnFrame() {
    // The window may have been resized.
    if (isOpen) Helper::reposLocalX(newSkillSign->object, SkillButtonPlace(taught).x);
}

bool SkillTutorial::IsPlayed(const char* level, bool isEnabled) {
    return isEnabled && MainController::Mode() == SceneInfoData::Mode::Story &&
           SceneInfoController::CurrentSceneName() == level;
}

void SkillTutorial::Open(ComponentType skill) {
    const SkillBtn* button = UiGameController::GetSkillBtn(skill);
    if (!button || isOpen) return;
    if (button->state == SkillBtn::State::Disabled) UiGameController::EnableSkillBtn(skill, true);
    if (isUsed) return;
    isOpen = true;
    taught = skill;
    const vec3 place = SkillButtonPlace(skill) + SIGN_ABOVE;
    Object* sign = newSkillSign->object;
    Tween::CancelAll(sign);
    ShowSign(true);
    sign->LocalPosition(place);
    Tween::MoveLocalY(sign, place.y - BOB_WAY, SIGN_BOBS_FOR,
                      Instant::HashLoop(TweenType::easeInQuad, TweenType::pingPong));
}

void SkillTutorial::ShowSign(bool isShown) const {
    newSkillSign->Enabled(isShown);
    if (auto* touched = newSkillSign->object->Get<BoxCollider>()) touched->Enabled(isShown);
}

void SkillTutorial::Explain() {
    for (const Tutorial& page : SceneInfoController::ActiveSceneInfo().tutorials)
        if (page.pointTutorial2 != Tut2Type::None || page.pointTutorial4 != Tut4Type::None)
            return TutorialPopups::OpenTutorial(std::make_shared<Tutorial>(page));
}

void SkillTutorial::Use() {
    isUsed = true;
    Close();
}
void SkillTutorial::Close() {
    isOpen = false;
    ShowSign(false);
    Tween::CancelAll(newSkillSign->object);
}
