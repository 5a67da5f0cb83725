#include "battle_ui/UiDefeatedController.h"

#include "battle_ui/PopUp.h"
#include "battle_ui/UiGameOverController.h"
#include "engine/interface/UISprite.h"

DESCRIBED_BEHAVIOUR(UiDefeatedController);

namespace {
constexpr float SCROLLS_DELAY_SECONDS = 0.35f;
}

void UiDefeatedController::OnCreated() {
    uiDefeated = this;
    portraitScale = portrait->object->LocalScale();
    frameScale = frame->object->LocalScale();
}

/// Starts the animations with which the parts of the panel appear: each grows from a share of its size (`startShare`)
/// to its full size. The scrolls with the text appear last.
void UiDefeatedController::Init() {
    UiDefeatedController* panel = uiDefeated;
    if (!panel) return;
    Close();  // stops animations that are still running
    PopUp::Grow(panel->ribbon, vec3{1}, /*startShare=*/0.5f, /*durationSeconds=*/0.25f);
    PopUp::Grow(panel->frame->object, panel->frameScale, /*startShare=*/0.5f, /*durationSeconds=*/0.25f);
    PopUp::Grow(panel->portrait->object, panel->portraitScale, /*startShare=*/0.65f, /*durationSeconds=*/0.2f);
    panel->scrolls->Active(false);
    panel->CallLater(&UiDefeatedController::PopScrolls, SCROLLS_DELAY_SECONDS);
}

void UiDefeatedController::PopScrolls() {
    scrolls->Active(true);
    UiGameOverController::SetLoseModeLabel();
    PopUp::Unroll(scrolls, TweenType::easeOutBack);
}

/// Stops the animations of the panel. The panel itself stays open.
void UiDefeatedController::Close() {
    if (!uiDefeated) return;
    uiDefeated->CancelCalls();
    for (const UISprite* sprite : {uiDefeated->frame.Get(), uiDefeated->portrait.Get()})
        Tween::CancelAll(sprite->object);
    for (Object* part : {uiDefeated->ribbon.Get(), uiDefeated->scrolls.Get()}) Tween::CancelAll(part);
}
