#pragma once

#include "engine/draw/Drawable.h"

class Sprite;

/// Draws a sprite a second time, half transparent and with a sorting order of its own. So a character can still be seen
/// behind a crowd.
class ShineThrough : public Drawable {
public:
    void Draw(Canvas& canvas, const View& view) override;

private:
    Ref<Sprite> sprite;
    float strength = 0.5f;
    DESCRIBE(ShineThrough, (Drawable), sprite, strength)
};
