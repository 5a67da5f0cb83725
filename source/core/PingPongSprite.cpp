#include "core/PingPongSprite.h"

#include "core/Helper.h"
#include "core/Instant.h"
#include "engine/interface/UISprite.h"

DESCRIBED_BEHAVIOUR(PingPongSprite);

namespace {
constexpr float HALF_A_PULSE = 0.5f;
}

void PingPongSprite::OnEnabled() {
    currentTweenId = Helper::AlphaTween(pingPongSprite, 0, 1, HALF_A_PULSE, Instant::HashEST(TweenType::pingPong));
}

void PingPongSprite::OnDisabled() {
    Tween::Cancel(currentTweenId);
    currentTweenId = Tween::NONE;
    if (pingPongSprite) pingPongSprite->Alpha(0);
}
