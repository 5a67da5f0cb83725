#include "Synth.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace bake {
namespace {

/// Returns the frequency of a glide after this share of its time, from 0 to 1. Between two points it changes
/// exponentially, which the ear hears as an even change of pitch.
double GlideValue(const Glide& glide, double progress) {
    if (glide.size() == 1) return glide[0];
    double position = std::clamp(progress, 0.0, 1.0) * double(glide.size() - 1);
    auto index = std::min(std::size_t(position), glide.size() - 2);
    return glide[index] * std::pow(glide[index + 1] / glide[index], position - double(index));
}

/// A filter whose frequency can change while it runs (a state variable filter). It is a low-pass, band-pass and
/// high-pass filter at the same time.
class VariableFilter {
public:
    /// `q` says how narrow the band-pass filter is.
    void SetFrequency(double hertz, double q) {
        double g = std::tan(PI * std::clamp(hertz, 10.0, 0.45 * SAMPLE_RATE) / SAMPLE_RATE);
        damping = 1 / q;
        a1 = 1 / (1 + g * (g + damping));
        a2 = g * a1;
        a3 = g * a2;
    }
    /// Processes one sample. Afterwards the members for the three outputs contain the results.
    const VariableFilter& Process(double input) {
        double difference = input - state2;
        bandPass = a1 * state1 + a2 * difference;
        lowPass = state2 + a2 * state1 + a3 * difference;
        highPass = input - damping * bandPass - lowPass;
        state1 = 2 * bandPass - state1;
        state2 = 2 * lowPass - state2;
        return *this;
    }
    double lowPass = 0, bandPass = 0, highPass = 0;

    /// Returns the band-pass output, scaled so that its centre frequency keeps its loudness.
    double ScaledBandPass() const { return bandPass * damping; }

private:
    double damping = 1, a1 = 0, a2 = 0, a3 = 0;  // the usual coefficients of this kind of filter
    double state1 = 0, state2 = 0;
};

constexpr int SAMPLES_PER_FILTER_UPDATE = 16;

/// Strokes fade away exponentially. That would leave exp(-DECAY_EXPONENT) of the loudness at the end of the decay, so
/// DecayLevel subtracts this rest.
constexpr double DECAY_EXPONENT = 5, DECAY_REST = 0.0067379470;

/// The delay of the reverb at the right ear, in seconds.
constexpr double RIGHT_EAR_DELAY = 0.0005;

/// One of the tones that a struck object makes at the same time. Its pitch and length are relative to those of the
/// lowest one.
struct Partial {
    double pitch, level, relativeLength;
};

/// Returns the partials for the tone of a struck object.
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

/// Returns a sample of a sawtooth wave. `phase` is from 0 to 1 and grows by `phaseStep` for each sample. The jump of
/// the wave is smoothed, which avoids aliasing.
double Saw(double phase, double phaseStep) {
    double value = 2 * phase - 1;
    if (phase < phaseStep) {
        double t = phase / phaseStep;
        value -= t + t - t * t - 1;
    } else if (phase > 1 - phaseStep) {
        double t = (phase - 1) / phaseStep;
        value -= t * t + t + t + 1;
    }
    return value;
}

/// Turns a sound into a voice, with three resonances (formants) for each vowel.
class VoiceFilter {
public:
    /// Sets the resonances to the vowel that is spoken after this share of the time. They glide from one vowel to the
    /// next.
    void SetVowel(const std::vector<std::size_t>& vowels, double progress, double formantFactor) {
        // The resonances of each vowel in hertz, in the order of VOWELS.
        static constexpr std::array<std::array<double, 3>, 5> FORMANTS = {
            {{800, 1200, 2800}, {420, 1800, 2600}, {300, 2250, 3000}, {450, 820, 2700}, {330, 650, 2500}}};
        double position = progress * double(vowels.size() - 1);
        auto current = std::min(std::size_t(position), vowels.size() - 1),
             next = std::min(current + 1, vowels.size() - 1);
        for (std::size_t f = 0; f < 3; f++) {
            double from = FORMANTS[vowels[current]][f], to = FORMANTS[vowels[next]][f];
            double hertz = from + (to - from) * (position - double(current)), q = 6 + 2 * double(f);
            formants[f].SetFrequency(formantFactor * hertz, q);
        }
    }
    /// Turns a sample of the raw sound into a sample of the voice.
    double Process(double input) {
        double sum = 0, weight = 1;  // higher resonances are quieter
        for (auto& formant : formants) {
            sum += formant.Process(input).ScaledBandPass() * weight;
            weight *= 0.6;
        }
        return 3 * sum;
    }

private:
    std::array<VariableFilter, 3> formants;
};

/// Renders one stroke of a layer.
class StrokeRenderer {
public:
    StrokeRenderer(const Layer& layer, const Glide& pitch, RandomGenerator& random)
        : layer(layer), pitch(pitch), random(random) {
        if (layer.tone == Tone::String) {  // a string starts with noise; see PluckedStringSample
            stringBuffer.resize(std::max<std::size_t>(2, std::size_t(SAMPLE_RATE / pitch[0])));
            for (double& value : stringBuffer) value = random.Noise();
        }
    }

