#include "core/BatchUIButtonColor.h"

#include "engine/interface/UIButtonColor.h"
#include "engine/interface/UIWidget.h"

DESCRIBED_BEHAVIOUR(BatchUIButtonColor);

void BatchUIButtonColor::OnStarted() {
    if (!tweenTarget) tweenTarget = object;
    for (UIWidget* widget : tweenTarget->AllBelow<UIWidget>(Inactive::Include)) {
        if (widget->color.r != 1 || widget->color.g != 1 || widget->color.b != 1) continue;
        auto* batch = object->Add<UIButtonColor>();
        batch->tweenTarget = widget->object;
        batch->hover = hover;
        batch->pressed = pressed;
        batch->duration = duration;
        batches.push_back(batch);
    }
}

void BatchUIButtonColor::SetDefaultColor(Color color) {
    for (const Ref<UIButtonColor>& batch : batches) batch->DefaultColor(color);
}

void BatchUIButtonColor::SetDefaultColorAlpha(float alpha) {
    for (const Ref<UIButtonColor>& batch : batches) {
        const Color color = batch->DefaultColor();
        batch->DefaultColor({color.r, color.g, color.b, alpha});
    }
}

void BatchUIButtonColor::EnableAllBatches(bool isEnabled) {
    for (const Ref<UIButtonColor>& batch : batches) batch->Enabled(isEnabled);
}
