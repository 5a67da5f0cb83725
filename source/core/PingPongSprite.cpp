/*
 * Runs a looping alpha tween on a sprite from enabling until disabling, with `currentTweenId`
 * carrying the handle between the two.
 */
#include "core/PingPongSprite.h"

#include "core/Helper.h"
#include "engine/interface/UISprite.h"
#include "engine/time/Tween.h"

DESCRIBED_BEHAVIOUR(PingPongSprite);

namespace {
constexpr float PING_PONG_FADE_SECONDS = 0.5f;
}

void PingPongSprite::OnEnabled() {
    currentTweenId = Helper::AlphaTween(pingPongSprite, 0, 1, PING_PONG_FADE_SECONDS,
                                        {.loopType = TweenType::pingPong, .isRealTime = true});
}

void PingPongSprite::OnDisabled() {
    Tween::Cancel(currentTweenId);
    currentTweenId = Tween::NONE;
    // The pulse can be cut off at any alpha, so the sprite is hidden explicitly.
    if (pingPongSprite) pingPongSprite->Alpha(0);
}
