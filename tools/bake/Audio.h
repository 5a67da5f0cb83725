#pragma once
#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

namespace bake {

constexpr int SAMPLE_RATE = 44100;
constexpr double PI = 3.141592653589793;

/// A random number generator. The same seed gives the same numbers on every machine. Fast enough to generate noise.
class RandomGenerator {
public:
    explicit RandomGenerator(const std::string& seed);
    /// Returns a number from 0 to 1, but never 1 itself.
    double Next();
    /// Returns a number from -1 to 1.
    double Noise() { return 2 * Next() - 1; }

private:
    std::uint64_t state;
};

/// The samples of one channel. Full scale is 1.
using Waveform = std::vector<double>;

/// A stereo sound.
struct Sound {
    Waveform left, right;

    explicit Sound(std::size_t length = 0) : left(length), right(length) {}
    std::size_t Length() const { return left.size(); }
    void Resize(std::size_t length);
};

/// Returns the number of samples for this time.
inline std::size_t SampleCount(double seconds) { return seconds > 0 ? std::size_t(seconds * SAMPLE_RATE + 0.5) : 0; }

/// Return how loud a sound seems to the ear, in LUFS: decibels relative to full scale, as ITU-R BS.1770 defines them.
/// Silence is -100. For music this is the mean loudness without quiet parts. For a sound effect it is the loudness of
/// the loudest 0.2 seconds, because the ear judges loudness over about this time.
double MusicLoudness(const Sound& sound);
double EffectLoudness(const Sound& sound);

/// Makes the sound louder by this number of decibels. Compresses loud peaks, so that the sound never clips.
void Amplify(Sound& sound, double decibels);

/// Removes the silence at the end, and fades the sound out.
void TrimSilentEnd(Sound& sound);

/// Removes frequencies below 30 Hz, which are hardly audible, and any constant offset.
void RemoveRumble(Sound& sound);

/// Raises all frequencies above `hertz` by this number of decibels.
void RaiseHighFrequencies(Sound& sound, double hertz, double decibels);

/// Writes an Ogg Vorbis file. The same sound always gives the same bytes.
void SaveOgg(const Sound& sound, const std::filesystem::path& file);

}  // namespace bake
