#include <algorithm>
#include <cmath>
#include <map>
#include <memory>
#include <optional>
#include <set>

#include "AudioText.h"
#include "Job.h"
#include "Synth.h"

// The format of sound effects. A `cue` becomes a sound of the game. A `base` does not, but other blocks can use it:
//
//     cue SFX_Knight_Attack
//         loudness -20                                 in LUFS
//         room 0.1 0.5                                 reverb: its loudness as a factor, and its length in seconds
//         use Swing at 0.05 tune -3
//         clang: steel pitch G5 at 0.27 decay 0.3
//
// `use` adds all layers of another cue or base. They can start later (at, in seconds), be louder (level, a factor),
// higher (tune, in semitones) or longer (stretch, a factor). A later line with the name of such a layer changes that
// layer. Synth.h describes the properties of a layer.
//
// `variants 3` makes three versions of a cue, some a little higher or lower. The game plays them in turn. Use it for
// sounds that are repeated often.

namespace fs = std::filesystem;

namespace bake {
namespace {

constexpr double DEFAULT_LOUDNESS = -20;  // in LUFS
constexpr double SEMITONES_BETWEEN_VARIANTS = 1.2;

/// A `cue` or `base` as it is written.
struct Block {
    TextLine header;
    std::vector<TextLine> lines;
};
using Blocks = std::map<std::string, Block>;

/// The content of a block, together with that of the blocks that it uses.
struct Effect {
    std::vector<Layer> layers;
    std::optional<double> loudness;
    std::optional<Reverb> reverb;
};

const std::map<std::string, Tone> TONES = {{"sine", Tone::Sine},       {"saw", Tone::Saw},     {"noise", Tone::Noise},
                                           {"crackle", Tone::Crackle}, {"wood", Tone::Wood},   {"chime", Tone::Chime},
                                           {"glass", Tone::Glass},     {"steel", Tone::Steel}, {"skin", Tone::Skin},
                                           {"string", Tone::String},   {"voice", Tone::Voice}};

/// The words that set the numbers of a layer.
const std::map<std::string, double Layer::*> LAYER_NUMBERS = {{"at", &Layer::startSeconds},
                                                              {"every", &Layer::strokeInterval},
                                                              {"times", &Layer::strokeCount},
                                                              {"loose", &Layer::maxRandomDelay},
                                                              {"level", &Layer::level},
                                                              {"fade", &Layer::strokeLevelFactor},
                                                              {"side", &Layer::pan},
                                                              {"attack", &Layer::attack},
                                                              {"hold", &Layer::hold},
                                                              {"decay", &Layer::decay},
                                                              {"ratio", &Layer::modulationRatio},
                                                              {"bright", &Layer::modulationDepth},
                                                              {"wobble", &Layer::vibratoFrequency},
                                                              {"wide", &Layer::vibratoSemitones},
                                                              {"flutter", &Layer::tremoloFrequency},
                                                              {"rough", &Layer::hoarseness},
                                                              {"throat", &Layer::formantFactor},
                                                              {"narrow", &Layer::bandPassQ}};

/// The words that set the frequencies of a layer's filters. Like a pitch, these can change during a stroke.
const std::map<std::string, Glide Layer::*> LAYER_GLIDES = {
    {"low", &Layer::lowPass}, {"high", &Layer::highPass}, {"band", &Layer::bandPass}};

/// Reads a pitch such as 440 (in hertz) or A4, or a series of pitches: A5>A4>300.
Glide ReadPitches(const TextLine& line, const std::string& word) {
    Glide glide;
    for (auto& point : Split(word, '>')) {
        auto key = MidiKeyOf(point);
        // The MIDI key 69 is A4, which has 440 hertz.
        double hertz = key ? 440 * std::exp2((*key - 69) / 12.0) : std::isdigit(point[0]) ? line.Number(point) : 0;
        if (hertz <= 0) line.ThrowError("'" + point + "' is not a pitch: write it like 440 or A4");
        glide.push_back(hertz);
    }
    return glide;
}

/// Reads vowels such as "aou". Returns their indices in VOWELS.
std::vector<std::size_t> ReadVowels(const TextLine& line, const std::string& word) {
    std::vector<std::size_t> vowels;
    for (char c : word) {
        auto vowelIndex = std::string(VOWELS).find(c);
        if (vowelIndex == std::string::npos)
            line.ThrowError("'" + word + "' must consist of the vowels a, e, i, o and u");
        vowels.push_back(vowelIndex);
    }
    return vowels;
}

/// Reads a layer: "clang: steel pitch G5 decay 0.3". If there is already a layer with this name, changes that layer.
/// Then the tone (steel) is optional.
void ReadLayer(const TextLine& line, std::vector<Layer>& layers) {
    auto layerName = line.words[0].substr(0, line.words[0].size() - 1);
    auto existing = std::find_if(layers.rbegin(), layers.rend(), [&](auto& layer) { return layer.name == layerName; });
    std::size_t wordIndex = 1;
    auto tone = TONES.find(line.WordAt(wordIndex));
    if (tone != TONES.end())
        wordIndex++;
    else if (existing == layers.rend())
        line.ThrowError("'" + line.words[1] + "' is not a kind of tone" +
                        AvailableNames(TONES, [](auto& tone) { return tone.first; }));

    Layer layer = existing == layers.rend() ? Layer{} : *existing;
    layer.name = layerName;
    if (tone != TONES.end()) layer.tone = tone->second;
    while (wordIndex < line.words.size()) {
        auto& property = line.words[wordIndex++];
        if (auto number = LAYER_NUMBERS.find(property); number != LAYER_NUMBERS.end()) {
            layer.*number->second = line.Number(line.WordAt(wordIndex++));
        } else if (auto glide = LAYER_GLIDES.find(property); glide != LAYER_GLIDES.end()) {
            layer.*glide->second = ReadPitches(line, line.WordAt(wordIndex++));
        } else if (property == "vowels") {
            layer.vowels = ReadVowels(line, line.WordAt(wordIndex++));
        } else if (property == "pitch") {
            // One or more pitches may follow, which the strokes use in turn.
            layer.pitches = {ReadPitches(line, line.WordAt(wordIndex++))};
            auto isPitch = [&](auto& word) { return MidiKeyOf(Split(word, '>')[0]) || std::isdigit(word[0]); };
            while (wordIndex < line.words.size() && isPitch(line.words[wordIndex])) {
                layer.pitches.push_back(ReadPitches(line, line.words[wordIndex++]));
            }
        } else {
            line.ThrowError("a layer has no '" + property + "'");
        }
    }
    if (layer.tone == Tone::Voice && layer.vowels.empty()) line.ThrowError("a voice needs vowels");
    if (layer.decay <= 0) line.ThrowError("decay must be above 0");

    if (existing == layers.rend())
        layers.push_back(layer);
    else
        *existing = layer;
}

/// Multiplies all pitches and filter frequencies of a layer by a factor.
void MultiplyPitches(Layer& layer, double factor) {
    const auto multiply = [factor](Glide& glide) {
        for (double& point : glide) point *= factor;
    };
    for (auto& glide : layer.pitches) multiply(glide);
    for (auto* glide : {&layer.lowPass, &layer.highPass, &layer.bandPass}) multiply(*glide);
}

/// Reads blocks and the other blocks that they use.
class RecipeReader {
public:
    explicit RecipeReader(const Blocks& blocks) : blocks(blocks) {}

