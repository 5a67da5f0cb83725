#pragma once
#include <filesystem>
#include <string>
#include <vector>

#include "AudioText.h"

namespace bake {

/// One note as it is played. Times are in seconds. `key` is the MIDI key, and `velocity` the loudness from 1 to 127.
struct Note {
    double start, length;
    int key, velocity;
};

/// All notes for one instrument of a song. The comment of each setting begins with its word in a .song file.
struct Part {
    TextLine line;  // the line that describes the part, for error messages
    std::string name, instrument;
    double level = 0.8;       // level: the loudness from 0 to 1
    double pan = 0;           // side: from -1 (left) to 1 (right)
    double reverb = 0.4;      // hall: the amount of reverb from 0 to 1
    double lengthFactor = 1;  // ring: the factor for the length of notes
    double strumDelay = 0;    // strum: seconds between the notes of a chord
    double swell = 0;         // swell: how much long notes grow louder and quieter, from 0 to 1
    int centreKey = 60;       // around: the MIDI key around which chords are played
    std::vector<Note> notes;
};

/// A piece of music, ready to be played. The top of Song.cpp describes the format of its file.
struct Song {
    std::vector<Part> parts;
    double seconds = 0;     // the length
    double loudness = -18;  // as the ear hears it, in LUFS
    bool isLoop = false;
};

/// Reads a .song file. Throws a SourceError if it has a mistake.
Song ReadSong(const std::filesystem::path& file);

}  // namespace bake
