#include "Script.h"

#include <algorithm>
#include <cctype>
#include <fstream>
#include <stdexcept>

namespace {
using Words = std::vector<std::string>;

/// Replaces $1, $2 and so on in a word, such as "Cards/$1". Names such as $next stay, because their value is only known
/// while the game runs.
void Fill(std::string& word, const Words& given) {
    for (std::size_t at = word.find('$'); at != word.npos; at = word.find('$', at)) {
        if (at + 1 < word.size() && std::isalpha(word[at + 1])) {
            ++at;
            continue;
        }
        const std::size_t index = at + 1 < word.size() && std::isdigit(word[at + 1]) ? word[at + 1] - '0' : 0;
        if (index == 0 || index >= given.size()) throw std::runtime_error("nothing is given for " + word.substr(at, 2));
        word.replace(at, 2, given[index]);
        at += given[index].size();
    }
}

/// Adds the lines of a file. `given` are the words after `play`: the file itself, and the values of $1, $2 and so on.
/// `playing` are the files that include this one, to detect a file that includes itself.
void Read(const std::filesystem::path& file, const Words& given, std::vector<std::filesystem::path> playing,
          std::deque<Script::Line>& lines) {
    if (std::find(playing.begin(), playing.end(), file) != playing.end())
        throw std::runtime_error(file.string() + " would play itself");
    playing.push_back(file);
    std::ifstream in(file);
    if (!in) throw std::runtime_error("there is no file " + file.string());
    std::string text;
    for (int number = 1; std::getline(in, text); ++number) {
        Script::Line line{file, number, Script::Split(text)};
        if (line.words.empty()) continue;
        try {
            for (std::string& word : line.words) Fill(word, given);
            if (line.words.front() != "play") {
                lines.push_back(std::move(line));
                continue;
            }
            if (line.words.size() == 1) throw std::runtime_error("there is no file to play");
            const auto next = (file.parent_path() / line.words[1]).lexically_normal();
            Read(next, {line.words.begin() + 1, line.words.end()}, playing, lines);
        } catch (const std::exception& reason) {
            throw std::runtime_error(line.Where() + ": " + reason.what());
        }
    }
}
}  // namespace

Words Script::Split(const std::string& text) {
    Words words;
    bool quoted = false, inWord = false;
    for (const char c : text) {
        const bool isBlank = c == ' ' || c == '\t' || c == '\r';
        if (isBlank && !quoted) {
            inWord = false;
            continue;
        }
        if (!inWord && c == '#') break;
        if (!inWord) words.emplace_back();
        inWord = true;
        if (c == '"')
            quoted = !quoted;
        else
            words.back() += c;
    }
    return words;
}

Script Script::Read(const std::filesystem::path& file, const Words& given) {
    Script script;
    Words words{file.string()};
    words.insert(words.end(), given.begin(), given.end());
    ::Read(file.lexically_normal(), words, {}, script.lines);
    return script;
}
