#include "core/spare/InterfaceBehaviours.h"

#include "core/Const.h"
#include "core/Helper.h"
#include "engine/device/Device.h"
#include "engine/input/Collider.h"
#include "engine/interface/UILabel.h"
#include "engine/interface/UISprite.h"

DESCRIBED_BEHAVIOUR(FixLocation);
DESCRIBED_BEHAVIOUR(LockLocalPosition);
DESCRIBED_BEHAVIOUR(InitPosition);
DESCRIBED_BEHAVIOUR(UIRescale);
DESCRIBED_BEHAVIOUR(UiFontController);
DESCRIBED_BEHAVIOUR(ChangeSpriteOnPlatform);
DESCRIBED_BEHAVIOUR(DisabledOnAndroid);
DESCRIBED_BEHAVIOUR(ZemPanel);

namespace {
constexpr float SECONDS_BETWEEN_LOCKS = 0.04f;
}

void FixLocation::OnEnabled() { Start(MoveToParent()); }

/// Moves the object to its parent, shows it, and remembers the position, at which `OnFrame` keeps it.
Sequence FixLocation::MoveToParent() {
    co_await EndOfFrame();  // by then, the parent has its position for this frame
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

/// Moves the object back to its fixed position again and again, in case other code has moved it.
void LockLocalPosition::OnEnabled() { CallRepeatedly(&LockLocalPosition::LockPos, 0, SECONDS_BETWEEN_LOCKS); }
void LockLocalPosition::OnDisabled() { CancelCalls(&LockLocalPosition::LockPos); }

/// Scales the picture to the height of the interface's design. Its proportions stay the same.
void UIRescale::OnCreated() {
    const vec3 oldScale = object->LocalScale();
    const float widthPerHeight = oldScale.x / oldScale.y;
    const vec3 newScale(widthPerHeight * Const::DESIGN_HEIGHT, Const::DESIGN_HEIGHT, oldScale.z);
    object->LocalScale(newScale);
    Log::Info("{} - ({}, {}, {})", object->name, newScale.x, newScale.y, newScale.z);  // for authors of layouts
}

void UiFontController::GatherFont() {
    const std::vector<UILabel*> found = object->AllBelow<UILabel>();
    labels.assign(found.begin(), found.end());
}

void ChangeSpriteOnPlatform::OnStarted() { Helper::ChangeSprite(object->Get<UISprite>(), spriteName); }

void DisabledOnAndroid::OnStarted() {
    if (Device::CurrentPlatform() != Device::Platform::Android) return;
    for (const Ref<UISprite>& sprite : sprites) sprite->Enabled(false);
    if (cachedCollider) cachedCollider->Enabled(false);
}
