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
    // Icons are drawn for a unit that looks right. If the unit looks left, its icon must be mirrored.
    const bool unitLooksLeft = !std::signbit(figure->Scale().x);  // figures are drawn looking left
    const bool isIconMirrored = std::signbit(icon->Scale().x);    // a negative width mirrors a picture
    if (isIconMirrored == unitLooksLeft) return;

    // The icon is in the middle of the head, where x is 0. If it were beside the head, it would now change sides.
    const float distanceFromMiddle = std::abs(icon->object->LocalPosition().x);
    Helper::reposLocalX(icon->object, unitLooksLeft ? distanceFromMiddle : -distanceFromMiddle);
    const float iconWidth = std::abs(icon->Scale().x);
    Helper::rescaleX(icon.Get(), unitLooksLeft ? -iconWidth : iconWidth);
}
