#pragma once

#include "engine/draw/Drawable.h"

class Sprite;

/// Draws a half transparent copy of a sprite. If the copy has a high sorting order, it is drawn in front of other
/// figures, so that the player can still see a character who stands behind them.
class ShineThrough : public Drawable {
public:
    void Draw(Canvas& canvas, const View& view) override;

private:
    Ref<Sprite> sprite;
    float strength = 0.5f;
    DESCRIBE(ShineThrough, (Drawable), sprite, strength)
};
