#pragma once

#include "engine/Engine.h"

class Sprite;

/// Makes one sprite as transparent as another.
class SpriteFollowAlpha : public Behaviour {
public:
    void OnEnabled() override { OnFrame(); }
    void OnFrame() override;

private:
    Ref<Sprite> leadSprite, thisSprite;
    DESCRIBE(SpriteFollowAlpha, (), leadSprite, thisSprite)
};
