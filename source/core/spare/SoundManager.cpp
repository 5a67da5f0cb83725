/*
 * Forwards sound names to `Sound::Play`, and shortens the delay of the two transition sounds.
 */
#include "core/spare/SoundManager.h"

#include <algorithm>

#include "engine/sound/Sound.h"

namespace {
constexpr float SECONDS_BEFORE_PICTURE = 0.5f;  // by which a sound starts before the transition is seen
// A delay of 2 becomes 1.5 seconds. A delay of 0.3 would become -0.2, so it is raised to 0.
void PlayBeforePicture(const char* cue, float delay) {
    Sound::Play(cue, 1, std::max(delay - SECONDS_BEFORE_PICTURE, 0.0f));
}
}  // namespace

SoundManager& SoundManager::GetInstance() {
    static SoundManager instance;
    return instance;
}

void SoundManager::PlayTransition(float delay) { PlayBeforePicture("Transition", delay); }
void SoundManager::PlayTransitionOut(float delay) { PlayBeforePicture("TransitionOut", delay); }
void SoundManager::Play(const std::string& soundClip) { Sound::Play(soundClip); }
