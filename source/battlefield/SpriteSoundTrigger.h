#pragma once

#include <string>
#include <vector>

#include "engine/Engine.h"

class AnimatedSprite;
struct Clip;

/// Plays sounds at frames of a figure's clips.
class SpriteSoundTrigger : public Behaviour {
public:
    struct SoundTrigger {
        std::string animName;     // empty: in every clip
        std::string triggerName;  // the frame's event
        std::string soundClip;
        DESCRIBE(SoundTrigger, (), animName, triggerName, soundClip)
    };

    void OnEnabled() override;
    void OnDisabled() override;

private:
    void OnFrameEvent(AnimatedSprite* sprite, const Clip* clip, int frame);

    Ref<AnimatedSprite> spriteAnimator;  // none: that of its object
    std::vector<SoundTrigger> soundTriggers;
    DESCRIBE(SpriteSoundTrigger, (), spriteAnimator, soundTriggers)
};