    /// Returns the content of a block, with that of all blocks that it uses.
    Effect Read(const Block& block) {
        if (!openBlocks.insert(&block).second)
            block.header.ThrowError("this block uses itself, directly or through other blocks");
        Effect effect;
        for (auto& line : block.lines) {
            auto& firstWord = line.words[0];
            if (firstWord.ends_with(':'))
                ReadLayer(line, effect.layers);
            else if (firstWord == "use")
                AddUsedBlock(line, effect);
            else if (firstWord == "loudness")
                effect.loudness = line.ReadLoudness();
            else if (firstWord == "room")
                effect.reverb = Reverb{line.Number(line.WordAt(1)), line.Number(line.WordAt(2))};
            else if (firstWord == "variants")
                line.Number(line.WordAt(1));  // only checks the number, which VariantCount reads
            else
                line.ThrowError("'" + firstWord + "' is neither a layer nor a setting");
        }
        openBlocks.erase(&block);
        return effect;
    }

private:
    /// Reads a line such as "use Swing at 0.05 tune -3": adds the changed layers of another block.
    void AddUsedBlock(const TextLine& line, Effect& effect) {
        auto found = blocks.find(line.WordAt(1));
        if (found == blocks.end()) line.ThrowError("no cue or base is named '" + line.words[1] + "'");
        Effect used = Read(found->second);

        double startSeconds = 0, level = 1, semitones = 0, lengthFactor = 1;
        const std::map<std::string, double*> settings = {
            {"at", &startSeconds}, {"level", &level}, {"tune", &semitones}, {"stretch", &lengthFactor}};
        for (std::size_t i = 2; i < line.words.size(); i += 2) {
            auto setting = settings.find(line.words[i]);
            if (setting == settings.end())
                line.ThrowError("'" + line.words[i] +
                                "' is not a setting of `use`; there are at, level, tune, stretch");
            *setting->second = line.Number(line.WordAt(i + 1));
        }
        const double pitchFactor = std::exp2(semitones / 12);
        for (auto& layer : used.layers) {
            layer.startSeconds = startSeconds + lengthFactor * layer.startSeconds;
            layer.strokeInterval *= lengthFactor;
            layer.attack *= lengthFactor;
            layer.hold *= lengthFactor;
            layer.decay *= lengthFactor;
            layer.level *= level;
            MultiplyPitches(layer, pitchFactor);
            effect.layers.push_back(layer);
        }
        // Settings of the block itself take precedence, then those of the first block that it uses.
        if (!effect.loudness) effect.loudness = used.loudness;
        if (!effect.reverb) effect.reverb = used.reverb;
    }

