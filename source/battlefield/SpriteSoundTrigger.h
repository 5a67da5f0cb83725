#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/LastingSound.h"
#include "engine/Engine.h"

class AnimatedSprite;
struct Clip;

/// Plays sounds at certain frames of a figure's clips. If the character dies, the latest sound fades out.
class SpriteSoundTrigger : public Behaviour {
public:
    struct SoundTrigger {
        std::string animName;     // the clip in which the sound plays, or empty for every clip
        std::string triggerName;  // name of the animation event that starts the sound
        std::string soundClip;
        DESCRIBE(SoundTrigger, (), animName, triggerName, soundClip)
    };

    void OnEnabled() override;
    void OnDisabled() override;

private:
    void OnFrameEvent(AnimatedSprite* sprite, const Clip* clip, int frame);
    void OnDead(Object*) { playingSound.reset(); }

    Ref<AnimatedSprite> spriteAnimator;  // if null, the animator of the same object is used
    std::vector<SoundTrigger> soundTriggers;
    std::optional<LastingSound> playingSound;
    DESCRIBE(SpriteSoundTrigger, (), spriteAnimator, soundTriggers)
};
