#include "Song.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>

#include "Audio.h"

// The format of a song:
//
//     tempo 126                                        beats per minute; 126>90 changes during a section
//     beats 3                                          the beats per bar
//     loudness -22                                     in LUFS
//     loop                                             the song repeats without a pause
//     part flute  = Flute, side -0.3, hall 0.5         instruments have the names of the sound font; Song.h lists the
//     part oboe   = Oboe                               settings, such as side
//     part guitar = Nylon String Guitar, around A3
//     pattern waltz | root, 1+2+3 1+2+3 |              bars that several rows can use by name
//
//     section Tale
//         chords | D            | G/B A7 - |
//         flute  | mf A4 D5 F#5 | B5 - A5  |
//         guitar | p waltz |
//     section Again like Tale                          the same rows, except for those below
//         oboe   = flute -12                           the notes of the flute, 12 semitones lower
//         guitar silent
//     play Tale Again
//
// All steps of a bar have the same length. A step is a note, several notes joined by +, a rest (.) or a continuation of
// the last note (-). Instead of a note, a step can name a drum (see DRUM_KEYS) or a voice of the chord: 1 2 3.. from
// the lowest, root and fifth for the bass. ' and , move a voice up or down by an octave. Each voice moves to the
// nearest note of the next chord. A ! stresses a step.
//
// The loudness is pp p mp mf f ff, and mf at the beginning of a section. < and > change the loudness gradually until
// the next of these marks. Without such a mark later in the section, they have no effect.
//
// A row can continue in another line with the same name. A row that is shorter than the section's chords is repeated.

