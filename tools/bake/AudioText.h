#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

namespace bake {

/// One line of a text that describes sound, as words. What follows a # with a space before it is a comment.
struct TextLine {
    std::filesystem::path file;
    int number = 0;
    bool isIndented = false;
    std::vector<std::string> words;

    [[noreturn]] void Fail(const std::string& message) const;

    /// The word as a number; a fault when it is none.
    double Number(const std::string& word) const;
    /// The word at this place; a fault when the line is too short.
    const std::string& Word(std::size_t place) const;
    /// What stands after "loudness", in decibels; a fault when the minus was forgotten, which would hurt ears.
    double Loudness() const;
};

/// The lines that say something.
std::vector<TextLine> ReadLines(const std::filesystem::path& file);

/// The parts of a text between these signs, empty ones too.
std::vector<std::string> Split(const std::string& text, char sign);

/// The key of a written note: A4 is 69, F#5 78, Bb3 58.
std::optional<int> KeyOf(const std::string& note);

}  // namespace bake