    Waveform Render() {
        const double length = layer.attack + layer.hold + layer.decay;
        Waveform out(SampleCount(length));
        for (std::size_t i = 0; i < out.size(); i++) {
            time = double(i) / SAMPLE_RATE;
            double progress = time / length;
            if (i % SAMPLES_PER_FILTER_UPDATE == 0) UpdateFilters(progress);
            AdvancePhase(progress);
            double value = ApplyFilters(RawSample());
            out[i] = value * Envelope();
        }
        return out;
    }

private:
    void UpdateFilters(double progress) {
        if (layer.lowPass.size()) lowPass.SetFrequency(GlideValue(layer.lowPass, progress), 0.8);
        if (layer.highPass.size()) highPass.SetFrequency(GlideValue(layer.highPass, progress), 0.8);
        if (layer.bandPass.size()) bandPass.SetFrequency(GlideValue(layer.bandPass, progress), layer.bandPassQ);
        if (layer.tone == Tone::Voice) voiceFilter.SetVowel(layer.vowels, progress, layer.formantFactor);
        hoarsenessNoise += 0.25 * (random.Noise() - hoarsenessNoise);
    }

    /// Moves on by one sample. The pitch depends on the glide, the vibrato and the hoarseness.
    void AdvancePhase(double progress) {
        double hertz = GlideValue(pitch, progress);
        if (layer.vibratoFrequency > 0)
            hertz *= std::exp2(layer.vibratoSemitones / 12 * std::sin(2 * PI * layer.vibratoFrequency * time));
        hertz *= 1 + 0.25 * layer.hoarseness * hoarsenessNoise;
        phaseStep = hertz / SAMPLE_RATE;
        phaseTurns += phaseStep;
        phase = phaseTurns - std::floor(phaseTurns);
    }

    /// Returns the next sample of the layer's tone, without filters and envelope.
    double RawSample() {
        double phaseModulation = layer.modulationRatio > 0 ? layer.modulationDepth * DecayLevel() *
                                                                 std::sin(2 * PI * layer.modulationRatio * phaseTurns)
                                                           : 0;
        switch (layer.tone) {
            case Tone::Sine:
                return std::sin(2 * PI * phaseTurns + phaseModulation);
            case Tone::Saw:
                return 0.7 * Saw(phase, phaseStep);
            case Tone::Noise:
                return random.Noise();
            case Tone::Crackle:
                return random.Next() < phaseStep ? 4 * random.Noise() : 0;
            case Tone::String:
                return PluckedStringSample();
            case Tone::Voice:
                return voiceFilter.Process(Saw(phase, phaseStep) + (0.1 + layer.hoarseness) * 0.5 * random.Noise());
            default:
                return RingSample(phaseModulation);
        }
    }

    /// Returns the sum of all partials of a struck object. The higher ones fade away sooner. The decay of the lowest
    /// one is left out, because it is part of the envelope.
    double RingSample(double phaseModulation) {
        double sum = 0;
        for (auto& partial : PartialsOf(layer.tone)) {
            if (partial.pitch * phaseStep > 0.45) break;  // too high for the sample rate
            double partialDecay = std::exp(-DECAY_EXPONENT * time / (layer.decay * partial.relativeLength) +
                                           DECAY_EXPONENT * time / layer.decay);
            sum += partial.level * partialDecay * std::sin(2 * PI * partial.pitch * phaseTurns + phaseModulation);
        }
        return sum / 1.6;
    }

    /// Repeats the noise in the buffer and smooths it each time, which sounds like a plucked string (Karplus-Strong).
    double PluckedStringSample() {
        double& value = stringBuffer[stringPosition];
        stringPosition = (stringPosition + 1) % stringBuffer.size();
        double output = value;
        value = 0.5 * (value + stringBuffer[stringPosition]);
        return output;
    }

    double ApplyFilters(double value) {
        if (layer.lowPass.size()) value = lowPass.Process(value).lowPass;
        if (layer.highPass.size()) value = highPass.Process(value).highPass;
        if (layer.bandPass.size()) value = 2 * bandPass.Process(value).ScaledBandPass();
        return value;
    }

    /// Returns the level without the attack: 1 until the decay begins, and 0 at its end.
    double DecayLevel() const {
        double decayProgress = (time - layer.attack - layer.hold) / layer.decay;
        if (decayProgress <= 0) return 1;
        return std::max(0.0, (std::exp(-DECAY_EXPONENT * decayProgress) - DECAY_REST) / (1 - DECAY_REST));
    }

    /// Returns the loudness at this moment of the stroke.
    double Envelope() const {
        double envelope = time < layer.attack ? 0.5 - 0.5 * std::cos(PI * time / layer.attack) : DecayLevel();
        if (layer.tremoloFrequency > 0) envelope *= 0.6 + 0.4 * std::cos(2 * PI * layer.tremoloFrequency * time);
        return envelope * (1 + 0.8 * layer.hoarseness * hoarsenessNoise);
    }

