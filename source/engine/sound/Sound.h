#pragma once

#include <cstddef>
#include <string>
#include <string_view>

struct HostEnvironment;

/// Plays sounds by name, and one piece of music at a time. A cue is a sound from the file `Sounds/<Cue>.ogg`, a piece
/// of music is the file `Music/<Name>.ogg`. A cue may have several recordings, `<Cue>~2.ogg` and so on, which are
/// played in turn. Sounds follow the engine's clock and not the sound card. So the game behaves the same in tests
/// without a sound card and in scenarios that run faster than real time. Sounds continue while the game time is paused.
namespace Sound {

void Open(const HostEnvironment& environment);
void Close();
/// Advances delays, fades and playing times. Called once a frame.
void Update();
/// Called when the system has removed the sound card. All sounds continue silently until the card is back.
void HandleLostCard();

// ---- cues
/// Plays a cue after a delay, beginning at `startPosition` within the cue, both in seconds. Does nothing if the name is
/// empty. If there is no such cue, an error is logged once.
void Play(std::string_view cue, float volume = 1, float delaySeconds = 0, float startPosition = 0);
/// Returns whether there is a cue with this name. In tests that run without any content files, every name is a cue.
bool HasCue(std::string_view cue);
/// Returns the length of a cue in seconds, or 0 if there is no such cue.
float Length(std::string_view cue);
/// Returns whether a cue or a piece of music is playing or waiting for the end of its delay. Sounds that have been
/// stopped and are fading out do not count.
bool IsPlaying(std::string_view name);
/// Sets the volume of all sounds that play under this name.
void Volume(std::string_view name, float volume);
void Stop(std::string_view cue, float fadeOutSeconds = 0);
/// Stops one playback of the cue, and not others of the same name. `startNumber` identifies it: the value that
/// `StartedCount` returned just before this playback started.
void StopPlayback(std::string_view cue, std::size_t startNumber, float fadeOutSeconds = 0);
void StopAll(float fadeOutSeconds = 0);

// ---- music. It repeats until it is stopped or replaced
/// Plays a piece of music. The previous piece fades out during the delay.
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
/// Changes the volume of the music gradually.
void FadeMusic(float volume, float fadeSeconds);

// ---- all sounds, including music
void PauseAll();
void ResumeAll();
float Volume();
void Volume(float volume);
/// Whether the player hears the sounds. If not, they continue silently.
bool Audible();
void Audible(bool isAudible);

// ---- history, for tests and scenarios
/// Returns how many cues and pieces of music have started since the game was opened.
std::size_t StartedCount();
/// Returns whether a sound with this name has started. Leaves out the first `ignoredCount` sounds since the game was
/// opened.
bool HasStarted(std::string_view name, std::size_t ignoredCount = 0);

}  // namespace Sound
