#include "core/InterfaceBehaviours.h"

#include <algorithm>

#include "core/Const.h"
#include "core/Helper.h"
#include "engine/device/Device.h"
#include "engine/input/Collider.h"
#include "engine/interface/UIDraggablePanel.h"
#include "engine/interface/UILabel.h"
#include "engine/interface/UIPanel.h"
#include "engine/interface/UISprite.h"
#include "engine/interface/UITexture.h"

DESCRIBED_BEHAVIOUR(FixLocation);
DESCRIBED_BEHAVIOUR(LockLocalPosition);
DESCRIBED_BEHAVIOUR(InitPosition);
DESCRIBED_BEHAVIOUR(UIRescale);
DESCRIBED_BEHAVIOUR(UIScrollBar);
DESCRIBED_BEHAVIOUR(UiFontController);
DESCRIBED_BEHAVIOUR(SamePicture);
DESCRIBED_BEHAVIOUR(ChangeSpriteOnPlatform);
DESCRIBED_BEHAVIOUR(DisabledOnAndroid);
DESCRIBED_BEHAVIOUR(ZemPanel);

namespace {
constexpr float BETWEEN_LOCKS = 0.04f;
}

// ---- places

void FixLocation::OnEnabled() { Start(Fix()); }

Sequence FixLocation::Fix() {
    co_await EndOfFrame();
    if (thisRenderer) thisRenderer->Visible(true);
    object->LocalPosition(vec3(0));
    initPos = object->Position();
}

void FixLocation::OnFrame() {
    if (initPos != vec3(0)) object->Position(initPos);
}

void FixLocation::OnDisabled() {
    if (thisRenderer) thisRenderer->Visible(false);
    initPos = vec3(0);
}

void LockLocalPosition::OnEnabled() { CallRepeatedly(&LockLocalPosition::LockPos, 0, BETWEEN_LOCKS); }
void LockLocalPosition::OnDisabled() { CancelCalls(&LockLocalPosition::LockPos); }

void UIRescale::OnCreated() {
    const vec3 before = object->LocalScale();
    const vec3 now(before.x / before.y * Const::DESIGN_HEIGHT, Const::DESIGN_HEIGHT, before.z);
    object->LocalScale(now);
    Log::Info("{} - ({}, {}, {})", object->name, now.x, now.y, now.z);
}

void UIScrollBar::OnStarted() {
    length = object->LocalScale().y;
    top = object->LocalPosition().y;
}

void UIScrollBar::OnFrame() {
    const float place = list->object->LocalPosition().y;
    if (shownFor == place) return;
    shownFor = place;
    Fit();
}

void UIScrollBar::Fit() {
    const UIPanel* panel = list->object->Get<UIPanel>();
    const Rect all = list->Bounds(), window = panel->clipRange;
    const float soft = panel->softness.y;
    const float part = std::min(1.0f, (window.height - 2 * soft) / all.height);
    const float above = (all.y + all.height - window.y - window.height + soft) / all.height;
    Helper::rescaleY(object, length * part);
    Helper::reposLocalY(object, top - length * std::clamp(above, 0.0f, 1 - part));
}

// ---- words and pictures

void UiFontController::GatherFont() {
    const std::vector<UILabel*> found = object->AllBelow<UILabel>();
    labels.assign(found.begin(), found.end());
}

void SamePicture::OnEnabled() { object->Get<UITexture>()->texture = as->texture; }
void SamePicture::OnDisabled() { object->Get<UITexture>()->texture = nullptr; }

void ChangeSpriteOnPlatform::OnStarted() { Helper::ChangeSprite(object->Get<UISprite>(), spriteName); }

void DisabledOnAndroid::OnStarted() {
    if (Device::Kind() != Device::Platform::Android) return;
    for (const Ref<UISprite>& sprite : sprites) sprite->Enabled(false);
    if (cachedCollider) cachedCollider->Enabled(false);
}