    const Layer& layer;
    const Glide& pitch;
    RandomGenerator& random;
    double time = 0;             // seconds since the start of the stroke
    double phaseTurns = 0;       // periods of the wave since the start
    double phase = 0;            // the share of the current period that has passed
    double phaseStep = 0;        // the share of a period that passes with each sample
    double hoarsenessNoise = 0;  // changes slowly and at random, from -1 to 1
    VariableFilter lowPass, highPass, bandPass;
    VoiceFilter voiceFilter;
    Waveform stringBuffer;
    std::size_t stringPosition = 0;
};

/// Adds a stroke to a sound. `pan` is from -1 (left) to 1 (right).
void Mix(Sound& sound, const Waveform& stroke, double startSeconds, double level, double pan) {
    const std::size_t firstSample = SampleCount(startSeconds);
    if (sound.Length() < firstSample + stroke.size()) sound.Resize(firstSample + stroke.size());
    const double angle = (pan + 1) * PI / 4, left = std::cos(angle) * level, right = std::sin(angle) * level;
    for (std::size_t i = 0; i < stroke.size(); i++) {
        sound.left[firstSample + i] += left * stroke[i];
        sound.right[firstSample + i] += right * stroke[i];
    }
}

/// An echo that repeats every `delay` seconds and loses high frequencies each time. After `reverbSeconds` nothing of it
/// can be heard.
class Echo {
public:
    Echo(double delay, double reverbSeconds)
        : buffer(SampleCount(delay)), feedback(std::pow(10, -3 * delay / reverbSeconds)) {}
    double Process(double value) {
        double out = buffer[position];
        dampedOutput += 0.6 * (out - dampedOutput);
        buffer[position] = value + feedback * dampedOutput;
        position = (position + 1) % buffer.size();
        return out;
    }

private:
    Waveform buffer;
    double feedback, dampedOutput = 0;
    std::size_t position = 0;
};

/// A filter that blurs the echoes. `delay` is in seconds.
class AllPassFilter {
public:
    explicit AllPassFilter(double delay) : buffer(SampleCount(delay)) {}
    double Process(double value) {
        double delayed = buffer[position], out = delayed - 0.6 * value;
        buffer[position] = value + 0.6 * out;
        position = (position + 1) % buffer.size();
        return out;
    }

private:
    Waveform buffer;
    std::size_t position = 0;
};

/// Returns the reverb for one ear. `extraDelay` lengthens all delays, because the distance to the walls differs between
/// the ears. Both times are in seconds.
Waveform ReverbFor(const Waveform& input, double extraDelay, double seconds) {
    std::vector<Echo> echoes;
    for (double delay : {0.0253, 0.0269, 0.0290, 0.0307, 0.0322, 0.0338})
        echoes.emplace_back(delay + extraDelay, seconds);
    AllPassFilter firstBlur(0.0126 + extraDelay), secondBlur(0.0051 + extraDelay);
    Waveform out(input.size());
    for (std::size_t i = 0; i < input.size(); i++) {
        double sum = 0;
        for (auto& echo : echoes) sum += echo.Process(input[i]);
        out[i] = secondBlur.Process(firstBlur.Process(sum / 3));
    }
    return out;
}

void AddReverb(Sound& sound, const Reverb& reverb) {
    sound.Resize(sound.Length() + SampleCount(reverb.seconds));
    Waveform input(sound.Length());
    for (std::size_t i = 0; i < input.size(); i++) input[i] = sound.left[i] + sound.right[i];
    const Waveform left = ReverbFor(input, /*extraDelay=*/0, reverb.seconds),
                   right = ReverbFor(input, RIGHT_EAR_DELAY, reverb.seconds);
    for (std::size_t i = 0; i < input.size(); i++) {
        sound.left[i] += reverb.amount * left[i];
        sound.right[i] += reverb.amount * right[i];
    }
}

}  // namespace

Sound Render(const std::vector<Layer>& layers, const Reverb& reverb, const std::string& name) {
    Sound sound;
    for (auto& layer : layers) {
        RandomGenerator random(name + layer.name);
        double level = layer.level;
        const int strokeCount = layer.strokeCount > 0 ? int(layer.strokeCount) : int(layer.pitches.size());
        for (int i = 0; i < strokeCount; i++) {
            const Waveform stroke =
                StrokeRenderer(layer, layer.pitches[std::size_t(i) % layer.pitches.size()], random).Render();
            Mix(sound, stroke, layer.startSeconds + i * layer.strokeInterval + layer.maxRandomDelay * random.Next(),
                level, layer.pan);
            level *= layer.strokeLevelFactor;
        }
    }
    if (reverb.amount > 0) AddReverb(sound, reverb);
    return sound;
}

}  // namespace bake
