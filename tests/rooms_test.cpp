#include <gtest/gtest.h>

#include <algorithm>
#include <cctype>
#include <filesystem>
#include <fstream>
#include <map>
#include <string>
#include <vector>

namespace {
/// Returns the level of a room, which is one of the folders in `source`. A room may include headers from rooms on its
/// own level or below.
int RoomLevel(const std::string& room) {
    static const std::map<std::string, int> ROOM_LEVELS = {
        {"engine", 0}, {"records", 1}, {"core", 2},    {"persistence", 3}, {"services", 3},  {"battlefield", 4},
        {"things", 4}, {"units", 4},   {"enemies", 4}, {"spells", 4},      {"battle_ui", 5}, {"menus", 6},
    };
    const auto roomLevel = ROOM_LEVELS.find(room);
    // All other rooms, such as game, may include everything.
    return roomLevel == ROOM_LEVELS.end() ? 7 : roomLevel->second;
}
}  // namespace

// Higher rooms depend on lower ones. If a lower room also included a header from a higher one, neither could be changed
// or used without the other. So lower rooms fire events, and higher rooms listen to them.
TEST(Rooms, IncludeOnlyRoomsOnTheirOwnLevelOrBelow) {
    const std::filesystem::path sourceFolder = SOURCE "/source";
    int includeCount = 0;
    for (const auto& file : std::filesystem::recursive_directory_iterator(sourceFolder)) {
        const std::filesystem::path path = std::filesystem::relative(file.path(), sourceFolder);
        const std::string room = path.begin()->string();
        if (!path.has_extension()) continue;

        std::ifstream code(file.path());
        const std::string includePrefix = "#include \"";
        for (std::string line; std::getline(code, line);) {
            if (!line.starts_with(includePrefix)) continue;
            const std::string header = line.substr(includePrefix.size(), line.rfind('"') - includePrefix.size());
            EXPECT_LE(RoomLevel(header.substr(0, header.find('/'))), RoomLevel(room)) << path << " includes " << header;
            ++includeCount;
        }
    }
    EXPECT_GT(includeCount, 100) << "too few includes were found: has the source folder moved?";
}

// The compiler gets several sources of a room as one file. Two of them must not define the same name, even in
// namespaces without a name. Each new source changes which ones are compiled together, so the names must be unique in
// the room.
namespace {
bool IsIdentifierCharacter(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; }

/// Returns the names of the types and constants that a line of code defines: EDGE and GAPS for the line
/// "constexpr float EDGE = 4, GAPS[] = {1, 2};". Constants are recognised by their capital letters.
std::vector<std::string> DefinedNames(const std::string& line) {
    std::vector<std::string> names;
    std::string previousWord;
    const bool declaresAType = !line.starts_with(' ') && !line.starts_with("template") && line.find('{') != line.npos;
    for (std::size_t start = 0; start < line.size();) {
        // Take the next word, which is empty if the next character does not belong to a word.
        std::size_t end = start;
        while (end < line.size() && IsIdentifierCharacter(line[end])) ++end;
        const std::string word = line.substr(start, end - start);

        std::size_t afterBrackets = end;
        while (afterBrackets < line.size() && line[afterBrackets] == '[')
            afterBrackets = line.find(']', afterBrackets) + 1;
        const bool hasInitializer =
            line.compare(afterBrackets, 3, " = ") == 0 || line.compare(afterBrackets, 1, "{") == 0;
        const bool isConstant = word.size() > 1 && std::isupper(static_cast<unsigned char>(word[0])) &&
                                std::none_of(word.begin(), word.end(), [](unsigned char c) { return std::islower(c); });
        const bool isType = declaresAType && !word.empty() && (previousWord == "struct" || previousWord == "class");
        if (isType || (isConstant && hasInitializer)) names.push_back(word);

        if (!word.empty()) previousWord = word;
        start = std::max(end, start + 1);
    }
    return names;
}
}  // namespace

TEST(Rooms, HaveUniqueNamesInTheirNamelessNamespaces) {
    std::map<std::string, std::string> definingFiles;
    for (const auto& file : std::filesystem::recursive_directory_iterator(SOURCE "/source")) {
        if (file.path().extension() != ".cpp") continue;
        const std::string path = std::filesystem::relative(file.path(), SOURCE "/source").string();
        const std::string room = path.substr(0, path.find('/'));
        std::ifstream code(file.path());
        bool isInNamelessNamespace = false;
        for (std::string line; std::getline(code, line);) {
            if (line.starts_with("namespace {")) isInNamelessNamespace = true;
            if (line.starts_with("}  // namespace")) isInNamelessNamespace = false;
            const bool isLocal = line.starts_with(' ') && line.find("const") != line.npos;
            const bool isComment = line.find("//") < line.find_first_not_of(' ') + 1;
            if (!isInNamelessNamespace || isLocal || isComment) continue;
            for (const std::string& name : DefinedNames(line)) {
                const std::string& firstFile = definingFiles.try_emplace(room + " " + name, path).first->second;
                EXPECT_EQ(firstFile, path) << "both files define " << name;
            }
        }
    }
    EXPECT_GT(definingFiles.size(), 100u) << "too few names were found: has the source folder moved?";
}
