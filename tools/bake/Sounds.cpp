#include <algorithm>
#include <cmath>
#include <map>
#include <memory>
#include <optional>
#include <set>

#include "AudioText.h"
#include "Job.h"
#include "Synth.h"

// The format of sound effects. A `cue` becomes a sound of the game. A `base` can be used by other blocks:
//
//     cue SFX_Knight_Attack
//         loudness -20
//         use Swing at 0.05 tune -3
//         clang: steel pitch G5 at 0.27 decay 0.3
//
// `use` adds all layers of another block. They can start later (at), be louder (level), higher (tune) or longer
// (stretch). A later line with the name of such a layer changes that layer. Synth.h describes the properties of a
// layer.
//
// `variants 3` makes three versions of a cue, some a little higher or lower. The game plays them in turn. Use it for
// sounds that are repeated often.

namespace fs = std::filesystem;

namespace bake {
namespace {

constexpr double USUAL_LOUDNESS = -20;
constexpr double BETWEEN_VARIANTS = 1.2;  // semitones

struct Block {
    TextLine header;
    std::vector<TextLine> lines;
};
using Blocks = std::map<std::string, Block>;

struct Effect {
    std::vector<Layer> layers;
    std::optional<double> loudness;
    std::optional<Room> room;
};

const std::map<std::string, Tone> TONES = {{"sine", Tone::Sine},       {"saw", Tone::Saw},     {"noise", Tone::Noise},
                                           {"crackle", Tone::Crackle}, {"wood", Tone::Wood},   {"chime", Tone::Chime},
                                           {"glass", Tone::Glass},     {"steel", Tone::Steel}, {"skin", Tone::Skin},
                                           {"string", Tone::String},   {"voice", Tone::Voice}};

const std::map<std::string, double Layer::*> NUMBERS = {
    {"at", &Layer::at},         {"every", &Layer::every},  {"times", &Layer::times},     {"loose", &Layer::loose},
    {"level", &Layer::level},   {"fade", &Layer::fade},    {"side", &Layer::side},       {"attack", &Layer::attack},
    {"hold", &Layer::hold},     {"decay", &Layer::decay},  {"ratio", &Layer::ratio},     {"bright", &Layer::bright},
    {"wobble", &Layer::wobble}, {"wide", &Layer::wide},    {"flutter", &Layer::flutter}, {"rough", &Layer::rough},
    {"throat", &Layer::throat}, {"narrow", &Layer::narrow}};

const std::map<std::string, Glide Layer::*> GLIDES = {
    {"low", &Layer::low}, {"high", &Layer::high}, {"band", &Layer::band}};

/// Reads a pitch such as 440 or A4, or a series of pitches: A5>A4>300.
Glide ReadGlide(const TextLine& line, const std::string& word) {
    Glide glide;
    for (auto& point : Split(word, '>')) {
        auto key = KeyOf(point);
        double hertz = key ? 440 * std::exp2((*key - 69) / 12.0) : std::isdigit(point[0]) ? line.Number(point) : 0;
        if (hertz <= 0) line.Fail("'" + point + "' is not a pitch");
        glide.push_back(hertz);
    }
    return glide;
}

std::vector<std::size_t> ReadVowels(const TextLine& line, const std::string& word) {
    std::vector<std::size_t> vowels;
    for (char c : word) {
        auto place = std::string(VOWELS).find(c);
        if (place == std::string::npos) line.Fail("'" + word + "' must consist of the vowels a, e, i, o and u");
        vowels.push_back(place);
    }
    return vowels;
}

/// Reads a layer: "clang: steel pitch G5 decay 0.3". The tone is optional if the layer exists already.
void ReadLayer(const TextLine& line, std::vector<Layer>& layers) {
    auto name = line.words[0].substr(0, line.words[0].size() - 1);
    auto known = std::find_if(layers.rbegin(), layers.rend(), [&](auto& layer) { return layer.name == name; });
    std::size_t at = 1;
    auto tone = TONES.find(line.Word(at));
    if (tone != TONES.end())
        at++;
    else if (known == layers.rend())
        line.Fail("'" + line.words[1] + "' is not a kind of tone" +
                  ThereAre(TONES, [](auto& known) { return known.first; }));

    Layer layer = known == layers.rend() ? Layer{} : *known;
    layer.name = name;
    if (tone != TONES.end()) layer.tone = tone->second;
    while (at < line.words.size()) {
        auto& key = line.words[at++];
        if (auto number = NUMBERS.find(key); number != NUMBERS.end()) {
            layer.*number->second = line.Number(line.Word(at++));
        } else if (auto glide = GLIDES.find(key); glide != GLIDES.end()) {
            layer.*glide->second = ReadGlide(line, line.Word(at++));
        } else if (key == "vowels") {
            layer.vowels = ReadVowels(line, line.Word(at++));
        } else if (key == "pitch") {
            layer.pitch = {ReadGlide(line, line.Word(at++))};
            auto isPitch = [&](auto& word) { return KeyOf(Split(word, '>')[0]) || std::isdigit(word[0]); };
            while (at < line.words.size() && isPitch(line.words[at])) {
                layer.pitch.push_back(ReadGlide(line, line.words[at++]));
            }
        } else {
            line.Fail("a layer has no '" + key + "'");
        }
    }
    if (layer.tone == Tone::Voice && layer.vowels.empty()) line.Fail("a voice needs vowels");
    if (layer.decay <= 0) line.Fail("decay must be above 0");

    if (known == layers.rend())
        layers.push_back(layer);
    else
        *known = layer;
}

/// Multiplies all pitches of a layer by a factor.
void Raise(Layer& layer, double factor) {
    const auto raise = [factor](Glide& glide) {
        for (double& point : glide) point *= factor;
    };
    for (auto& glide : layer.pitch) raise(glide);
    for (auto* glide : {&layer.low, &layer.high, &layer.band}) raise(*glide);
}

class Reader {
public:
    explicit Reader(const Blocks& blocks) : blocks(blocks) {}

