#pragma once

#include "engine/Engine.h"

class Sprite;

/// Gives a sprite the transparency of another one. While the other one shows no picture, the sprite is invisible.
class SpriteFollowAlpha : public Behaviour {
public:
    void OnCreated() override;
    void OnEnabled() override { OnFrame(); }
    void OnFrame() override;

private:
    void OnPictureChanged(Sprite*) { OnFrame(); }

    Ref<Sprite> leadSprite, thisSprite;
    DESCRIBE(SpriteFollowAlpha, (), leadSprite, thisSprite)
};
