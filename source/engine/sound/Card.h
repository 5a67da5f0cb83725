#pragma once

#include <filesystem>
#include <memory>

/// The sound card. A thread of its own reads and decodes the files, so no frame waits for them. A sound that is not in
/// memory starts in a later frame. Every playing sound is identified by a ticket.
class Card {
public:
    /// Returns null if there is no usable sound card.
    static std::unique_ptr<Card> Open();
    ~Card();

    /// Plays a sound. Leaves out its first `from` seconds. Returns its ticket.
    int Play(const std::filesystem::path& file, float from, float volume);
    /// Plays music in a loop. It replaces the current music.
    int PlayMusic(const std::filesystem::path& file, float from, float volume);
    void Volume(int ticket, float volume);
    void Pause(int ticket, bool paused);
    void Stop(int ticket);
    /// Starts the sounds whose files have been read meanwhile. Called once a frame.
    void Follow();

private:
    struct Works;
    explicit Card(std::unique_ptr<Works> works);
    std::unique_ptr<Works> works_;
};
