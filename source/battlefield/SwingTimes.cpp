#include "battlefield/SwingTimes.h"

#include <utility>

#include "engine/draw/Animator.h"
#include "records/AnimFramePreset.h"

SwingTimes::SwingTimes(std::vector<float> its, float length) : hits(std::move(its)), rest(length) {
    for (const float wait : hits) rest -= wait;
}

std::vector<float> SwingTimes::Hits(const AnimatedSprite* figure, const AnimFramePreset* preset, float factor) {
    std::vector<float> hits;
    const Clip* clip = figure && preset ? figure->FindClip(preset->animName) : nullptr;
    if (!clip) return hits;
    const float frame = clip->Length() / static_cast<float>(clip->frames.size()) * factor;
    for (const int frames : preset->framePresets) {
        hits.push_back(static_cast<float>(frames) * frame);
        if (preset->displayHitEffectOnce) break;
    }
    return hits;
}