    Effect Read(const Block& block) {
        if (!open.insert(&block).second) block.header.Fail("this block uses itself");
        Effect effect;
        for (auto& line : block.lines) {
            auto& first = line.words[0];
            if (first.ends_with(':'))
                ReadLayer(line, effect.layers);
            else if (first == "use")
                Use(line, effect);
            else if (first == "loudness")
                effect.loudness = line.Loudness();
            else if (first == "room")
                effect.room = Room{line.Number(line.Word(1)), line.Number(line.Word(2))};
            else if (first == "variants")
                line.Number(line.Word(1));  // see VariantsOf
            else
                line.Fail("'" + first + "' is neither a layer nor a setting");
        }
        open.erase(&block);
        return effect;
    }

private:
    void Use(const TextLine& line, Effect& effect) {
        auto found = blocks.find(line.Word(1));
        if (found == blocks.end()) line.Fail("nothing is named '" + line.words[1] + "'");
        Effect used = Read(found->second);

        double at = 0, level = 1, tune = 0, stretch = 1;
        const std::map<std::string, double*> settings = {
            {"at", &at}, {"level", &level}, {"tune", &tune}, {"stretch", &stretch}};
        for (std::size_t i = 2; i < line.words.size(); i += 2) {
            auto setting = settings.find(line.words[i]);
            if (setting == settings.end())
                line.Fail("'" + line.words[i] + "' is not a setting of `use`; there are at, level, tune, stretch");
            *setting->second = line.Number(line.Word(i + 1));
        }
        const double higher = std::exp2(tune / 12);
        for (auto& layer : used.layers) {
            layer.at = at + stretch * layer.at;
            layer.every *= stretch;
            layer.attack *= stretch;
            layer.hold *= stretch;
            layer.decay *= stretch;
            layer.level *= level;
            Raise(layer, higher);
            effect.layers.push_back(layer);
        }
        if (!effect.loudness) effect.loudness = used.loudness;
        if (!effect.room) effect.room = used.room;
    }

