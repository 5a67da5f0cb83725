/*
 * Compares the count of started sounds before and after the request, so that a cue that started
 * nothing leaves `End` nothing to stop.
 */
#include "core/LastingSound.h"

#include "core/MainController.h"
#include "engine/sound/Sound.h"

namespace {
constexpr float EARLY_END_FADE_SECONDS = 0.2f;
}

LastingSound::LastingSound(const std::string& cue) : soundsPlayedBefore(Sound::StartedCount()) {
    MainController::PlayAudio_SoundEffect(cue);
    if (Sound::StartedCount() > soundsPlayedBefore) playingCue = cue;
}

void LastingSound::End() {
    if (!playingCue.empty()) Sound::StopPlayback(playingCue, soundsPlayedBefore, EARLY_END_FADE_SECONDS);
    // Makes a second call harmless, such as the destructor's after an explicit `End`.
    playingCue.clear();
}
