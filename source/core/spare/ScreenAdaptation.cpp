#include "core/spare/ScreenAdaptation.h"

#include "core/Const.h"
#include "core/Helper.h"
#include "core/Instant.h"
#include "core/ScreenAdaptation.h"
#include "core/ZemHelper.h"
#include "engine/device/Device.h"
#include "engine/interface/UIDraggablePanel.h"
#include "engine/interface/UIPanel.h"
#include "engine/interface/UIRoot.h"
#include "engine/interface/UISprite.h"

DESCRIBED_BEHAVIOUR(AtlasSwitcher);
DESCRIBED_BEHAVIOUR(UIGameAdaptPhone);
DESCRIBED_BEHAVIOUR(ResolutionDependentLabel);
DESCRIBED_BEHAVIOUR(ResolutionDependentPos);
DESCRIBED_BEHAVIOUR(ResolutionDependentUIPanel);
DESCRIBED_BEHAVIOUR(ScaleBasedOnScreenWidth);

namespace {
constexpr float WIDER_THAN_TABLETS = 1.39f;
constexpr float SETTLES = 0.02f;

// A pixel of the screen in the units of what is stretched.
constexpr float WIDTH_OF_A_PIXEL = 0.00125f, HEIGHT_OF_A_PIXEL = 0.015f, LOWERED_BY_A_PIXEL = 0.0025f;
}  // namespace

void Adaptation::Apply() const {
    if (!object) return;
    if (position) object->LocalPosition(*position);
    if (scale) object->LocalScale(*scale);
    if (auto* sprite = object->Get<UISprite>()) {
        if (!spriteName.empty()) sprite->spriteName = spriteName;
        if (atlas) sprite->atlas = atlas;
    }
    if (hide) object->Active(false);
}

void AtlasSwitcher::OnStarted() {
    const std::vector<Adaptation>* layout = nullptr;
    if (uiRoot->manualHeight == SMALL_HEIGHT && Device::ScreenHeight() <= MIDDLE_HEIGHT)
        layout = &layout640;
    else if (uiRoot->manualHeight == Const::DESIGN_HEIGHT && Instant::aspectRatioRev() > WIDER_THAN_TABLETS)
        layout = &layout768Wide;
    else if (uiRoot->manualHeight == Const::DESIGN_HEIGHT && Instant::IsHD())
        layout = &layout768Tablet;
    else if (uiRoot->manualHeight == MIDDLE_HEIGHT)
        layout = &layout750;
    if (!layout) return;
    for (const Adaptation& adaptation : *layout) adaptation.Apply();
}

void UIGameAdaptPhone::OnStarted() {
    const ZemHelper::PhoneType phone = ZemHelper::GetPhoneType();
    if (phone != ZemHelper::PhoneType::Phone640 && phone != ZemHelper::PhoneType::Phone750) return;
    for (const Adaptation& adaptation : affectedObjects) adaptation.Apply();
}

void ResolutionDependentLabel::OnEnabled() {
    for (const FontInfo& settings : fontSettings) {
        if (settings.respondHeight < Device::ScreenHeight()) continue;
        if (settings.font != UIFont::None) CurrentLabel()->font = settings.font;
        if (settings.fontPos != vec3(0)) object->LocalPosition(settings.fontPos);
        return object->LocalScale({settings.fontSize, settings.fontSize, 1});
    }
}

void ResolutionDependentPos::OnStarted() {
    if (useStart) Repos();
}
void ResolutionDependentPos::OnEnabled() {
    if (!useStart) CallLater(&ResolutionDependentPos::Repos, SETTLES);
}
void ResolutionDependentPos::Repos() {
    if (dragPanel) dragPanel->RestrictWithinBounds(true);
    switch (ZemHelper::GetPhoneType()) {
        case ZemHelper::PhoneType::Tablet768:
            return object->LocalPosition(pos768);
        case ZemHelper::PhoneType::Phone640:
            return object->LocalPosition(pos640);
        default:
            return object->LocalPosition(pos1080);
    }
}

void ResolutionDependentUIPanel::OnStarted() {
    const bool isMiddle = Device::ScreenHeight() == MIDDLE_HEIGHT;
    if (isMiddle)
        uiPanel->clipRange = panelClipRange750;
    else if (uiRoot->manualHeight == SMALL_HEIGHT)
        uiPanel->clipRange = panelClipRange640;
}

void ScaleBasedOnScreenWidth::OnEnabled() {
    const auto width = static_cast<float>(Device::ScreenWidth()), height = static_cast<float>(Device::ScreenHeight());
    if (!firstHeight) firstHeight = object->Position().y;
    Helper::reposLocalY(object, *firstHeight - LOWERED_BY_A_PIXEL * height);
    object->LocalScale({WIDTH_OF_A_PIXEL * width, HEIGHT_OF_A_PIXEL * height, 1});
}
