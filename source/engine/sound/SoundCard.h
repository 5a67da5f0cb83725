#pragma once

#include <filesystem>
#include <memory>

/// Plays sound files through the sound card. A thread of its own reads the files, so that no frame waits for them. A
/// sound whose file is not in memory yet therefore starts a little later. Each playing sound is identified by a number,
/// its handle.
class SoundCard {
public:
    /// Opens the sound card of the system. Returns null if there is none, or if it cannot be used.
    static std::unique_ptr<SoundCard> Open();
    ~SoundCard();

    /// Plays a sound file. `startPosition` is the position in the file where playing begins, in seconds. `volume` is
    /// from 0 to 1. Returns a handle, the number that identifies this sound in the functions below.
    int Play(const std::filesystem::path& file, float startPosition, float volume);
    /// Stops the current music, and plays this file in a loop instead. `startPosition` is in seconds, and `volume` is
    /// from 0 to 1. Returns a handle, the number that identifies the music in the functions below.
    int PlayMusic(const std::filesystem::path& file, float startPosition, float volume);
    void Volume(int handle, float volume);
    void Pause(int handle, bool isPaused);
    void Stop(int handle);
    /// Starts the sounds whose files have been read since the last call. Called once a frame.
    void StartLoadedSounds();

private:
    struct State;
    explicit SoundCard(std::unique_ptr<State> state);
    std::unique_ptr<State> state_;
};
