#include <gtest/gtest.h>

#include "ContentFolder.h"
#include "core/LocalizationManager.h"
#include "core/LocalizedUILabel.h"
#include "core/TextTables.h"
#include "engine/World.h"
#include "engine/data/Files.h"
#include "engine/data/Resources.h"
#include "engine/interface/UILabel.h"
#include "engine/scene/Templates.h"

namespace {
LocalizationManager* CreateLocalization(const char* language) {
    auto* texts = Object::Create("Texts")->Add<LocalizationManager>();
    ClassTable::Set(*texts, "currentLanguage", language);
    return texts;
}

/// Whether a behaviour in the scene refers to this label, and therefore writes its text.
bool IsReferencedInScene(const UILabel* label, const Object& scene) {
    bool isReferenced = false;
    const std::function<void(const Type&, const void*)> searchValue = [&](const Type& type, const void* value) {
        if (type.form == Type::Form::Reference)
            isReferenced |= static_cast<const ReferenceType&>(type).Get(value) == static_cast<const Referable*>(label);
        if (type.form != Type::Form::List) return;
        const auto& list = static_cast<const ListType&>(type);
        list.Each(value, [&](void* item) { searchValue(list.itemType(), item); });
    };
    for (const Behaviour* behaviour : scene.AllBelow<Behaviour>(Inactive::Include))
        for (const Member& member : behaviour->Table()->members)
            searchValue(member.type(), member.AddressIn(behaviour));
    return isReferenced;
}
}  // namespace

TEST(Texts, OfTheScreensAreTranslated) {
    World world({.contentFolder = CONTENT});
    Log::Quiet(true);
    LocalizationManager* texts = CreateLocalization("Japanese");
    LocalizationManager::Init();
    const Object* scene = Templates::Load("Scenes/MainScene");
    ASSERT_TRUE(scene);
    for (const UILabel* label : scene->AllBelow<UILabel>(Inactive::Include)) {
        if (std::none_of(label->text.begin(), label->text.end(), [](unsigned char c) { return std::isalpha(c); }))
            continue;
        Localized(label->text);  // adds the text to `textThatNotFound` if it has no translation
        EXPECT_TRUE(label->object->Get<LocalizedUILabel>() || IsReferencedInScene(label, *scene))
            << label->object->Path() << " stays English: \"" << label->text << '"';
    }
    EXPECT_EQ(ClassTable::MemberAsText(*texts, "textThatNotFound"), "");
}

TEST(Texts, UseThePlayersLanguageUnlessTheSceneSetsAnother) {
    ContentFolder content;
    content.Write("Localization/jap/LocalizedData.json", R"({"list": [{"eng": "Start", "jap": "スタート"}]})");
    content.Write("English.xml", R"(<Object><LocalizationManager currentLanguage="English"/></Object>)");
    content.Write("Any.xml", "<Object><LocalizationManager/></Object>");
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"en", "Any", "Start"}, {"ja", "Any", "スタート"}, {"fr", "Any", "Start"}, {"ja", "English", "Start"}};
    for (const auto& [language, scene, text] : cases) {
        World world({.language = language, .contentFolder = content.path});
        Templates::Load(scene)->Copy();
        LocalizationManager::Init();
        EXPECT_EQ(Localized("Start"), text) << language;
    }
}

