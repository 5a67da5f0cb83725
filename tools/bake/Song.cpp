#include "Song.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>

#include "Audio.h"

// The format of a song:
//
//     tempo 126
//     beats 3                                          the beats per bar
//     loop                                             the song repeats without a pause
//     part flute  = Flute, side -0.3, hall 0.5         instruments have the names of the sound font
//     part guitar = Nylon String Guitar, around A3
//     pattern waltz | root, 1+2+3 1+2+3 |
//
//     section Tale
//         chords | D            | G/B A7 - |
//         flute  | mf A4 D5 F#5 | B5 - A5  |
//         guitar | p waltz |
//     section Again like Tale
//         flute  = oboe +12
//         guitar silent
//     play Tale Again
//
// All steps of a bar have the same length. A step is a note, several notes joined by +, a rest (.) or a continuation of
// the last note (-). Instead of notes, a step can name voices of the chord: 1 2 3.. from the lowest, root and fifth for
// the bass. ' and , move a voice up or down by an octave. Each voice moves to the nearest note of the next chord. A !
// stresses a step. The loudness is pp p mp mf f ff. < and > change it gradually until the next of these marks. A row
// can continue in another line with the same name. A row that is shorter than the section's chords is repeated.

namespace bake {
namespace {

constexpr double LATE = 0.008;  // notes start up to this many seconds late, at random, to sound natural
constexpr double UNEVEN = 4;    // the random difference in the strength of notes
constexpr int FIRST_BEAT = 6, BETWEEN_BEATS = -5, STRESS = 18;
constexpr double HAIR = 1e-6;  // tolerance for comparing beats, which are sums of fractions

const std::map<std::string, int> STRENGTHS = {{"pp", 42}, {"p", 56}, {"mp", 68}, {"mf", 80}, {"f", 94}, {"ff", 108}};

const std::map<std::string, int> DRUMS = {{"kick", 36},  {"rim", 37},  {"snare", 38}, {"hat", 42},
                                          {"open", 46},  {"tamb", 54}, {"crash", 57}, {"shaker", 70},
                                          {"clave", 75}, {"wood", 76}, {"block", 77}, {"tri", 81}};

/// The intervals of each kind of chord above its root, in semitones.
const std::map<std::string, std::vector<int>> CHORDS = {
    {"", {0, 4, 7}},       {"m", {0, 3, 7}},       {"7", {0, 4, 7, 10}},     {"maj7", {0, 4, 7, 11}},
    {"m7", {0, 3, 7, 10}}, {"6", {0, 4, 7, 9}},    {"m6", {0, 3, 7, 9}},     {"sus4", {0, 5, 7}},
    {"sus2", {0, 2, 7}},   {"dim", {0, 3, 6}},     {"7sus4", {0, 5, 7, 10}}, {"add9", {0, 4, 7, 14}},
    {"aug", {0, 4, 8}},    {"dim7", {0, 3, 6, 9}}, {"m7b5", {0, 3, 6, 10}}};

struct Bar {
    TextLine line;
    std::vector<std::string> steps;
};
using Bars = std::vector<Bar>;

struct Section {
    std::vector<double> tempo;
    std::map<std::string, Bars> rows;
    /// Parts that double another part: the name of that part, and the interval in semitones.
    std::map<std::string, std::pair<std::string, int>> doubles;
};

struct Chord {
    double beat = 0;
    std::vector<int> tones;  // pitch classes from 0 to 11, sorted
    int bass = 0, fifth = 0;
};

int ClassOf(int key) { return (key % 12 + 12) % 12; }

/// Returns the key of this pitch class that is nearest to another key.
int Near(int pitchClass, int key) { return key - 6 + ClassOf(pitchClass - key + 6); }

Chord ReadChord(const TextLine& line, const std::string& word, double beat) {
    auto parts = Split(word, '/');
    auto lengthOfRoot = [](auto& text) { return text.size() > 1 && (text[1] == '#' || text[1] == 'b') ? 2 : 1; };
    auto readRoot = [&](auto& text) {
        auto key = KeyOf(text.substr(0, lengthOfRoot(text)) + "4");
        if (!key) line.Fail("'" + word + "' is not a chord");
        return *key;
    };
    const int root = readRoot(parts[0]);
    auto kind = CHORDS.find(parts[0].substr(lengthOfRoot(parts[0])));
    if (kind == CHORDS.end()) line.Fail("'" + word + "' is not a chord");

    Chord chord{beat, {}, ClassOf(parts.size() > 1 ? readRoot(parts[1]) : root), ClassOf(root + kind->second[2])};
    for (int interval : kind->second) chord.tones.push_back(ClassOf(root + interval));
    std::sort(chord.tones.begin(), chord.tones.end());
    return chord;
}

/// Returns the keys for a chord. Chooses them so that each voice moves as little as possible from the chord before, and
/// all stay near `around`.
std::vector<int> Lay(const Chord& chord, const std::vector<int>& before, int around) {
    std::vector<int> best;
    double bestCost = std::numeric_limits<double>::max();
    for (int lowest = around - 12; lowest <= around + 4; lowest++) {
        std::vector<int> keys;
        for (int key = lowest; keys.size() < chord.tones.size(); key++) {
            if (std::binary_search(chord.tones.begin(), chord.tones.end(), ClassOf(key))) keys.push_back(key);
        }
        double cost = 0.7 * std::abs(0.5 * (keys.front() + keys.back()) - around);
        for (std::size_t i = 0; i < std::min(keys.size(), before.size()); i++) cost += std::abs(keys[i] - before[i]);
        if (cost < bestCost) {
            bestCost = cost;
            best = keys;
        }
    }
    return best;
}

/// The chords and the timing of a section, which all of its players share.
class Score {
public:
    Score(double start, const Bars& chordRow, int beatsInBar, const std::vector<double>& tempo)
        : beatsInBar(beatsInBar) {
        for (std::size_t i = 0; i < chordRow.size(); i++) {
            const double place = chordRow.size() > 1 ? double(i) / double(chordRow.size() - 1) : 0;
            timed.push_back({start, 60 / (tempo.front() + (tempo.back() - tempo.front()) * place)});
            start += beatsInBar * timed.back().beat;

            auto& bar = chordRow[i];
            for (std::size_t step = 0; step < bar.steps.size(); step++) {
                double beat = beatsInBar * (double(i) + double(step) / double(bar.steps.size()));
                if (bar.steps[step] != "-") chords.push_back(ReadChord(bar.line, bar.steps[step], beat));
            }
        }
        if (chords.empty() || chords[0].beat > 0) chordRow[0].line.Fail("a section must begin with a chord");
    }