    const Blocks& blocks;
    std::set<const Block*> open;
};

/// Returns the text of a block and of all blocks that it uses. It changes only if the sound may change.
std::string RecipeOf(const Block& block, const Blocks& blocks, int depth = 0) {
    std::string recipe;
    for (auto& line : block.lines) {
        for (auto& word : line.words) recipe += word + ' ';
        auto used = line.words[0] == "use" && line.words.size() > 1 ? blocks.find(line.words[1]) : blocks.end();
        if (used != blocks.end() && depth < 20) recipe += RecipeOf(used->second, blocks, depth + 1);
        recipe += '\n';
    }
    return recipe;
}

int VariantsOf(const Block& block) {
    for (auto& line : block.lines)
        if (line.words[0] == "variants" && line.words.size() > 1)
            return std::clamp(std::atoi(line.words[1].c_str()), 1, 9);
    return 1;
}

/// Writes the files of a cue, one for each variant: "Bark.ogg", "Bark~2.ogg".
void Bake(const Block& block, const Blocks& blocks, const std::vector<fs::path>& outputs) {
    const Effect effect = Reader(blocks).Read(block);
    if (effect.layers.empty()) block.header.Fail("this cue has no layers, so it makes no sound");
    for (std::size_t i = 0; i < outputs.size(); ++i) {
        const double steps = (i % 2 ? 1.0 : -1.0) * static_cast<double>((i + 1) / 2);  // 0, 1 up, 1 down, 2 up ..
        const double higher = std::exp2(steps * BETWEEN_VARIANTS / 12);
        std::vector<Layer> layers = effect.layers;
        for (Layer& layer : layers) {
            Raise(layer, higher);
            layer.throat *= higher;  // a smaller throat
        }
        Sound sound = Render(layers, effect.room.value_or(Room{}), outputs[i].stem().string());
        RemoveRumble(sound);
        Amplify(sound, effect.loudness.value_or(USUAL_LOUDNESS) - LoudnessOfEffect(sound));
        TrimEnd(sound);
        SaveOgg(sound, outputs[i]);
    }
}

}  // namespace

std::vector<Job> SoundJobs(const Folders& folders) {
    auto blocks = std::make_shared<Blocks>();
    std::vector<Job> jobs;
    auto addFault = [&](const TextLine& line, const std::string& message) {
        auto place = line.file.lexically_relative(folders.content).generic_string() + ":" + std::to_string(line.number);
        jobs.push_back({place, {line.file}, {}, "", [line, message] { line.Fail(message); }});
    };
    for (auto& file : FilesBelow(folders.content / "sounds", ".sounds")) {
        Block* block = nullptr;
        for (auto& line : ReadLines(file)) {
            if (line.isIndented) {
                if (block)
                    block->lines.push_back(line);
                else
                    addFault(line, "this line does not belong to a cue or a base");
            } else if (line.words.size() != 2 || (line.words[0] != "base" && line.words[0] != "cue")) {
                addFault(line, "expected 'base NAME' or 'cue NAME'");
            } else {
                auto [at, isNew] = blocks->try_emplace(line.words[1], Block{line, {}});
                block = &at->second;
                if (!isNew) addFault(line, "there is already a block '" + line.words[1] + "'");
            }
        }
    }
    for (auto& [name, block] : *blocks) {
        if (block.header.words[0] != "cue") continue;
        std::vector<fs::path> outputs{folders.out / "Sounds" / (name + ".ogg")};
        for (int i = 2; i <= VariantsOf(block); ++i)
            outputs.push_back(folders.out / "Sounds" / (name + "~" + std::to_string(i) + ".ogg"));
        jobs.push_back({"cue " + name, {}, outputs, RecipeOf(block, *blocks), [blocks, &block = block, outputs] {
                            Bake(block, *blocks, outputs);
                        }});
    }
    return jobs;
}

}  // namespace bake
