#include "Audio.h"

#include <vorbis/vorbisenc.h>

#include <algorithm>
#include <cmath>
#include <fstream>
#include <stdexcept>

#include "Hash.h"

namespace bake {
namespace {

/// Louder samples are compressed, so that none exceeds MAX_AMPLITUDE. That leaves headroom for lossy coding and for
/// several sounds at once.
constexpr double COMPRESSION_START = 0.6, MAX_AMPLITUDE = 0.85;
constexpr double MAX_SILENT_AMPLITUDE = 0.0007;  // quieter samples count as silence
constexpr double FADE_OUT_SECONDS = 0.03;
constexpr float VORBIS_QUALITY = 0.4f;    // from -0.1 (smallest file) to 1 (best sound)
constexpr double FLAT_FILTER_Q = 0.7071;  // the highest `q` with which a filter has no resonance

/// A second-order filter. The coefficients have their usual names, and are normalised to a0 = 1.
struct Filter {
    double b0, b1, b2, a1, a2;

    /// Filters one channel of a sound.
    Waveform Run(const Waveform& input) const {
        Waveform filtered(input.size());
        double state1 = 0, state2 = 0;
        for (std::size_t i = 0; i < input.size(); i++) {
            double output = b0 * input[i] + state1;
            state1 = b1 * input[i] - a1 * output + state2;
            state2 = b2 * input[i] - a2 * output;
            filtered[i] = output;
        }
        return filtered;
    }
};

// The next two functions use the usual formulas for digital filters. A higher `q` makes the transition at `hertz`
// steeper.

/// Returns a filter that removes all frequencies below `hertz`.
Filter HighPass(double hertz, double q) {
    double k = std::tan(PI * hertz / SAMPLE_RATE), a0 = 1 + k / q + k * k;
    return {1 / a0, -2 / a0, 1 / a0, 2 * (k * k - 1) / a0, (1 - k / q + k * k) / a0};
}

/// Returns a filter that raises all frequencies above `hertz`.
Filter HighShelf(double hertz, double decibels, double q) {
    double k = std::tan(PI * hertz / SAMPLE_RATE), a0 = 1 + k / q + k * k;
    double gain = std::pow(10, decibels / 20);
    double gainAtHertz = std::pow(gain, 0.4996667741545416);  // about half of `decibels`
    return {(gain + gainAtHertz * k / q + k * k) / a0, 2 * (k * k - gain) / a0,
            (gain - gainAtHertz * k / q + k * k) / a0, 2 * (k * k - 1) / a0, (1 - k / q + k * k) / a0};
}

/// Divides a sound into overlapping stretches of this length. Returns the mean power of each, weighted as the ear hears
/// it.
std::vector<double> StretchPowers(const Sound& sound, double seconds) {
    const std::size_t length = SampleCount(seconds);
    const std::size_t stretchDistance = length / 4;  // from the start of one stretch to the start of the next
    // The weighting of ITU-R BS.1770: high frequencies are raised, very low ones hardly count.
    const Filter highShelf = HighShelf(1681.974450955533, 3.999843853973347, 0.7071752369554196);
    const Filter highPass = HighPass(38.13547087602444, 0.5003270373238773);
    Waveform left = highPass.Run(highShelf.Run(sound.left)), right = highPass.Run(highShelf.Run(sound.right));

    std::vector<double> powers;
    for (std::size_t start = 0; start == 0 || start + length <= left.size(); start += stretchDistance) {
        double sum = 0;
        for (std::size_t i = start; i < std::min(start + length, left.size()); i++) {
            sum += left[i] * left[i] + right[i] * right[i];
        }
        powers.push_back(sum / double(length));
    }
    return powers;
}

/// Returns the loudness of a sound with this mean power. -100 stands for silence.
double ToLufs(double power) { return power > 1e-10 ? -0.691 + 10 * std::log10(power) : -100; }

/// Returns the mean of all powers that are louder than `minLufs`.
double MeanPowerAbove(const std::vector<double>& powers, double minLufs) {
    double sum = 0;
    int count = 0;
    for (double power : powers) {
        if (ToLufs(power) <= minLufs) continue;
        sum += power;
        count++;
    }
    return count ? sum / count : 0;
}

/// Compresses a loud sample. Quiet ones stay as they are.
double Compress(double value) {
    double amplitude = std::abs(value);
    if (amplitude <= COMPRESSION_START) return value;
    constexpr double HEADROOM = MAX_AMPLITUDE - COMPRESSION_START;
    return std::copysign(COMPRESSION_START + HEADROOM * std::tanh((amplitude - COMPRESSION_START) / HEADROOM), value);
}

/// Rounds a sample to 16 bits, because the last digits of a calculation differ between processors.
float RoundTo16Bits(double value) { return float(std::nearbyint(value * 32768) / 32768); }

/// Writes an Ogg Vorbis file. Wraps libvorbis and libogg, which must be set up and cleared in a certain order.
class OggWriter {
public:
    explicit OggWriter(const std::filesystem::path& file) : file(file, std::ios::binary) {
        vorbis_info_init(&info);
        if (vorbis_encode_init_vbr(&info, /*channels=*/2, SAMPLE_RATE, VORBIS_QUALITY))
            throw std::runtime_error("libvorbis does not accept the sample rate or the quality in Audio.cpp");
        vorbis_comment_init(&comment);
        vorbis_analysis_init(&state, &info);
        vorbis_block_init(&state, &block);
        ogg_stream_init(&stream, /*serialno=*/1);  // always the same, so that equal sounds give equal files

        // A file begins with three headers.
        ogg_packet first, second, third;
        vorbis_analysis_headerout(&state, &comment, &first, &second, &third);
        for (auto* packet : {&first, &second, &third}) ogg_stream_packetin(&stream, packet);
        while (ogg_stream_flush(&stream, &page)) WritePage();
    }
    OggWriter(const OggWriter&) = delete;
    ~OggWriter() {
        ogg_stream_clear(&stream);
        vorbis_block_clear(&block);
        vorbis_dsp_clear(&state);
        vorbis_comment_clear(&comment);
        vorbis_info_clear(&info);
    }