namespace bake {
namespace {

/// To sound natural, notes start at random up to this many seconds late, with a velocity that differs by up to this
/// much.
constexpr double MAX_RANDOM_DELAY = 0.008, VELOCITY_VARIATION = 4;
/// What is added to the velocity of notes on the first beat of a bar, between two beats, and with a "!".
constexpr int FIRST_BEAT_ACCENT = 6, OFF_BEAT_ACCENT = -5, STRESSED_NOTE_ACCENT = 18;
/// The tolerance for comparing beats, which are sums of fractions.
constexpr double BEAT_TOLERANCE = 1e-6;

/// The velocity of notes after each loudness mark.
const std::map<std::string, int> MARK_VELOCITIES = {{"pp", 42}, {"p", 56}, {"mp", 68},
                                                    {"mf", 80}, {"f", 94}, {"ff", 108}};

/// The names of drums and other percussion, with their MIDI keys in a drum kit.
const std::map<std::string, int> DRUM_KEYS = {{"kick", 36},  {"rim", 37},  {"snare", 38}, {"hat", 42},
                                              {"open", 46},  {"tamb", 54}, {"crash", 57}, {"shaker", 70},
                                              {"clave", 75}, {"wood", 76}, {"block", 77}, {"tri", 81}};

/// The intervals of each kind of chord above its root, in semitones. The third one is always the fifth.
const std::map<std::string, std::vector<int>> CHORD_INTERVALS = {
    {"", {0, 4, 7}},       {"m", {0, 3, 7}},       {"7", {0, 4, 7, 10}},     {"maj7", {0, 4, 7, 11}},
    {"m7", {0, 3, 7, 10}}, {"6", {0, 4, 7, 9}},    {"m6", {0, 3, 7, 9}},     {"sus4", {0, 5, 7}},
    {"sus2", {0, 2, 7}},   {"dim", {0, 3, 6}},     {"7sus4", {0, 5, 7, 10}}, {"add9", {0, 4, 7, 14}},
    {"aug", {0, 4, 8}},    {"dim7", {0, 3, 6, 9}}, {"m7b5", {0, 3, 6, 10}}};

/// A bar as it is written, with its steps and loudness marks.
struct Bar {
    TextLine line;
    std::vector<std::string> steps;
};
using Bars = std::vector<Bar>;

/// A section as it is written: the chords and the bars of each part.
struct Section {
    std::vector<double> tempo;         // in beats per minute; several values if the tempo changes
    std::map<std::string, Bars> rows;  // by the name of the part, and "chords"
    /// Parts that play the notes of another part: the name of that part, and the interval in semitones.
    std::map<std::string, std::pair<std::string, int>> doubledParts;
};

/// A chord, and the beat of the section on which it begins.
struct Chord {
    double beat = 0;
    std::vector<int> tones;   // pitch classes from 0 to 11, sorted
    int bass = 0, fifth = 0;  // pitch classes, too
};

/// Returns the pitch class of a MIDI key, from 0 (C) to 11 (B).
int PitchClassOf(int key) { return (key % 12 + 12) % 12; }

/// Returns the MIDI key of this pitch class that is nearest to another key.
int NearestKey(int pitchClass, int nearKey) { return nearKey - 6 + PitchClassOf(pitchClass - nearKey + 6); }

/// Reads a chord such as "Am7", or "G/B" with another bass note.
Chord ReadChord(const TextLine& line, const std::string& chordName, double beat) {
    auto chordAndBass = Split(chordName, '/');
    auto rootLength = [](auto& text) { return text.size() > 1 && (text[1] == '#' || text[1] == 'b') ? 2 : 1; };
    auto readRoot = [&](auto& text) {
        auto key = MidiKeyOf(text.substr(0, rootLength(text)) + "4");  // in any octave
        if (!key) line.ThrowError("'" + chordName + "' is not a chord: write it like Am7 or G/B");
        return *key;
    };
    const int root = readRoot(chordAndBass[0]);
    const std::string kind = chordAndBass[0].substr(rootLength(chordAndBass[0]));
    auto intervals = CHORD_INTERVALS.find(kind);
    if (intervals == CHORD_INTERVALS.end())
        line.ThrowError("'" + chordName + "' is not a chord: CHORD_INTERVALS in Song.cpp has no '" + kind + "'");

    const int bass = PitchClassOf(chordAndBass.size() > 1 ? readRoot(chordAndBass[1]) : root),
              fifth = PitchClassOf(root + intervals->second[2]);
    Chord chord{beat, {}, bass, fifth};
    for (int interval : intervals->second) chord.tones.push_back(PitchClassOf(root + interval));
    std::sort(chord.tones.begin(), chord.tones.end());
    return chord;
}

/// Returns the MIDI keys for a chord. Chooses them so that each voice moves as little as possible from the chord
/// before, and that all stay near `centreKey`.
std::vector<int> ChooseChordKeys(const Chord& chord, const std::vector<int>& previousKeys, int centreKey) {
    std::vector<int> bestKeys;
    double bestCost = std::numeric_limits<double>::max();
    for (int lowestKey = centreKey - 12; lowestKey <= centreKey + 4; lowestKey++) {
        std::vector<int> keys;
        for (int key = lowestKey; keys.size() < chord.tones.size(); key++) {
            if (std::binary_search(chord.tones.begin(), chord.tones.end(), PitchClassOf(key))) keys.push_back(key);
        }
        // The cost is how far all voices move together, plus a share of the distance from `centreKey`.
        double cost = 0.7 * std::abs(0.5 * (keys.front() + keys.back()) - centreKey);
        for (std::size_t i = 0; i < std::min(keys.size(), previousKeys.size()); i++)
            cost += std::abs(keys[i] - previousKeys[i]);
        if (cost < bestCost) {
            bestCost = cost;
            bestKeys = keys;
        }
    }
    return bestKeys;
}

/// The chords and the timing of a section, which are the same for all parts.
class Score {
public:
    /// Reads the chords and calculates when each bar begins. The tempo changes from bar to bar, evenly from the first
    /// value to the last.
    Score(double startSeconds, const Bars& chordRow, int beatsInBar, const std::vector<double>& tempo)
        : beatsInBar(beatsInBar) {
        for (std::size_t i = 0; i < chordRow.size(); i++) {
            const double progress = chordRow.size() > 1 ? double(i) / double(chordRow.size() - 1) : 0;
            const double beatsPerMinute = tempo.front() + (tempo.back() - tempo.front()) * progress;
            bars.push_back({startSeconds, 60 / beatsPerMinute});
            startSeconds += beatsInBar * bars.back().secondsPerBeat;

            auto& bar = chordRow[i];
            for (std::size_t step = 0; step < bar.steps.size(); step++) {
                double beat = beatsInBar * (double(i) + double(step) / double(bar.steps.size()));
                if (bar.steps[step] != "-") chords.push_back(ReadChord(bar.line, bar.steps[step], beat));
            }
        }
        if (chords.empty() || chords[0].beat > 0) chordRow[0].line.ThrowError("a section must begin with a chord");
    }

