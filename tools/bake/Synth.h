#pragma once
#include <string>
#include <vector>

#include "Audio.h"

namespace bake {

/// A value that moves through one or more points during a stroke.
using Glide = std::vector<double>;

enum class Tone {
    Sine,
    Saw,
    Noise,    // white noise
    Crackle,  // single clicks; the pitch is their number per second
    Wood,     // Wood to Skin: objects that are struck
    Chime,
    Glass,
    Steel,
    Skin,
    String,  // a plucked string; uses only the first point of the pitch
    Voice    // a voice that speaks vowels
};

/// One layer of a sound effect: one or more strokes of the same kind. Times are in seconds, pitches in hertz.
struct Layer {
    std::string name;
    Tone tone = Tone::Sine;
    std::vector<Glide> pitches = {{440}};  // the strokes use these pitches in turn

    double startSeconds = 0, strokeInterval = 0.1, strokeCount = 0;  // times: number of strokes; 0: one for each pitch
    double maxRandomDelay = 0;                                       // the longest random delay of a stroke
    double level = 1, strokeLevelFactor = 1,
           pan = 0;  // fade: factor from one stroke to the next; side: -1 is left, 1 is right
    double attack = 0.002, hold = 0, decay = 0.2;

    double modulationRatio = 0,
           modulationDepth = 1;  // frequency modulation: pitch of the second tone as a factor, and its strength
    double vibratoFrequency = 0, vibratoSemitones = 0.3;  // vibrato: swings per second, and their width in semitones
    double tremoloFrequency = 0;                          // tremolo: swings of the loudness per second
    double hoarseness = 0;                                // hoarseness, from 0 to 1
    std::vector<std::size_t> vowels;                      // for Voice: the vowels in their order, as indices in VOWELS
    double formantFactor = 1;  // for Voice: a factor for its resonances; small creatures have 1.3 and more

    Glide lowPass, highPass, bandPass;  // frequencies of the low-pass, high-pass and band-pass filters
    double bandPassQ = 1;               // how narrow the band-pass filter is
};

constexpr char VOWELS[] = "aeiou";

struct Reverb {
    double amount = 0, seconds = 0.4;
};

/// Renders the layers with the reverb of the room. The name seeds the random numbers, so that the same recipe always
/// sounds the same.
Sound Render(const std::vector<Layer>& layers, const Reverb& reverb, const std::string& name);

}  // namespace bake
