#include "core/LastingSound.h"

#include "core/MainController.h"
#include "engine/sound/Sound.h"

namespace {
constexpr float SOUND_FADES = 0.2f;
}

LastingSound::LastingSound(const std::string& name) : since(Sound::Played()) {
    MainController::PlayAudio_SoundEffect(name);
    if (Sound::Played() > since) cue = name;
}

void LastingSound::End() {
    if (!cue.empty()) Sound::StopOne(cue, since, SOUND_FADES);
    cue.clear();
}
