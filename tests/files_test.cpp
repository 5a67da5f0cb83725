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
    ContentFolder folder;  // contains both the content of the game and its saved games
    HostEnvironment environment;
    void SetUp() override {
        Log::Quiet(true);
        environment.contentFolder = folder.path / "content";
        environment.saveFolder = folder.path / "saves";
    }
};
}  // namespace

TEST_F(FilesTest, OnlyFilesOnTheDiskAreKeptAfterTheGameEnds) {
    const std::string binaryText("\0\r\n", 3);  // every byte must be kept
    for (bool isInMemory : {false, true}) {
        if (isInMemory) environment.saveFolder.clear();
        {
            World world(environment);
            EXPECT_EQ(Files::Read("Slots/1.xml"), std::nullopt);
            EXPECT_TRUE(Files::Write("Slots/1.xml", "a longer text"));
            EXPECT_TRUE(Files::Write("Slots//1.xml", binaryText));  // the same file
            EXPECT_EQ(Files::Read("Slots/1.xml"), binaryText);

            EXPECT_TRUE(Files::Write("Gone", ""));
            EXPECT_EQ(Files::Read("Gone"), "");
            EXPECT_TRUE(Files::Delete("Gone"));
            EXPECT_FALSE(Files::Delete("Gone"));
        }
        World world(environment);
        EXPECT_EQ(Files::Exists("Slots/1.xml"), !isInMemory);
        EXPECT_EQ(std::filesystem::exists(Files::PathOf("Slots/1.xml")), !isInMemory);
        EXPECT_FALSE(Files::Exists("Gone"));
    }
}

TEST_F(FilesTest, NamesCannotLeaveTheFolder) {
    folder.Write("secret", "old");
    World world(environment);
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
    World world(environment);
    ASSERT_TRUE(Files::Write("Slot", "old"));
    // A second process tries to write a file that is larger than the system allows. The system then kills the process,
    // or, if the process ignores the signal SIGXFSZ, refuses to write the rest.
    for (const bool isKilled : {true, false}) {
        const pid_t childProcess = fork();
        if (childProcess == 0) {
            const rlimit sizeLimit{1000, 1000}, noCoreDump{0, 0};
            setrlimit(RLIMIT_CORE, &noCoreDump);
            setrlimit(RLIMIT_FSIZE, &sizeLimit);
            signal(SIGXFSZ, isKilled ? SIG_DFL : SIG_IGN);
            _exit(Files::Write("Slot", std::string(5000, 'n')) ? 0 : 1);
        }
        int exitStatus = 0;
        waitpid(childProcess, &exitStatus, 0);
        EXPECT_TRUE(isKilled ? WIFSIGNALED(exitStatus) : WIFEXITED(exitStatus) && WEXITSTATUS(exitStatus) == 1)
            << "waitpid reports the status " << exitStatus;
        EXPECT_EQ(Files::Read("Slot"), "old");
    }
    EXPECT_TRUE(Files::Write("Slot", "new"));
    EXPECT_EQ(Files::Read("Slot"), "new");
}

TEST_F(FilesTest, TwoGamesNeverWriteToTheSameFolder) {
    {
        World first(environment);
        EXPECT_FALSE(Files::AreLockedByOtherInstance());
        EXPECT_TRUE(Files::Write("Slot", "old"));
    }
    // The other game reports through a pipe that it has started, and then waits until it is killed.
    int startedPipe[2], endPipe[2];
    ASSERT_TRUE(pipe(startedPipe) == 0 && pipe(endPipe) == 0);
    char byte = 0;
    const pid_t otherGame = fork();
    if (otherGame == 0) {
        World world(environment);
        _exit(write(startedPipe[1], &byte, 1) == 1 && read(endPipe[0], &byte, 1) == 1 ? 0 : 1);
    }
    ASSERT_EQ(read(startedPipe[0], &byte, 1), 1);
    {
        World second(environment);
        EXPECT_TRUE(Files::AreLockedByOtherInstance());
        EXPECT_FALSE(Files::Write("Slot", "new") || Files::Rename("Slot", "Aside") || Files::Delete("Slot"));
        EXPECT_EQ(Files::Read("Slot"), "old");
    }
    // The folder is free again as soon as the other game has ended, even if it was killed.
    kill(otherGame, SIGKILL);
    waitpid(otherGame, nullptr, 0);
    World third(environment);
    EXPECT_TRUE(Files::Write("Slot", "new"));
}

