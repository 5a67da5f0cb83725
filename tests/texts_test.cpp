/*
 * Checks that texts appear in the player's language, both those looked up by their English words
 * and those kept in tables under a key. For the first kind a test needs a World, then a
 * LocalizationManager in it, then Init, which makes the translations available to Localized and to
 * the labels. Some tests write a tiny dictionary of their own, while others read the game's
 * content and so fail when a text there lacks its translation. Texts that are not found gather in
 * the manager's `textThatNotFound`.
 */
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
// Sets the language by the name of the member, as text. Init is left to the caller, because one
// test has to look at a label before the translations are loaded.
LocalizationManager* CreateLocalization(const char* language) {
    auto* localization = Object::Create("Texts")->Add<LocalizationManager>();
    ClassTable::Set(*localization, "currentLanguage", language);
    return localization;
}

/// Whether a behaviour in the scene has a reference to this label. Such a behaviour replaces the label's text.
bool IsReferencedInScene(const UILabel* label, const Object& scene) {
    bool isReferenced = false;
    // A std::function, because the lambda calls itself for the items of a list, and so also for
    // lists within lists.
    const std::function<void(const Type&, const void*)> searchValue = [&](const Type& type, const void* value) {
        // The label is cast to Referable, the type in which references are compared. The |= keeps
        // an earlier match when later members do not match.
        if (type.form == Type::Form::Reference)
            isReferenced |= static_cast<const ReferenceType&>(type).Get(value) == static_cast<const Referable*>(label);
        if (type.form != Type::Form::List) return;
        const auto& list = static_cast<const ListType&>(type);
        list.Each(value, [&](void* item) { searchValue(list.itemType(), item); });
    };
    // Inactive objects count as well, since a hidden screen may hold the reference.
    for (const Behaviour* behaviour : scene.AllBelow<Behaviour>(Inactive::Include))
        for (const Member& member : behaviour->Table()->members)
            searchValue(member.type(), member.AddressIn(behaviour));
    return isReferenced;
}
}  // namespace

TEST(Texts, OfTheScreensAreTranslated) {
    World world({.contentFolder = CONTENT});
    Log::Quiet(true);
    LocalizationManager* localization = CreateLocalization("Japanese");
    LocalizationManager::Init();
    // The scene is only loaded as a template and not copied. Its behaviours do not run, so the
    // labels still have the English texts of the file.
    const Object* scene = Templates::Load("Scenes/MainScene");
    ASSERT_TRUE(scene);
    for (const UILabel* label : scene->AllBelow<UILabel>(Inactive::Include)) {
        // Labels without letters, such as "12", need no translation. The parameter is an unsigned
        // char because std::isalpha is undefined for negative values, which the bytes of UTF-8
        // text can have where char is signed.
        const bool hasLetters =
            std::any_of(label->text.begin(), label->text.end(), [](unsigned char c) { return std::isalpha(c); });
        if (!hasLetters) continue;
        Localized(label->text);  // adds the text to `textThatNotFound` if it has no translation
        EXPECT_TRUE(label->object->Get<LocalizedUILabel>() || IsReferencedInScene(label, *scene))
            << label->object->Path() << " stays English: \"" << label->text << '"';
    }
    // Looked at after the loop, so that a failure lists the missing texts of all labels together.
    EXPECT_EQ(ClassTable::MemberAsText(*localization, "textThatNotFound"), "") << "these texts have no translation";
}

TEST(Texts, UseThePlayersLanguageUnlessTheSceneSetsAnother) {
    ContentFolder content;
    content.Write("Localization/jap/LocalizedData.json", R"({"list": [{"eng": "Start", "jap": "スタート"}]})");
    content.Write("English.xml", R"(<Object><LocalizationManager currentLanguage="English"/></Object>)");
    content.Write("Any.xml", "<Object><LocalizationManager/></Object>");
    // The player's language, the scene, and the expected translation of "Start".
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"en", "Any", "Start"}, {"ja", "Any", "スタート"}, {"fr", "Any", "Start"}, {"ja", "English", "Start"}};
    for (const auto& [language, scene, expectedText] : cases) {
        // `language` is that of the player. A language set by the scene wins: "ja" with
        // English.xml gives "Start". French has no translation here and falls back to English.
        World world({.language = language, .contentFolder = content.path});
        // The copy brings the manager into the scene. This must come before Init, since a template
        // alone does not run.
        Templates::Load(scene)->Copy();
        LocalizationManager::Init();
        EXPECT_EQ(Localized("Start"), expectedText)
            << "for a player with the language " << language << " in " << scene << ".xml";
    }
}

