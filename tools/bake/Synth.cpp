#include "Synth.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace bake {
namespace {

/// Returns the value of a glide after this share of its time. Between two points it changes exponentially, which the
/// ear hears as an even change of pitch.
double At(const Glide& glide, double part) {
    if (glide.size() == 1) return glide[0];
    double place = std::clamp(part, 0.0, 1.0) * double(glide.size() - 1);
    auto i = std::min(std::size_t(place), glide.size() - 2);
    return glide[i] * std::pow(glide[i + 1] / glide[i], place - double(i));
}

/// A filter whose frequency can change while it runs.
class Sweep {
public:
    void Set(double hertz, double q) {
        double g = std::tan(PI * std::clamp(hertz, 10.0, 0.45 * SAMPLE_RATE) / SAMPLE_RATE);
        k = 1 / q;
        a1 = 1 / (1 + g * (g + k));
        a2 = g * a1;
        a3 = g * a2;
    }
    const Sweep& Feed(double value) {
        double change = value - s2;
        band = a1 * s1 + a2 * change;
        low = s2 + a2 * s1 + a3 * change;
        high = value - k * band - low;
        s1 = 2 * band - s1;
        s2 = 2 * low - s2;
        return *this;
    }
    double low = 0, band = 0, high = 0;

    /// Returns the band-pass output, scaled so that its centre frequency keeps its loudness.
    double Band() const { return band * k; }

private:
    double k = 1, a1 = 0, a2 = 0, a3 = 0, s1 = 0, s2 = 0;
};

constexpr int STEER_EVERY = 16;  // samples between two updates of the filters

/// One partial of a struck object: its pitch, loudness and length relative to the first partial.
struct Partial {
    double pitch, level, length;
};
const std::vector<Partial>& PartialsOf(Tone tone) {
    static const std::vector<Partial> WOOD = {{1, 1, 1}, {3.93, 0.35, 0.3}, {9.2, 0.12, 0.15}};
    static const std::vector<Partial> CHIME = {{1, 1, 1}, {2.76, 0.3, 0.45}, {5.4, 0.14, 0.2}, {8.93, 0.05, 0.1}};
    static const std::vector<Partial> GLASS = {
        {1, 1, 1}, {2.32, 0.6, 0.8}, {4.25, 0.35, 0.55}, {6.63, 0.2, 0.4}, {9.38, 0.1, 0.3}};
    static const std::vector<Partial> STEEL = {{1, 0.7, 1},      {1.47, 0.8, 0.9},  {2.09, 1, 0.8},
                                               {2.56, 0.7, 0.7}, {3.39, 0.6, 0.55}, {4.08, 0.5, 0.5},
                                               {5.21, 0.4, 0.4}, {6.73, 0.25, 0.3}, {8.12, 0.15, 0.2}};
    static const std::vector<Partial> SKIN = {{1, 1, 1}, {1.59, 0.6, 0.6}, {2.14, 0.4, 0.45}, {2.65, 0.25, 0.3}};
    switch (tone) {
        case Tone::Wood:
            return WOOD;
        case Tone::Chime:
            return CHIME;
        case Tone::Glass:
            return GLASS;
        case Tone::Steel:
            return STEEL;
        default:
            return SKIN;
    }
}

/// Returns a sawtooth wave with a smoothed step, which avoids aliasing.
double Saw(double phase, double step) {
    double value = 2 * phase - 1;
    if (phase < step) {
        double t = phase / step;
        value -= t + t - t * t - 1;
    } else if (phase > 1 - step) {
        double t = (phase - 1) / step;
        value -= t * t + t + t + 1;
    }
    return value;
}

/// Turns a sound into a voice, with three resonances (formants) for each vowel.
class Mouth {
public:
    void Shape(const std::vector<std::size_t>& vowels, double part, double throat) {
        static constexpr std::array<std::array<double, 3>, 5> FORMANTS = {
            {{800, 1200, 2800}, {420, 1800, 2600}, {300, 2250, 3000}, {450, 820, 2700}, {330, 650, 2500}}};
        double place = part * double(vowels.size() - 1);
        auto i = std::min(std::size_t(place), vowels.size() - 1), next = std::min(i + 1, vowels.size() - 1);
        for (std::size_t f = 0; f < 3; f++) {
            double from = FORMANTS[vowels[i]][f], to = FORMANTS[vowels[next]][f];
            formants[f].Set(throat * (from + (to - from) * (place - double(i))), 6 + 2 * double(f));
        }
    }
    double Speak(double breath) {
        double sum = 0, weight = 1;
        for (auto& formant : formants) {
            sum += formant.Feed(breath).Band() * weight;
            weight *= 0.6;
        }
        return 3 * sum;
    }

private:
    std::array<Sweep, 3> formants;
};

/// Renders one stroke of a layer.
class Stroke {
public:
    Stroke(const Layer& layer, const Glide& pitch, Chance& chance) : layer(layer), pitch(pitch), chance(chance) {
        if (layer.tone == Tone::String) {
            string.resize(std::max<std::size_t>(2, std::size_t(SAMPLE_RATE / pitch[0])));
            for (double& value : string) value = chance.Noise();
        }
    }

