#include "battlefield/SwingTimes.h"

#include <utility>

#include "engine/draw/Animator.h"
#include "records/AnimFramePreset.h"

SwingTimes::SwingTimes(std::vector<float> waits, float clipSeconds)
    : secondsBeforeHits(std::move(waits)), secondsAfterLastHit(clipSeconds) {
    for (const float seconds : secondsBeforeHits) secondsAfterLastHit -= seconds;
}

/// Returns, for each hit of an attack clip, the seconds since the previous hit or the beginning. The preset gives these
/// times in frames of the clip.
std::vector<float> SwingTimes::SecondsBeforeHits(const AnimatedSprite* figure, const AnimFramePreset* preset,
                                                 float durationScale) {
    std::vector<float> secondsBeforeHits;
    const Clip* clip = figure && preset ? figure->FindClip(preset->animName) : nullptr;
    if (!clip) return secondsBeforeHits;
    const float secondsPerFrame = clip->Length() / static_cast<float>(clip->frames.size()) * durationScale;
    for (const int frameCount : preset->framePresets) {
        secondsBeforeHits.push_back(static_cast<float>(frameCount) * secondsPerFrame);
        if (preset->displayHitEffectOnce) break;  // such an attack hits only once
    }
    return secondsBeforeHits;
}
