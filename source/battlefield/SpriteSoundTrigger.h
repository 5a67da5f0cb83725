#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/LastingSound.h"
#include "engine/Engine.h"

class AnimatedSprite;
struct Clip;

/// Plays sounds at certain frames of a figure's clips. The sound fades out when the character dies.
class SpriteSoundTrigger : public Behaviour {
public:
    struct SoundTrigger {
        std::string animName;     // the clip in which the sound plays; empty: every clip
        std::string triggerName;  // name of the frame event that starts the sound
        std::string soundClip;
        DESCRIBE(SoundTrigger, (), animName, triggerName, soundClip)
    };

    void OnEnabled() override;
    void OnDisabled() override;

private:
    void OnFrameEvent(AnimatedSprite* sprite, const Clip* clip, int frame);
    void OnDead(Object*) { playingSound.reset(); }

    Ref<AnimatedSprite> spriteAnimator;  // null: the animator of the same object
    std::vector<SoundTrigger> soundTriggers;
    std::optional<LastingSound> playingSound;
    DESCRIBE(SpriteSoundTrigger, (), spriteAnimator, soundTriggers)
};
