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
/// Expects the record to contain every element of the source, with the same text.
void ExpectHolds(pugi::xml_node record, pugi::xml_node source) {
    std::map<std::string, pugi::xml_node> last;  // items of a list share their name
    for (pugi::xml_node element : source.children()) {
        if (element.type() != pugi::node_element) continue;
        pugi::xml_node& found = last[element.name()];
        found = found ? found.next_sibling(element.name()) : record.child(element.name());
        ASSERT_TRUE(found) << element.path() << " is lost";
        EXPECT_STREQ(found.text().get(), element.text().get()) << element.path();
        ExpectHolds(found, element);
    }
}

template <class T>
std::unique_ptr<T> ExpectComplete(const std::string& path) {
    SCOPED_TRACE(path);
    std::unique_ptr<T> record = XmlManager::LoadInstanceAsXml<T>(path);
    EXPECT_TRUE(record);
    if (!record) return nullptr;
    const std::string written = XmlManager::SerializeObject(*record);
    pugi::xml_document source, copy;
    EXPECT_TRUE(source.load_string(XmlManager::LoadXML(path)->c_str()));
    EXPECT_TRUE(copy.load_string(written.c_str()));
    ExpectHolds(copy, source);
    EXPECT_EQ(XmlManager::SerializeObject(*XmlManager::DeserializeObject<T>(written)), written);
    return record;
}
}  // namespace

TEST(Records, AllRecordsOfTheGameAreReadAndWrittenWithoutLoss) {
    World world({.contentFolder = CONTENT});
    ExpectComplete<GameData>("Data/GameData");
    ExpectComplete<AnimEventData>("Data/AnimEventData");
    ExpectComplete<AnimEventData>("Data/AnimEventData_ch");
    for (const char* mode : {"Story", "Challenge"})
        for (const char* difficulty : {"Easy", "Medium", "Hard"})
            ExpectComplete<SceneDataHandler>(fmt::format("Levels/{}/{}/SceneData", mode, difficulty));

    const auto units = ExpectComplete<UnitData>("Data/UnitData");
    ASSERT_EQ(units->upgradeDatas.size(), 35u);
    for (int i = 0; i < 35; ++i) {
        EXPECT_EQ(static_cast<int>(units->upgradeDatas[i].item), i);
        EXPECT_EQ(static_cast<int>(units->upgradeDatas[i].category), i / 5);
    }
}

TEST(Records, MissingSettingsDifferFromEmptyOnes) {
    World world;
    const auto read = [](const std::string& inside) {
        return XmlManager::DeserializeObject<GameData>("<GameData>" + inside + "</GameData>");
    };
    auto data = read("");
    EXPECT_FALSE(data->gameSettings);
    data->InitGameSettings();
    EXPECT_TRUE(data->gameSettings->LockRecruitsInGame() && data->gameSettings->enableTut4);
    EXPECT_FALSE(data->gameSettings->enableTut0ForTesting || data->gameSettings->unlockLevels);

    EXPECT_FALSE(read("<gameSettings />")->gameSettings->unlockLevels);
    data = read("<gameSettings><unlockLevels /></gameSettings>");
    ASSERT_TRUE(data->gameSettings->unlockLevels);
    EXPECT_TRUE(data->gameSettings->unlockLevels->empty());

    EXPECT_FALSE(read("<quests><Quest><type>Star_Total</type></Quest></quests>")) << "only achievements have this type";
}

TEST(Records, ASavedRecordCanBeReadAndADamagedOneIsNotTreatedAsMissing) {
    World world;
    GameData::Tip tip;
    tip.content = "Don't feed < 3 wolves & run. 狼";
    ASSERT_TRUE(XmlManager::SaveAsXml("GameSlot1.xml", tip));
    EXPECT_EQ(Files::Read("GameSlot1.xml")->substr(0, 8), "\xEF\xBB\xBF<?xml");
    EXPECT_EQ(XmlManager::LoadXml<GameData::Tip>("GameSlot1")->content, tip.content);

    const std::string text = XmlManager::LoadXMLinPersistentDataPath("GameSlot1");
    EXPECT_TRUE(text.starts_with("<?xml"));
    XmlManager::SaveXMLPersistentDataPath("GameSlot1.xml", text);
    EXPECT_TRUE(XmlManager::LoadXml<GameData::Tip>("GameSlot1"));

    XmlManager::SaveXMLPersistentDataPath("GameSlot1.xml", text.substr(0, text.size() / 2));
    EXPECT_FALSE(XmlManager::LoadXml<GameData::Tip>("GameSlot1"));
    EXPECT_TRUE(Log::Has("GameSlot1"));
    EXPECT_FALSE(XmlManager::LoadXMLinPersistentDataPath("GameSlot1").empty());

    XmlManager::DeleteXMLFile("GameSlot1.xml");
    EXPECT_TRUE(XmlManager::LoadXMLinPersistentDataPath("GameSlot1").empty());
    XmlManager::DeleteXMLFile("GameSlot1.xml");
    EXPECT_TRUE(Log::Has("Can't find the file"));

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
        EXPECT_EQ(MainController::GetTier(unit.classType, tier) != nullptr, !unit.hidden) << unit.name;
        EXPECT_EQ(EncyclopediaController::GetPlayerClassDetail(unit.classType) != nullptr, !unit.hidden) << unit.name;
    }

    int tier = -1;
    EXPECT_EQ(MainController::GetTier(PlayerClassType::Cleric, tier)->front(), PlayerClassType::Berserker);
    EXPECT_EQ(tier, 1);
    EXPECT_FALSE(MainController::GetTier(PlayerClassType::Summoner, tier));
    EXPECT_EQ(tier, 1);

    EncyclopediaController::GetPlayerClassDetail(PlayerClassType::Knight)->characterDetail->mana = 77;
    EXPECT_EQ(MainController::GetUnitCollection(PlayerClassType::Knight)->detail->mana, 77)
        << "both must return the same record";

    const std::string id = MainController::GameData()->quests.front().id;
    EXPECT_TRUE(MainController::GetQuest(id));
    EXPECT_FALSE(MainController::GetQuest(id + " "));
}

TEST(Records, ATipIsOnlyShownIfThePlayerHasAllUnitsThatItNames) {
    World world({.contentFolder = CONTENT});
    Object::Create("Root")->Add<MainController>();
    const auto suits = [](const char* tip, std::set<PlayerClassType> units) {
        return Advice::NamesOnlyAvailableUnits(tip, [&](PlayerClassType unit) { return units.contains(unit); });
    };
    using enum PlayerClassType;
    EXPECT_TRUE(suits("Some in front, some behind.", {}));
    EXPECT_FALSE(suits("Place Knights before your Archers.", {Archer}));
    EXPECT_TRUE(suits("Place Knights before your Archers.", {Archer, Knight2})) << "Knight2 counts as a Knight, too";
}
