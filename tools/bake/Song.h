#pragma once
#include <filesystem>
#include <string>
#include <vector>

#include "AudioText.h"

namespace bake {

/// One note as it is played. Times in seconds, strength from 1 to 127.
struct Note {
    double start, length;
    int key, strength;
};

/// One player with an instrument.
struct Part {
    TextLine line;  // where it is written
    std::string name, instrument;
    double level = 0.8, side = 0, hall = 0.4;  // side: -1 left, 1 right; hall: how much of the room is heard
    double ring = 1;                           // notes sound so many times as long as written
    double strum = 0;                          // seconds from one note of a chord to the next
    double swell = 0;                          // how far long notes grow and fade, 0 to 1
    int around = 60;                           // where chords are laid
    std::vector<Note> notes;
};

/// A piece of music, ready to be played. How it is written stands at the top of Song.cpp.
struct Song {
    std::vector<Part> parts;
    double seconds = 0;
    double loudness = -18;
    bool loops = false;
};

Song ReadSong(const std::filesystem::path& file);

}  // namespace bake
