#include "units/EmotionController.h"

#include <cmath>

#include "core/Helper.h"
#include "core/Instant.h"
#include "engine/draw/Animator.h"
#include "units/PlayerController.h"

DESCRIBED_BEHAVIOUR(EmotionController);

namespace {
constexpr int EMOTION_ICON_ORDER = 4;  // relative to the unit: in front of its figure
}

/// Finds the icon's sprite and hides it. From now on the icon shows the emotions of the unit above it in the hierarchy.
void EmotionController::OnCreated() {
    icon = object->GetBelow<AnimatedSprite>(Inactive::Include);
    Helper::SetInheritSortingOrder(icon, EMOTION_ICON_ORDER);
    Helper::SetActive(icon, false);
    if (PlayerController* unit = object->GetAbove<PlayerController>()) {
        figure = unit->Animator();
        unit->onEmotion.Add(this, &EmotionController::OnEmotion);
    }
}

/// Shows the icon of this emotion. Emotion::None hides the icon.
void EmotionController::OnEmotion(Emotion emotion) {
    if (!icon) return;
    curEmotion = emotion;
    Helper::SetActive(icon, emotion != Emotion::None);
    if (emotion == Emotion::None) return icon->Stop();
    icon->object->LocalPosition({});  // the middle of the unit's head
    icon->Play(ToText(emotion));
    MirrorIconWithFigure();
}

void EmotionController::OnFrame() {
    if (curEmotion != Emotion::None && Instant::FrameCountReached(5)) MirrorIconWithFigure();
}

/// Turns the icon around when the unit has turned around.
void EmotionController::MirrorIconWithFigure() {
    if (!figure) return;
    // Figures are drawn looking left, icons looking right. So exactly one of the two must be mirrored.
    const float figureScaleSign = std::copysign(1.0f, figure->Scale().x);
    const bool isExactlyOneMirrored = std::copysign(1.0f, icon->Scale().x) != figureScaleSign;
    if (isExactlyOneMirrored) return;
    // The icon is in the middle of the head now. If it were beside the head, this would move it to the other side.
    Helper::reposLocalX(icon->object, figureScaleSign * std::abs(icon->object->LocalPosition().x));
    Helper::rescaleX(icon.Get(), -figureScaleSign * std::abs(icon->Scale().x));
}
