#include "core/BatchUIButtonColor.h"

#include "engine/interface/UIButtonColor.h"
#include "engine/interface/UIWidget.h"

DESCRIBED_BEHAVIOUR(BatchUIButtonColor);

/// Adds a tint to each white widget of the button. Widgets of another colour keep theirs.
void BatchUIButtonColor::OnStarted() {
    if (!tweenTarget) tweenTarget = object;
    for (UIWidget* widget : tweenTarget->AllBelow<UIWidget>(Inactive::Include)) {
        if (widget->color.r != 1 || widget->color.g != 1 || widget->color.b != 1) continue;
        auto* buttonColor = object->Add<UIButtonColor>();
        buttonColor->tweenTarget = widget->object;
        buttonColor->hover = hover;
        buttonColor->pressed = pressed;
        buttonColor->duration = duration;
        batches.push_back(buttonColor);
    }
}

void BatchUIButtonColor::SetDefaultColor(Color color) {
    for (const Ref<UIButtonColor>& buttonColor : batches) buttonColor->DefaultColor(color);
}

void BatchUIButtonColor::SetDefaultColorAlpha(float alpha) {
    for (const Ref<UIButtonColor>& buttonColor : batches) {
        const Color color = buttonColor->DefaultColor();
        buttonColor->DefaultColor({color.r, color.g, color.b, alpha});
    }
}

void BatchUIButtonColor::EnableAllBatches(bool isEnabled) {
    for (const Ref<UIButtonColor>& buttonColor : batches) buttonColor->Enabled(isEnabled);
}
