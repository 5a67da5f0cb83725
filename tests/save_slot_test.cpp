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

namespace {
using Difficulty = SceneInfoData::Difficulty;
using Mode = SceneInfoData::Mode;

/// A saved game with a value in every member, as in its file but for the spaces between elements.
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
    /// Creates the managers that the root of the game has.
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

    // Files of other versions: elements that are new, gone, or elsewhere.
    const auto otherVersion = XmlManager::DeserializeObject<SaveSlot>(
        "<SaveSlot><scores>5</scores><shoeSize><int>3</int></shoeSize><name>GameSlot2</name></SaveSlot>");
    ASSERT_TRUE(otherVersion);
    EXPECT_EQ(otherVersion->name, "GameSlot2");
    EXPECT_EQ(otherVersion->scores, 5);
    EXPECT_EQ(otherVersion->lastDifficulty, Difficulty::Easy);
    EXPECT_FALSE(otherVersion->unlockedQuests || otherVersion->achProgress);
    EXPECT_EQ(XmlManager::SerializeObject(SaveSlot()).find("<name"), std::string::npos);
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

        SaveDataController::LoadGameData(nullptr, 2);
        SaveDataController::LoadGameData(nullptr, 1);
        SaveDataController::SaveGameData(false);
        EXPECT_EQ(Files::Read("GameSlot1.xml"), text);
        EXPECT_FALSE(Files::Exists("GameSlot2.xml")) << "the game that was loaded before must not be saved";
    }
    Files::Delete("GameSlot1.xml");
    EXPECT_FALSE(SaveDataController::SlotIsUnreadable(1)) << "a missing file is not unreadable";
    SaveDataController::LoadGameData(nullptr, 1);
    SaveDataController::SaveGameData(false);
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

TEST_F(SaveSlotTest, AFileDamagedDuringTheGameIsReplacedByTheNextSave) {
    World world(environment);
    CreateManagers();
    SaveDataController::LoadGameData(nullptr, 1);
    Files::Write("GameSlot1.xml", "<SaveSlot>");
    SaveDataController::SaveGameData(false);
    EXPECT_TRUE(SaveDataController::GetLoadedGameData(1));
}

TEST_F(SaveSlotTest, AFailedSaveIsReportedOnceAndTriedAgain) {
    World world(environment);
    CreateManagers();
    SaveDataController::LoadGameData(nullptr, 1);
    // While a folder has the name of the saved file, the game cannot write the file.
    const std::filesystem::path blockingFolder = std::filesystem::path(folder.path) / "GameSlot1.xml";
    for (const std::size_t alertCount : {1u, 2u}) {
        std::filesystem::remove(blockingFolder);
        std::filesystem::create_directories(blockingFolder / "something");
        SaveDataController::SaveGameData(false);
        EXPECT_FALSE(SaveDataController::SaveGameData(false));
        EXPECT_EQ(Alert::Unanswered().size(), alertCount);
        std::filesystem::remove_all(blockingFolder);
        EXPECT_TRUE(SaveDataController::SaveGameData(false));
        EXPECT_TRUE(SaveDataController::GetLoadedGameData(1));
    }

    // A file that the game could not read again must not replace a readable one.
    SaveDataController::ActiveSaveSlot()->name = std::string(2'000'000, 'x');
    SaveDataController::SaveGameData(false);
    EXPECT_EQ(Alert::Unanswered().size(), 3u);
    EXPECT_TRUE(SaveDataController::GetLoadedGameData(1));
}

