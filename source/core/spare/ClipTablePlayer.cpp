/*
 * Looks up cues by name in a table built from `clipEntries`, and plays them through one shared
 * instance. Without that instance, the static functions do nothing or return false or 0. A
 * repeating sound runs as a sequence, and `loopingCue` remembers its cue for `CurrentlyPlaying`
 * and `Stop`.
 */
#include "core/spare/ClipTablePlayer.h"

#include "engine/sound/Sound.h"

DESCRIBED_BEHAVIOUR(ClipTablePlayer);

void ClipTablePlayer::OnCreated() {
    clipTablePlayer = this;
    // If two entries have the same name, the later one replaces the earlier one.
    for (const ClipEntry& entry : clipEntries)
        if (!entry.name.empty()) clipTable[entry.name] = entry.audioClip;
}

const std::string* ClipTablePlayer::Find(const std::string& clipName) const {
    const auto found = clipTable.find(clipName);
    if (found != clipTable.end()) return &found->second;
    Log::Info("Clip {} not found.", clipName);
    return nullptr;
}

bool ClipTablePlayer::CurrentlyPlaying(const std::string& clipName) {
    if (!HasSound(clipName)) return false;
    // `[]` would add an unknown name to the table, so `HasSound` has to be checked first.
    const std::string& cue = clipTablePlayer->clipTable[clipName];
    return clipTablePlayer->loopingCue == cue && Sound::IsPlaying(cue);
}

bool ClipTablePlayer::HasSound(const std::string& clipName) {
    return clipTablePlayer && clipTablePlayer->clipTable.contains(clipName);
}

/// Plays a sound once, or with `shouldLoop` until `Stop` is called. Only one sound can repeat at a time.
void ClipTablePlayer::PlaySound(const std::string& clipName, bool shouldLoop) {
    if (!clipTablePlayer) return;
    const std::string* cue = clipTablePlayer->Find(clipName);
    if (!cue) return;
    if (!shouldLoop) return Sound::Play(*cue, clipTablePlayer->volume);
    Stop();  // ends the sound that has repeated until now
    clipTablePlayer->loopingCue = *cue;
    clipTablePlayer->Start(clipTablePlayer->PlayRepeatedly(*cue));
}

// Takes the cue by value, because the sequence goes on after `PlaySound` has returned.
Sequence ClipTablePlayer::PlayRepeatedly(std::string cue) {
    while (true) {
        Sound::Play(cue, volume);
        co_await RealSeconds(Sound::Length(cue));
    }
}

float ClipTablePlayer::SoundLength(const std::string& clipName) {
    const std::string* cue = clipTablePlayer ? clipTablePlayer->Find(clipName) : nullptr;
    return cue ? Sound::Length(*cue) : 0;
}

void ClipTablePlayer::Stop() {
    if (!clipTablePlayer) return;
    // The sequence has to end first, or it could start the cue again.
    clipTablePlayer->StopAll();
    Sound::Stop(clipTablePlayer->loopingCue);
    clipTablePlayer->loopingCue.clear();
}
