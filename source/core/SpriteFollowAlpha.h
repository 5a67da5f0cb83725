#pragma once

#include "engine/Engine.h"

class Sprite;

/// Gives `thisSprite` the transparency of `leadSprite`. While `leadSprite` shows no image, `thisSprite` is invisible.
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