    /// Returns the time in the song, in seconds, of a beat of the section.
    double SecondsAt(double beat) const {
        auto bar = std::min(std::size_t(beat / beatsInBar + BEAT_TOLERANCE), bars.size() - 1);
        return bars[bar].startSeconds + (beat - double(bar) * beatsInBar) * bars[bar].secondsPerBeat;
    }
    double EndSeconds() const { return SecondsAt(double(bars.size()) * beatsInBar); }
    std::size_t BarCount() const { return bars.size(); }
    const Chord& ChordAt(double beat) const {
        return *std::find_if(chords.rbegin(), chords.rend(),
                             [&](auto& chord) { return chord.beat < beat + BEAT_TOLERANCE; });
    }

    const int beatsInBar;

private:
    struct TimedBar {
        double startSeconds, secondsPerBeat;
    };
    std::vector<TimedBar> bars;
    std::vector<Chord> chords;
};

/// The loudness marks of a part in one section, such as "mf", and the gradual changes between them.
class Dynamics {
public:
    static bool IsMark(const std::string& word) { return MARK_VELOCITIES.count(word) || IsGradualChange(word); }

    void Add(const std::string& mark, double beat) {
        marks.push_back(
            {beat, IsGradualChange(mark) ? VelocityAt(beat) : MARK_VELOCITIES.at(mark), IsGradualChange(mark)});
    }
    /// Returns the velocity for notes at a beat. After "<" or ">" the velocity changes gradually until the next mark.
    /// If there is no next mark, the velocity stays the same.
    double VelocityAt(double beat) const {
        std::size_t i = marks.size() - 1;
        while (i && marks[i].beat > beat + BEAT_TOLERANCE) i--;
        auto& mark = marks[i];
        if (!mark.isGradual || i + 1 == marks.size()) return mark.velocity;
        auto& next = marks[i + 1];
        return mark.velocity + (next.velocity - mark.velocity) * (beat - mark.beat) / (next.beat - mark.beat);
    }

private:
    static bool IsGradualChange(const std::string& word) { return word == "<" || word == ">"; }
    struct Mark {
        double beat, velocity;
        bool isGradual;
    };
    std::vector<Mark> marks = {{0, double(MARK_VELOCITIES.at("mf")), false}};
};

/// Converts the written notes of a part to notes with times in seconds, section by section.
class PartPlayer {
public:
    explicit PartPlayer(Part& part) : part(part), random(part.name) {}

    /// Adds the notes of one section to the part, higher by `transposition` semitones. The bars are repeated until the
    /// section ends.
    void Play(const Bars& row, int transposition, const Score& score) {
        writtenNotes.clear();
        heldNotes.clear();
        Dynamics dynamics;
        for (std::size_t i = 0; i < score.BarCount(); i++) {
            auto& bar = row[i % row.size()];
            const double stepLength = double(score.beatsInBar) / CountSteps(bar, score.beatsInBar);
            double beat = double(i) * score.beatsInBar;
            for (auto& step : bar.steps) {
                if (Dynamics::IsMark(step)) {
                    dynamics.Add(step, beat);
                    continue;
                }
                AddStep(bar.line, step, beat, stepLength, transposition, score);
                beat += stepLength;
            }
        }
        for (auto& note : writtenNotes) PerformNote(note, dynamics, score);
    }

private:
    struct WrittenNote {
        double beat, length;   // in beats of the section
        int key, indexInStep;  // the index among the notes that are joined by +
        bool isStressed;
    };

