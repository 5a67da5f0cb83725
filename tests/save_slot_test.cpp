#include <gtest/gtest.h>
#include <sys/wait.h>

#include <fstream>

#include "ContentFolder.h"
#include "core/MainController.h"
#include "engine/World.h"
#include "engine/data/Files.h"
#include "engine/device/Alert.h"
#include "persistence/SaveDataController.h"
#include "records/PlayerClassType.h"
#include "records/SceneDataHandler.h"
#include "records/XmlManager.h"

// The exact format of a saved game's file, and how the game treats files that are damaged or that it has not written.
// The player can keep three saved games. Each is in a slot of its own, with a file such as "GameSlot1.xml".

namespace {
using Difficulty = SceneInfoData::Difficulty;
using Mode = SceneInfoData::Mode;

/// A saved game with a value in nearly every member. Its file contains the same text without line breaks and
/// indentation.
constexpr const char* COMPLETE_SLOT_XML = R"(<?xml version="1.0" encoding="utf-8"?>
<SaveSlot xmlns:xsi="http://www.w3.org/2001/XMLSchema-instance" xmlns:xsd="http://www.w3.org/2001/XMLSchema">
<name>GameSlot1</name>
<sceneProgresses>
    <SceneProgress>
        <sceneName>Level 0</sceneName><stars>3</stars><isCompleted>true</isCompleted><levelIsDone>true</levelIsDone>
        <isUnlocked>true</isUnlocked><sceneNameForDisplay>Training Trail</sceneNameForDisplay>
        <description>Wolves &lt; you &amp; me</description><isEndless>false</isEndless>
    </SceneProgress>
</sceneProgresses>
<sceneProgresses_medium />
<sceneProgresses_ch>
    <SceneProgress>
        <sceneName>Level 0</sceneName><stars>1</stars><isCompleted>true</isCompleted><levelIsDone>true</levelIsDone>
        <isUnlocked>true</isUnlocked><sceneNameForDisplay /><description /><isEndless>true</isEndless>
    </SceneProgress>
</sceneProgresses_ch>
<upgradeFacilityInfo>
    <item><key><string>currentKnightCount</string></key><value><int>2</int></value></item>
    <item><key><string>currentSkillACount</string></key><value><int>-1</int></value></item>
</upgradeFacilityInfo>
<achievements>
    <item>
        <key><string>ach_001</string></key>
        <value><AchievementModel>
            <achievementDisplayName>Shiny</achievementDisplayName><achievementName>ach_001</achievementName>
            <achievementDescription>Earn 8 stars.</achievementDescription><achievementCount>0.5</achievementCount>
            <achievementGoalCount>1</achievementGoalCount><isAchieved>true</isAchieved><isClaimed>false</isClaimed>
            <achievementPoint>10</achievementPoint><type>AlwaysTakeHighest</type>
            <achievedTime>2026-01-31T12:00:05</achievedTime><androidAchId>ach_001</androidAchId>
        </AchievementModel></value>
    </item>
</achievements>
<unlockedQuests>
    <UnlockedQuest><id>quest_01</id><isSeen>true</isSeen><completed>true</completed><claimed>false</claimed></UnlockedQuest>
</unlockedQuests>
<unlockedRecruits>
    <UnitRecruit>
        <unlockedBy>Level 3</unlockedBy><unlocked>false</unlocked>
        <textColorTint><r>1</r><g>0.8</g><b>0.4</b><a>1</a></textColorTint>
        <classType>Paladin</classType><price>5</price><owned>true</owned>
    </UnitRecruit>
</unlockedRecruits>
<unlockedUnits><PlayerClassType>Knight</PlayerClassType><PlayerClassType>Hunter2</PlayerClassType></unlockedUnits>
<lastDifficulty>Hard</lastDifficulty>
<userHasRated>false</userHasRated>
<usedStaticTriggers><string>Summon_Knight</string></usedStaticTriggers>
<achProgress><regenHealCount>7</regenHealCount><trapKillCount>2</trapKillCount></achProgress>
<scores>1200</scores><scores_normal>0</scores_normal><scores_hard>-1</scores_hard>
<hasAskedForRating>true</hasAskedForRating>
<CurrentGameStartTime>12.25</CurrentGameStartTime><AccumulatedGameTime>36000.1</AccumulatedGameTime>
</SaveSlot>)";

