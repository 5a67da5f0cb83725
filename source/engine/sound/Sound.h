#pragma once

#include <cstddef>
#include <string>
#include <string_view>

struct Surroundings;

/// Sounds by name and one channel for music. A cue is the file `Sounds/<Cue>.ogg`, a piece of music
/// `Music/<Name>.ogg`. Further takes of a cue, `<Cue>~2.ogg` and so on, are heard in turn. What plays and where the
/// music stands follows the engine's clock, so that a player, a test without a sound card and a scenario that outruns
/// every clock hear the same. A pause of the game's time stops nothing.
namespace Sound {

void Open(const Surroundings& surroundings);
void Close();
/// Once a frame: delays, fades and endings move on.
void Follow();
/// The system has taken it away. Until it is back everything plays on unheard.
void LoseCard();

// ---- cues
/// An unknown cue is logged once and plays nothing; an empty name plays nothing.
void Play(std::string_view cue, float volume = 1, float delay = 0, float startTime = 0);
/// Is there such a cue? Without baked content every name counts as a cue of one second.
bool IsKnown(std::string_view cue);
/// Seconds; 0 for an unknown cue.
float Length(std::string_view cue);
/// Is the cue, or the piece of music, to be heard or about to be? What fades out counts as gone.
bool IsPlaying(std::string_view name);
/// Makes what plays under that name louder or quieter.
void Volume(std::string_view name, float volume);
void Stop(std::string_view cue, float fadeOut = 0);
/// Only the one that began after so many, see `Played`.
void StopOne(std::string_view cue, std::size_t before, float fadeOut = 0);
void StopAll(float fadeOut = 0);

// ---- music: it goes round and round until it is stopped or another piece takes its place
/// What played before fades out during the delay.
void PlayMusic(std::string_view name, float volume = 1, float delay = 0, float startTime = 0);
void StopMusic(float fadeOut = 0);
void PauseMusic();
void ResumeMusic();
/// The piece that plays; empty for none.
std::string Music();
/// Seconds from the piece's beginning.
float MusicPosition();
float MusicVolume();
void MusicVolume(float volume);
/// Brings the music to a volume over some seconds.
void FadeMusic(float volume, float seconds);

// ---- everything together, music included
void PauseAll();
void ResumeAll();
float Volume();
void Volume(float volume);
/// Whether anybody listens: off is silence, though everything plays on.
bool Listening();
void Listening(bool listening);

// ---- what has been played, for tests and scenarios
/// How many cues and pieces have begun since the start.
std::size_t Played();
/// Has it begun since the given count?
bool HasPlayed(std::string_view name, std::size_t since = 0);

}  // namespace Sound
