#pragma once

#include <filesystem>
#include <memory>

/// The sound card. A thread of its own reads and decodes the files, so no frame waits for them. A sound that is not in
/// memory starts in a later frame. Every playing sound is identified by a ticket.
class SoundCard {
public:
    /// Returns null if there is no usable sound card.
    static std::unique_ptr<SoundCard> Open();
    ~SoundCard();

    /// Plays a sound. Leaves out its first `startPosition` seconds. Returns its ticket.
    int Play(const std::filesystem::path& file, float startPosition, float volume);
    /// Plays music in a loop. It replaces the current music.
    int PlayMusic(const std::filesystem::path& file, float startPosition, float volume);
    void Volume(int handle, float volume);
    void Pause(int handle, bool isPaused);
    void Stop(int handle);
    /// Starts the sounds whose files have been read meanwhile. Called once a frame.
    void StartLoadedSounds();

private:
    struct State;
    explicit SoundCard(std::unique_ptr<State> state);
    std::unique_ptr<State> state_;
};