TEST_F(SaveSlotTest, WithoutFreeSpaceAllGamesAreKeptInMemory) {
    // A folder with the name of the temporary file makes saving fail, as if the disk were full.
    const std::filesystem::path blockingFolder = std::filesystem::path(folder.path) / "GameSlot2.xml.unfinished";
    {
        World world(environment);
        CreateManagers();
        const auto playAndSave = [](int slotIndex, int score) {
            SaveDataController::LoadGameData(SaveDataController::GetLoadedGameData(slotIndex), slotIndex);
            SaveDataController::ActiveSaveSlot()->scores = score;
            SaveDataController::SaveGameData(false);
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
    // The player has made room and closed the game.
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
        SaveDataController::LoadGameData(nullptr, 2);
        SaveDataController::SaveGameData(false);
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
    // The file was missing when the game started, as on a disk that is mounted late or in a folder that is
    // synchronised.
    const auto saveWhileFileAppears = [](int slotIndex) {
        SaveDataController::LoadGameData(nullptr, slotIndex);
        Files::Write(SaveDataController::SlotName(slotIndex) + ".xml", "<SaveSlot><scores>16</scores></SaveSlot>");
        SaveDataController::ActiveSaveSlot()->scores = 1;
        SaveDataController::SaveGameData(false);
        SaveDataController::SaveGameData(false);
    };
    const auto savedScore = [](int slotIndex) { return SaveDataController::GetLoadedGameData(slotIndex)->scores; };
    saveWhileFileAppears(1);
    EXPECT_EQ(savedScore(1), 1);
    EXPECT_EQ(savedScore(2), 16) << "the file that was found must move to the next free slot";
    saveWhileFileAppears(3);
    EXPECT_EQ(savedScore(3), 1);
    EXPECT_TRUE(Files::Exists("GameSlot3 found 1.xml") && !Files::Exists("GameSlot3 found 2.xml"));

    // The same holds while the game that is played cannot be written and is kept in memory.
    const std::filesystem::path saveFolder(folder.path), blockingFolder = saveFolder / "GameSlot3.xml.unfinished";
    std::filesystem::create_directories(blockingFolder / "something");
    SaveDataController::ActiveSaveSlot()->scores = 2;
    SaveDataController::SaveGameData(false);
    std::ofstream(saveFolder / "GameSlot3.xml") << "<SaveSlot><scores>17</scores></SaveSlot>";
    EXPECT_EQ(savedScore(3), 2);
    std::filesystem::remove_all(blockingFolder);
    SaveDataController::SaveGameData(false);
    EXPECT_EQ(savedScore(3), 2);
    EXPECT_TRUE(Files::Read("GameSlot3 found 2.xml").value_or("").find("17") != std::string::npos);
}

TEST_F(SaveSlotTest, TheValuesOfAnEditedFileAreLimited) {
    std::string levels, recruits, quests, unknownElements;
    for (int i = 0; i < 2000; ++i) {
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
    EXPECT_EQ(slot->AccumulatedStars(), 2000 * 3);
    SaveDataController::LoadGameData(slot, 1);
    const auto story = XmlManager::LoadInstanceAsXml<SceneDataHandler>("Levels/Story/Easy/SceneData");
    EXPECT_EQ(slot->sceneProgresses->size(), story->sceneDatas.size());
    EXPECT_EQ(slot->AccumulatedStars(), 3);
    EXPECT_EQ(SaveDataController::UnlockedQuests().size(), 1u);
    EXPECT_EQ(SaveDataController::GetUnlockedUnitRecruit(PlayerClassType::Paladin)->price,
              MainController::GameData()->GetRecruit(PlayerClassType::Paladin)->price);
}

namespace {
/// Saves until its process is killed. Writes `writerIndex` into the pipe after the first save.
[[noreturn]] void SaveRepeatedly(std::uint8_t writerIndex, int readyPipeEnd) {
    SaveSlot& slot = *SaveDataController::ActiveSaveSlot();
    for (bool isFirst = true;; isFirst = false) {
        slot.scores_hard = ++slot.scores;
        slot.sceneProgresses->front().stars = slot.scores % 3;  // at the other end of the file
        SaveDataController::SaveGameData(false);
        if (isFirst && write(readyPipeEnd, &writerIndex, 1) != 1) _exit(1);
    }
}
}  // namespace

TEST_F(SaveSlotTest, AKilledProcessLeavesTheOldSlotOrTheNewOne) {
    environment.contentFolder.clear();  // without content, the hundred processes start faster
    World world(environment);
    Object::Create("Root")->Add<SaveDataController>();
    int readyPipe[2];
    ASSERT_EQ(pipe(readyPipe), 0);
    std::shared_ptr<SaveSlot> slots[3];
    for (auto& slot : slots) {
        slot = std::make_shared<SaveSlot>();
        slot->sceneProgresses.emplace(1).front().description.assign(4'000, 'x');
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
            usleep(static_cast<useconds_t>(7919 * (3 * round + killCount) % 5'000));
            kill(writerProcesses[readyWriter], SIGKILL);
            waitpid(writerProcesses[readyWriter], nullptr, 0);
        }
        for (int i = 0; i < 3; ++i) {
            const auto savedSlot = SaveDataController::GetLoadedGameData(i + 1);
            ASSERT_TRUE(savedSlot) << "slot " << i + 1 << " after " << round << " rounds";
            ASSERT_GT(savedSlot->scores, slots[i]->scores);
            ASSERT_EQ(savedSlot->scores, savedSlot->scores_hard);
            ASSERT_EQ(savedSlot->sceneProgresses->front().stars, savedSlot->scores % 3);
            slots[i] = savedSlot;
        }
    }
}