TEST(Texts, AreFoundByTheirEnglishWords) {
    ContentFolder content;
    // "Start " and "start" are the same key once spaces and case are ignored, and the first entry
    // wins. The last entry has no "jap" and counts as untranslated.
    content.Write("Localization/jap/LocalizedData.json", R"({"list": [
        {"eng": "Start ", "jap": "スタート"}, {"eng": "start", "jap": "second"}, {"eng": "Knight", "jap": "ナイト"},
        {"eng": "Nobody knows"}]})");
    World world({.contentFolder = content.path});
    Log::Quiet(true);
    Object* menu = Object::Create("UI_Menu");
    auto* label = Object::Create("Label", menu)->Add<UILabel>();
    label->text = "Start";
    label->object->LocalScale(vec3(20));
    LocalizationManager* localization = CreateLocalization("Japanese");
    localization->GetUIMenuUILabel();
    label->object->Add<LocalizedUILabel>();
    EXPECT_EQ(label->text, "Start") << "the label must stay English until the translations are loaded";

    LocalizationManager::Init();
    // The second call is deliberate. Enlarging 20 by 15 % gives 23, and doing it twice would give
    // 26.45.
    LocalizationManager::Init();
    EXPECT_FLOAT_EQ(label->object->LocalScale().x, 23) << "Japanese labels must be enlarged by 15 %, but only once";

    EXPECT_EQ(Localized(" start"), "スタート");
    EXPECT_EQ(LocalizationManager::GetLocalizedText("Start", Helper::Style::Upper), "スタート");
    // The list is split at the comma and each part is looked up without its outer spaces. The
    // result is joined by the bare comma.
    EXPECT_EQ(LocalizationManager::GetLocalizedTexts("Knight, Start", ','), "ナイト,スタート");

    // A text without a translation stays English, and is recorded once for the translators.
    for (int i = 0; i < 3; ++i) EXPECT_EQ(Localized(" Nobody knows "), " Nobody knows ");
    localization->WriteAsFile();
    localization->WriteAsFile();
    // A missing file becomes an empty text. Then find and rfind are both npos and the first check
    // passes, so the second one is needed.
    const std::string missingTexts = Files::Read("MisTranslateText.json").value_or("");
    EXPECT_EQ(missingTexts.find("Nobody"), missingTexts.rfind("Nobody")) << "recorded twice: " << missingTexts;
    EXPECT_NE(missingTexts.find("Nobody"), missingTexts.npos) << "not recorded";

    // A label translates its text each time it is enabled.
    const auto showText = [&](const char* text) {
        // Switches the parent instead of the label, so the label is enabled again through its
        // menu.
        label->text = text;
        menu->Active(false);
        menu->Active(true);
        return label->text;
    };
    EXPECT_EQ(showText("Start"), "スタート");
    EXPECT_EQ(showText("スタート"), "スタート") << "a translated text must stay as it is";
    EXPECT_EQ(showText("Knight"), "ナイト");
}

TEST(Texts, EnglishNeedsNoTable) {
    World world;
    CreateLocalization("English");
    // Counted before Init, so that a complaint about a missing table would show up as an
    // additional line.
    const std::size_t lineCountBefore = Log::LinesWritten();
    LocalizationManager::Init();
    EXPECT_EQ(Localized(" Start"), " Start");
    // The style applies without a table, too.
    EXPECT_EQ(LocalizationManager::GetLocalizedText("Start", Helper::Style::Upper), "START");
    EXPECT_EQ(Log::LinesWritten(), lineCountBefore) << "the missing table must not be reported";
}

TEST(TextTables, HoldEveryTextUnderItsKey) {
    World world({.contentFolder = CONTENT});
    Log::Quiet(true);
    EXPECT_EQ(Achievements::Instance().GetRow("ach001")->GetStringData("eng"), "Shiny");
    EXPECT_EQ(Achievements::Instance().GetRow("ach001")->GetStringData("ENG"), "");  // no such language
    EXPECT_EQ((*Achievements::Instance().GetRow(Achievements::rowIds::ach002))[0], "Earn a total of \n8 stars.");
    EXPECT_EQ(MainMenu::Instance().GetRow("16")->GetStringDataByIndex(1), "スロット３");  // 1 is Japanese
    EXPECT_EQ(MiscUI::Instance().GetRow("mis042")->ToString(), "{eng : } {jap : } ");     // the only empty row
    EXPECT_EQ(TipTutorials::Instance().GetRow("tt017")->GetStringData("eng"),
              "Four stars can be earned from each level.");

    const CollectionEnemies& enemies = CollectionEnemies::Instance();
    EXPECT_EQ(enemies.GetRow("ce001")->ToString(), "{eng : Units} {jap : ユニット} ");
    // There is no key "ce085". So the 85th row, which has the position 84, is "ce086".
    EXPECT_EQ(enemies.GetRow("ce086"), &enemies.Rows[84]);
    EXPECT_EQ(enemies.GetGenRow(84), &enemies.Rows[84]);
    EXPECT_FALSE(enemies.GetRow("ce085"));
    EXPECT_TRUE(Log::Has("ce085 is not a member of the rowIds enumeration."));
    // A position past the end must give null instead of reading beyond `Rows`.
    EXPECT_FALSE(enemies.GetRow(static_cast<CollectionEnemies::rowIds>(101)));  // the last position is 100

    const TextTable* tables[] = {&Achievements::Instance(),   &enemies,
                                 &CollectionUnit::Instance(), &LevelSelect::Instance(),
                                 &MainMenu::Instance(),       &MiscUI::Instance(),
                                 &Tavern::Instance(),         &TipTutorials::Instance(),
                                 &Upgrades::Instance()};
    std::size_t rowCount = 0;
    // `rowNames` runs parallel to `Rows`, so the same index gives the key of a row.
    for (const TextTable* table : tables)
        for (std::size_t i = 0; i < table->Rows.size(); ++i, ++rowCount)
            EXPECT_TRUE(!table->Rows[i][0].empty() || table->rowNames[i] == "mis042")
                << table->rowNames[i] << " has no English text";
    // The sum over all nine tables. It must be adapted whenever a row is added or removed.
    EXPECT_EQ(rowCount, 522u);
}
