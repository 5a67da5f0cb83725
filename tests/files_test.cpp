#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/wait.h>

#include <csignal>

#include "ContentFolder.h"
#include "engine/World.h"
#include "engine/data/Files.h"
#include "engine/data/Log.h"
#include "engine/data/Preferences.h"
#include "engine/data/Resources.h"

namespace {
class FilesTest : public testing::Test {
protected:
    ContentFolder folder;
    HostEnvironment surroundings;
    void SetUp() override {
        Log::Quiet(true);
        surroundings.contentFolder = folder.path / "content";
        surroundings.saveFolder = folder.path / "saves";
    }
};
}  // namespace

TEST_F(FilesTest, FilesAreKeptAfterTheGameEnds) {
    for (bool inMemory : {false, true}) {
        if (inMemory) surroundings.saveFolder.clear();
        {
            World world(surroundings);
            EXPECT_EQ(Files::Read("Slots/1.xml"), std::nullopt);
            EXPECT_TRUE(Files::Write("Slots/1.xml", "a longer text"));
            EXPECT_TRUE(Files::Write("Slots//1.xml", std::string("\0\r\n", 3)));
            EXPECT_EQ(Files::Read("Slots/1.xml"), std::string("\0\r\n", 3));
            EXPECT_TRUE(Files::Write("Gone", ""));
            EXPECT_EQ(Files::Read("Gone"), "");
            EXPECT_TRUE(Files::Delete("Gone"));
            EXPECT_FALSE(Files::Delete("Gone"));
        }
        World world(surroundings);
        EXPECT_EQ(Files::Exists("Slots/1.xml"), !inMemory);
        EXPECT_EQ(std::filesystem::exists(Files::PathOf("Slots/1.xml")), !inMemory);
        EXPECT_FALSE(Files::Exists("Gone"));
    }
}

TEST_F(FilesTest, NamesCannotLeaveTheFolder) {
    folder.Write("secret", "old");
    World world(surroundings);
    for (const char* name :
         {"", ".", "..", "../secret", "a/../../secret", "/etc/passwd", "..\\secret", "C:secret", "a/"}) {
        EXPECT_FALSE(Files::Write(name, "new")) << name;
        EXPECT_FALSE(Files::Exists(name)) << name;
        EXPECT_TRUE(Files::PathOf(name).empty()) << name;
        EXPECT_EQ(Files::Read(name), std::nullopt) << name;
        EXPECT_FALSE(Files::Delete(name)) << name;
    }
    std::ifstream secret(folder.path / "secret");
    EXPECT_EQ(std::string(std::istreambuf_iterator<char>(secret), {}), "old");
}

TEST_F(FilesTest, AFailedWriteLeavesTheOldFile) {
    World world(surroundings);
    ASSERT_TRUE(Files::Write("Slot", "old"));
    for (const bool isKilled : {true, false}) {
        const pid_t writer = fork();
        if (writer == 0) {
            // The system kills a process that writes more than this, or refuses the rest if the signal is ignored.
            const rlimit little{1000, 1000}, none{0, 0};
            setrlimit(RLIMIT_CORE, &none);
            setrlimit(RLIMIT_FSIZE, &little);
            signal(SIGXFSZ, isKilled ? SIG_DFL : SIG_IGN);
            _exit(Files::Write("Slot", std::string(5000, 'n')) ? 0 : 1);
        }
        int end = 0;
        waitpid(writer, &end, 0);
        EXPECT_TRUE(isKilled ? WIFSIGNALED(end) : WIFEXITED(end) && WEXITSTATUS(end) == 1) << end;
        EXPECT_EQ(Files::Read("Slot"), "old");
    }
    EXPECT_TRUE(Files::Write("Slot", "new"));
    EXPECT_EQ(Files::Read("Slot"), "new");
}

