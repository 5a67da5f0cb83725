#include "core/UiFadeController.h"

#include <algorithm>

#include "engine/interface/UIWidget.h"

DESCRIBED_BEHAVIOUR(UiFadeController);

namespace {
constexpr float ALPHA_PER_SECOND = 5;  // a fade takes 0.2 seconds
}

void UiFadeController::OnCreated() {
    // The object may be inactive now. Then a search without inactive objects would find nothing.
    const std::vector<UIWidget*> widgets = object->AllBelow<UIWidget>(Inactive::Include);
    uiWidgets.assign(widgets.begin(), widgets.end());
}

void UiFadeController::OnEnabled() {
    // A fade in and a fade out at the same time would never end.
    Stop(&UiFadeController::FadeOut);
    for (const Ref<UIWidget>& widget : uiWidgets) Start(FadeIn(widget, ALPHA_PER_SECOND));
}

void UiFadeController::OnDisabled() {
    Stop(&UiFadeController::FadeIn);
    for (const Ref<UIWidget>& widget : uiWidgets) Start(FadeOut(widget, ALPHA_PER_SECOND));
}

Sequence UiFadeController::FadeIn(Ref<UIWidget> widget, float speed) {
    widget->Alpha(0);
    while (widget->Alpha() < 1) {
        widget->Alpha(std::min(widget->Alpha() + Time::Delta() * speed, 1.0f));
        co_await NextFrame();
    }
}

Sequence UiFadeController::FadeOut(Ref<UIWidget> widget, float speed) {
    while (widget->Alpha() > 0) {
        widget->Alpha(std::max(widget->Alpha() - Time::Delta() * speed, 0.0f));
        co_await NextFrame();
    }
}
