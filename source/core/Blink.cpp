#include "core/Blink.h"

#include "engine/interface/UISprite.h"

DESCRIBED_BEHAVIOUR(Blink);

namespace {
constexpr float SHUT = 0.12f, LEAST_OPEN = 3, MOST_OPEN = 5;
}

void Blink::OnStarted() {
    sprite = object->Get<UISprite>();
    if (sprite) awake = sprite->spriteName;
    changesAt = Time::Now() + Chance::Between(0, MOST_OPEN);
}

void Blink::OnFrame() {
    if (!sprite || Time::Now() < changesAt) return;
    isShut = !isShut;
    sprite->spriteName = isShut ? awake + "_blink" : awake;
    changesAt = Time::Now() + (isShut ? SHUT : Chance::Between(LEAST_OPEN, MOST_OPEN));
}