    double Seconds(double beat) const {
        auto bar = std::min(std::size_t(beat / beatsInBar + HAIR), timed.size() - 1);
        return timed[bar].start + (beat - double(bar) * beatsInBar) * timed[bar].beat;
    }
    double End() const { return Seconds(double(timed.size()) * beatsInBar); }
    std::size_t Bars() const { return timed.size(); }
    const Chord& ChordAt(double beat) const {
        return *std::find_if(chords.rbegin(), chords.rend(), [&](auto& chord) { return chord.beat < beat + HAIR; });
    }

    const int beatsInBar;

private:
    struct TimedBar {
        double start, beat;
    };
    std::vector<TimedBar> timed;
    std::vector<Chord> chords;
};

/// The loudness along a row: marks, and gradual changes between them.
class Dynamics {
public:
    static bool IsMark(const std::string& word) { return STRENGTHS.count(word) || IsWay(word); }

    void Add(const std::string& mark, double beat) {
        marks.push_back({beat, IsWay(mark) ? At(beat) : STRENGTHS.at(mark), IsWay(mark)});
    }
    double At(double beat) const {
        std::size_t i = marks.size() - 1;
        while (i && marks[i].beat > beat + HAIR) i--;
        auto& mark = marks[i];
        if (!mark.isWay || i + 1 == marks.size()) return mark.strength;
        auto& next = marks[i + 1];
        return mark.strength + (next.strength - mark.strength) * (beat - mark.beat) / (next.beat - mark.beat);
    }

private:
    static bool IsWay(const std::string& word) { return word == "<" || word == ">"; }
    struct Mark {
        double beat, strength;
        bool isWay;
    };
    std::vector<Mark> marks = {{0, double(STRENGTHS.at("mf")), false}};
};

/// Plays one part of the song, section by section.
class Player {
public:
    explicit Player(Part& part) : part(part), chance(part.name) {}