    /// Returns the number of notes, rests and continuations in a bar. Throws a SourceError if they do not fit its
    /// beats.
    static int CountSteps(const Bar& bar, int beats) {
        auto isStep = [](auto& word) { return !Dynamics::IsMark(word); };
        int steps = int(std::count_if(bar.steps.begin(), bar.steps.end(), isStep));
        if (!steps || (steps % beats && beats % steps)) {
            bar.line.ThrowError(std::to_string(steps) + " steps do not fit into " + std::to_string(beats) +
                                " beats: write a multiple of " + std::to_string(beats) + ", or a number that divides " +
                                std::to_string(beats));
        }
        return steps;
    }

    /// Reads a step of a bar: one or more notes, a rest, or "-" to hold the last notes.
    void AddStep(const TextLine& line, std::string step, double beat, double length, int transposition,
                 const Score& score) {
        if (step == "-") {
            for (auto i : heldNotes) writtenNotes[i].length += length;
            return;
        }
        heldNotes.clear();
        if (step == ".") return;
        const bool isStressed = step.ends_with('!');
        if (isStressed) step.pop_back();
        int indexInStep = 0;
        for (auto& note : Split(step, '+')) {
            heldNotes.push_back(writtenNotes.size());
            writtenNotes.push_back(
                {beat, length, transposition + ReadKey(line, note, score.ChordAt(beat)), indexInStep++, isStressed});
        }
    }

    /// Returns the MIDI key of a note such as "A4", a drum, or a voice of the chord: "1", "2", .. from the lowest,
    /// "root" or "fifth". Each ' or , after a voice moves it up or down by an octave.
    int ReadKey(const TextLine& line, std::string note, const Chord& chord) {
        if (auto key = MidiKeyOf(note)) return *key;
        if (auto drum = DRUM_KEYS.find(note); drum != DRUM_KEYS.end()) return drum->second;

        const std::string givenNote = note;
        int octaves = 0;
        for (; note.ends_with('\'') || note.ends_with(','); note.pop_back()) octaves += note.back() == ',' ? -1 : 1;
        if (note == "root") return 12 * octaves + NearestKey(chord.bass, part.centreKey);
        if (note == "fifth") return 12 * octaves + NearestKey(chord.fifth, part.centreKey);
        if (note.size() != 1 || note[0] < '1' || note[0] > '9')
            line.ThrowError("'" + givenNote + "' is neither a note nor a drum nor a voice of the chord");
        if (chord.tones != chordTones) {
            chordKeys = ChooseChordKeys(chord, chordKeys, part.centreKey);
            chordTones = chord.tones;
        }
        // Voices above the highest tone of the chord begin again with the lowest, an octave higher.
        const auto voiceIndex = std::size_t(note[0] - '1');
        return chordKeys[voiceIndex % chordKeys.size()] + 12 * (octaves + int(voiceIndex / chordKeys.size()));
    }

    /// Adds a note to the part, with the accents of its beat and small random differences.
    void PerformNote(const WrittenNote& note, const Dynamics& dynamics, const Score& score) {
        double velocity = dynamics.VelocityAt(note.beat) + VELOCITY_VARIATION * random.Noise();
        const bool isFirstBeatOfBar = std::fmod(note.beat + BEAT_TOLERANCE, score.beatsInBar) < 2 * BEAT_TOLERANCE;
        const bool isBetweenBeats = std::fmod(note.beat + BEAT_TOLERANCE, 1) > 2 * BEAT_TOLERANCE;
        if (isFirstBeatOfBar)
            velocity += FIRST_BEAT_ACCENT;
        else if (isBetweenBeats)
            velocity += OFF_BEAT_ACCENT;
        if (note.isStressed) velocity += STRESSED_NOTE_ACCENT;

        const double start = score.SecondsAt(note.beat), length = score.SecondsAt(note.beat + note.length) - start;
        part.notes.push_back({start + MAX_RANDOM_DELAY * random.Next() + note.indexInStep * part.strumDelay,
                              length * part.lengthFactor, note.key, std::clamp(int(velocity), 1, 127)});
    }

    Part& part;
    RandomGenerator random;
    std::vector<WrittenNote> writtenNotes;   // the notes of the current section
    std::vector<std::size_t> heldNotes;      // indices in `writtenNotes` of the notes that a "-" would lengthen
    std::vector<int> chordKeys, chordTones;  // the last chord of which the part has played a voice
};

/// Reads a .song file and puts its sections together.
class SongReader {
public:
    explicit SongReader(const std::filesystem::path& file) {
        for (auto& line : ReadLines(file)) {
            if (line.isIndented)
                ReadRow(line);
            else
                ReadHeader(line);
            lastLine = line;
        }
    }

