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
    Helper::SetInheritSortingOrder(icon, EMOTION_ICON_ORDER);  // in front of the unit's figure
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

/// Turns the icon around when the unit has turned around. Figures are drawn looking left, and icons must be drawn
/// looking right. So always one of the two is mirrored, which means that its x scale is negative.
void EmotionController::MirrorIconWithFigure() {
    if (!figure) return;
    const float figureScaleSign = std::copysign(1.0f, figure->Scale().x);
    const bool hasOppositeSign = std::copysign(1.0f, icon->Scale().x) != figureScaleSign;
    if (hasOppositeSign) return;  // the icon has already been turned
    // Moves an icon beside the head to the other side. At present all icons are in the middle.
    Helper::reposLocalX(icon->object, figureScaleSign * std::abs(icon->object->LocalPosition().x));
    Helper::rescaleX(icon.Get(), -figureScaleSign * std::abs(icon->Scale().x));
}
