/*
 * Draws the sprite once more with its alpha lowered for that call, then restores it: 0.8 at
 * strength 0.5 draws at 0.4.
 */
#include "core/ShineThrough.h"

#include "engine/data/DescribedBehaviour.h"
#include "engine/draw/Sprite.h"

DESCRIBED_BEHAVIOUR(ShineThrough);

void ShineThrough::Draw(Canvas& canvas, const View& view) {
    if (!sprite || !sprite->IsOn()) return;
    const float alpha = sprite->Alpha();
    sprite->Alpha(alpha * strength);
    sprite->Draw(canvas, view);
    sprite->Alpha(alpha);
}
