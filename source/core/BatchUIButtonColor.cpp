#include "core/BatchUIButtonColor.h"

#include "engine/interface/UIButtonColor.h"
#include "engine/interface/UIWidget.h"

DESCRIBED_BEHAVIOUR(BatchUIButtonColor);

/// Prepares the white widgets of a button to change their colour while the button is pressed. Widgets of another colour
/// never change. Each UIButtonColor tints one widget, so every white widget gets one.
void BatchUIButtonColor::OnStarted() {
    if (!tweenTarget) tweenTarget = object;
    for (UIWidget* widget : tweenTarget->AllBelow<UIWidget>(Inactive::Include)) {
        const bool isWhite = widget->color.r == 1 && widget->color.g == 1 && widget->color.b == 1;
        if (!isWhite) continue;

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
