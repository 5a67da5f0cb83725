#pragma once

#include <cstddef>
#include <string>
#include <string_view>

struct HostEnvironment;

/// Plays sound effects, called cues, and one piece of music at a time. The cue "Bark" is the file `Sounds/Bark.ogg`. It
/// may have more recordings, `Bark~2.ogg` and so on, which are played in turn. Music is in the folder `Music`. Sounds
/// continue while the game time is paused. All functions work in the same way if there is no sound card, as in tests.
namespace Sound {

void Open(const HostEnvironment& environment);
void Close();
/// Starts sounds whose delay is over, changes the volume of fading ones, and removes finished ones. Called once a
/// frame.
void Update();
/// Called when the system has removed the sound card. All sounds continue silently. `Update` looks for a sound card
/// every few seconds. When there is one, music and new cues are audible again.
void HandleLostCard();

// ---- cues
/// Plays a cue, which is a sound effect, after a delay. `volume` is from 0 to 1. `startPosition` is the position in the
/// cue where playing begins, in seconds. Does nothing if the name is empty. Logs an error if there is no such cue.
void Play(std::string_view cue, float volume = 1, float delaySeconds = 0, float startPosition = 0);
/// Whether there is a cue with this name. In tests without content files, every name counts as a cue.
bool HasCue(std::string_view cue);
/// Returns the length of a cue in seconds, or 0 if there is no such cue.
float Length(std::string_view cue);
/// Whether a cue or a piece of music with this name is playing or will start after its delay. Returns false if it has
/// been stopped and is only fading out.
bool IsPlaying(std::string_view name);
/// Sets the volume, from 0 to 1, of all sounds with this name that are playing or waiting for the end of their delay.
/// Later calls of `Play` are not affected.
void Volume(std::string_view name, float volume);
void Stop(std::string_view cue, float fadeOutSeconds = 0);
/// Stops only one playback of a cue, if the same cue is playing several times. `startNumber` tells which one: it is
/// what `StartedCount` returned just before `Play`. This does not work for a cue that was played with a delay.
void StopPlayback(std::string_view cue, std::size_t startNumber, float fadeOutSeconds = 0);
void StopAll(float fadeOutSeconds = 0);

// ---- music. It repeats until it is stopped or replaced
/// Plays a piece of music after a delay, and repeats it. The previous piece fades out during the delay. `volume` is
/// from 0 to 1. `startPosition` is the position in the piece where playing begins, in seconds.
void PlayMusic(std::string_view name, float volume = 1, float delaySeconds = 0, float startPosition = 0);
void StopMusic(float fadeOutSeconds = 0);
void PauseMusic();
void ResumeMusic();
/// Returns the name of the current piece of music, or an empty string.
std::string Music();
/// Returns the position within the current piece of music, in seconds.
float MusicPosition();
float MusicVolume();
void MusicVolume(float volume);
/// Changes the volume of the current music gradually to `volume`, which is from 0 to 1.
void FadeMusic(float volume, float fadeSeconds);

// ---- all sounds, including music
void PauseAll();
void ResumeAll();
float Volume();
void Volume(float volume);
/// Returns false while all sounds are muted, for example because the game is in the background. Muted sounds continue
/// silently.
bool Audible();
void Audible(bool isAudible);

// ---- history
/// Returns how many cues and pieces of music have started since the start of the game.
std::size_t StartedCount();
/// Whether a cue or a piece of music with this name has started. Ignores the first `sinceCount` sounds of the game. To
/// ask only about new sounds, pass an earlier result of `StartedCount`.
bool HasStarted(std::string_view name, std::size_t sinceCount = 0);

}  // namespace Sound
