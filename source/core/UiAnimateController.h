#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/CachedTransformObject.h"

class UISprite;

/// An animation: images of an atlas that are shown one after the other.
struct UiSpriteAnim {
    struct PlaySoundOnFrame {
        int frame = 0;
        std::string sound;
        DESCRIBE(PlaySoundOnFrame, (), frame, sound)
    };
    /// Extra data for a frame. Nothing uses it yet.
    struct FrameFeature {
        int frame = 0;
        std::string sound;
        vec3 offset{0};
        DESCRIBE(FrameFeature, (), frame, sound, offset)
    };

    std::string name;
    std::vector<std::string> frames;
    // With `useAutoFrame`, the frames are the images whose numbers go from `frameStart` to below `frameCount`: "star_2"
    // to "star_12" for 2 and 13.
    bool useAutoFrame = false;
    std::string framePrefix;
    int frameStart = 0, frameCount = 0;
    float fps = 0;
    int idleFrame = 0;  // index of the frame that is shown while the animation does not play
    // The sprite gets the size of each new image, times one of these factors: `resizeOnChangeHD` on screens with a
    // width of 1024 pixels and for high-resolution art, `resizeOnChange` on all others. 0 counts as 1.
    // `resizeOnChangePhone6` is for small phones, but no screen counts as such a phone now.
    float resizeOnChange = 0, resizeOnChangeHD = 0, resizeOnChangePhone6 = 0;
    std::vector<PlaySoundOnFrame> playSoundOnFrames;
    std::vector<FrameFeature> frameFeatures;
    std::vector<FrameFeature> frameFeatures6;  // replaces `frameFeatures` on screens that are 750 pixels high
    DESCRIBE(UiSpriteAnim, (), name, frames, useAutoFrame, framePrefix, frameStart, frameCount, fps, idleFrame,
             resizeOnChange, resizeOnChangeHD, resizeOnChangePhone6, playSoundOnFrames, frameFeatures, frameFeatures6)

    float time = 0;        // duration of the whole animation, in seconds
    float singleTime = 0;  // duration of a single frame, in seconds

    /// Calculates `time` and `singleTime`. If `useAutoFrame` is true, also fills `frames` with the numbered images.
    void Prepare();
    /// Returns null if the frame has no sound.
    const PlaySoundOnFrame* GetSoundOnFrame(int frame) const;
    /// Returns null if the frame has no extra data.
    const FrameFeature* GetFrameFeat(int frame, bool isPhone6) const;
};

/// Plays animations on the sprite of the same object.
class UiAnimateController : public CachedTransformObject {
public:
    /// Plays the first animation.
    void Play(bool shouldLoop);
    /// Plays an animation and returns the seconds until its end. Returns 0 if there is no such animation.
    float Play(std::string_view name, bool shouldLoop) { return Play(name, 0, shouldLoop); }
    float Play(std::string_view name, int startFrame, bool shouldLoop);
    /// Plays the first animation once, then disables the sprite.
    void PlayAndHideOnEnd();
    void Stop();
    /// Shows a single image of an animation: the frame with the index `idleFrame`.
    void Idle(std::string_view name);

    const UiSpriteAnim* GetAnim(std::string_view name) const;
    const std::vector<UiSpriteAnim>& Anims() const { return anims; }
    bool IsPlaying() const { return _isPlaying; }
    /// Returns the duration of the whole current animation in seconds, or 0 if there is none.
    float time() const { return CurrentAnim() ? CurrentAnim()->time : 0; }
    /// Returns the duration of a single frame of the current animation in seconds, or 0 if there is none.
    float singleTime() const { return CurrentAnim() ? CurrentAnim()->singleTime : 0; }
    UISprite* Sprite();

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    static constexpr int NONE = -1;

    int Find(std::string_view name) const;
    const UiSpriteAnim* CurrentAnim() const { return currentAnim == NONE ? nullptr : &anims[currentAnim]; }
    void StartAnimation(int animIndex, int startFrame, bool shouldLoop);
    void ShowNextFrame();

    std::vector<UiSpriteAnim> anims;
    bool playOnAwake = false;
    bool loop = false;

    int currentAnim = NONE;  // index in `anims`
    int index = NONE;        // index of the frame that is shown
    float nextFrameTime = 0;
    bool _isLoop = false;
    bool _isPlaying = false;
    bool disableSpriteOnEnd = false;
    Ref<UISprite> _sprite;

    DESCRIBE(UiAnimateController, (CachedTransformObject), anims, playOnAwake, loop, index, _isPlaying, Stop,
             PlayAndHideOnEnd)
};
