#include "Audio.h"

#include <vorbis/vorbisenc.h>

#include <algorithm>
#include <cmath>
#include <fstream>
#include <stdexcept>

#include "Hash.h"

namespace bake {
namespace {

constexpr double SOFT_FROM = 0.6, CEILING = 0.85;  // leaves headroom for lossy coding and for several sounds at once
constexpr double INAUDIBLE = 0.0007;
constexpr double LAST_FADE = 0.03;
constexpr float VORBIS_QUALITY = 0.4f;

/// A second-order filter with the coefficients b and a, normalised to a0 = 1.
struct Filter {
    double b0, b1, b2, a1, a2;

    Wave Run(const Wave& wave) const {
        Wave out(wave.size());
        double z1 = 0, z2 = 0;
        for (std::size_t i = 0; i < wave.size(); i++) {
            double y = b0 * wave[i] + z1;
            z1 = b1 * wave[i] - a1 * y + z2;
            z2 = b2 * wave[i] - a2 * y;
            out[i] = y;
        }
        return out;
    }
};

Filter HighPass(double hertz, double q) {
    double k = std::tan(PI * hertz / SAMPLE_RATE), a0 = 1 + k / q + k * k;
    return {1 / a0, -2 / a0, 1 / a0, 2 * (k * k - 1) / a0, (1 - k / q + k * k) / a0};
}

/// Returns a filter that raises all frequencies above `hertz`.
Filter HighShelf(double hertz, double decibels, double q) {
    double k = std::tan(PI * hertz / SAMPLE_RATE), a0 = 1 + k / q + k * k;
    double high = std::pow(10, decibels / 20), band = std::pow(high, 0.4996667741545416);
    return {(high + band * k / q + k * k) / a0, 2 * (k * k - high) / a0, (high - band * k / q + k * k) / a0,
            2 * (k * k - 1) / a0, (1 - k / q + k * k) / a0};
}

/// Returns the mean power of overlapping stretches of this length, weighted like the ear does.
std::vector<double> Stretches(const Sound& sound, double seconds) {
    const std::size_t length = Samples(seconds), step = length / 4;
    // The weighting of ITU-R BS.1770: high frequencies are raised, very low ones hardly count.
    const Filter shelf = HighShelf(1681.974450955533, 3.999843853973347, 0.7071752369554196);
    const Filter cut = HighPass(38.13547087602444, 0.5003270373238773);
    Wave left = cut.Run(shelf.Run(sound.left)), right = cut.Run(shelf.Run(sound.right));

    std::vector<double> powers;
    for (std::size_t from = 0; from == 0 || from + length <= left.size(); from += step) {
        double sum = 0;
        for (std::size_t i = from; i < std::min(from + length, left.size()); i++) {
            sum += left[i] * left[i] + right[i] * right[i];
        }
        powers.push_back(sum / double(length));
    }
    return powers;
}

double ToLufs(double power) { return power > 1e-10 ? -0.691 + 10 * std::log10(power) : -100; }

double MeanAbove(const std::vector<double>& powers, double lufs) {
    double sum = 0;
    int count = 0;
    for (double power : powers) {
        if (ToLufs(power) <= lufs) continue;
        sum += power;
        count++;
    }
    return count ? sum / count : 0;
}

double Soften(double value) {
    double size = std::abs(value);
    if (size <= SOFT_FROM) return value;
    constexpr double ROOM = CEILING - SOFT_FROM;
    return std::copysign(SOFT_FROM + ROOM * std::tanh((size - SOFT_FROM) / ROOM), value);
}

/// Rounds a value to 16 bits. This hides differences in the last digit between processors.
float Rounded(double value) { return float(std::nearbyint(value * 32768) / 32768); }

/// Wraps libvorbis and libogg, which must be set up and cleared in a certain order.
class OggWriter {
public:
    explicit OggWriter(const std::filesystem::path& file) : file(file, std::ios::binary) {
        vorbis_info_init(&info);
        if (vorbis_encode_init_vbr(&info, 2, SAMPLE_RATE, VORBIS_QUALITY))
            throw std::runtime_error("no Vorbis encoder");
        vorbis_comment_init(&comment);
        vorbis_analysis_init(&state, &info);
        vorbis_block_init(&state, &block);
        ogg_stream_init(&stream, 1);  // usually a random number, but a file has only one stream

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

    /// Writes `count` samples. A count of 0 ends the file.
    void Write(const Sound& sound, std::size_t from, std::size_t count) {
        if (count) {
            float** buffer = vorbis_analysis_buffer(&state, int(count));
            for (std::size_t i = 0; i < count; i++) {
                buffer[0][i] = Rounded(sound.left[from + i]);
                buffer[1][i] = Rounded(sound.right[from + i]);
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

    bool IsGood() { return bool(file.flush()); }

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

Chance::Chance(const std::string& seed) : state(HashOf(seed)) {}

double Chance::Next() {
    state ^= state << 13;
    state ^= state >> 7;
    state ^= state << 17;
    return double(state >> 11) / double(1ull << 53);
}

void Sound::Resize(std::size_t length) {
    left.resize(length);
    right.resize(length);
}

double LoudnessOfPiece(const Sound& sound) {
    auto powers = Stretches(sound, 0.4);
    return ToLufs(MeanAbove(powers, ToLufs(MeanAbove(powers, -70)) - 10));
}

double LoudnessOfEffect(const Sound& sound) {
    auto powers = Stretches(sound, 0.2);
    return ToLufs(*std::max_element(powers.begin(), powers.end()));
}

void Amplify(Sound& sound, double decibels) {
    double factor = std::pow(10, decibels / 20);
    for (auto* wave : {&sound.left, &sound.right}) {
        for (double& value : *wave) value = Soften(value * factor);
    }
}

void TrimEnd(Sound& sound) {
    std::size_t end = sound.Length();
    while (end && std::abs(sound.left[end - 1]) < INAUDIBLE && std::abs(sound.right[end - 1]) < INAUDIBLE) end--;
    const std::size_t fade = Samples(LAST_FADE);
    sound.Resize(end + fade);
    for (std::size_t i = 0; i < std::min(2 * fade, sound.Length()); i++) {
        double part = double(i) / double(2 * fade), factor = part * part * (3 - 2 * part);
        sound.left[sound.Length() - 1 - i] *= factor;
        sound.right[sound.Length() - 1 - i] *= factor;
    }
}

void RemoveRumble(Sound& sound) {
    const Filter cut = HighPass(30, 0.7071);
    sound.left = cut.Run(sound.left);
    sound.right = cut.Run(sound.right);
}

void Brighten(Sound& sound, double hertz, double decibels) {
    const Filter lift = HighShelf(hertz, decibels, 0.7071);
    sound.left = lift.Run(sound.left);
    sound.right = lift.Run(sound.right);
}

void SaveOgg(const Sound& sound, const std::filesystem::path& file) {
    constexpr std::size_t PORTION = 4096;
    OggWriter writer(file);
    for (std::size_t from = 0; from < sound.Length(); from += PORTION) {
        writer.Write(sound, from, std::min(PORTION, sound.Length() - from));
    }
    writer.Write(sound, 0, 0);
    if (!writer.IsGood()) throw std::runtime_error(file.string() + " cannot be written");
}

}  // namespace bake