    Wave Render() {
        const double length = layer.attack + layer.hold + layer.decay;
        Wave out(Samples(length));
        for (std::size_t i = 0; i < out.size(); i++) {
            time = double(i) / SAMPLE_RATE;
            double part = time / length;
            if (i % STEER_EVERY == 0) Steer(part);
            Step(part);
            double value = Filtered(Raw());
            out[i] = value * Swell();
        }
        return out;
    }

private:
    void Steer(double part) {
        if (layer.low.size()) low.Set(At(layer.low, part), 0.8);
        if (layer.high.size()) high.Set(At(layer.high, part), 0.8);
        if (layer.band.size()) band.Set(At(layer.band, part), layer.narrow);
        if (layer.tone == Tone::Voice) mouth.Shape(layer.vowels, part, layer.throat);
        hoarse += 0.25 * (chance.Noise() - hoarse);
    }

    void Step(double part) {
        double hertz = At(pitch, part);
        if (layer.wobble > 0) hertz *= std::exp2(layer.wide / 12 * std::sin(2 * PI * layer.wobble * time));
        hertz *= 1 + 0.25 * layer.rough * hoarse;
        step = hertz / SAMPLE_RATE;
        turns += step;
        phase = turns - std::floor(turns);
    }

    double Raw() {
        double bend = layer.ratio > 0 ? layer.bright * Falling() * std::sin(2 * PI * layer.ratio * turns) : 0;
        switch (layer.tone) {
            case Tone::Sine:
                return std::sin(2 * PI * turns + bend);
            case Tone::Saw:
                return 0.7 * Saw(phase, step);
            case Tone::Noise:
                return chance.Noise();
            case Tone::Crackle:
                return chance.Next() < step ? 4 * chance.Noise() : 0;
            case Tone::String:
                return Pluck();
            case Tone::Voice:
                return mouth.Speak(Saw(phase, step) + (0.1 + layer.rough) * 0.5 * chance.Noise());
            default:
                return Ring(bend);
        }
    }

    double Ring(double bend) {
        double sum = 0;
        for (auto& partial : PartialsOf(layer.tone)) {
            if (partial.pitch * step > 0.45) break;
            double dying = std::exp(-5 * time / (layer.decay * partial.length) + 5 * time / layer.decay);
            sum += partial.level * dying * std::sin(2 * PI * partial.pitch * turns + bend);
        }
        return sum / 1.6;
    }

    double Pluck() {
        double& value = string[place];
        place = (place + 1) % string.size();
        double now = value;
        value = 0.5 * (value + string[place]);
        return now;
    }

    double Filtered(double value) {
        if (layer.low.size()) value = low.Feed(value).low;
        if (layer.high.size()) value = high.Feed(value).high;
        if (layer.band.size()) value = 2 * band.Feed(value).Band();
        return value;
    }

    double Falling() const {
        double x = (time - layer.attack - layer.hold) / layer.decay;
        if (x <= 0) return 1;
        constexpr double END = 0.0067379470;  // exp(-5)
        return std::max(0.0, (std::exp(-5 * x) - END) / (1 - END));
    }