TEST(Texts, AreFoundByTheirEnglishWords) {
    ContentFolder content;
    content.Write("Localization/jap/LocalizedData.json", R"({"list": [
        {"eng": "Start ", "jap": "スタート"}, {"eng": "start", "jap": "second"}, {"eng": "Knight", "jap": "ナイト"},
        {"eng": "Nobody knows"}]})");
    World world({.contentFolder = content.path});
    Log::Quiet(true);
    Object* menu = Object::Create("UI_Menu");
    auto* label = Object::Create("Label", menu)->Add<UILabel>();
    label->text = "Start";
    label->object->LocalScale(vec3(20));
    LocalizationManager* texts = CreateLocalization("Japanese");
    texts->GetUIMenuUILabel();
    label->object->Add<LocalizedUILabel>();
    EXPECT_EQ(label->text, "Start") << "the translations have not been loaded yet";

    LocalizationManager::Init();
    LocalizationManager::Init();
    EXPECT_FLOAT_EQ(label->object->LocalScale().x, 23) << "Japanese labels are enlarged, but only once";

    EXPECT_EQ(Localized(" start"), "スタート");
    EXPECT_EQ(LocalizationManager::GetLocalizedText("Start", Helper::Style::Upper), "スタート");
    EXPECT_EQ(LocalizationManager::GetLocalizedTexts("Knight, Start", ','), "ナイト,スタート");
    for (int i = 0; i < 3; ++i) EXPECT_EQ(Localized(" Nobody knows "), " Nobody knows ");
    texts->WriteAsFile();
    texts->WriteAsFile();
    const std::string missing = Files::Read("MisTranslateText.json").value_or("");
    EXPECT_EQ(missing.find("Nobody"), missing.rfind("Nobody")) << missing;
    EXPECT_NE(missing.find("Nobody"), missing.npos);

    const auto showText = [&](const char* text) {
        label->text = text;
        menu->Active(false);
        menu->Active(true);
        return label->text;
    };
    EXPECT_EQ(showText("Start"), "スタート");
    EXPECT_EQ(showText("スタート"), "スタート");
    EXPECT_EQ(showText("Knight"), "ナイト");
}

TEST(Texts, EnglishNeedsNoTable) {
    World world;
    CreateLocalization("English");
    const std::size_t lineCountBefore = Log::LinesWritten();
    LocalizationManager::Init();
    EXPECT_EQ(Localized(" Start"), " Start");
    EXPECT_EQ(LocalizationManager::GetLocalizedText("Start", Helper::Style::Upper), "START");
    EXPECT_EQ(Log::LinesWritten(), lineCountBefore);
}

TEST(TextTables, HoldEveryTextUnderItsKey) {
    World world({.contentFolder = CONTENT});
    Log::Quiet(true);
    EXPECT_EQ(Achievements::Instance().GetRow("ach001")->GetStringData("eng"), "Shiny");
    EXPECT_EQ(Achievements::Instance().GetRow("ach001")->GetStringData("ENG"), "");
    EXPECT_EQ((*Achievements::Instance().GetRow(Achievements::rowIds::ach002))[0], "Earn a total of \n8 stars.");
    EXPECT_EQ(MainMenu::Instance().GetRow("16")->GetStringDataByIndex(1), "スロット３");
    EXPECT_EQ(MiscUI::Instance().GetRow("mis042")->ToString(), "{eng : } {jap : } ");
    EXPECT_EQ(TipTutorials::Instance().GetRow("tt017")->GetStringData("eng"),
              "Four stars can be earned from each level.");

    const CollectionEnemies& enemies = CollectionEnemies::Instance();
    EXPECT_EQ(enemies.GetRow("ce001")->ToString(), "{eng : Units} {jap : ユニット} ");
    EXPECT_EQ(enemies.GetRow("ce086"), &enemies.Rows[84]);
    EXPECT_EQ(enemies.GetGenRow(84), &enemies.Rows[84]);
    EXPECT_FALSE(enemies.GetRow("ce085"));
    EXPECT_TRUE(Log::Has("ce085 is not a member of the rowIds enumeration."));
    EXPECT_FALSE(enemies.GetRow(static_cast<CollectionEnemies::rowIds>(101)));

    const TextTable* tables[] = {&Achievements::Instance(),   &enemies,
                                 &CollectionUnit::Instance(), &LevelSelect::Instance(),
                                 &MainMenu::Instance(),       &MiscUI::Instance(),
                                 &Tavern::Instance(),         &TipTutorials::Instance(),
                                 &Upgrades::Instance()};
    std::size_t rowCount = 0;
    for (const TextTable* table : tables)
        for (std::size_t i = 0; i < table->Rows.size(); ++i, ++rowCount)
            EXPECT_TRUE(!table->Rows[i][0].empty() || table->rowNames[i] == "mis042") << table->rowNames[i];
    EXPECT_EQ(rowCount, 522u);
}