TEST_F(FilesTest, TwoGamesNeverWriteToTheSameFolder) {
    {
        World first(surroundings);
        EXPECT_FALSE(Files::AreLockedByOtherInstance());
        EXPECT_TRUE(Files::Write("Slot", "old"));
    }
    int told[2], asked[2];
    ASSERT_TRUE(pipe(told) == 0 && pipe(asked) == 0);
    char sign = 0;
    const pid_t other = fork();
    if (other == 0) {
        World world(surroundings);
        _exit(write(told[1], &sign, 1) == 1 && read(asked[0], &sign, 1) == 1 ? 0 : 1);
    }
    ASSERT_EQ(read(told[0], &sign, 1), 1);
    {
        World second(surroundings);
        EXPECT_TRUE(Files::AreLockedByOtherInstance());
        EXPECT_FALSE(Files::Write("Slot", "new") || Files::Rename("Slot", "Aside") || Files::Delete("Slot"));
        EXPECT_EQ(Files::Read("Slot"), "old");
    }
    // The folder is free again, even if the other game has been killed.
    kill(other, SIGKILL);
    waitpid(other, nullptr, 0);
    World third(surroundings);
    EXPECT_TRUE(Files::Write("Slot", "new"));
}

TEST_F(FilesTest, PreferencesSurviveARestartAndADamagedFile) {
    {
        World world(surroundings);
        EXPECT_EQ(Preferences::Int("volume"), 0);
        EXPECT_EQ(Preferences::Text("name"), "");
        Preferences::Int("volume", -7);
        Preferences::Text("name", "港 \xFF");
        Preferences::Int("gone", 1);
        Preferences::Delete("gone");
    }
    {
        World world(surroundings);
        EXPECT_EQ(Preferences::Int("volume"), -7);
        EXPECT_EQ(Preferences::Text("name"), "港 \uFFFD");
        EXPECT_FALSE(Preferences::Has("gone"));
        EXPECT_EQ(Preferences::Int("name"), 0) << "a text is no number";
        Files::Write("Preferences.json", "{\"volume\"");
    }
    World world(surroundings);
    EXPECT_FALSE(Preferences::Has("volume"));
    Preferences::Int("volume", 3);
    EXPECT_EQ(Preferences::Int("volume"), 3);

    // The game never nests preferences. A file that nests them more deeply than the stack allows must do no harm.
    const std::string deep = std::string(500'000, '[') + std::string(500'000, ']');
    Files::Write("Preferences.json", "{\"deep\": " + deep + ", \"volume\": 4}");
    Preferences::Open({});
    Preferences::Int("louder", 5);
    EXPECT_EQ(Preferences::Int("volume"), 4);
    EXPECT_FALSE(Preferences::Has("deep"));
}

TEST_F(FilesTest, PreferencesAreNotLostWhileTheirFileCannotBeUsed) {
    namespace fs = std::filesystem;
    const fs::path file = surroundings.saveFolder / "Preferences.json", inTheWay = file.string() + ".unfinished";
    {
        World world(surroundings);
        fs::create_directories(inTheWay / "something");
        Preferences::Int("volume", 3);
        fs::remove_all(inTheWay);
    }
    // The file is missing when the game starts, and comes back later.
    const fs::path away = folder.path / "away";
    fs::rename(file, away);
    {
        World world(surroundings);
        EXPECT_FALSE(Preferences::Has("volume"));
        fs::rename(away, file);
        Preferences::Int("louder", 5);
    }
    World world(surroundings);
    EXPECT_EQ(Preferences::Int("volume"), 3);
    EXPECT_EQ(Preferences::Int("louder"), 5);
}

TEST_F(FilesTest, ResourceNamesAreCaseSensitive) {
    folder.Write("content/Data/Game.xml", "<Game/>");
    folder.Write("content/Data/Deeper/Tips.json", "{}");
    folder.Write("content/Atlas/Menu.png", "PNG");
    World world(surroundings);
    EXPECT_EQ(Resources::Text("Data/Game"), "<Game/>");
    EXPECT_EQ(Resources::Text("Data/Game.xml"), "<Game/>");
    EXPECT_EQ(Resources::Text("data/Game"), std::nullopt);
    EXPECT_EQ(Resources::Text("Data"), std::nullopt);
    EXPECT_EQ(Resources::Text("../content/Data/Game"), std::nullopt);
    EXPECT_EQ(Resources::Bytes("Atlas/Menu"), "PNG");
    EXPECT_EQ(Resources::Bytes("Atlas/Menu.png"), "PNG");
    EXPECT_TRUE(Resources::Has("Data/Deeper/Tips"));
    EXPECT_EQ(Resources::FilesBelow("Data"), (std::vector<std::string>{"Data/Deeper/Tips.json", "Data/Game.xml"}));
    EXPECT_EQ(Files::ReadShipped("Data/Game.xml"), "<Game/>");
}
