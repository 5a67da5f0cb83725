#include "core/spare/SoundManager.h"

#include <algorithm>

#include "engine/sound/Sound.h"

namespace {
constexpr float EARLIER = 0.5f;  // seconds by which the sound starts before the picture
void PlayAhead(const char* cue, float delay) { Sound::Play(cue, 1, std::max(delay - EARLIER, 0.0f)); }
}  // namespace

SoundManager& SoundManager::GetInstance() {
    static SoundManager instance;
    return instance;
}

void SoundManager::PlayTransition(float delay) { PlayAhead("Transition", delay); }
void SoundManager::PlayTransitionOut(float delay) { PlayAhead("TransitionOut", delay); }
void SoundManager::Play(const std::string& soundClip) { Sound::Play(soundClip); }
