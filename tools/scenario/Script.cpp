#include "Script.h"

#include <algorithm>
#include <cctype>
#include <fstream>
#include <stdexcept>

namespace {
using Words = std::vector<std::string>;

/// Replaces $1, $2 and so on in a word, such as "Cards/$1". Names such as $next stay, because their value is only known
/// while the game runs.
void InsertArguments(std::string& word, const Words& arguments) {
    for (std::size_t position = word.find('$'); position != word.npos; position = word.find('$', position)) {
        if (position + 1 < word.size() && std::isalpha(word[position + 1])) {
            ++position;
            continue;
        }
        const std::size_t index =
            position + 1 < word.size() && std::isdigit(word[position + 1]) ? word[position + 1] - '0' : 0;
        if (index == 0 || index >= arguments.size())
            throw std::runtime_error("nothing is given for " + word.substr(position, 2));
        word.replace(position, 2, arguments[index]);
        position += arguments[index].size();
    }
}

/// Adds the lines of a file, and of all files that it includes with "play FILE". The first argument is the file itself,
/// the others replace $1, $2 and so on. `includingFiles` are the files that include this one. They are needed to detect
/// a file that includes itself.
void AddLines(const std::filesystem::path& file, const Words& arguments,
              std::vector<std::filesystem::path> includingFiles, std::deque<Script::Line>& lines) {
    if (std::find(includingFiles.begin(), includingFiles.end(), file) != includingFiles.end())
        throw std::runtime_error(file.string() + " would play itself");
    includingFiles.push_back(file);
    std::ifstream in(file);
    if (!in) throw std::runtime_error("there is no file " + file.string());
    std::string text;
    for (int number = 1; std::getline(in, text); ++number) {
        Script::Line line{file, number, Script::SplitWords(text)};
        if (line.words.empty()) continue;
        try {
            for (std::string& word : line.words) InsertArguments(word, arguments);
            if (line.words.front() != "play") {
                lines.push_back(std::move(line));
                continue;
            }
            if (line.words.size() == 1) throw std::runtime_error("there is no file to play");
            const auto includedFile = (file.parent_path() / line.words[1]).lexically_normal();
            AddLines(includedFile, {line.words.begin() + 1, line.words.end()}, includingFiles, lines);
        } catch (const std::exception& error) {
            throw std::runtime_error(line.Location() + ": " + error.what());
        }
    }
}
}  // namespace

/// Splits a line at its blanks, except inside double quotes. Leaves out the comment, which begins with #.
Words Script::SplitWords(const std::string& text) {
    Words words;
    bool isQuoted = false, isInWord = false;
    for (const char c : text) {
        const bool isSpace = c == ' ' || c == '\t' || c == '\r';
        if (isSpace && !isQuoted) {
            isInWord = false;
            continue;
        }
        if (!isInWord && c == '#') break;
        if (!isInWord) words.emplace_back();
        isInWord = true;
        if (c == '"')
            isQuoted = !isQuoted;
        else
            words.back() += c;
    }
    return words;
}

Script Script::Read(const std::filesystem::path& file, const Words& arguments) {
    Script script;
    Words playWords{file.string()};
    playWords.insert(playWords.end(), arguments.begin(), arguments.end());
    ::AddLines(file.lexically_normal(), playWords, {}, script.lines);
    return script;
}