/// Removes the line breaks and the indentation.
std::string JoinLines(const std::string& text) {
    std::string joined;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '\n')
            while (i + 1 < text.size() && text[i + 1] == ' ') ++i;
        else
            joined += text[i];
    }
    return joined;
}

class SaveSlotTest : public testing::Test {
protected:
    ContentFolder folder;
    HostEnvironment environment;
    void SetUp() override {
        Log::Quiet(true);
        environment.contentFolder = CONTENT;
        environment.saveFolder = folder.path;
    }
    /// If LoadGameData gets this instead of a saved game, a new game begins.
    static constexpr std::nullptr_t NEW_GAME = nullptr;

    /// Creates the managers that load and save games.
    static void CreateManagers() {
        Object* root = Object::Create("Root");
        root->Add<MainController>();
        root->Add<SaveDataController>();
    }
};
}  // namespace

TEST_F(SaveSlotTest, ACompleteSlotIsReadAndWrittenExactly) {
    World world(environment);
    const std::string text = "\xEF\xBB\xBF" + JoinLines(COMPLETE_SLOT_XML);
    Files::Write("GameSlot1.xml", text);
    const auto slot = SaveDataController::GetLoadedGameData(1);
    ASSERT_TRUE(slot);
    EXPECT_EQ(XmlManager::SerializeObject(*slot), text);
    EXPECT_TRUE(slot->sceneProgresses_medium && slot->sceneProgresses_medium->empty());
    EXPECT_FALSE(slot->sceneProgresses_hard) << "a missing list differs from an empty one";

    // Files of other versions of the game may have unknown elements, lack some, or have another order.
    const auto otherVersion = XmlManager::DeserializeObject<SaveSlot>(
        "<SaveSlot><scores>5</scores><shoeSize><int>3</int></shoeSize><name>GameSlot2</name></SaveSlot>");
    ASSERT_TRUE(otherVersion);
    EXPECT_EQ(otherVersion->name, "GameSlot2");
    EXPECT_EQ(otherVersion->scores, 5);
    EXPECT_EQ(otherVersion->lastDifficulty, Difficulty::Easy);
    EXPECT_FALSE(otherVersion->unlockedQuests || otherVersion->achProgress);
    EXPECT_EQ(XmlManager::SerializeObject(SaveSlot()).find("<name"), std::string::npos)
        << "a member without a value must be left out";
}

