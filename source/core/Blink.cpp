/*
 * Switches a sprite between its starting name and that name plus "_blink", whenever the time set
 * by the previous switch has come.
 */
#include "core/Blink.h"

#include "engine/interface/UISprite.h"

DESCRIBED_BEHAVIOUR(Blink);

namespace {
constexpr float EYES_CLOSED_SECONDS = 0.12f, MIN_EYES_OPEN_SECONDS = 3, MAX_EYES_OPEN_SECONDS = 5;
}

void Blink::OnStarted() {
    sprite = object->Get<UISprite>();
    if (sprite) openEyesSprite = sprite->spriteName;
    // The wait before the first blink can be near 0, so characters that start together rarely
    // blink in step.
    nextChangeTime = Time::Now() + Chance::Between(0, MAX_EYES_OPEN_SECONDS);
}

void Blink::OnFrame() {
    if (!sprite || Time::Now() < nextChangeTime) return;
    areEyesClosed = !areEyesClosed;
    sprite->spriteName = areEyesClosed ? openEyesSprite + "_blink" : openEyesSprite;
    nextChangeTime = Time::Now() + (areEyesClosed ? EYES_CLOSED_SECONDS
                                                  : Chance::Between(MIN_EYES_OPEN_SECONDS, MAX_EYES_OPEN_SECONDS));
}
