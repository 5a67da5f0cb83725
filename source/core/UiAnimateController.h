#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/CachedTransformObject.h"

class UISprite;

/// Pictures of an atlas that are shown one after the other.
struct UiSpriteAnim {
    struct PlaySoundOnFrame {
        int frame = 0;
        std::string sound;
        DESCRIBE(PlaySoundOnFrame, (), frame, sound)
    };
    /// What goes with a frame, for whoever asks.
    struct FrameFeature {
        int frame = 0;
        std::string sound;
        vec3 offset{0};
        DESCRIBE(FrameFeature, (), frame, sound, offset)
    };

    std::string name;
    std::vector<std::string> frames;
    // Or, in place of `frames`, numbered ones: "star_" from 0 up to, but without, 13.
    bool useAutoFrame = false;
    std::string framePrefix;
    int frameStart = 0, frameCount = 0;
    float fps = 0;
    int idleFrame = 0;  // the one that shows when nothing moves
    // How much larger than its picture the sprite is on the different screens; 0 leaves it alone.
    float resizeOnChange = 0, resizeOnChangeHD = 0, resizeOnChangePhone6 = 0;
    std::vector<PlaySoundOnFrame> playSoundOnFrames;
    std::vector<FrameFeature> frameFeatures, frameFeatures6;  // the latter for screens of 750 lines
    DESCRIBE(UiSpriteAnim, (), name, frames, useAutoFrame, framePrefix, frameStart, frameCount, fps, idleFrame,
             resizeOnChange, resizeOnChangeHD, resizeOnChangePhone6, playSoundOnFrames, frameFeatures, frameFeatures6)

    float time = 0, singleTime = 0;  // seconds, of all frames and of one

    void Prepare();
    /// None if the frame is silent.
    const PlaySoundOnFrame* GetSoundOnFrame(int frame) const;
    /// None if the frame has nothing to say.
    const FrameFeature* GetFrameFeat(int frame, bool isPhone6) const;
};

/// Plays animations on the sprite of the same object. Between two pictures it does nothing at all.
class UiAnimateController : public CachedTransformObject {
public:
    /// The first animation.
    void Play(bool loop);
    /// Answers the seconds that it is going to last; 0 if there is no such animation.
    float Play(std::string_view name, bool loop) { return Play(name, 0, loop); }
    float Play(std::string_view name, int startIndex, bool loop);
    /// The first animation once; then the sprite is switched off.
    void PlayAndHideOnEnd();
    void Stop();
    /// Shows an animation's still picture.
    void Idle(std::string_view name);

    const UiSpriteAnim* GetAnim(std::string_view name) const;
    const std::vector<UiSpriteAnim>& Anims() const { return anims; }
    bool IsPlaying() const { return _isPlaying; }
    /// Of the current animation; 0 without one.
    float time() const { return CurrentAnim() ? CurrentAnim()->time : 0; }
    float singleTime() const { return CurrentAnim() ? CurrentAnim()->singleTime : 0; }
    UISprite* Sprite();

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    static constexpr int NONE = -1;

    int Find(std::string_view name) const;
    const UiSpriteAnim* CurrentAnim() const { return currentAnim == NONE ? nullptr : &anims[currentAnim]; }
    void Begin(int anim, int startIndex, bool loop);
    void ShowNextFrame();

    std::vector<UiSpriteAnim> anims;
    bool playOnAwake = false;
    bool loop = false;

    int currentAnim = NONE;  // its place in `anims`
    int index = NONE;        // the frame that shows
    float nextFrameAt = 0;
    bool _isLoop = false;
    bool _isPlaying = false;
    bool disableSpriteOnEnd = false;
    Ref<UISprite> _sprite;

    DESCRIBE(UiAnimateController, (CachedTransformObject), anims, playOnAwake, loop, index, _isPlaying, Stop,
             PlayAndHideOnEnd)
};
