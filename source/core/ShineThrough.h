#pragma once

#include "engine/draw/Drawable.h"

class Sprite;

/// Draws a sprite once more, faintly, at its own place in the order: over a crowd, so that somebody in the midst of it
/// is still seen.
class ShineThrough : public Drawable {
public:
    void Draw(Canvas& canvas, const View& view) override;

private:
    Ref<Sprite> sprite;
    float strength = 0.5f;
    DESCRIBE(ShineThrough, (Drawable), sprite, strength)
};