    double Swell() const {
        double swell = time < layer.attack ? 0.5 - 0.5 * std::cos(PI * time / layer.attack) : Falling();
        if (layer.flutter > 0) swell *= 0.6 + 0.4 * std::cos(2 * PI * layer.flutter * time);
        return swell * (1 + 0.8 * layer.rough * hoarse);
    }

    const Layer& layer;
    const Glide& pitch;
    Chance& chance;
    double time = 0, turns = 0, phase = 0, step = 0, hoarse = 0;
    Sweep low, high, band;
    Mouth mouth;
    Wave string;
    std::size_t place = 0;
};

void Mix(Sound& sound, const Wave& stroke, double at, double level, double side) {
    const std::size_t from = Samples(at);
    if (sound.Length() < from + stroke.size()) sound.Resize(from + stroke.size());
    const double angle = (side + 1) * PI / 4, left = std::cos(angle) * level, right = std::sin(angle) * level;
    for (std::size_t i = 0; i < stroke.size(); i++) {
        sound.left[from + i] += left * stroke[i];
        sound.right[from + i] += right * stroke[i];
    }
}

/// A repeating echo that loses high frequencies each time.
class Wall {
public:
    Wall(double delay, double seconds) : line(Samples(delay)), back(std::pow(10, -3 * delay / seconds)) {}
    double Answer(double value) {
        double out = line[place];
        dull += 0.6 * (out - dull);
        line[place] = value + back * dull;
        place = (place + 1) % line.size();
        return out;
    }

private:
    Wave line;
    double back, dull = 0;
    std::size_t place = 0;
};

/// An all-pass filter that blurs the echoes.
class Blur {
public:
    explicit Blur(double delay) : line(Samples(delay)) {}
    double Answer(double value) {
        double kept = line[place], out = kept - 0.6 * value;
        line[place] = value + 0.6 * out;
        place = (place + 1) % line.size();
        return out;
    }

private:
    Wave line;
    std::size_t place = 0;
};

/// Returns the reverb for one ear. `shift` lengthens the delays, because the distance to the walls differs between the
/// ears.
Wave RoomFor(const Wave& dry, double shift, double seconds) {
    std::vector<Wall> walls;
    for (double delay : {0.0253, 0.0269, 0.0290, 0.0307, 0.0322, 0.0338}) walls.emplace_back(delay + shift, seconds);
    Blur first(0.0126 + shift), second(0.0051 + shift);
    Wave out(dry.size());
    for (std::size_t i = 0; i < dry.size(); i++) {
        double sum = 0;
        for (auto& wall : walls) sum += wall.Answer(dry[i]);
        out[i] = second.Answer(first.Answer(sum / 3));
    }
    return out;
}

void AddRoom(Sound& sound, const Room& room) {
    sound.Resize(sound.Length() + Samples(room.seconds));
    Wave dry(sound.Length());
    for (std::size_t i = 0; i < dry.size(); i++) dry[i] = sound.left[i] + sound.right[i];
    const Wave left = RoomFor(dry, 0, room.seconds), right = RoomFor(dry, 0.0005, room.seconds);
    for (std::size_t i = 0; i < dry.size(); i++) {
        sound.left[i] += room.part * left[i];
        sound.right[i] += room.part * right[i];
    }
}

}  // namespace

Sound Render(const std::vector<Layer>& layers, const Room& room, const std::string& name) {
    Sound sound;
    for (auto& layer : layers) {
        Chance chance(name + layer.name);
        double level = layer.level;
        const int times = layer.times > 0 ? int(layer.times) : int(layer.pitch.size());
        for (int i = 0; i < times; i++) {
            const Wave stroke = Stroke(layer, layer.pitch[std::size_t(i) % layer.pitch.size()], chance).Render();
            Mix(sound, stroke, layer.at + i * layer.every + layer.loose * chance.Next(), level, layer.side);
            level *= layer.fade;
        }
    }
    if (room.part > 0) AddRoom(sound, room);
    return sound;
}

}  // namespace bake
