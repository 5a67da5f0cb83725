#include "core/PingPongSprite.h"

#include "core/Instant.h"
#include "engine/data/DescribedBehaviour.h"
#include "engine/interface/UISprite.h"

DESCRIBED_BEHAVIOUR(PingPongSprite);

namespace {
constexpr float HALF_A_PULSE = 0.5f;
}

void PingPongSprite::OnEnabled() {
    currentTweenId = Tween::Value(
        pingPongSprite->object, 0, 1, HALF_A_PULSE, [sprite = pingPongSprite](float alpha) { sprite->Alpha(alpha); },
        Instant::HashEST(TweenType::pingPong));
}

void PingPongSprite::OnDisabled() {
    Tween::Cancel(currentTweenId);
    currentTweenId = Tween::NONE;
    if (pingPongSprite) pingPongSprite->Alpha(0);
}
