#include "AudioText.h"

#include <charconv>
#include <sstream>

#include "Job.h"

namespace bake {

void TextLine::Fail(const std::string& message) const { throw SourceError(file, number, message); }

double TextLine::Number(const std::string& word) const {
    double value = 0;
    auto end = word.data() + word.size();
    auto from = word.data() + (word.starts_with('+') ? 1 : 0);
    auto [at, fault] = std::from_chars(from, end, value);
    if (fault != std::errc() || at != end) Fail("'" + word + "' is not a number");
    return value;
}

const std::string& TextLine::Word(std::size_t place) const {
    if (place >= words.size()) Fail("something is missing after '" + words.back() + "'");
    return words[place];
}

double TextLine::Loudness() const {
    const double loudness = Number(Word(1));
    if (loudness >= 0) Fail("loudness must be below 0: -20 is usual");
    return loudness;
}

std::vector<TextLine> ReadLines(const std::filesystem::path& file) {
    std::vector<TextLine> lines;
    std::istringstream text(ReadText(file));
    std::string line;
    for (int number = 1; std::getline(text, line); number++) {
        TextLine read{file, number, line.starts_with(' ') || line.starts_with('\t'), {}};
        std::istringstream words(line);
        for (std::string word; words >> word && !word.starts_with('#');) read.words.push_back(word);
        if (!read.words.empty()) lines.push_back(read);
    }
    return lines;
}

std::vector<std::string> Split(const std::string& text, char sign) {
    std::vector<std::string> parts(1);
    for (char c : text) {
        if (c == sign) {
            parts.emplace_back();
        } else {
            parts.back() += c;
        }
    }
    return parts;
}

std::optional<int> KeyOf(const std::string& note) {
    static const std::string LETTERS = "C D EF G A B";
    if (note.size() < 2 || note[0] == ' ') return {};
    auto key = LETTERS.find(note[0]);
    if (key == std::string::npos) return {};
    int shift = note[1] == '#' ? 1 : note[1] == 'b' ? -1 : 0;
    auto octave = note.substr(shift ? 2 : 1);
    if (octave.size() != 1 || octave[0] < '0' || octave[0] > '8') return {};
    return int(key) + shift + 12 * (octave[0] - '0' + 1);
}

}  // namespace bake