    void Play(const Bars& row, int higher, const Score& score) {
        written.clear();
        held.clear();
        Dynamics dynamics;
        for (std::size_t i = 0; i < score.Bars(); i++) {
            auto& bar = row[i % row.size()];
            const double length = double(score.beatsInBar) / CountSteps(bar, score.beatsInBar);
            double beat = double(i) * score.beatsInBar;
            for (auto& step : bar.steps) {
                if (Dynamics::IsMark(step)) {
                    dynamics.Add(step, beat);
                    continue;
                }
                PlayStep(bar.line, step, beat, length, higher, score);
                beat += length;
            }
        }
        for (auto& note : written) Perform(note, dynamics, score);
    }

private:
    struct Written {
        double beat, length;
        int key, place;  // place: index of the note in its chord, from the lowest
        bool isStressed;
    };

    static int CountSteps(const Bar& bar, int beats) {
        auto isStep = [](auto& word) { return !Dynamics::IsMark(word); };
        int steps = int(std::count_if(bar.steps.begin(), bar.steps.end(), isStep));
        if (!steps || (steps % beats && beats % steps)) {
            bar.line.Fail(std::to_string(steps) + " steps do not fit into " + std::to_string(beats) + " beats");
        }
        return steps;
    }

    void PlayStep(const TextLine& line, std::string step, double beat, double length, int higher, const Score& score) {
        if (step == "-") {
            for (auto i : held) written[i].length += length;
            return;
        }
        held.clear();
        if (step == ".") return;
        const bool isStressed = step.ends_with('!');
        if (isStressed) step.pop_back();
        int place = 0;
        for (auto& note : Split(step, '+')) {
            held.push_back(written.size());
            written.push_back({beat, length, higher + ReadKey(line, note, score.ChordAt(beat)), place++, isStressed});
        }
    }

    int ReadKey(const TextLine& line, std::string note, const Chord& chord) {
        if (auto key = KeyOf(note)) return *key;
        if (auto drum = DRUMS.find(note); drum != DRUMS.end()) return drum->second;

        const std::string whole = note;
        int octaves = 0;
        for (; note.ends_with('\'') || note.ends_with(','); note.pop_back()) octaves += note.back() == ',' ? -1 : 1;
        if (note == "root") return 12 * octaves + Near(chord.bass, part.around);
        if (note == "fifth") return 12 * octaves + Near(chord.fifth, part.around);
        if (note.size() != 1 || note[0] < '1' || note[0] > '9') line.Fail("'" + whole + "' is not a note");
        if (chord.tones != laidTones) {
            laid = Lay(chord, laid, part.around);
            laidTones = chord.tones;
        }
        const auto voice = std::size_t(note[0] - '1');
        return laid[voice % laid.size()] + 12 * (octaves + int(voice / laid.size()));
    }

