#include "Script.h"

#include <fstream>
#include <stdexcept>

Script Script::Read(const std::filesystem::path& file) {
    std::ifstream in(file);
    if (!in) throw std::runtime_error("there is no file " + file.string());
    Script script{file, {}};
    std::string text;
    for (int number = 1; std::getline(in, text); ++number) {
        Line line{number, {}};
        bool quoted = false, inWord = false;
        for (char c : text) {
            if (c == '"') {
                if (!quoted && !inWord) line.words.emplace_back();
                quoted = !quoted;
                inWord = true;
            } else if (quoted || (c != ' ' && c != '\t' && c != '\r' && c != '#')) {
                if (!inWord) line.words.emplace_back();
                inWord = true;
                line.words.back() += c;
            } else if (c == '#' && !inWord) {
                break;
            } else if (c == '#') {
                line.words.back() += c;
            } else {
                inWord = false;
            }
        }
        if (!line.words.empty()) script.lines.push_back(std::move(line));
    }
    return script;
}
