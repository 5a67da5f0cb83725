/*
 * Checks that the XML records of the game survive reading and writing, and that the controllers
 * built on them find the right entries. Records travel from a file or string through `XmlManager`
 * into an object and back into text, which is compared with the source. Some tests use the real
 * content folder, the others small records written in the test itself. Missing, empty, damaged and
 * unknown data are kept apart, because each must lead to a different result. The controllers are
 * reached through static functions, which find data only after the components have been added to
 * an object.
 */
#include <gtest/gtest.h>

#include <pugixml.hpp>
#include <set>

#include "core/Advice.h"
#include "core/EncyclopediaController.h"
#include "core/MainController.h"
#include "engine/World.h"
#include "engine/data/Files.h"
#include "records/AnimEventData.h"
#include "records/GameData.h"
#include "records/PlayerClassType.h"
#include "records/SceneDataHandler.h"
#include "records/UnitData.h"
#include "records/XmlManager.h"
#include "records/spare/XmlManager.h"

namespace {
/// Expects the saved record to contain every element of the original file, with the same text.
void ExpectContains(pugi::xml_node savedRecord, pugi::xml_node original) {
    // The items of a list have the same name. So the search for an element begins behind the last match of this name.
    std::map<std::string, pugi::xml_node> lastMatches;
    // Only the elements of the original are walked through. The saved record may therefore contain
    // more, for example defaults that the original leaves out.
    for (pugi::xml_node element : original.children()) {
        if (element.type() != pugi::node_element) continue;
        pugi::xml_node& match = lastMatches[element.name()];
        // For the original children a, b, a, the first a is found by `child`, and the second by
        // `next_sibling` from the first match. If the saved record has only one a, the second
        // search returns an empty node and the check below fails. The order among elements of
        // different names does not matter.
        match = match ? match.next_sibling(element.name()) : savedRecord.child(element.name());
        // `ASSERT_TRUE` leaves only the current call. The levels above go on with their next
        // elements.
        ASSERT_TRUE(match) << element.path() << " is missing in the saved record";
        EXPECT_STREQ(match.text().get(), element.text().get()) << element.path();
        ExpectContains(match, element);
    }
}

/// Reads a record of the game, and expects that nothing is lost when it is written and read again. Returns the record.
template <class T>
std::unique_ptr<T> ExpectLosslessRecord(const std::string& path) {
    // Adds the path to each failure reported from here on, also from within `ExpectContains`,
    // which does not know the record.
    SCOPED_TRACE(path);
    std::unique_ptr<T> record = XmlManager::LoadInstanceAsXml<T>(path);
    EXPECT_TRUE(record);
    // An `ASSERT` macro cannot be used here, because it returns without a value.
    if (!record) return nullptr;
    const std::string savedXml = XmlManager::SerializeObject(*record);
    pugi::xml_document original, saved;
    EXPECT_TRUE(original.load_string(XmlManager::LoadXML(path)->c_str()));
    EXPECT_TRUE(saved.load_string(savedXml.c_str()));
    ExpectContains(saved, original);
    // The second writing must give the same text as the first. This also covers values that the
    // original file does not mention and `ExpectContains` thus does not compare.
    EXPECT_EQ(XmlManager::SerializeObject(*XmlManager::DeserializeObject<T>(savedXml)), savedXml);
    return record;
}
}  // namespace

TEST(Records, AllRecordsOfTheGameAreReadAndWrittenWithoutLoss) {
    World world({.contentFolder = CONTENT});
    ExpectLosslessRecord<GameData>("Data/GameData");
    ExpectLosslessRecord<AnimEventData>("Data/AnimEventData");
    ExpectLosslessRecord<AnimEventData>("Data/AnimEventData_ch");
    for (const char* mode : {"Story", "Challenge"})
        for (const char* difficulty : {"Easy", "Medium", "Hard"})
            ExpectLosslessRecord<SceneDataHandler>(fmt::format("Levels/{}/{}/SceneData", mode, difficulty));

    // There are five upgrades in each of the seven categories, in the order of the enumerations.
    const auto units = ExpectLosslessRecord<UnitData>("Data/UnitData");
    // This must be an assertion, because the loop accesses 35 entries by index.
    ASSERT_EQ(units->upgradeDatas.size(), 35u);
    for (int i = 0; i < 35; ++i) {
        EXPECT_EQ(static_cast<int>(units->upgradeDatas[i].item), i);
        // Entry 12, for example, must belong to category 2, since 12 / 5 is 2 in whole numbers.
        EXPECT_EQ(static_cast<int>(units->upgradeDatas[i].category), i / 5);
    }
}

TEST(Records, MissingSettingsDifferFromEmptyOnes) {
    World world;
    const auto readGameData = [](const std::string& elements) {
        return XmlManager::DeserializeObject<GameData>("<GameData>" + elements + "</GameData>");
    };

    auto data = readGameData("");
    // Without the element, the settings are null. They get their defaults only through
    // `InitGameSettings`.
    EXPECT_FALSE(data->gameSettings);
    data->InitGameSettings();
    EXPECT_TRUE(data->gameSettings->LockRecruitsInGame() && data->gameSettings->enableTut4);
    EXPECT_FALSE(data->gameSettings->enableTut0ForTesting || data->gameSettings->unlockLevels);

    EXPECT_FALSE(readGameData("<gameSettings />")->gameSettings->unlockLevels) << "this list is missing, not empty";
    data = readGameData("<gameSettings><unlockLevels /></gameSettings>");
    ASSERT_TRUE(data->gameSettings->unlockLevels);
    EXPECT_TRUE(data->gameSettings->unlockLevels->empty());

    EXPECT_FALSE(readGameData("<quests><Quest><type>Star_Total</type></Quest></quests>"))
        << "a record with an unknown value must not be read: only achievements have the type Star_Total";
}

