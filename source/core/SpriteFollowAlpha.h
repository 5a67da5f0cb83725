#pragma once

#include "engine/Engine.h"

class Sprite;

/// Makes one sprite as transparent as another. While that one shows no picture, neither can be seen.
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
