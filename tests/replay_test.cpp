#include <gtest/gtest.h>
#include <sys/wait.h>

#include <random>

#include "ContentFolder.h"
#include "WholeGame.h"
#include "engine/Engine.h"
#include "engine/data/ClassTable.h"

namespace {
/// Writes a line for each behaviour in the scene, with its position and all members that its class lists with DESCRIBE.
void WriteSceneState(std::ostream& out) {
    for (const Behaviour* behaviour : Scene::Behaviours()) {
        const vec3 position = behaviour->object->Position();
        out << fmt::format("{} ({} {} {})", behaviour->object->Path(), position.x, position.y, position.z);
        if (const ClassTable* table = behaviour->Table())
            for (const Member& member : table->members)
                out << " " << member.name << "=" << ClassTable::MemberAsText(*behaviour, member.name).value_or("");
        out << "\n";
    }
}

/// Starts the game and touches random places, in a battle of the level, or on the title screen if `level` is null. The
/// seed decides on the touches and on the game's own random numbers. Returns the final state of the scene, with one
/// line for each behaviour. The game runs in a process of its own, because it can run only once in a process.
std::vector<std::string> PlayRandomly(const ContentFolder& folder, int seed, const char* level) {
    const pid_t childProcess = fork();
    if (childProcess == 0) {
        Chance::SetRunSeed(seed);
        WholeGame game(CONTENT);
        if (level) game.StartFight(level);
        std::mt19937 random(static_cast<unsigned>(seed));
        for (int tap = 0; tap < 200; ++tap) {
            Input::Press({random() % static_cast<unsigned>(Screen::Width()),
                          random() % static_cast<unsigned>(Screen::Height())});
            const float frameSeconds = 0.01f + 0.001f * static_cast<float>(tap % 17);  // varies, as on a busy computer
            game.world.Frames(3, frameSeconds);
            Input::Release();
            game.world.Frames(9);
        }
        std::ofstream stateFile(folder.path / "end");
        WriteSceneState(stateFile);
        stateFile.close();
        _exit(0);
    }
    int exitStatus = 1;
    waitpid(childProcess, &exitStatus, 0);
    EXPECT_EQ(exitStatus, 0) << "the game must not crash";
    std::vector<std::string> lines;
    std::ifstream stateFile(folder.path / "end");
    for (std::string line; std::getline(stateFile, line);) lines.push_back(line);
    return lines;
}
}  // namespace

class ReplayTest : public testing::TestWithParam<const char*> {};

TEST_P(ReplayTest, TheSameTouchesLeadToExactlyTheSameState) {
    ContentFolder folder;
    const std::vector<std::string> firstState = PlayRandomly(folder, 5, GetParam());
    ASSERT_GT(firstState.size(), 1000u) << "the whole game has more behaviours";

    // Take up memory, so that the objects of the second game get other addresses. Nothing may depend on these.
    std::vector<std::unique_ptr<char[]>> memoryBlocks;
    for (std::size_t i = 0; i < 20000; ++i) memoryBlocks.push_back(std::make_unique<char[]>(i * 7919 % 600));
    for (std::size_t i = 0; i < memoryBlocks.size(); i += 3) memoryBlocks[i].reset();

    const std::vector<std::string> secondState = PlayRandomly(folder, 5, GetParam());
    ASSERT_EQ(firstState.size(), secondState.size());
    for (std::size_t i = 0; i < firstState.size(); ++i) ASSERT_EQ(firstState[i], secondState[i]);
    EXPECT_NE(PlayRandomly(folder, 6, GetParam()), firstState) << "another seed must lead to another state";
}
// On the title screen and in a battle.
INSTANTIATE_TEST_SUITE_P(Everywhere, ReplayTest, testing::Values(nullptr, "Level 1"));