TEST(Records, ASavedRecordCanBeReadAndADamagedOneIsNotTreatedAsMissing) {
    World world;
    GameData::Tip tip;
    // The text contains characters that XML must escape and one outside of ASCII. All of them must
    // come back unchanged.
    tip.content = "Don't feed < 3 wolves & run. 狼";
    ASSERT_TRUE(XmlManager::SaveAsXml("GameSlot1.xml", tip));
    const std::string byteOrderMark = "\xEF\xBB\xBF";
    // Eight bytes are compared: three of the byte-order mark and the five of "<?xml".
    EXPECT_EQ(Files::Read("GameSlot1.xml")->substr(0, 8), byteOrderMark + "<?xml");
    EXPECT_EQ(XmlManager::LoadXml<GameData::Tip>("GameSlot1")->content, tip.content);

    const std::string text = XmlManager::LoadXMLinPersistentDataPath("GameSlot1");
    EXPECT_TRUE(text.starts_with("<?xml")) << "the byte-order mark does not belong to the text";
    // `text` has lost its mark while it was read, and this function writes it as it is. So the
    // file now begins directly with "<?xml".
    XmlManager::SaveXMLPersistentDataPath("GameSlot1.xml", text);
    EXPECT_TRUE(XmlManager::LoadXml<GameData::Tip>("GameSlot1")) << "a file without this mark must be read, too";

    // Half of the text ends before the closing tag of the root, which makes the XML invalid.
    XmlManager::SaveXMLPersistentDataPath("GameSlot1.xml", text.substr(0, text.size() / 2));
    EXPECT_FALSE(XmlManager::LoadXml<GameData::Tip>("GameSlot1"));
    EXPECT_TRUE(Log::Has("GameSlot1"));
    EXPECT_FALSE(XmlManager::LoadXMLinPersistentDataPath("GameSlot1").empty()) << "the damaged file must still exist";

    XmlManager::DeleteXMLFile("GameSlot1.xml");
    EXPECT_TRUE(XmlManager::LoadXMLinPersistentDataPath("GameSlot1").empty());
    // The file is already gone. A second deletion must only leave a message in the log.
    XmlManager::DeleteXMLFile("GameSlot1.xml");
    EXPECT_TRUE(Log::Has("Can't find the file"));

    // This function writes to the folder "Data".
    ASSERT_TRUE(XmlManager::SaveInstanceAsXml("Tips.xml", tip));
    EXPECT_EQ(XmlManager::LoadXml<GameData::Tip>("Data/Tips")->content, tip.content);
}

TEST(Records, TheEncyclopediaKnowsEveryClassButTheHiddenOnes) {
    World world({.contentFolder = CONTENT});
    EXPECT_FALSE(MainController::GetUnitCollection(PlayerClassType::Knight)) << "there is no MainController yet";
    Object* root = Object::Create("Root");
    root->Add<MainController>();
    root->Add<EncyclopediaController>();

    for (const GameData::UnitCollection& unit : MainController::GameData()->collection.units) {
        int tier = -1;
        // A hidden unit has neither a tier nor an entry in the encyclopedia, every other unit has
        // both.
        EXPECT_EQ(MainController::GetTier(unit.classType, tier) != nullptr, !unit.hidden) << unit.name;
        EXPECT_EQ(EncyclopediaController::GetPlayerClassDetail(unit.classType) != nullptr, !unit.hidden) << unit.name;
    }

    int tier = -1;
    EXPECT_EQ(MainController::GetTier(PlayerClassType::Cleric, tier)->front(), PlayerClassType::Berserker);
    EXPECT_EQ(tier, 1);
    // `tier` still holds the 1 from the Cleric, which shows whether a failed search writes to it.
    EXPECT_FALSE(MainController::GetTier(PlayerClassType::Summoner, tier));
    EXPECT_EQ(tier, 1) << "the Summoner is in no tier, so the number must not change";

    // The value is written through one controller and read through the other. A copy in either of
    // them would keep the old number.
    EncyclopediaController::GetPlayerClassDetail(PlayerClassType::Knight)->characterDetail->mana = 77;
    EXPECT_EQ(MainController::GetUnitCollection(PlayerClassType::Knight)->detail->mana, 77)
        << "both must return the same record";

    const std::string id = MainController::GameData()->quests.front().id;
    EXPECT_TRUE(MainController::GetQuest(id));
    // The id must match exactly. A space at the end is not ignored.
    EXPECT_FALSE(MainController::GetQuest(id + " "));
}

TEST(Records, ATipIsOnlyShownIfThePlayerHasAllUnitsThatItNames) {
    World world({.contentFolder = CONTENT});
    Object::Create("Root")->Add<MainController>();
    const auto isSuitable = [](const char* tip, std::set<PlayerClassType> units) {
        // The set stands for the units of the player, so the test needs no saved game.
        return Advice::NamesOnlyAvailableUnits(tip, [&](PlayerClassType unit) { return units.contains(unit); });
    };
    using enum PlayerClassType;
    // A tip that names no unit is suitable even for a player without units.
    EXPECT_TRUE(isSuitable("Some in front, some behind.", {}));
    // The plural "Knights" must be recognised as a name, too. The player has the Archer, but one
    // missing unit is enough to reject the tip.
    EXPECT_FALSE(isSuitable("Place Knights before your Archers.", {Archer}));
    EXPECT_TRUE(isSuitable("Place Knights before your Archers.", {Archer, Knight2}))
        << "the class Knight2 is also named Knight";
}
