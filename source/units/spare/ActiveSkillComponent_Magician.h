#pragma once

#include <string>

#include "engine/Engine.h"

class AnimatedSprite;

/// Plays a skill's effect in two layers. The upper one is drawn just behind the unit, and the lower one on the ground.
class ActiveSkillComponent_Magician : public Behaviour {
public:
    Ref<AnimatedSprite> topSprite, bottomSprite;
    std::string skillAnimTop, skillAnimBottom;

    /// Plays the skill's effect: the part behind the unit at once, and the part on the ground after
    /// `playBottomAnimDelay` seconds.
    void UseSkill(float playBottomAnimDelay);

    void OnCreated() override;

private:
    Sequence ShowLayer(Ref<AnimatedSprite> sprite, std::string clip, float delay);

    DESCRIBE(ActiveSkillComponent_Magician, (), topSprite, bottomSprite, skillAnimTop, skillAnimBottom, UseSkill)
};