TEST_F(SaveSlotTest, AnUnreadableFileIsNeverOverwritten) {
    const std::string completeXml = JoinLines(COMPLETE_SLOT_XML);
    const auto slotXml = [&](const std::string& element) { return "<SaveSlot>" + element + "</SaveSlot>"; };
    const std::string dictionaryItem = "<item><key><string>a</string></key><value><int>1</int></value></item>";
    std::string millionLevels = "<sceneProgresses>";
    for (int i = 0; i < 1'000'000; ++i) millionLevels += "<SceneProgress/>";
    std::string nestedElements;
    for (int i = 0; i < 100'000; ++i) nestedElements += "<name>";

    const std::pair<const char*, std::string> damagedFiles[] = {
        {"cut off", completeXml.substr(0, completeXml.size() / 2)},
        {"cut off at the last letter", completeXml.substr(0, completeXml.size() - 1)},
        {"not XML", "{\"stars\": 3}"},
        {"no text", std::string("\0\x01\x02\xFF", 4)},
        {"only a blank", " "},
        {"another record", "<GameData />"},
        {"an unknown enumeration name", slotXml("<lastDifficulty>Brutal</lastDifficulty>")},
        {"a key twice", slotXml("<upgradeFacilityInfo>" + dictionaryItem + dictionaryItem + "</upgradeFacilityInfo>")},
        {"a number too large", slotXml("<scores>99999999999</scores>")},
        {"a million levels", slotXml(millionLevels + "</sceneProgresses>")},
        {"elements without end", slotXml(nestedElements)},
        {"an external entity",
         "<!DOCTYPE SaveSlot [<!ENTITY x SYSTEM \"file:///etc/passwd\">]>" + slotXml("<name>&x;</name>")},
        {"entities that grow",
         "<!DOCTYPE SaveSlot [<!ENTITY a \"aa\"><!ENTITY b \"&a;&a;\">]>" + slotXml("<name>&b;</name>")},
    };
    World world(environment);
    CreateManagers();
    for (const auto& [damage, text] : damagedFiles) {
        SCOPED_TRACE(damage);
        ASSERT_TRUE(Files::Write("GameSlot1.xml", text));
        EXPECT_FALSE(SaveDataController::GetLoadedGameData(1));
        EXPECT_TRUE(SaveDataController::SlotIsUnreadable(1));

        // No game can begin in slot 1. The new game of slot 2 ends nevertheless.
        SaveDataController::LoadGameData(NEW_GAME, 2);
        SaveDataController::LoadGameData(NEW_GAME, 1);
        SaveDataController::SaveGameData(/*includeUpgrade=*/false);
        EXPECT_EQ(Files::Read("GameSlot1.xml"), text);
        EXPECT_FALSE(Files::Exists("GameSlot2.xml")) << "the game that was loaded before must not be saved";
    }
    Files::Delete("GameSlot1.xml");
    EXPECT_FALSE(SaveDataController::SlotIsUnreadable(1)) << "a missing file is not unreadable";
    SaveDataController::LoadGameData(NEW_GAME, 1);
    SaveDataController::SaveGameData(/*includeUpgrade=*/false);
    EXPECT_TRUE(SaveDataController::GetLoadedGameData(1));
}

TEST_F(SaveSlotTest, AUnitThatTheGameNoLongerHasIsIgnored) {
    World world(environment);
    CreateManagers();
    ASSERT_TRUE(Files::Write("GameSlot1.xml", R"(<SaveSlot>
        <unlockedRecruits>
            <UnitRecruit><classType>Baker</classType><price>4</price></UnitRecruit>
            <UnitRecruit><classType>Cleric</classType><price>5</price></UnitRecruit>
        </unlockedRecruits>
        <unlockedUnits>
            <PlayerClassType>Knight</PlayerClassType><PlayerClassType>Baker</PlayerClassType>
        </unlockedUnits>
        <scores>12</scores>
    </SaveSlot>)"));
    const std::shared_ptr<SaveSlot> slot = SaveDataController::GetLoadedGameData(1);
    ASSERT_TRUE(slot);
    ASSERT_EQ(slot->unlockedRecruits->size(), 1u);
    EXPECT_EQ(slot->unlockedRecruits->front()->price, 5);
    EXPECT_EQ(slot->unlockedUnits, std::vector{PlayerClassType::Knight});
    EXPECT_EQ(slot->scores, 12);
}

TEST_F(SaveSlotTest, AFileDamagedDuringTheGameDoesNotPreventTheNextSave) {
    World world(environment);
    CreateManagers();
    SaveDataController::LoadGameData(NEW_GAME, 1);
    Files::Write("GameSlot1.xml", "<SaveSlot>");
    SaveDataController::SaveGameData(/*includeUpgrade=*/false);
    EXPECT_TRUE(SaveDataController::GetLoadedGameData(1));
}

TEST_F(SaveSlotTest, AFailedSaveIsReportedOnceAndTriedAgain) {
    World world(environment);
    CreateManagers();
    SaveDataController::LoadGameData(NEW_GAME, 1);
    // While a folder has the name of the saved file, the game cannot write the file.
    const std::filesystem::path blockingFolder = std::filesystem::path(folder.path) / "GameSlot1.xml";
    for (const std::size_t expectedAlertCount : {1u, 2u}) {
        std::filesystem::remove(blockingFolder);  // removes the file that the first round has saved
        std::filesystem::create_directories(blockingFolder / "something");
        SaveDataController::SaveGameData(/*includeUpgrade=*/false);
        EXPECT_FALSE(SaveDataController::SaveGameData(/*includeUpgrade=*/false));
        EXPECT_EQ(Alert::Unanswered().size(), expectedAlertCount);
        std::filesystem::remove_all(blockingFolder);
        EXPECT_TRUE(SaveDataController::SaveGameData(/*includeUpgrade=*/false));
        EXPECT_TRUE(SaveDataController::GetLoadedGameData(1));
    }

    // The game does not read files of more than one megabyte, so such a file must not replace a readable one.
    SaveDataController::ActiveSaveSlot()->name = std::string(2'000'000, 'x');
    SaveDataController::SaveGameData(/*includeUpgrade=*/false);
    EXPECT_EQ(Alert::Unanswered().size(), 3u);
    EXPECT_TRUE(SaveDataController::GetLoadedGameData(1));
}

TEST_F(SaveSlotTest, WithoutFreeSpaceAllGamesAreKeptInMemory) {
    // The game writes a file under a temporary name first. A folder with this name makes saving fail, as if the disk
    // were full. The folder must not be empty, or else the game would remove it.
    const std::filesystem::path blockingFolder = std::filesystem::path(folder.path) / "GameSlot2.xml.unfinished";
    {
        World world(environment);
        CreateManagers();
        const auto playAndSave = [](int slotIndex, int score) {
            SaveDataController::LoadGameData(SaveDataController::GetLoadedGameData(slotIndex), slotIndex);
            SaveDataController::ActiveSaveSlot()->scores = score;
            SaveDataController::SaveGameData(/*includeUpgrade=*/false);
        };
        const auto savedScore = [](int slotIndex) {
            const auto slot = SaveDataController::GetLoadedGameData(slotIndex);
            return slot ? slot->scores : -1;
        };
        playAndSave(2, 5);
        std::filesystem::create_directories(blockingFolder / "something");
        playAndSave(2, 7);
        EXPECT_EQ(savedScore(2), 7);

        playAndSave(1, 3);
        EXPECT_EQ(savedScore(2), 7) << "another game has been played meanwhile";

        playAndSave(2, 8);
        SaveDataController::DeleteSlot(2);
        EXPECT_EQ(savedScore(2), -1);
        playAndSave(2, 9);
        std::filesystem::remove_all(blockingFolder);
    }
    // The player has made room and closed the game, which has then written its files.
    World world(environment);
    EXPECT_EQ(SaveDataController::GetLoadedGameData(1)->scores, 3);
    EXPECT_EQ(SaveDataController::GetLoadedGameData(2)->scores, 9);
}

TEST_F(SaveSlotTest, ADamagedFileThatIsDeletedIsKeptUnderAnotherName) {
    World world(environment);
    CreateManagers();
    for (const char* text : {"<SaveSlot>", "one more"}) {
        Files::Write("GameSlot2.xml", text);
        SaveDataController::DeleteSlot(2);
        EXPECT_FALSE(SaveDataController::SlotIsUnreadable(2));
        SaveDataController::LoadGameData(NEW_GAME, 2);
        SaveDataController::SaveGameData(/*includeUpgrade=*/false);
        EXPECT_TRUE(SaveDataController::GetLoadedGameData(2));
    }
    EXPECT_EQ(Files::Read("GameSlot2 damaged 1.xml"), "<SaveSlot>");
    EXPECT_EQ(Files::Read("GameSlot2 damaged 2.xml"), "one more");
    SaveDataController::DeleteSlot(2);
    EXPECT_FALSE(Files::Exists("GameSlot2.xml") || Files::Exists("GameSlot2 damaged 3.xml"))
        << "the deleted file was not damaged";
}

TEST_F(SaveSlotTest, ASavedGameThatAppearsLaterIsKept) {
    World world(environment);
    CreateManagers();
    // Begins a new game in an empty slot. Before this game is saved, another file appears there, for example because
    // the folder is synchronised with another device.
    const auto saveWhileFileAppears = [](int slotIndex) {
        SaveDataController::LoadGameData(NEW_GAME, slotIndex);
        Files::Write(SaveDataController::SlotName(slotIndex) + ".xml", "<SaveSlot><scores>16</scores></SaveSlot>");
        SaveDataController::ActiveSaveSlot()->scores = 1;
        SaveDataController::SaveGameData(/*includeUpgrade=*/false);
        // Now the slot's file is the game's own, so the next save replaces it.
        SaveDataController::SaveGameData(/*includeUpgrade=*/false);
    };
    const auto savedScore = [](int slotIndex) { return SaveDataController::GetLoadedGameData(slotIndex)->scores; };

    saveWhileFileAppears(1);
    EXPECT_EQ(savedScore(1), 1);
    EXPECT_EQ(savedScore(2), 16) << "the file that was found must move to the first free slot";
    saveWhileFileAppears(3);  // no slot is free any more, so the file gets a new name
    EXPECT_EQ(savedScore(3), 1);
    EXPECT_TRUE(Files::Exists("GameSlot3 found 1.xml") && !Files::Exists("GameSlot3 found 2.xml"));

    // The same holds for a file that appears while the present game cannot be written and is kept in memory.
    const std::filesystem::path saveFolder(folder.path), blockingFolder = saveFolder / "GameSlot3.xml.unfinished";
    std::filesystem::create_directories(blockingFolder / "something");
    SaveDataController::ActiveSaveSlot()->scores = 2;
    SaveDataController::SaveGameData(/*includeUpgrade=*/false);
    std::ofstream(saveFolder / "GameSlot3.xml") << "<SaveSlot><scores>17</scores></SaveSlot>";
    EXPECT_EQ(savedScore(3), 2);
    std::filesystem::remove_all(blockingFolder);
    SaveDataController::SaveGameData(/*includeUpgrade=*/false);
    EXPECT_EQ(savedScore(3), 2);
    EXPECT_TRUE(Files::Read("GameSlot3 found 2.xml").value_or("").find("17") != std::string::npos);
}

TEST_F(SaveSlotTest, TheValuesOfAnEditedFileAreLimited) {
    constexpr int REPETITIONS = 2000;  // of the same level, unit for hire and quest
    std::string levels, recruits, quests, unknownElements;
    for (int i = 0; i < REPETITIONS; ++i) {
        levels += "<SceneProgress><sceneName>Level 3</sceneName><stars>2147483647</stars></SceneProgress>";
        recruits +=
            "<UnitRecruit><classType>Paladin</classType><price>-2147483648</price><owned>true</owned></UnitRecruit>";
        quests += "<UnlockedQuest><id>quest_01</id><completed>true</completed><claimed>true</claimed></UnlockedQuest>";
    }
    for (int i = 0; i < 100'000; ++i) unknownElements += "<a/>";
    World world(environment);
    CreateManagers();
    Files::Write("GameSlot1.xml", "<SaveSlot><sceneProgresses>" + levels + "</sceneProgresses><unlockedRecruits>" +
                                      recruits + "</unlockedRecruits><unlockedQuests>" + quests + "</unlockedQuests>" +
                                      unknownElements + "</SaveSlot>");
    const auto slot = SaveDataController::GetLoadedGameData(1);
    ASSERT_TRUE(slot);
    EXPECT_EQ(slot->AccumulatedStars(), REPETITIONS * 3) << "each entry must be limited to three stars";

    // When the slot becomes active, only one entry of each kind is left.
    SaveDataController::LoadGameData(slot, 1);
    const auto story = XmlManager::LoadInstanceAsXml<SceneDataHandler>("Levels/Story/Easy/SceneData");
    EXPECT_EQ(slot->sceneProgresses->size(), story->sceneDatas.size());
    EXPECT_EQ(slot->AccumulatedStars(), 3);
    EXPECT_EQ(SaveDataController::UnlockedQuests().size(), 1u);
    EXPECT_EQ(SaveDataController::GetUnlockedUnitRecruit(PlayerClassType::Paladin)->price,
              MainController::GameData()->GetRecruit(PlayerClassType::Paladin)->price);
}

namespace {
/// Saves the active slot again and again until the process is killed. Writes `writerIndex` into the pipe after the
/// first save. The changed values depend on each other, so that the test notices a mixture of two saves.
[[noreturn]] void SaveRepeatedly(std::uint8_t writerIndex, int readyPipeEnd) {
    SaveSlot& slot = *SaveDataController::ActiveSaveSlot();
    for (bool isFirst = true;; isFirst = false) {
        slot.scores_hard = ++slot.scores;
        slot.sceneProgresses->front().stars = slot.scores % 3;  // at the other end of the file
        SaveDataController::SaveGameData(/*includeUpgrade=*/false);
        if (isFirst && write(readyPipeEnd, &writerIndex, 1) != 1) _exit(1);
    }
}
}  // namespace

// Three processes save a slot each and are killed at random moments, in many rounds.
TEST_F(SaveSlotTest, AKilledProcessLeavesTheOldSlotOrTheNewOne) {
    environment.contentFolder.clear();  // without content, the hundred processes start faster
    World world(environment);
    Object::Create("Root")->Add<SaveDataController>();
    int readyPipe[2];
    ASSERT_EQ(pipe(readyPipe), 0);
    std::shared_ptr<SaveSlot> slots[3];  // as the last round has left them
    for (auto& slot : slots) {
        slot = std::make_shared<SaveSlot>();
        slot->sceneProgresses.emplace(1).front().description.assign(4'000, 'x');  // a longer file takes longer to write
    }

    for (int round = 0; round < 34; ++round) {
        pid_t writerProcesses[3];
        for (std::uint8_t i = 0; i < 3; ++i) {
            SaveDataController::LoadGameData(slots[i], i + 1);
            if (writerProcesses[i] = fork(); writerProcesses[i] == 0) SaveRepeatedly(i, readyPipe[1]);
        }
        for (int killCount = 0; killCount < 3; ++killCount) {
            std::uint8_t readyWriter;
            ASSERT_EQ(read(readyPipe[0], &readyWriter, 1), 1);
            const int microsecondsUntilKill = 7919 * (3 * round + killCount) % 5'000;  // different each time
            usleep(static_cast<useconds_t>(microsecondsUntilKill));
            kill(writerProcesses[readyWriter], SIGKILL);
            waitpid(writerProcesses[readyWriter], nullptr, 0);
        }
        for (int i = 0; i < 3; ++i) {
            const auto savedSlot = SaveDataController::GetLoadedGameData(i + 1);
            ASSERT_TRUE(savedSlot) << "slot " << i + 1 << " after " << round << " rounds";
            ASSERT_GT(savedSlot->scores, slots[i]->scores) << "the first save of this round must not be lost";
            ASSERT_EQ(savedSlot->scores, savedSlot->scores_hard);
            ASSERT_EQ(savedSlot->sceneProgresses->front().stars, savedSlot->scores % 3);
            slots[i] = savedSlot;
        }
    }
}
