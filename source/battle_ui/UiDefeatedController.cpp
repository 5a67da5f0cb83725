#include "battle_ui/UiDefeatedController.h"

#include "battle_ui/PopUp.h"
#include "battle_ui/UiGameOverController.h"
#include "engine/interface/UISprite.h"

DESCRIBED_BEHAVIOUR(UiDefeatedController);

namespace {
constexpr float SCROLLS_AFTER = 0.35f;
}

void UiDefeatedController::OnCreated() {
    uiDefeated = this;
    portraitSize = portrait->object->LocalScale();
    frameSize = frame->object->LocalScale();
}

void UiDefeatedController::Init() {
    UiDefeatedController* panel = uiDefeated;
    if (!panel) return;
    Close();
    PopUp::Grow(panel->ribbon, vec3{1}, 0.5f, 0.25f);
    PopUp::Grow(panel->frame->object, panel->frameSize, 0.5f, 0.25f);
    PopUp::Grow(panel->portrait->object, panel->portraitSize, 0.65f, 0.2f);
    panel->scrolls->Active(false);
    panel->CallLater(&UiDefeatedController::PopScrolls, SCROLLS_AFTER);
}

void UiDefeatedController::PopScrolls() {
    scrolls->Active(true);
    UiGameOverController::SetLoseModeLabel();
    PopUp::Unroll(scrolls, TweenType::easeOutBack);
}

void UiDefeatedController::Close() {
    if (!uiDefeated) return;
    uiDefeated->CancelCalls();
    for (const UISprite* part : {uiDefeated->frame.Get(), uiDefeated->portrait.Get()}) Tween::CancelAll(part->object);
    for (Object* part : {uiDefeated->ribbon.Get(), uiDefeated->scrolls.Get()}) Tween::CancelAll(part);
}
