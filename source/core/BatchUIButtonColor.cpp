#include "core/BatchUIButtonColor.h"

#include "engine/interface/UIButtonColor.h"
#include "engine/interface/UIWidget.h"

DESCRIBED_BEHAVIOUR(BatchUIButtonColor);

/// Gives each white widget a UIButtonColor, which tints this widget while the button is pressed.
void BatchUIButtonColor::OnStarted() {
    if (!tweenTarget) tweenTarget = object;
    for (UIWidget* widget : tweenTarget->AllBelow<UIWidget>(Inactive::Include)) {
        const bool isWhite = widget->color.r == 1 && widget->color.g == 1 && widget->color.b == 1;
        if (!isWhite) continue;  // a widget with a colour of its own keeps it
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
