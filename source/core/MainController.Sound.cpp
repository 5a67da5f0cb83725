#include "core/MainController.h"
#include "engine/data/Preferences.h"
#include "engine/sound/Sound.h"

namespace {
constexpr const char* MUSIC_SWITCH = "Zem_CanPlayMusic";
constexpr const char* EFFECT_SWITCH = "Zem_CanPlaySFX";
constexpr int ON = 0, OFF = 1;
constexpr float MUSIC_VOLUME_FADE_SECONDS = 1;
}  // namespace

void MainController::ReadSoundSwitches() {
    _canPlayMusic = GetPrefs_Bool(MUSIC_SWITCH, ON);
    _canPlaySoundEffect = GetPrefs_Bool(EFFECT_SWITCH, ON);
}

bool MainController::GetPrefs_Bool(const std::string& key, int defaultValue) {
    if (!Preferences::Has(key)) Preferences::Int(key, defaultValue);
    return Preferences::Int(key) == ON;
}

void MainController::PlayAudio_SoundEffect(const std::string& audioName, float delaySeconds, float volume) {
    if (!mainController || mainController->areEffectsMuted || !mainController->_canPlaySoundEffect) return;
    if (delaySeconds > 0)
        mainController->Start(mainController->PlayLater(audioName, delaySeconds, volume));
    else
        Sound::Play(audioName, volume, /*delaySeconds=*/0, /*startPosition=*/-delaySeconds);
}

Sequence MainController::PlayLater(std::string audioName, float delaySeconds, float volume) {
    co_await Seconds(delaySeconds);
    Sound::Play(audioName, volume);
}

void MainController::GenericTapSFX(int soundIndex) {
    PlayAudio_SoundEffect("SFX_Tap_Generic_" + std::to_string(soundIndex));
}

/// Fades out the current piece of music, then plays this one. Does nothing if this one is playing already.
void MainController::PlayAudio_Music(const std::string& audioName, float previousFadeOutSeconds) {
    if (!mainController || audioName.empty()) return;

    // Remember the piece. If music is switched off now, the piece starts when the player switches music on. It then
    // starts at its beginning.
    mainController->currentMusic = audioName;
    mainController->lastMusicStopTime = 0;

    const bool isMusicSwitchedOff = !mainController->_canPlayMusic;
    if (isMusicSwitchedOff) return Sound::StopMusic();  // makes sure that no music is heard
    if (!Sound::IsPlaying(audioName)) Sound::PlayMusic(audioName, /*volume=*/1, previousFadeOutSeconds);
}

/// Fades out the current piece of music for good, while `StopMusic` only pauses it.
void MainController::StopAudio_Music(float fadeOutSeconds) {
    if (!mainController) return;
    const std::string& currentName = mainController->currentMusic;
    Sound::StopMusic(!currentName.empty() && Sound::IsPlaying(currentName) ? fadeOutSeconds : 0);
    mainController->lastMusicStopTime = 0;
    mainController->currentMusic.clear();
}

bool MainController::CanPlayMusic() { return !mainController || mainController->_canPlayMusic; }
/// Switches music on or off, and stores this in the preferences. Switched on again, the current piece continues where
/// it was stopped.
void MainController::CanPlayMusic(bool canPlay) {
    if (!mainController) return;
    mainController->_canPlayMusic = canPlay;
    if (canPlay)
        mainController->PlayMusic();
    else
        mainController->StopMusic();
    Preferences::Int(MUSIC_SWITCH, canPlay ? ON : OFF);
}

bool MainController::CanPlaySoundEffect() { return !mainController || mainController->_canPlaySoundEffect; }
void MainController::CanPlaySoundEffect(bool canPlay) {
    if (!mainController) return;
    mainController->_canPlaySoundEffect = canPlay;
    Preferences::Int(EFFECT_SWITCH, canPlay ? ON : OFF);
}

void MainController::MuteEffects(bool shouldMute) {
    if (mainController) mainController->areEffectsMuted = shouldMute;
}

void MainController::PlayMusic() {
    if (!currentMusic.empty()) Sound::PlayMusic(currentMusic, /*volume=*/1, /*delaySeconds=*/0, lastMusicStopTime);
}

void MainController::StopMusic() {
    if (!Sound::Music().empty()) lastMusicStopTime = Sound::MusicPosition();
    Sound::StopMusic();
}

// Every piece is played at volume 1, so 1 is the volume to return to. The current volume may belong to a fade.
void MainController::VolumeCrossFadeTo(float volume) { Sound::FadeMusic(volume, MUSIC_VOLUME_FADE_SECONDS); }
void MainController::VolumeCrossFadeBack() { VolumeCrossFadeTo(1); }
