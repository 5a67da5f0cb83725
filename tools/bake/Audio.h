#pragma once
#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

namespace bake {

constexpr int SAMPLE_RATE = 44100;
constexpr double PI = 3.141592653589793;

/// Chance that falls alike on every machine, fast enough for noise.
class Chance {
public:
    explicit Chance(const std::string& seed);
    /// From 0 to 1.
    double Next();
    /// From -1 to 1.
    double Noise() { return 2 * Next() - 1; }

private:
    std::uint64_t state;
};

/// One channel of sound; full scale is 1.
using Wave = std::vector<double>;

/// Sound for two ears.
struct Sound {
    Wave left, right;

    explicit Sound(std::size_t length = 0) : left(length), right(length) {}
    std::size_t Length() const { return left.size(); }
    void Resize(std::size_t length);
};

inline std::size_t Samples(double seconds) { return seconds > 0 ? std::size_t(seconds * SAMPLE_RATE + 0.5) : 0; }

/// How loud people find it, in LUFS (ITU-R BS.1770). Silence is -100.
/// A piece of music counts by all that is not quiet in it, an effect by its loudest 0.2 seconds, in which an ear adds
/// up.
double LoudnessOfPiece(const Sound& sound);
double LoudnessOfEffect(const Sound& sound);

/// Makes it louder by so many decibels; what would come near full scale is rounded off, so nothing ever clips.
void Amplify(Sound& sound, double decibels);

/// Cuts the silence at the end off and lets what is left die away.
void TrimEnd(Sound& sound);

/// Takes away the rumble below hearing, and with it any offset from zero.
void RemoveRumble(Sound& sound);

/// Lifts everything above a pitch by so many decibels.
void Brighten(Sound& sound, double hertz, double decibels);

/// Writes Ogg Vorbis; the same sound gives the same bytes.
void SaveOgg(const Sound& sound, const std::filesystem::path& file);

}  // namespace bake
