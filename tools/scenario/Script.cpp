#include "Script.h"

#include <algorithm>
#include <cctype>
#include <fstream>
#include <stdexcept>

namespace {
using Words = std::vector<std::string>;

/// Replaces $1, $2 and so on in a word, such as "Cards/$1", by the argument with this number. Names such as $next stay,
/// because their values are only known while the game runs.
void InsertArguments(std::string& word, const Words& arguments) {
    for (std::size_t position = word.find('$'); position != word.npos; position = word.find('$', position)) {
        const char nextCharacter = word[position + 1];  // '\0' after the last character
        if (std::isalpha(nextCharacter)) {
            ++position;
            continue;
        }
        const std::size_t argumentNumber = std::isdigit(nextCharacter) ? nextCharacter - '0' : 0;
        if (argumentNumber == 0 || argumentNumber >= arguments.size())
            throw std::runtime_error("there is no word for " + word.substr(position, 2) +
                                     "; it must follow the file's name in a line \"play FILE WORD...\"");
        word.replace(position, 2, arguments[argumentNumber]);
        position += arguments[argumentNumber].size();
    }
}

/// Adds the lines of a file to `lines`, and those of all files that it includes with "play FILE". `arguments[0]` is the
/// name of the file and not used, the others replace $1, $2 and so on. `includingFiles` are the files that include this
/// one. They are needed to detect a file that includes itself.
void AddLines(const std::filesystem::path& file, const Words& arguments,
              std::vector<std::filesystem::path> includingFiles, std::deque<Script::Line>& lines) {
    if (std::find(includingFiles.begin(), includingFiles.end(), file) != includingFiles.end())
        throw std::runtime_error(file.string() + " includes itself");
    includingFiles.push_back(file);
    std::ifstream in(file);
    if (!in) throw std::runtime_error("cannot read the file " + file.string());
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
            if (line.words.size() == 1) throw std::runtime_error("the name of the file is missing after \"play\"");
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