TEST_F(FilesTest, PreferencesSurviveARestartAndADamagedFileDoesNoHarm) {
    {
        World world(environment);
        EXPECT_EQ(Preferences::Int("volume"), 0);
        EXPECT_EQ(Preferences::Text("name"), "");
        Preferences::Int("volume", -7);
        Preferences::Text("name", "港 \xFF");  // the last byte is no valid text, and is replaced by U+FFFD
        Preferences::Int("gone", 1);
        Preferences::Delete("gone");
    }
    {
        World world(environment);
        EXPECT_EQ(Preferences::Int("volume"), -7);
        EXPECT_EQ(Preferences::Text("name"), "港 \uFFFD");
        EXPECT_FALSE(Preferences::Has("gone"));
        EXPECT_EQ(Preferences::Int("name"), 0) << "a text is no number";
        Files::Write("Preferences.json", "{\"volume\"");
    }
    World world(environment);
    EXPECT_FALSE(Preferences::Has("volume"));
    Preferences::Int("volume", 3);
    EXPECT_EQ(Preferences::Int("volume"), 3);

    // The game never nests preferences. A file that nests them more deeply than the stack allows must do no harm.
    const std::string nestedLists = std::string(500'000, '[') + std::string(500'000, ']');
    Files::Write("Preferences.json", "{\"deep\": " + nestedLists + ", \"volume\": 4}");
    Preferences::Open({});  // reads the file again
    Preferences::Int("louder", 5);
    EXPECT_EQ(Preferences::Int("volume"), 4);
    EXPECT_FALSE(Preferences::Has("deep"));
}

TEST_F(FilesTest, PreferencesAreNotLostWhileTheirFileCannotBeUsed) {
    namespace fs = std::filesystem;
    // The game first writes to a file with the ending ".unfinished". A folder with the same name prevents this. When
    // the game ends, the folder is gone, and the game tries again.
    const fs::path file = environment.saveFolder / "Preferences.json", blockingFolder = file.string() + ".unfinished";
    {
        World world(environment);
        fs::create_directories(blockingFolder / "something");
        Preferences::Int("volume", 3);
        fs::remove_all(blockingFolder);
    }

    // The file is missing when the game starts, and comes back later.
    const fs::path movedFile = folder.path / "away";
    fs::rename(file, movedFile);
    {
        World world(environment);
        EXPECT_FALSE(Preferences::Has("volume"));
        fs::rename(movedFile, file);
        Preferences::Int("louder", 5);
    }
    World world(environment);
    EXPECT_EQ(Preferences::Int("volume"), 3);
    EXPECT_EQ(Preferences::Int("louder"), 5);
}

TEST_F(FilesTest, ResourceNamesAreCaseSensitiveButNeedNoEnding) {
    folder.Write("content/Data/Game.xml", "<Game/>");
    folder.Write("content/Data/Deeper/Tips.json", "{}");
    folder.Write("content/Atlas/Menu.png", "PNG");
    World world(environment);
    EXPECT_EQ(Resources::Text("Data/Game"), "<Game/>");
    EXPECT_EQ(Resources::Text("Data/Game.xml"), "<Game/>");
    EXPECT_EQ(Resources::Text("data/Game"), std::nullopt);
    EXPECT_EQ(Resources::Text("Data"), std::nullopt) << "a folder is no text";
    EXPECT_EQ(Resources::Text("../content/Data/Game"), std::nullopt);

    EXPECT_EQ(Resources::Bytes("Atlas/Menu"), "PNG");
    EXPECT_EQ(Resources::Bytes("Atlas/Menu.png"), "PNG");
    EXPECT_TRUE(Resources::Has("Data/Deeper/Tips"));
    EXPECT_EQ(Resources::FilesBelow("Data"), (std::vector<std::string>{"Data/Deeper/Tips.json", "Data/Game.xml"}));
    EXPECT_EQ(Files::ReadShipped("Data/Game.xml"), "<Game/>");
}
