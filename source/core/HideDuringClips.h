#pragma once

#include <string>
#include <vector>

#include "engine/Engine.h"

class AnimatedSprite;
class Sprite;

/// Hides the sprite on its object while another sprite plays certain clips: for example the shadow of an enemy, while
/// the enemy is under water.
class HideDuringClips : public Behaviour {
public:
    void OnCreated() override;
    void OnFrame() override;

private:
    Ref<AnimatedSprite> sprite;
    std::vector<std::string> clips;
    Ref<Sprite> hiddenSprite;
    DESCRIBE(HideDuringClips, (), sprite, clips)
};
