#pragma once
#include <string>
#include <vector>

#include "Audio.h"

namespace bake {

/// A frequency in hertz that moves through one or more points during a stroke.
using Glide = std::vector<double>;

enum class Tone {
    Sine,
    Saw,
    Noise,    // white noise
    Crackle,  // single clicks; the pitch is their number per second
    Wood,     // from here to Skin: objects that are struck
    Chime,
    Glass,
    Steel,
    Skin,
    String,  // a plucked string; uses only the first point of the pitch
    Voice    // a voice that speaks vowels
};

/// One layer of a sound effect: one or more strokes, which are single sounds of the same kind. Times are in seconds,
/// pitches in hertz. Each comment begins with the word that sets the member in a recipe.
struct Layer {
    std::string name;
    Tone tone = Tone::Sine;
    std::vector<Glide> pitches = {{440}};  // pitch: the strokes use these pitches in turn

    double startSeconds = 0;       // at: the start of the first stroke
    double strokeInterval = 0.1;   // every: the time from one stroke to the next
    double strokeCount = 0;        // times: the number of strokes; 0 means one for each pitch
    double maxRandomDelay = 0;     // loose: the longest random delay of a stroke
    double level = 1;              // level: the loudness as a factor
    double strokeLevelFactor = 1;  // fade: the factor for the loudness from one stroke to the next
    double pan = 0;                // side: from -1 (left) to 1 (right)
    /// attack, hold, decay: how long a stroke grows louder, keeps its loudness, and fades away.
    double attack = 0.002, hold = 0, decay = 0.2;

    double modulationRatio = 0;       // ratio: if above 0, the frequency of a sine or a struck object is modulated by a
                                      // second tone, whose pitch is higher by this factor
    double modulationDepth = 1;       // bright: the strength of this modulation
    double vibratoFrequency = 0;      // wobble: vibrato, in swings per second
    double vibratoSemitones = 0.3;    // wide: how far the vibrato raises and lowers the pitch, in semitones
    double tremoloFrequency = 0;      // flutter: tremolo, in swings of the loudness per second
    double hoarseness = 0;            // rough: how much the pitch and the loudness tremble, from 0 to 1
    std::vector<std::size_t> vowels;  // vowels: what a voice speaks, as indices in VOWELS
    double formantFactor = 1;  // throat: a factor for the resonances of a voice; small creatures have 1.3 and more

    Glide lowPass;         // low: the frequency of a low-pass filter
    Glide highPass;        // high: the frequency of a high-pass filter
    Glide bandPass;        // band: the frequency of a band-pass filter
    double bandPassQ = 1;  // narrow: the higher, the narrower is the band-pass filter
};

constexpr char VOWELS[] = "aeiou";

/// The reverb of a sound effect: its loudness as a factor, and the seconds until it has faded away.
struct Reverb {
    double amount = 0, seconds = 0.4;
};

/// Renders a sound effect from its layers. `name` seeds the random numbers, so that the same sound effect sounds the
/// same each time.
Sound Render(const std::vector<Layer>& layers, const Reverb& reverb, const std::string& name);

}  // namespace bake