    /// Returns the song with all sections that the line `play` names.
    Song Perform() {
        if (playLine.words.empty()) lastLine.ThrowError("the song needs a line 'play SECTION..'");
        std::vector<PartPlayer> players(song.parts.begin(), song.parts.end());
        for (std::size_t i = 1; i < playLine.words.size(); i++) {
            auto section = sections.find(playLine.words[i]);
            if (section == sections.end()) playLine.ThrowError("no section is named '" + playLine.words[i] + "'");
            Perform(section->second, players);
        }
        return song;
    }

private:
    /// Reads a line that is not indented.
    void ReadHeader(const TextLine& line) {
        auto& keyword = line.words[0];
        openSection = nullptr;
        if (keyword == "section")
            ReadSection(line);
        else if (keyword == "part")
            ReadPart(line);
        else if (keyword == "pattern")
            patterns[line.WordAt(1)] = ReadBars(line, 2);
        else if (keyword == "play")
            playLine = line;
        else if (keyword == "tempo")
            tempo = ReadTempo(line);
        else if (keyword == "beats")
            beatsInBar = ReadBeats(line);
        else if (keyword == "loudness")
            song.loudness = line.ReadLoudness();
        else if (keyword == "loop")
            song.isLoop = true;
        else
            line.ThrowError("'" + keyword + "' is no keyword; lines that belong to a section must be indented");
    }

    static int ReadBeats(const TextLine& line) {
        const double beats = line.Number(line.WordAt(1));
        if (beats < 1 || beats != std::floor(beats))
            line.ThrowError("the beats of a bar must be a whole number, at least 1");
        return int(beats);
    }

    /// Reads a tempo such as "126", or "126>90" for one that changes during the section.
    static std::vector<double> ReadTempo(const TextLine& line) {
        std::vector<double> tempo;
        for (auto& beatsPerMinute : Split(line.WordAt(1), '>')) {
            tempo.push_back(line.Number(beatsPerMinute));
            if (tempo.back() < 10) line.ThrowError("the tempo must be at least 10 beats per minute");
        }
        return tempo;
    }

    /// Reads a line such as "part guitar = Nylon String Guitar, around A3".
    void ReadPart(const TextLine& line) {
        if (line.WordAt(2) != "=") line.ThrowError("expected 'part NAME = INSTRUMENT'");
        Part part;
        part.line = line;
        part.name = line.words[1];
        const std::map<std::string, double*> numbers = {{"level", &part.level},      {"side", &part.pan},
                                                        {"hall", &part.reverb},      {"ring", &part.lengthFactor},
                                                        {"strum", &part.strumDelay}, {"swell", &part.swell}};
        // The name of the instrument ends with a comma or at the end of the line.
        std::size_t wordIndex = 3;
        for (bool isNameContinued = true; isNameContinued; wordIndex++) {
            auto& word = line.WordAt(wordIndex);
            isNameContinued = !word.ends_with(',') && wordIndex + 1 < line.words.size();
            part.instrument += (part.instrument.empty() ? "" : " ") + word.substr(0, word.find(','));
        }
        // The rest are settings such as "side -0.3,".
        for (; wordIndex < line.words.size(); wordIndex += 2) {
            auto value = line.WordAt(wordIndex + 1).substr(0, line.words[wordIndex + 1].find(','));
            auto number = numbers.find(line.words[wordIndex]);
            if (number != numbers.end())
                *number->second = line.Number(value);
            else if (line.words[wordIndex] == "around" && MidiKeyOf(value))
                part.centreKey = *MidiKeyOf(value);
            else
                line.ThrowError(
                    "'" + line.words[wordIndex] + " " + value +
                    "' is not a setting of a part; there are level, side, hall, ring, strum and swell with a "
                    "number, and around with a note");
        }
        song.parts.push_back(part);
    }