    const Blocks& blocks;
    std::set<const Block*> openBlocks;  // blocks that are being read now, to detect blocks that use themselves
};

/// Returns the text of a block and of all blocks that it uses. The cue is baked again when this text changes.
std::string RecipeText(const Block& block, const Blocks& blocks, int depth = 0) {
    constexpr int MAX_DEPTH = 20;
    std::string recipe;
    for (auto& line : block.lines) {
        for (auto& word : line.words) recipe += word + ' ';
        auto used = line.words[0] == "use" && line.words.size() > 1 ? blocks.find(line.words[1]) : blocks.end();
        // The limit is for blocks that use each other in a circle, which are reported when the cue is baked.
        if (used != blocks.end() && depth < MAX_DEPTH) recipe += RecipeText(used->second, blocks, depth + 1);
        recipe += '\n';
    }
    return recipe;
}

/// Returns the number after `variants`, from 1 to 9, or 1 if the block has no such line.
int VariantCount(const Block& block) {
    for (auto& line : block.lines)
        if (line.words[0] == "variants" && line.words.size() > 1)
            return std::clamp(std::atoi(line.words[1].c_str()), 1, 9);
    return 1;
}

/// Writes the files of a cue, one for each variant: "Bark.ogg", "Bark~2.ogg".
void BakeCue(const Block& block, const Blocks& blocks, const std::vector<fs::path>& outputs) {
    const Effect effect = RecipeReader(blocks).Read(block);
    if (effect.layers.empty()) block.header.ThrowError("this cue has no layers, so it makes no sound");
    for (std::size_t i = 0; i < outputs.size(); ++i) {
        // The first variant has the written pitch. The others are by turns higher and lower.
        const double pitchSteps = (i % 2 ? 1.0 : -1.0) * static_cast<double>((i + 1) / 2);  // 0, 1, -1, 2, -2 ..
        const double pitchFactor = std::exp2(pitchSteps * SEMITONES_BETWEEN_VARIANTS / 12);
        std::vector<Layer> layers = effect.layers;
        for (Layer& layer : layers) {
            MultiplyPitches(layer, pitchFactor);
            layer.formantFactor *= pitchFactor;  // a higher voice needs a smaller throat
        }
        Sound sound = Render(layers, effect.reverb.value_or(Reverb{}), outputs[i].stem().string());
        RemoveRumble(sound);
        Amplify(sound, effect.loudness.value_or(DEFAULT_LOUDNESS) - EffectLoudness(sound));
        TrimSilentEnd(sound);
        SaveOgg(sound, outputs[i]);
    }
}

}  // namespace

/// Returns a job for each cue. A line outside a block, or a faulty first line of a block, becomes a job that reports
/// the mistake.
std::vector<Job> SoundJobs(const Folders& folders) {
    auto blocks = std::make_shared<Blocks>();
    std::vector<Job> jobs;
    auto addErrorJob = [&](const TextLine& line, const std::string& message) {
        auto jobName =
            line.file.lexically_relative(folders.content).generic_string() + ":" + std::to_string(line.number);
        jobs.push_back({jobName, {line.file}, {}, "", [line, message] { line.ThrowError(message); }});
    };
    for (auto& file : FilesBelow(folders.content / "sounds", ".sounds")) {
        Block* block = nullptr;
        for (auto& line : ReadLines(file)) {
            if (line.isIndented) {
                if (block)
                    block->lines.push_back(line);
                else
                    addErrorJob(line, "this line does not belong to a cue or a base");
            } else if (line.words.size() != 2 || (line.words[0] != "base" && line.words[0] != "cue")) {
                addErrorJob(line, "expected 'base NAME' or 'cue NAME'");
            } else {
                auto [entry, isNew] = blocks->try_emplace(line.words[1], Block{line, {}});
                block = &entry->second;
                if (!isNew) addErrorJob(line, "there is already a block '" + line.words[1] + "'");
            }
        }
    }

    for (auto& [name, block] : *blocks) {
        if (block.header.words[0] != "cue") continue;
        std::vector<fs::path> outputs{folders.out / "Sounds" / (name + ".ogg")};
        for (int i = 2; i <= VariantCount(block); ++i)
            outputs.push_back(folders.out / "Sounds" / (name + "~" + std::to_string(i) + ".ogg"));
        // The job keeps `blocks` alive, and with it the block.
        jobs.push_back({"cue " + name, {}, outputs, RecipeText(block, *blocks), [blocks, &block = block, outputs] {
                            BakeCue(block, *blocks, outputs);
                        }});
    }
    return jobs;
}

}  // namespace bake
