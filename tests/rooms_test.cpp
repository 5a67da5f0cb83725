#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <regex>
#include <string>

namespace {
/// How high a room lies. Those of one floor may know each other.
int Floor(const std::string& room) {
    static const std::map<std::string, int> FLOORS = {
        {"engine", 0}, {"records", 1}, {"core", 2},    {"persistence", 3}, {"services", 3},  {"battlefield", 4},
        {"things", 4}, {"units", 4},   {"enemies", 4}, {"spells", 4},      {"battle_ui", 5}, {"menus", 6},
    };
    const auto floor = FLOORS.find(room);
    return floor == FLOORS.end() ? 7 : floor->second;  // who knows the whole game
}
}  // namespace

// One arrow up is enough to make a circle of rooms. Then every change rebuilds them all, and nobody can take out one
// thing. So the battle tells, and who shows it listens.
TEST(Rooms, OpenOnlyWhatLiesBelowOrBesideThem) {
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
            EXPECT_LE(Floor(used.substr(0, used.find('/'))), Floor(room)) << path << " opens " << used;
            ++arrows;
        }
    }
    EXPECT_GT(arrows, 100) << "the rooms have moved";
}

// The sources of a room are compiled several at a time, and each that joins makes others neighbours. A name that stands
// twice would then break files that nobody has touched.
TEST(Rooms, HaveNoNameTwiceInTheirNamelessNamespaces) {
    const std::regex named(R"(^(?:struct|class|enum class) (\w+)[^;]*\{|[ *]([A-Z][A-Z0-9_]+)(?:\[\w*\])*(?: = |\{))");
    std::map<std::string, std::string> homes;
    for (const auto& file : std::filesystem::recursive_directory_iterator(SOURCE "/source")) {
        if (file.path().extension() != ".cpp") continue;
        const std::string path = std::filesystem::relative(file.path(), SOURCE "/source").string();
        std::ifstream code(file.path());
        bool isNameless = false;
        for (std::string line; std::getline(code, line);) {
            if (line.starts_with("namespace {")) isNameless = true;
            if (line.starts_with("}  // namespace")) isNameless = false;
            const bool isLocal = line.starts_with(' ') && line.find("const") != line.npos;
            if (!isNameless || isLocal) continue;
            for (std::sregex_iterator name(line.begin(), line.end(), named), end; name != end; ++name) {
                const std::string word = name->str(1) + name->str(2), room = path.substr(0, path.find('/'));
                const std::string& home = homes.try_emplace(room + " " + word, path).first->second;
                EXPECT_EQ(home, path) << word;
            }
        }
    }
    EXPECT_GT(homes.size(), 100u);
}
