#include <gtest/gtest.h>

#include <algorithm>
#include <cctype>
#include <filesystem>
#include <fstream>
#include <map>
#include <string>
#include <vector>

namespace {
/// Returns the level of a room, which is a folder of the source. Rooms on the same level may include each other.
int Floor(const std::string& room) {
    static const std::map<std::string, int> FLOORS = {
        {"engine", 0}, {"records", 1}, {"core", 2},    {"persistence", 3}, {"services", 3},  {"battlefield", 4},
        {"things", 4}, {"units", 4},   {"enemies", 4}, {"spells", 4},      {"battle_ui", 5}, {"menus", 6},
    };
    const auto floor = FLOORS.find(room);
    return floor == FLOORS.end() ? 7 : floor->second;  // the rooms that may include everything, such as game
}
}  // namespace

// If a single file included a header from a higher room, the rooms would depend on each other in a circle. Each change
// would then rebuild them all, and no part could be taken out. So lower rooms fire events, and higher rooms listen.
TEST(Rooms, IncludeOnlyRoomsOnTheirOwnLevelOrBelow) {
    const std::filesystem::path rooms = SOURCE "/source";
    int arrows = 0;
    for (const auto& file : std::filesystem::recursive_directory_iterator(rooms)) {
        const std::filesystem::path path = std::filesystem::relative(file.path(), rooms);
        const std::string room = path.begin()->string();
        if (!path.has_extension()) continue;

        std::ifstream code(file.path());
        const std::string opening = "#include \"";
        for (std::string line; std::getline(code, line);) {
            if (!line.starts_with(opening)) continue;
            const std::string used = line.substr(opening.size(), line.rfind('"') - opening.size());
            EXPECT_LE(Floor(used.substr(0, used.find('/'))), Floor(room)) << path << " includes " << used;
            ++arrows;
        }
    }
    EXPECT_GT(arrows, 100) << "too few includes were found: has the source folder moved?";
}

// Several sources of a room are compiled as one, and each new file changes which ones. If two of them used the same
// name, a new file could break others that have not been changed.
namespace {
bool IsOfAWord(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; }

/// Returns the types and constants that a line defines, as in "constexpr float EDGE = 4, GAPS[] = {1, 2};"
std::vector<std::string> NamesIn(const std::string& line) {
    std::vector<std::string> names;
    std::string before;
    const bool declaresAType = !line.starts_with(' ') && !line.starts_with("template") && line.find('{') != line.npos;
    for (std::size_t at = 0; at < line.size();) {
        std::size_t end = at;
        while (end < line.size() && IsOfAWord(line[end])) ++end;
        const std::string word = line.substr(at, end - at);
        std::size_t next = end;
        while (next < line.size() && line[next] == '[') next = line.find(']', next) + 1;
        const bool isGivenAValue = line.compare(next, 3, " = ") == 0 || line.compare(next, 1, "{") == 0;
        const bool isConstant = word.size() > 1 && std::isupper(static_cast<unsigned char>(word[0])) &&
                                std::none_of(word.begin(), word.end(), [](unsigned char c) { return std::islower(c); });
        const bool isType = declaresAType && !word.empty() && (before == "struct" || before == "class");
        if (isType || (isConstant && isGivenAValue)) names.push_back(word);
        if (!word.empty()) before = word;
        at = std::max(end, at + 1);
    }
    return names;
}
}  // namespace

TEST(Rooms, HaveUniqueNamesInTheirNamelessNamespaces) {
    std::map<std::string, std::string> homes;
    for (const auto& file : std::filesystem::recursive_directory_iterator(SOURCE "/source")) {
        if (file.path().extension() != ".cpp") continue;
        const std::string path = std::filesystem::relative(file.path(), SOURCE "/source").string();
        const std::string room = path.substr(0, path.find('/'));
        std::ifstream code(file.path());
        bool isNameless = false;
        for (std::string line; std::getline(code, line);) {
            if (line.starts_with("namespace {")) isNameless = true;
            if (line.starts_with("}  // namespace")) isNameless = false;
            const bool isLocal = line.starts_with(' ') && line.find("const") != line.npos;
            if (!isNameless || isLocal || line.find("//") < line.find_first_not_of(' ') + 1) continue;
            for (const std::string& name : NamesIn(line)) {
                const std::string& home = homes.try_emplace(room + " " + name, path).first->second;
                EXPECT_EQ(home, path) << name;
            }
        }
    }
    EXPECT_GT(homes.size(), 100u);
}
