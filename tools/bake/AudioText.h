#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

namespace bake {

/// One line of a file that describes music or sound effects, split into words. A # at the beginning of a word starts a
/// comment.
struct TextLine {
    std::filesystem::path file;
    int number = 0;
    bool isIndented = false;
    std::vector<std::string> words;

    /// Throws a SourceError with the file and the number of this line.
    [[noreturn]] void ThrowError(const std::string& message) const;

    /// Returns the word as a number. Throws a SourceError if it is not one.
    double Number(const std::string& word) const;
    /// Returns the word at this index. Throws a SourceError if the line is too short.
    const std::string& WordAt(std::size_t index) const;
    /// Returns the number after the first word, which is "loudness", in decibels. Throws a SourceError if the number is
    /// not negative, because the sound would be painfully loud.
    double ReadLoudness() const;
};

/// Reads the lines of a file. Leaves out empty lines and comments.
std::vector<TextLine> ReadLines(const std::filesystem::path& file);

/// Splits a text at each `separator`. Keeps empty parts.
std::vector<std::string> Split(const std::string& text, char separator);

/// Returns the MIDI key of a note: A4 is 69, F#5 is 78, Bb3 is 58. Returns an empty value if the text is not a note.
std::optional<int> MidiKeyOf(const std::string& note);

}  // namespace bake
