#pragma once

#include <string>

#include "engine/Engine.h"

class AnimatedSprite;

/// A show in two layers, one over and one under its unit.
class ActiveSkillComponent_Magician : public Behaviour {
public:
    Ref<AnimatedSprite> topSprite, bottomSprite;
    std::string skillAnimTop, skillAnimBottom;

    void UseSkill(float playBottomAnimDelay);

    void OnCreated() override;

private:
    Sequence ShowLayer(Ref<AnimatedSprite> sprite, std::string clip, float delay);

    DESCRIBE(ActiveSkillComponent_Magician, (), topSprite, bottomSprite, skillAnimTop, skillAnimBottom, UseSkill)
};
