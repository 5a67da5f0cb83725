#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "engine/World.h"
#include "engine/data/ContentCheck.h"
#include "engine/data/Resources.h"
#include "records/AnimEventData.h"
#include "records/GameData.h"
#include "records/SceneDataHandler.h"
#include "records/SceneInfoHandler.h"
#include "records/UnitData.h"

TEST(ContentTest, NothingIsWrongInWhatTheGameShipsWith) {
    ContentCheck::AddRecord<GameData>();
    ContentCheck::AddRecord<UnitData>();
    ContentCheck::AddRecord<AnimEventData>();
    ContentCheck::AddRecord<SceneDataHandler>();
    ContentCheck::AddRecord<SceneInfoHandler>();

    Surroundings surroundings;
    surroundings.content = CONTENT;
    World world(surroundings);
    ASSERT_FALSE(Resources::Below("").empty()) << "nothing has been baked";
    for (const Fault& fault : ContentCheck::Run()) ADD_FAILURE() << fault.Text();
}

// Layouts are checked above; these names stand in the code, some as beginnings that a number follows.
TEST(ContentTest, HasEverySoundThatTheCodeAsksFor) {
    Surroundings surroundings;
    surroundings.content = CONTENT;
    World world(surroundings);
    std::vector<std::string> sounds = Resources::Below("Sounds");
    std::ranges::copy(Resources::Below("Music"), std::back_inserter(sounds));

    int asked = 0;
    for (const auto& file : std::filesystem::recursive_directory_iterator(SOURCE "/source")) {
        if (!file.is_regular_file()) continue;
        std::stringstream code;
        code << std::ifstream(file.path()).rdbuf();
        for (std::string name; std::getline(code, name, '"');) {
            if (!name.starts_with("SFX_") && !name.starts_with("BGM_") && !name.starts_with("Achievement_")) continue;
            const std::string path = "/" + name + (name.ends_with('_') ? "" : ".ogg");
            EXPECT_TRUE(std::ranges::any_of(sounds, [&](auto& sound) { return sound.find(path) != sound.npos; }))
                << file.path() << " asks for " << name;
            ++asked;
        }
    }
    EXPECT_GT(asked, 0);
}
