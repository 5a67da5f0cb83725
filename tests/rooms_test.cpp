#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <string>

namespace {
/// How high a room lies. Those of the game above `core` lie side by side.
int Floor(const std::string& room) {
    if (room == "engine") return 0;
    if (room == "records") return 1;
    if (room == "core") return 2;
    return 3;
}
}  // namespace

// One arrow up is enough to make a circle of rooms, and then every change rebuilds them all.
TEST(Rooms, HeadersUseOnlyWhatLiesBelowOrBesideThem) {
    const std::filesystem::path rooms = SOURCE "/source";
    int arrows = 0;
    for (const auto& file : std::filesystem::recursive_directory_iterator(rooms)) {
        const std::filesystem::path path = std::filesystem::relative(file.path(), rooms);
        const std::string room = path.begin()->string();
        // The engine's sources know nothing of the game, either.
        if (path.extension() != ".h" && !(room == "engine" && path.extension() == ".cpp")) continue;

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
