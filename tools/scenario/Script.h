#pragma once

#include <deque>
#include <filesystem>
#include <string>
#include <vector>

/// A scenario file: one command a line, `#` starts a comment, texts with blanks stand in double quotes. In place of a
/// line `play FILE WORD...` stand the lines of that file, with the words for $1, $2 and so on.
struct Script {
    struct Line {
        std::filesystem::path file;
        int number = 0;
        std::vector<std::string> words;

        std::string Where() const { return file.string() + ":" + std::to_string(number); }
    };
    std::deque<Line> lines;  // more may come while they are played

    static std::vector<std::string> Split(const std::string& line);
    /// `given` stands for $1, $2 and so on.
    static Script Read(const std::filesystem::path& file, const std::vector<std::string>& given = {});
};
