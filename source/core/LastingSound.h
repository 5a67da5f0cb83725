#pragma once

#include <cstddef>
#include <string>

/// A sound that may have to end early. It fades out when this object is destroyed.
class LastingSound {
public:
    explicit LastingSound(const std::string& cue);
    LastingSound(const LastingSound&) = delete;
    LastingSound& operator=(const LastingSound&) = delete;
    ~LastingSound() { End(); }
    void End();
    /// Lets the sound play to its end, even after this object is destroyed.
    void KeepPlaying() { playingCue.clear(); }

private:
    /// How many sounds the game had started before this one. `Sound::StopPlayback` needs this number to stop only this
    /// sound, and not others with the same name.
    std::size_t soundsPlayedBefore;
    std::string playingCue;  // name of the sound; empty if there is nothing for `End` to stop
};
