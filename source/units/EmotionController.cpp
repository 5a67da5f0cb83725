#include "units/EmotionController.h"

#include <cmath>

#include "core/Helper.h"
#include "core/Instant.h"
#include "engine/draw/Animator.h"
#include "units/PlayerController.h"

DESCRIBED_BEHAVIOUR(EmotionController);

void EmotionController::OnCreated() {
    icon = object->GetBelow<AnimatedSprite>(Inactive::Include);
    Helper::SetInheritSortingOrder(icon, 4);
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
    icon->object->LocalPosition({});
    icon->Play(ToText(emotion));
    PlaceIconBesideHead();
}

void EmotionController::OnFrame() {
    if (curEmotion != Emotion::None && Instant::FrameCountReached(5)) PlaceIconBesideHead();
}

/// Moves the icon to the other side of the head when the unit has turned around.
void EmotionController::PlaceIconBesideHead() {
    if (!figure) return;
    const float facingSign = std::copysign(1.0f, figure->Scale().x);
    if (std::copysign(1.0f, icon->Scale().x) != facingSign) return;
    Helper::reposLocalX(icon->object, facingSign * std::abs(icon->object->LocalPosition().x));
    Helper::rescaleX(icon.Get(), -facingSign * std::abs(icon->Scale().x));
}
