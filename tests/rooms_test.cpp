#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>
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
