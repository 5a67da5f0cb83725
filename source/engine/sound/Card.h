#pragma once

#include <filesystem>
#include <memory>

/// The sound card. Files are read and decoded in the background: a cue that was not heard lately begins a frame later,
/// and no frame waits for it. Every sound that it plays has a ticket.
class Card {
public:
    /// None if there is no card to be had.
    static std::unique_ptr<Card> Open();
    ~Card();

    int Play(const std::filesystem::path& file, float from, float volume);
    /// Goes round and round; takes the place of the music before.
    int PlayMusic(const std::filesystem::path& file, float from, float volume);
    void Volume(int ticket, float volume);
    void Pause(int ticket, bool paused);
    void Stop(int ticket);
    /// Once a frame: begins what has been read meanwhile.
    void Follow();

private:
    struct Works;
    explicit Card(std::unique_ptr<Works> works);
    std::unique_ptr<Works> works_;
};