    void Perform(const Written& note, const Dynamics& dynamics, const Score& score) {
        double strength = dynamics.At(note.beat) + UNEVEN * chance.Noise();
        if (std::fmod(note.beat + HAIR, score.beatsInBar) < 2 * HAIR)
            strength += FIRST_BEAT;
        else if (std::fmod(note.beat + HAIR, 1) > 2 * HAIR)
            strength += BETWEEN_BEATS;
        if (note.isStressed) strength += STRESS;

        const double start = score.Seconds(note.beat), length = score.Seconds(note.beat + note.length) - start;
        part.notes.push_back({start + LATE * chance.Next() + note.place * part.strum, length * part.ring, note.key,
                              std::clamp(int(strength), 1, 127)});
    }

    Part& part;
    Chance chance;
    std::vector<Written> written;
    std::vector<std::size_t> held;
    std::vector<int> laid, laidTones;
};

class Reader {
public:
    explicit Reader(const std::filesystem::path& file) {
        for (auto& line : ReadLines(file)) {
            if (line.isIndented)
                ReadRow(line);
            else
                ReadHeader(line);
            end = line;
        }
    }

    Song Perform() {
        if (played.words.empty()) end.Fail("the song needs a line 'play SECTION..'");
        std::vector<Player> players(song.parts.begin(), song.parts.end());
        for (std::size_t i = 1; i < played.words.size(); i++) {
            auto named = sections.find(played.words[i]);
            if (named == sections.end()) played.Fail("no section is named '" + played.words[i] + "'");
            Perform(named->second, players);
        }
        return song;
    }

private:
    void ReadHeader(const TextLine& line) {
        auto& word = line.words[0];
        open = nullptr;
        if (word == "section")
            ReadSection(line);
        else if (word == "part")
            ReadPart(line);
        else if (word == "pattern")
            patterns[line.Word(1)] = ReadBars(line, 2);
        else if (word == "play")
            played = line;
        else if (word == "tempo")
            tempo = ReadTempo(line);
        else if (word == "beats")
            beatsInBar = ReadBeats(line);
        else if (word == "loudness")
            song.loudness = line.Loudness();
        else if (word == "loop")
            song.loops = true;
        else
            line.Fail("'" + word + "' is unknown at the beginning of a line");
    }

    static int ReadBeats(const TextLine& line) {
        const double beats = line.Number(line.Word(1));
        if (beats < 1 || beats != std::floor(beats)) line.Fail("the beats of a bar must be a whole number, at least 1");
        return int(beats);
    }

    static std::vector<double> ReadTempo(const TextLine& line) {
        std::vector<double> tempo;
        for (auto& part : Split(line.Word(1), '>')) {
            tempo.push_back(line.Number(part));
            if (tempo.back() < 10) line.Fail("the tempo must be at least 10");
        }
        return tempo;
    }

    void ReadPart(const TextLine& line) {
        if (line.Word(2) != "=") line.Fail("expected 'part NAME = INSTRUMENT'");
        Part part;
        part.line = line;
        part.name = line.words[1];
        const std::map<std::string, double*> numbers = {{"level", &part.level}, {"side", &part.side},
                                                        {"hall", &part.hall},   {"ring", &part.ring},
                                                        {"strum", &part.strum}, {"swell", &part.swell}};
        std::size_t at = 3;
        for (bool goesOn = true; goesOn; at++) {
            auto& word = line.Word(at);
            goesOn = !word.ends_with(',') && at + 1 < line.words.size();
            part.instrument += (part.instrument.empty() ? "" : " ") + word.substr(0, word.find(','));
        }
        for (; at < line.words.size(); at += 2) {
            auto value = line.Word(at + 1).substr(0, line.words[at + 1].find(','));
            auto number = numbers.find(line.words[at]);
            if (number != numbers.end())
                *number->second = line.Number(value);
            else if (line.words[at] == "around" && KeyOf(value))
                part.around = *KeyOf(value);
            else
                line.Fail("a part has no '" + line.words[at] + " " + value + "'");
        }
        song.parts.push_back(part);
    }

