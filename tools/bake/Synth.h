#pragma once
#include <string>
#include <vector>

#include "Audio.h"

namespace bake {

/// A value that may move through several points while a stroke sounds.
using Glide = std::vector<double>;

enum class Tone {
    Sine,
    Saw,
    Noise,    // a hiss
    Crackle,  // single grains, as many a second as the pitch says
    Wood,     // from here to Skin: things that are struck
    Chime,
    Glass,
    Steel,
    Skin,
    String,  // plucked, at its first pitch
    Voice    // from a throat
};

/// One ingredient of a sound effect: one or more strokes of the same kind. Times in seconds, pitches in hertz.
struct Layer {
    std::string name;
    Tone tone = Tone::Sine;
    std::vector<Glide> pitch = {{440}};  // the strokes take them in turn

    double at = 0, every = 0.1, times = 0;  // times 0: once for each pitch
    double loose = 0;                       // strokes come up to so much late
    double level = 1, fade = 1, side = 0;   // fade: each stroke against the one before; side: -1 left, 1 right
    double attack = 0.002, hold = 0, decay = 0.2;

    double ratio = 0, bright = 1;     // a second tone that bends this one: its pitch against this one's, its strength
    double wobble = 0, wide = 0.3;    // pitch swings so often a second by so many semitones
    double flutter = 0;               // loudness swings so often a second
    double rough = 0;                 // a hoarse throat, a torn edge; 0 to 1
    std::vector<std::size_t> vowels;  // a Voice goes through these, numbers in VOWELS
    double throat = 1;                // its size: small creatures have 1.3 and more

    Glide low, high, band;  // only what lies below, above, around
    double narrow = 1;      // how closely around
};

constexpr char VOWELS[] = "aeiou";

struct Room {
    double part = 0, seconds = 0.4;
};

/// Renders layers and what the room answers. The name feeds chance: the same recipe always sounds the same.
Sound Render(const std::vector<Layer>& layers, const Room& room, const std::string& name);

}  // namespace bake
