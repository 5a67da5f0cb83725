#include "core/LastingSound.h"

#include "core/MainController.h"
#include "engine/sound/Sound.h"

namespace {
constexpr float SOUND_FADES = 0.2f;
}

LastingSound::LastingSound(const std::string& name) : since(Sound::StartedCount()) {
    MainController::PlayAudio_SoundEffect(name);
    if (Sound::StartedCount() > since) cue = name;
}

void LastingSound::End() {
    if (!cue.empty()) Sound::StopPlayback(cue, since, SOUND_FADES);
    cue.clear();
}