    void ReadSection(const TextLine& line) {
        Section section{tempo, {}, {}};
        if (line.words.size() > 2) {
            auto model = sections.find(line.Word(3));
            if (line.words[2] != "like" || model == sections.end()) line.Fail("expected 'like' and a section above");
            section = model->second;
        }
        auto [at, isNew] = sections.emplace(line.Word(1), section);
        if (!isNew) line.Fail("there is already a section '" + line.words[1] + "'");
        open = &at->second;
        begun.clear();
    }

    void ReadRow(const TextLine& line) {
        auto& name = line.words[0];
        if (!open) line.Fail("this line does not belong to a section");
        if (name == "tempo") {
            open->tempo = ReadTempo(line);
            return;
        }
        if (name != "chords") CheckPart(line, name);
        if (std::find(begun.begin(), begun.end(), name) == begun.end()) {
            // A row of a section with `like` replaces the row of the other section.
            open->rows.erase(name);
            open->doubles.erase(name);
            begun.push_back(name);
        }
        if (line.Word(1) == "silent") return;
        if (line.words[1] == "=") {
            CheckPart(line, line.Word(2));
            open->doubles[name] = {line.words[2], line.words.size() > 3 ? int(line.Number(line.words[3])) : 0};
            return;
        }
        for (auto& bar : ReadBars(line, 1)) open->rows[name].push_back(bar);
    }

    void CheckPart(const TextLine& line, const std::string& name) const {
        auto isNamed = [&](auto& part) { return part.name == name; };
        if (std::none_of(song.parts.begin(), song.parts.end(), isNamed)) line.Fail("no part is named '" + name + "'");
    }

    Bars ReadBars(const TextLine& line, std::size_t from) const {
        if (line.Word(from) != "|" || line.words.back() != "|" || from + 1 == line.words.size()) {
            line.Fail("bars must be written between |");
        }
        Bars bars;
        Bar bar{line, {}};
        for (std::size_t i = from + 1; i < line.words.size(); i++) {
            if (line.words[i] != "|") {
                bar.steps.push_back(line.words[i]);
                continue;
            }
            auto pattern = bar.steps.empty() ? patterns.end() : patterns.find(bar.steps.back());
            if (pattern == patterns.end()) {
                bars.push_back(bar);
            } else {
                // There may be loudness marks before the pattern's name.
                auto expanded = pattern->second;
                expanded[0].steps.insert(expanded[0].steps.begin(), bar.steps.begin(), bar.steps.end() - 1);
                bars.insert(bars.end(), expanded.begin(), expanded.end());
            }
            bar.steps.clear();
        }
        return bars;
    }

    void Perform(const Section& section, std::vector<Player>& players) {
        auto chords = section.rows.find("chords");
        if (chords == section.rows.end()) played.Fail("a section has no chords");
        const Score score(song.seconds, chords->second, beatsInBar, section.tempo);
        for (std::size_t i = 0; i < players.size(); i++) {
            auto& name = song.parts[i].name;
            auto leader = section.doubles.find(name);
            const bool isDouble = leader != section.doubles.end();
            auto row = section.rows.find(isDouble ? leader->second.first : name);
            if (row == section.rows.end()) continue;
            if (score.Bars() % row->second.size()) {
                row->second.back().line.Fail(std::to_string(row->second.size()) +
                                             " bars do not fit into the section's " + std::to_string(score.Bars()));
            }
            players[i].Play(row->second, isDouble ? leader->second.second : 0, score);
        }
        song.seconds = score.End();
    }

    Song song;
    TextLine played, end;
    std::vector<double> tempo = {120};
    int beatsInBar = 4;
    std::map<std::string, Bars> patterns;
    std::map<std::string, Section> sections;
    Section* open = nullptr;
    std::vector<std::string> begun;  // rows that the open section has defined itself
};

}  // namespace

Song ReadSong(const std::filesystem::path& file) { return Reader(file).Perform(); }

}  // namespace bake
