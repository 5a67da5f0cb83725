#include <gtest/gtest.h>
#include <sys/wait.h>

#include <random>

#include "ContentFolder.h"
#include "WholeGame.h"
#include "engine/Engine.h"
#include "engine/data/ClassTable.h"

namespace {
/// Writes a line for each behaviour in the scene, with its position and all its described members.
void TellAll(std::ostream& out) {
    for (const Behaviour* behaviour : Scene::Behaviours()) {
        const vec3 place = behaviour->object->Position();
        out << fmt::format("{} ({} {} {})", behaviour->object->Path(), place.x, place.y, place.z);
        if (const ClassTable* table = behaviour->Table())
            for (const Member& member : table->members)
                out << " " << member.name << "=" << ClassTable::MemberAsText(*behaviour, member.name).value_or("");
        out << "\n";
    }
}

/// Makes random touches in a process of its own, at the title screen or in a battle. Returns the state at the end.
std::vector<std::string> Play(const ContentFolder& folder, int seed, const char* level) {
    const pid_t player = fork();
    if (player == 0) {
        Chance::SetRunSeed(seed);
        WholeGame game(CONTENT);
        if (level) game.Fight(level);
        std::mt19937 fingers(static_cast<unsigned>(seed));
        for (int tap = 0; tap < 200; ++tap) {
            Input::Press({fingers() % static_cast<unsigned>(Screen::Width()),
                          fingers() % static_cast<unsigned>(Screen::Height())});
            game.world.Frames(3, 0.01f + 0.001f * static_cast<float>(tap % 17));
            Input::Release();
            game.world.Frames(9);
        }
        std::ofstream end(folder.path / "end");
        TellAll(end);
        end.close();
        _exit(0);
    }
    int result = 1;
    waitpid(player, &result, 0);
    EXPECT_EQ(result, 0);
    std::vector<std::string> lines;
    std::ifstream end(folder.path / "end");
    for (std::string line; std::getline(end, line);) lines.push_back(line);
    return lines;
}
}  // namespace

class ReplayTest : public testing::TestWithParam<const char*> {};

TEST_P(ReplayTest, TheSameTouchesLeadToExactlyTheSameState) {
    ContentFolder folder;
    const std::vector<std::string> first = Play(folder, 5, GetParam());
    ASSERT_GT(first.size(), 1000u);
    // Takes up memory, so that the second game gets other addresses. Nothing may depend on them.
    std::vector<std::unique_ptr<char[]>> inTheWay;
    for (std::size_t i = 0; i < 20000; ++i) inTheWay.push_back(std::make_unique<char[]>(i * 7919 % 600));
    for (std::size_t i = 0; i < inTheWay.size(); i += 3) inTheWay[i].reset();
    const std::vector<std::string> second = Play(folder, 5, GetParam());
    ASSERT_EQ(first.size(), second.size());
    for (std::size_t i = 0; i < first.size(); ++i) ASSERT_EQ(first[i], second[i]);
    EXPECT_NE(Play(folder, 6, GetParam()), first);
}
INSTANTIATE_TEST_SUITE_P(Everywhere, ReplayTest, testing::Values(nullptr, "Level 1"));