    /// Reads "section Tale" or "section Again like Tale". The indented lines that follow belong to this section.
    void ReadSection(const TextLine& line) {
        Section section{tempo, {}, {}};
        if (line.words.size() > 2) {
            auto copiedSection = sections.find(line.WordAt(3));
            if (line.words[2] != "like" || copiedSection == sections.end())
                line.ThrowError("expected 'section NAME like OTHER', where OTHER is a section above");
            section = copiedSection->second;
        }
        auto [entry, isNew] = sections.emplace(line.WordAt(1), section);
        if (!isNew) line.ThrowError("there is already a section '" + line.words[1] + "'");
        openSection = &entry->second;
        ownRows.clear();
    }

    /// Reads an indented line: the tempo, the chords, or what a part plays in the section.
    void ReadRow(const TextLine& line) {
        auto& name = line.words[0];
        if (!openSection) line.ThrowError("this line does not belong to a section");
        if (name == "tempo") {
            openSection->tempo = ReadTempo(line);
            return;
        }
        if (name != "chords") RequirePart(line, name);
        const bool isNewRow = std::find(ownRows.begin(), ownRows.end(), name) == ownRows.end();
        if (isNewRow) {
            // In a section with `like`, the new row replaces the one that was copied from the other section.
            openSection->rows.erase(name);
            openSection->doubledParts.erase(name);
            ownRows.push_back(name);
        }
        if (line.WordAt(1) == "silent") return;
        if (line.words[1] == "=") {
            RequirePart(line, line.WordAt(2));
            openSection->doubledParts[name] = {line.words[2],
                                               line.words.size() > 3 ? int(line.Number(line.words[3])) : 0};
            return;
        }
        for (auto& bar : ReadBars(line, 1)) openSection->rows[name].push_back(bar);
    }

    void RequirePart(const TextLine& line, const std::string& name) const {
        auto hasName = [&](auto& part) { return part.name == name; };
        if (std::none_of(song.parts.begin(), song.parts.end(), hasName))
            line.ThrowError("no part is named '" + name + "'");
    }

    /// Reads bars, such as "| A4 D5 | waltz |", from this word on. Replaces the names of patterns by their bars.
    Bars ReadBars(const TextLine& line, std::size_t firstWord) const {
        if (line.WordAt(firstWord) != "|" || line.words.back() != "|" || firstWord + 1 == line.words.size()) {
            line.ThrowError("bars must be written between |, like | A4 D5 | B5 |");
        }
        Bars bars;
        Bar bar{line, {}};
        for (std::size_t i = firstWord + 1; i < line.words.size(); i++) {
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

    /// Adds a section to the song. `players` are in the order of the song's parts.
    void Perform(const Section& section, std::vector<PartPlayer>& players) {
        auto chords = section.rows.find("chords");
        if (chords == section.rows.end()) playLine.ThrowError("one of these sections has no chords");
        const Score score(song.seconds, chords->second, beatsInBar, section.tempo);
        for (std::size_t i = 0; i < players.size(); i++) {
            auto& name = song.parts[i].name;
            auto doubledPart = section.doubledParts.find(name);
            const auto [rowName, transposition] =
                doubledPart == section.doubledParts.end() ? std::pair(name, 0) : doubledPart->second;
            auto row = section.rows.find(rowName);
            if (row == section.rows.end()) continue;
            if (score.BarCount() % row->second.size()) {
                row->second.back().line.ThrowError(std::to_string(row->second.size()) +
                                                   " bars cannot be repeated to fill the " +
                                                   std::to_string(score.BarCount()) + " bars of the section");
            }
            players[i].Play(row->second, transposition, score);
        }
        song.seconds = score.EndSeconds();
    }

    Song song;
    TextLine playLine, lastLine;
    std::vector<double> tempo = {120};  // for the sections that follow
    int beatsInBar = 4;
    std::map<std::string, Bars> patterns;
    std::map<std::string, Section> sections;
    Section* openSection = nullptr;    // the section to which indented lines belong, or null
    std::vector<std::string> ownRows;  // rows that the open section has defined itself
};

}  // namespace

Song ReadSong(const std::filesystem::path& file) { return SongReader(file).Perform(); }

}  // namespace bake
