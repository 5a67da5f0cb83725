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
    std::size_t soundsPlayedBefore;  // number of sounds that had started before this one; identifies the sound
    std::string playingCue;          // name of the sound that `End` stops, or empty
};
