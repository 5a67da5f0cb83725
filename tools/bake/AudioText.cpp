#include "AudioText.h"

#include <charconv>
#include <sstream>

#include "Job.h"

namespace bake {

void TextLine::ThrowError(const std::string& message) const { throw SourceError(file, number, message); }

double TextLine::Number(const std::string& word) const {
    double value = 0;
    auto end = word.data() + word.size();
    auto start = word.data() + (word.starts_with('+') ? 1 : 0);  // from_chars does not accept a plus sign
    auto [parsedEnd, error] = std::from_chars(start, end, value);
    if (error != std::errc() || parsedEnd != end) ThrowError("'" + word + "' is not a number");
    return value;
}

const std::string& TextLine::WordAt(std::size_t index) const {
    if (index >= words.size()) ThrowError("a word or a number is missing after '" + words.back() + "'");
    return words[index];
}

double TextLine::ReadLoudness() const {
    const double loudness = Number(WordAt(1));
    if (loudness >= 0) ThrowError("loudness is in decibels and must be below 0; -20 is usual");
    return loudness;
}

std::vector<TextLine> ReadLines(const std::filesystem::path& file) {
    std::vector<TextLine> lines;
    std::istringstream text(ReadText(file));
    std::string line;
    for (int number = 1; std::getline(text, line); number++) {
        TextLine textLine{file, number, line.starts_with(' ') || line.starts_with('\t'), {}};
        std::istringstream words(line);
        for (std::string word; words >> word && !word.starts_with('#');) textLine.words.push_back(word);
        if (!textLine.words.empty()) lines.push_back(textLine);
    }
    return lines;
}

std::vector<std::string> Split(const std::string& text, char separator) {
    std::vector<std::string> parts(1);
    for (char c : text) {
        if (c == separator) {
            parts.emplace_back();
        } else {
            parts.back() += c;
        }
    }
    return parts;
}

/// Returns the MIDI key of a note such as "A4", "F#5" or "Bb3", or an empty value if the text is not a note.
std::optional<int> MidiKeyOf(const std::string& note) {
    static const std::string LETTERS = "C D EF G A B";  // the position of a letter is its semitone in the octave
    if (note.size() < 2 || note[0] == ' ') return {};
    auto letterPosition = LETTERS.find(note[0]);
    if (letterPosition == std::string::npos) return {};
    int accidental = note[1] == '#' ? 1 : note[1] == 'b' ? -1 : 0;  // in semitones
    auto octave = note.substr(accidental ? 2 : 1);
    if (octave.size() != 1 || octave[0] < '0' || octave[0] > '8') return {};
    return int(letterPosition) + accidental + 12 * (octave[0] - '0' + 1);
}

}  // namespace bake
