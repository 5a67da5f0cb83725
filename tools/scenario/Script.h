#pragma once

#include <filesystem>
#include <string>
#include <vector>

/// A scenario file: one command a line, `#` starts a comment, texts with blanks stand in double quotes.
struct Script {
    struct Line {
        int number = 0;
        std::vector<std::string> words;
    };
    std::filesystem::path file;
    std::vector<Line> lines;

    static Script Read(const std::filesystem::path& file);
};