    /// Writes `count` samples of a sound. A count of 0 ends the file.
    void Write(const Sound& sound, std::size_t firstSample, std::size_t count) {
        if (count) {
            float** buffer = vorbis_analysis_buffer(&state, int(count));
            for (std::size_t i = 0; i < count; i++) {
                buffer[0][i] = RoundTo16Bits(sound.left[firstSample + i]);
                buffer[1][i] = RoundTo16Bits(sound.right[firstSample + i]);
            }
        }
        vorbis_analysis_wrote(&state, int(count));
        while (vorbis_analysis_blockout(&state, &block) == 1) {
            vorbis_analysis(&block, nullptr);
            vorbis_bitrate_addblock(&block);
            ogg_packet packet;
            while (vorbis_bitrate_flushpacket(&state, &packet)) {
                ogg_stream_packetin(&stream, &packet);
                while (ogg_stream_pageout(&stream, &page)) WritePage();
            }
        }
    }

    /// Returns false if the file could not be written.
    bool Flush() { return bool(file.flush()); }

private:
    void WritePage() {
        file.write(reinterpret_cast<char*>(page.header), page.header_len);
        file.write(reinterpret_cast<char*>(page.body), page.body_len);
    }

    std::ofstream file;
    vorbis_info info;
    vorbis_comment comment;
    vorbis_dsp_state state;
    vorbis_block block;
    ogg_stream_state stream;
    ogg_page page;
};

}  // namespace

RandomGenerator::RandomGenerator(const std::string& seed) : state(HashOf(seed)) {}

/// Calculates the next state with the "xorshift" method, and returns its upper 53 bits as a fraction.
double RandomGenerator::Next() {
    state ^= state << 13;
    state ^= state >> 7;
    state ^= state << 17;
    return double(state >> 11) / double(1ull << 53);
}

void Sound::Resize(std::size_t length) {
    left.resize(length);
    right.resize(length);
}

double MusicLoudness(const Sound& sound) {
    auto powers = StretchPowers(sound, 0.4);
    const double loudnessWithoutSilence = ToLufs(MeanPowerAbove(powers, -70));
    return ToLufs(MeanPowerAbove(powers, loudnessWithoutSilence - 10));
}

double EffectLoudness(const Sound& sound) {
    auto powers = StretchPowers(sound, 0.2);
    return ToLufs(*std::max_element(powers.begin(), powers.end()));
}

void Amplify(Sound& sound, double decibels) {
    double factor = std::pow(10, decibels / 20);
    for (auto* channel : {&sound.left, &sound.right}) {
        for (double& value : *channel) value = Compress(value * factor);
    }
}

/// Removes the silence at the end. Fades out the last audible samples and the first silent ones.
void TrimSilentEnd(Sound& sound) {
    std::size_t end = sound.Length();
    while (end && std::abs(sound.left[end - 1]) < MAX_SILENT_AMPLITUDE &&
           std::abs(sound.right[end - 1]) < MAX_SILENT_AMPLITUDE)
        end--;
    const std::size_t fadeSamples = SampleCount(FADE_OUT_SECONDS);
    sound.Resize(end + fadeSamples);
    for (std::size_t i = 0; i < std::min(2 * fadeSamples, sound.Length()); i++) {
        double fraction = double(i) / double(2 * fadeSamples);     // 0 for the last sample
        double factor = fraction * fraction * (3 - 2 * fraction);  // a smooth curve from 0 to 1
        sound.left[sound.Length() - 1 - i] *= factor;
        sound.right[sound.Length() - 1 - i] *= factor;
    }
}

void RemoveRumble(Sound& sound) {
    const Filter highPass = HighPass(30, FLAT_FILTER_Q);
    sound.left = highPass.Run(sound.left);
    sound.right = highPass.Run(sound.right);
}

void RaiseHighFrequencies(Sound& sound, double hertz, double decibels) {
    const Filter highShelf = HighShelf(hertz, decibels, FLAT_FILTER_Q);
    sound.left = highShelf.Run(sound.left);
    sound.right = highShelf.Run(sound.right);
}

void SaveOgg(const Sound& sound, const std::filesystem::path& file) {
    constexpr std::size_t SAMPLES_PER_WRITE = 4096;
    OggWriter writer(file);
    for (std::size_t firstSample = 0; firstSample < sound.Length(); firstSample += SAMPLES_PER_WRITE) {
        writer.Write(sound, firstSample, std::min(SAMPLES_PER_WRITE, sound.Length() - firstSample));
    }
    writer.Write(sound, 0, 0);  // ends the file
    if (!writer.Flush()) throw std::runtime_error(file.string() + " cannot be written");
}

}  // namespace bake
