#include "core/PingPongSprite.h"

#include "core/Helper.h"
#include "core/Instant.h"
#include "engine/interface/UISprite.h"

DESCRIBED_BEHAVIOUR(PingPongSprite);

namespace {
constexpr float PING_PONG_FADE_SECONDS = 0.5f;
}

void PingPongSprite::OnEnabled() {
    currentTweenId =
        Helper::AlphaTween(pingPongSprite, 0, 1, PING_PONG_FADE_SECONDS, Instant::HashEST(TweenType::pingPong));
}

void PingPongSprite::OnDisabled() {
    Tween::Cancel(currentTweenId);
    currentTweenId = Tween::NONE;
    if (pingPongSprite) pingPongSprite->Alpha(0);
}
