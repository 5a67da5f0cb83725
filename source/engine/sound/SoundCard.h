#pragma once

#include <filesystem>
#include <memory>

/// Plays sound files through the sound card. A thread of its own reads and decodes the files, so no frame waits for
/// them. A sound that is not in memory yet starts in a later frame. Every playing sound is identified by a handle.
class SoundCard {
public:
    /// Returns null if there is no usable sound card.
    static std::unique_ptr<SoundCard> Open();
    ~SoundCard();

    /// Plays a sound and returns its handle. Begins `startPosition` seconds after the start of the file.
    int Play(const std::filesystem::path& file, float startPosition, float volume);
    /// Plays music in a loop, instead of the current music. Returns its handle.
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
