#pragma once

#include <deque>
#include <filesystem>
#include <string>
#include <vector>

/// The commands of a scenario file. Each line is one command, `#` starts a comment, and texts with blanks need double
/// quotes. A line `play FILE WORD...` is replaced by the lines of that file, in which the words replace $1, $2 and so
/// on.
struct Script {
    struct Line {
        std::filesystem::path file;
        int number = 0;
        std::vector<std::string> words;

        std::string Location() const { return file.string() + ":" + std::to_string(number); }
    };
    std::deque<Line> lines;  // a deque, because its lines stay in place when new ones are added during the game

    /// Splits a line at its blanks, except inside double quotes. Leaves out the comment.
    static std::vector<std::string> SplitWords(const std::string& text);
    /// Reads a file. The arguments replace $1, $2 and so on. Throws if a file is missing or includes itself, or if an
    /// argument is missing.
    static Script Read(const std::filesystem::path& file, const std::vector<std::string>& arguments = {});
};
