/*
 * Compares the game's content with the code that uses it, in both directions. Some tests run
 * GameCheck or StageCheck, on the real content to find no fault, or on content with deliberate
 * faults to find each expected one. Others read the source files as plain text, pick out names of
 * sounds, operations or translated texts, and look for them in the content or in the class tables;
 * one looks for drawn things that nothing names. The rest load templates and compare their
 * numbers. A test that reads through Resources or Templates first creates a World with the content
 * folder, and the searches through code count their finds, so that a pattern which no longer
 * matches fails instead of passing.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <map>
#include <set>
#include <sstream>

#include "ContentFolder.h"
#include "check/GameCheck.h"
#include "check/StageCheck.h"
#include "core/Helper.h"
#include "core/LocalizationManager.h"
#include "enemies/EnemyController.h"
#include "engine/World.h"
#include "engine/data/ClassTable.h"
#include "engine/data/ContentCheck.h"
#include "engine/data/Resources.h"
#include "engine/draw/Animator.h"
#include "engine/scene/Templates.h"
#include "records/EnemyClassType.h"
#include "records/GameData.h"
#include "records/PlayerClassType.h"
#include "records/SceneDataHandler.h"
#include "records/SceneInfoHandler.h"
#include "records/UnitData.h"
#include "spells/BaseCastSpellCond.h"
#include "units/PlayerController.h"

TEST(ContentTest, TheGamesContentHasNoFaults) {
    World world({.contentFolder = CONTENT});
    // Stops the test at once, because faults found in an empty folder would say nothing about the
    // game's content.
    ASSERT_FALSE(Resources::FilesBelow("").empty()) << CONTENT " is empty: ./check writes the game's content there";
    // ADD_FAILURE does not end the test, so one run lists all faults.
    for (const Fault& fault : GameCheck()) ADD_FAILURE() << fault.Text();
}

// The expected faults contain line numbers of the files that this test writes. So the line breaks in the files matter.
TEST(ContentTest, ReportsFaultsThatTheGameWouldSilentlyIgnore) {
    // Must be declared before the World: the files have to exist when the World opens the folder,
    // and locals are destroyed in reverse order, so the World goes first.
    const ContentFolder folder;
    folder.Write("Data/UnitData.xml",
                 "<UnitData><upgradeDatas><UpgradeData>\n<name>Gift</name><picture>starfall</picture><cost>-2</cost>"
                 "</UpgradeData><UpgradeData>\n<name>Luxury</name><picture>starfall</picture><cost>4</cost>"
                 "</UpgradeData></upgradeDatas></UnitData>");
    folder.Write("Data/GameData.xml", R"(<GameData><collection><units>
<UnitCollection><classType>Knight</classType></UnitCollection>
<UnitCollection><classType>Knight</classType></UnitCollection>
<UnitCollection><classType>Rogue</classType></UnitCollection></units>
<tiers><Tier units="Archer"/></tiers></collection><quests>
<Quest><id>twice</id><reward>1</reward><unlockByLevel>Hill</unlockByLevel>
<targetLevel>Gate</targetLevel></Quest>
<Quest><id>twice</id>
<starsReq>4</starsReq></Quest></quests><unitRecruits>
<UnitRecruit><classType>Knight</classType>
<price>-3</price></UnitRecruit></unitRecruits></GameData>)");
    // The two texts differ only in case and in a blank at the end, and must still be recognised as
    // the same.
    folder.Write("Localization/jap/LocalizedData.json", R"({"list": [
{"eng": "Start", "jap": "a"},
{"eng": "start ", "jap": "b"}]})");
    folder.Write("Interface/Panel.xml", R"(<Object><Object name="Door">
<UiButtonController/>
<UILabel text="Open"/>
<AchievementCard/></Object></Object>)");
    folder.Write("Scenes/MainScene.xml", R"(<Scene><Object name="Textures"><TextureResourceManager><_materials>
<UIMaterial/></_materials></TextureResourceManager><UiAtlasManager><sprites>
<UISprite/></sprites></UiAtlasManager></Object></Scene>)");
    // Has no object "Sprite" with a collection, unlike the two templates below, so that the fault
    // about an enemy whom nobody sees is reported for this one.
    folder.Write("Prefabs/Enemy/Goo.xml", "<Object>\n<EnemyController classType=\"Goo\"/></Object>");
    // Gathers several kinds of faults in one template: ranges that run backwards, a negative pause
    // and misspelt clips. Controller, retreat and special attack stand on different lines, so that
    // the line of each fault can be checked too.
    folder.Write("Prefabs/Enemy/Cursed Bat.xml",
                 "<Object>\n<EnemyController classType=\"Cursed_Bat\"><enemyDetail attackValueRange=\"7 3\"/>"
                 "</EnemyController>\n"
                 "<PassiveSkill_Retreat retreatAnim=\"Retraet\"/>\n<ActiveSkill_SpecialAttack><specialAttacks>\n"
                 "<SpecialAttack name=\"Bitee\" minBuffer=\"5\" maxBuffer=\"2\" "
                 "coolDown=\"-2\"/></specialAttacks></ActiveSkill_SpecialAttack>\n"
                 "<Object name=\"Sprite\"><AnimatedSprite collection=\"Cursed Bat\"/></Object></Object>");
    folder.Write("Prefabs/Player/Archer.xml",
                 "<Object>\n<UnitController classType=\"Archer\" attackType=\"Range\"/>\n"
                 "<Object name=\"Sprite\"><AnimatedSprite collection=\"Archer\"/></Object></Object>");
    // Gate is endless and so cannot be won. This also causes the fault of the first quest in
    // GameData.xml, which waits for Gate.
    folder.Write("Levels/Story/Easy/SceneData.xml",
                 "<SceneDataHandler><sceneDatas>\n<SceneData><name>Gate</name><isEndless>true</isEndless></SceneData>\n"
                 "<SceneData><name>Hill</name></SceneData></sceneDatas></SceneDataHandler>");
    // A trigger that only the story fires must be reported in the events of the challenge.
    const std::string animEvents =
        "<AnimEventData><scenes><Scene><name>Hill</name><animEvents>\n<AnimEvent><name>Fog</name>"
        "<assignedLevel>Hill</assignedLevel>"
        "<assignedTrigger>Top</assignedTrigger><continueFromEvent>Mist</continueFromEvent></AnimEvent></animEvents></"
        "Scene>"
        "</scenes></AnimEventData>";
    folder.Write("Data/AnimEventData.xml", animEvents);
    // Both modes get the same events, and only the name of the path point differs: "Top" in the
    // story, "Tops" in the challenge. So the same wait is right in one file and a fault in the
    // other.
    folder.Write("Data/AnimEventData_ch.xml", animEvents);
    const auto writeStage = [&](const std::string& mode, const std::string& pathPointName) {
        folder.Write(
            "Levels/" + mode + "/Easy/Hill.xml",
            "<SceneInfoHandler><sceneInfo><sceneName>Hill</sceneName><pathPoints><PathPoint><name>" + pathPointName +
                "</name></PathPoint></pathPoints><allowedUnits><AllowedUnit><classType>Rogue</classType></AllowedUnit>"
                "</allowedUnits></sceneInfo></SceneInfoHandler>");
    };
    writeStage("Story", "Top"), writeStage("Challenge", "Tops");  // the name of the point is its trigger
    // Clips and upgrade pictures come from the real content. Without them, "Bitee" could not be
    // compared with the existing clips, and the report could not suggest "Bite".
    folder.LinkGameFolders(CONTENT, {"Atlas/Upgrade_Unit", "Collections"});
    World world({.contentFolder = folder.path});
    Log::Quiet(true);
    std::string report;
    // The line break after each fault also serves the search below: an expected text that ends
    // with \n matches only if the fault ends there, for example without a suggestion after it.
    for (const Fault& fault : GameCheck()) report += fault.Text() + "\n";
    // Each text is looked for anywhere in the report. Their order here does not matter, and
    // further faults do not fail the test.
    for (const char* expectedFault : {
             "UnitData.xml:2: \"Gift\" costs -2",
             "UnitData.xml:3: AtlasUpgradeUnit has no picture \"info_4star\"",
             "Cursed Bat.xml:2: EnemyController: Cursed_Bat has no sound SFX_CursedBat_Attack\n",
             "Cursed Bat.xml:2: EnemyController: without health nobody could beat him\n",
             "Cursed Bat.xml:2: EnemyController: from 7 to 3 is no range\n",
             "Archer.xml:2: UnitController: Archer has no sound SFX_Archer_Attack_Hit\n",
             "GameData.xml:1: Goo has no page among the enemies",
             "GameData.xml:3: two pages are \"Knight\"",
             "GameData.xml:4: Rogue may be called and has no card: he stands in no tier",
             "GameData.xml:5: Archer has no page among the units",
             "GameData.xml:7: \"twice\" waits for ever: nobody wins \"Gate\"",
             "GameData.xml:8: two quests are \"twice\"",
             "GameData.xml:8: \"twice\" pays 0",
             "GameData.xml:9: \"twice\" asks for 4 stars, which nobody can win there",
             "GameData.xml:10: Knight can be hired, and no stage has him as an AllowedUnit",
             "GameData.xml:11: Knight costs -3",
             "LocalizedData.json:3: \"start \" is translated twice",
             "Panel.xml:2: UiButtonController: nobody can touch it without a BoxCollider",
             "Panel.xml:4: AchievementCard: it lacks its icon",
             "Panel.xml:3: UILabel: nobody translates \"Open\" without a LocalizedUILabel",
             "MainScene.xml:2: UIMaterial cannot be \"\"",
             "MainScene.xml:3: UISprite leads to nobody",
             "Goo.xml:2: EnemyController: nobody sees him: his Sprite needs the collection of his figure",
             "Cursed Bat.xml:3: PassiveSkill_Retreat: nobody has drawn a clip \"Retraet\"",
             "Cursed Bat.xml:2: EnemyController: he is no Enemy: does he start from one of their families?",
             "Cursed Bat.xml:2: EnemyController: \"Attack\" hits nobody: it has no AnimFramePreset",
             "Cursed Bat.xml:5: minBuffer is above maxBuffer",
             "Cursed Bat.xml:5: coolDown is below 0",
             "Cursed Bat.xml:5: ActiveSkill_SpecialAttack: Cursed Bat has no clip \"Bitee\"; Bite?",
             "SceneData.xml:2: nobody wins \"Gate\", so nothing would open the levels after it",
             "AnimEventData.xml:2: \"Fog\" goes on from \"Mist\", which does not exist",
             "AnimEventData.xml:2: AnimEvent: nobody reads \"assignedLevel\"",
             "AnimEventData_ch.xml:2: \"Fog\" waits for \"Top\", which nobody fires in Hill; Tops?",
         })
        EXPECT_NE(report.find(expectedFault), report.npos) << expectedFault << "\nis missing in:\n" << report;
    // Does not match the fault expected in the challenge, because there "_ch" stands before
    // ".xml".
    EXPECT_EQ(report.find("AnimEventData.xml:2: \"Fog\" waits"), report.npos)
        << "the story fires the trigger \"Top\", but this is reported:\n"
        << report;
}

// Builds the stage in memory instead of reading it from a file. The report is compared as a whole,
// so the order of the checks matters, and one fault more or less fails the test. The World gets no
// content folder, which is why the template of the Dire_Wolf is reported as missing.
TEST(ContentTest, ReportsFaultsInAStage) {
    World world;
    SceneInfoHandler stage;
    stage.sceneInfo.musicName = "BGM_Howls";
    stage.sceneInfo.allowedUnits = {{PlayerClassType::Knight, true, 1}};
    // Neither point gets a type, and a point without one is a Start. So the stage has no End, and
    // the second point is a Start in the middle.
    stage.sceneInfo.pathPoints.resize(2);
    stage.sceneInfo.pathPoints[0].name = "Ford";
    // Of the three groups, only "Wolves" is in order. "Bears" do not exist, and "Hill Wolves" wait
    // for the next point, so they cannot hold this one.
    stage.sceneInfo.pathPoints[0].stayInBattleCond = {.mode = PathPoint::StayInBattleCondition::Mode::ByEnemySpawns,
                                                      .affectedEnemySpawns = {"Wolves", "Bears", "Hill Wolves"}};
    stage.sceneInfo.pathPoints[1].name = "Hill";
    stage.sceneInfo.pathPoints[1].teleportTo = "Nowhere";
    // This makes 100 by 80 units around the origin, so the ground ends at 50 and 40. A group at x
    // = 60 is outside.
    stage.sceneInfo.terrainSize = {400, 320};  // in pixels, four for each unit
    stage.sceneInfo.starScoreConditions = {
        {.type = SceneInfoData::StarScoreCondition::Type::EnemyDefeated, .triggerName = "Bears"}};
    EnemySpawn group;
    group.name = group.id = "Wolves";
    group.arrangement = EnemySpawn::Arrangement::Auto;
    group.assignedTriggerName = "Ford";
    // The outer condition is active, but the one set inside it is not. The group is added twice
    // below, so this fault appears twice in the report.
    group.triggerSetsAND = {{.triggerSets = {{TriggerSet::Type::Engaged, 0, false}}, .isActive = true}};
    stage.sceneInfo.enemySpawns = {group, group};  // without enemies
    // The same variable is used again, so everything that is not set here keeps its value from the
    // group above, such as the id "Wolves" and the arrangement.
    group.name = "Late Wolves";
    group.assignedTriggerName = "Fjord";
    group.triggerSetsAND = {{.triggerSets = {{TriggerSet::Type::After_X_Die, 3, true}}, .isActive = true}};
    group.multipleSpawns = {{EnemyClassType::Dire_Wolf, 2}};
    // Only the second entry may be reported: the pause is valid, while "Wolfs" is no group and is
    // close enough to "Wolves" for a suggestion.
    group.reinforcements = {"Delay - 2", "Wolfs"};  // a pause of two seconds, and the name of a group
    group.assignedSpawnPos = {60, 0, 0};
    stage.sceneInfo.enemySpawns.push_back(group);
    // Assigning a whole new value resets each member that is not named here, so the arrangement
    // has to be set again, and no reinforcements or position remain from "Late Wolves".
    group = {.name = "Hill Wolves", .id = "Wolves", .assignedTriggerName = "Hill"};
    group.arrangement = EnemySpawn::Arrangement::Auto;
    group.multipleSpawns = {{EnemyClassType::Dire_Wolf, 1}};
    // Two items for a group of one enemy, which leaves nobody to carry the second.
    group.attachedItems = {ItemType::Ether, ItemType::Ether};
    stage.sceneInfo.enemySpawns.push_back(group);
    group = {.name = "Forgotten", .specialRole = EnemySpecialRole::Reinforcement};
    stage.sceneInfo.enemySpawns.push_back(group);
    std::string report;
    // Only the reason is kept. The second argument is ignored, so the expected report contains
    // reasons alone.
    const auto addToReport = [&report](const std::string& reason, std::string_view) { report += reason + "\n"; };
    StageCheck::Run(stage, ContentCheck::FaultReporter(addToReport));
    EXPECT_EQ(report, R"(a condition of "Wolves" is not active
a condition of "Wolves" is not active
no path point is the End: the battle would never be won
"Hill" is a Start in the middle, like all without a pathPointType: nobody comes to those before it
the Summoner has no health: summonerInitialHealth is 0
nobody can be called: summonerInitialMana is 0
"Ford" is held by "Bears", and there is no such group
she waits at "Ford" for "Hill Wolves", who come only later
"Hill" leads to "Nowhere", and there is no such path point
nobody is in "Wolves"
two groups are "Wolves"
nobody is in "Wolves"
"Late Wolves" is at 60 0, and the ground ends at 50 40
"Late Wolves" has a Dire_Wolf, and there is no such template in Prefabs/Enemy
"Late Wolves" waits until 3 have fallen, and there are 2
"Late Wolves" calls "Wolfs", and there is no such group; Wolves?
"Late Wolves" waits for "Fjord", which nobody fires; Ford?
nobody of "Hill Wolves" carries anything: there are 2 items for 1
nobody is in "Forgotten"
nobody calls "Forgotten"
"Forgotten" has no id: all such groups would be comrades
a star waits for the end of "Bears", and there is no such group
)");
}

// Checks the names of sounds in the code. A name that ends with "_" is only a beginning, which the game completes.
TEST(ContentTest, HasEverySoundThatTheCodePlays) {
    World world({.contentFolder = CONTENT});
    std::vector<std::string> soundFiles = Resources::FilesBelow("Sounds");
    // Music is added to the same list, because the names found in the code are not sorted by
    // folder: a name may be found in either.
    std::ranges::copy(Resources::FilesBelow("Music"), std::back_inserter(soundFiles));

    int checkedCount = 0;
    for (const auto& file : std::filesystem::recursive_directory_iterator(SOURCE "/source")) {
        if (!file.is_regular_file()) continue;
        std::stringstream code;
        code << std::ifstream(file.path()).rdbuf();
        for (std::string name; std::getline(code, name, '"');) {  // also reads the code between two texts
            // Only the beginning of a piece counts, so code that merely contains such a name
            // somewhere is passed over.
            if (!name.starts_with("SFX_") && !name.starts_with("BGM_") && !name.starts_with("Achievement_")) continue;
            // The slash demands that the file name begins here, and the ending that it stops here.
            // "SFX_Bell" needs "/SFX_Bell.ogg", while for "SFX_Bell_" any file that begins with
            // "/SFX_Bell_" is enough.
            const std::string path = "/" + name + (name.ends_with('_') ? "" : ".ogg");
            EXPECT_TRUE(std::ranges::any_of(soundFiles,
                                            [&](auto& soundFile) { return soundFile.find(path) != soundFile.npos; }))
                << file.path() << " plays " << name << ", but there is no such file in Sounds or Music";
            ++checkedCount;
        }
    }
    EXPECT_GT(checkedCount, 0) << "no name of a sound was found in the code";
}

// An operation is a member function that can be called by name. If an object has no operation with this name, the game
// does not report the call, because many objects have only some of the operations.
TEST(ContentTest, EveryCallByNameInTheCodeFindsAnOperation) {
    // The opening quotation mark is part of the pattern, so only calls with a literal name are
    // checked. A name that is held in a variable is not found.
    const std::string call = "Call(\"";
    int checkedCount = 0;
    for (const auto& file : std::filesystem::recursive_directory_iterator(SOURCE "/source")) {
        if (file.path().extension() != ".cpp") continue;
        std::stringstream stream;
        stream << std::ifstream(file.path()).rdbuf();
        const std::string code = stream.str();
        // The condition itself moves the position to the next call. The body then steps past the
        // pattern, without which the same call would be found for ever.
        for (std::size_t position = 0; (position = code.find(call, position)) != code.npos; ++checkedCount) {
            position += call.size();
            const std::string name = code.substr(position, code.find('"', position) - position);
            // The class of the called object is not known from the text, so it is enough if one
            // class has the operation.
            EXPECT_TRUE(
                std::ranges::any_of(ClassTable::All(), [&](const auto* table) { return table->HasOperation(name); }))
                << file.path() << " calls \"" << name << "\", but no class has such an operation";
        }
    }
    EXPECT_GT(checkedCount, 0) << "no call by name was found in the code";
}

namespace {
/// Removes the string literal at the start of the code, which may be split into several, and returns its text.
std::string TakeLiteral(std::string_view& code) {
    std::string text;
    while (code.starts_with('"')) {
        const std::size_t end = code.find('"', 1);
        text += code.substr(1, end - 1);
        // Also skips blanks and line breaks, so that a literal continued on the next line follows
        // directly: "ab" "cd", x gives abcd and leaves the comma. If nothing follows,
        // find_first_not_of returns npos, which min turns into the length of the code.
        code.remove_prefix(std::min(code.find_first_not_of(" \n", end + 1), code.size()));
    }
    // The source contains a backslash and an n, whereas the running game has a real line break in
    // the text. The texts can only be compared after this replacement.
    for (std::size_t lineBreak; (lineBreak = text.find("\\n")) != text.npos;) text.replace(lineBreak, 2, "\n");
    return text;
}

/// Returns the texts in the arguments of a call to `Localized`, which translates them: one text, or two if there is a
/// condition, as in `isOpen ? "Close" : "Open"`. Returns none if the text is put together when the game runs.
std::vector<std::string> TextsInCall(std::string_view arguments) {
    // The first of these characters decides. For `isOpen ? "Close" : "Open")` it is a quotation
    // mark after "? ", so the texts are read. For `title)` it is the bracket, and for `name + "!"`
    // the code before the mark ends with "+ ", so both give none.
    const std::size_t firstDelimiter = arguments.find_first_of("\"();");
    const std::string_view codeBeforeText = arguments.substr(0, firstDelimiter);
    if (firstDelimiter == arguments.npos || arguments[firstDelimiter] != '"' ||
        !(codeBeforeText.empty() || codeBeforeText.ends_with("? ")))
        return {};
    arguments.remove_prefix(firstDelimiter);
    std::vector<std::string> texts{TakeLiteral(arguments)};
    // TakeLiteral has already removed the blank before the colon. Cutting two characters leaves
    // the second literal at the start, as TakeLiteral needs it.
    if (arguments.starts_with(": \"")) {
        arguments.remove_prefix(2);
        texts.push_back(TakeLiteral(arguments));
    }
    // A text counts only if the argument ends right after it. In `"Level " + number` a plus
    // follows, so the text is only a part and nothing is returned.
    return arguments.starts_with(',') || arguments.starts_with(')') ? texts : std::vector<std::string>();
}
}  // namespace

TEST(ContentTest, HasJapaneseForEveryTextInTheCode) {
    World world({.contentFolder = CONTENT});
    // Upper and lower case do not matter in this set, and blanks at the ends are trimmed both here
    // and in the search, so "Start" in the code finds "start " in the table.
    std::set<std::string, Text::LessIgnoringCase> translated;
    // A row without Japanese does not count as translated, even if the English text is in the
    // table.
    for (const LocalizedRow& row : LocalizationManager::LoadRows(LocalizationManager::Language::Japanese))
        if (!row.jap.empty()) translated.emplace(Text::Trim(row.eng));

    const std::string call = "Localized(";
    int checkedCount = 0;
    for (const auto& file : std::filesystem::recursive_directory_iterator(SOURCE "/source")) {
        if (!file.is_regular_file()) continue;
        std::stringstream stream;
        stream << std::ifstream(file.path()).rdbuf();
        const std::string code = stream.str();
        // The position moves only past the opening bracket and not past the arguments, so a call
        // inside the arguments of another one is found too.
        for (std::size_t position = 0; (position = code.find(call, position)) != code.npos;) {
            position += call.size();
            for (const std::string& text : TextsInCall(std::string_view(code).substr(position))) {
                EXPECT_TRUE(translated.contains(Text::Trim(text)))
                    << file.path() << ": no Japanese for \"" << text << '"';
                ++checkedCount;
            }
        }
    }
    EXPECT_GT(checkedCount, 0) << "no translated text was found in the code";
}

namespace {
/// All names in the code and in the content. Each has the file that contains it, or no file if several do. Some names
/// are only the first or the last part of a name that is put together when the game runs.
class UsedNames {
    /// The game puts these colours in front of the names of bushes and of their clips.
    static constexpr std::string_view BUSH_COLOURS[] = {"Purple ", "Amber ", "Grey "};

public:
    UsedNames() {
        // Reads each source file twice. Splitting at quotation marks keeps texts with blanks in
        // one piece, such as "Cursed Bat", and splitting at blanks and brackets then yields single
        // words outside of texts.
        for (const auto& file : std::filesystem::recursive_directory_iterator(SOURCE "/source"))
            if (file.is_regular_file()) Read(file.path(), "\"\n"), Read(file.path(), " ,(){}\n");  // texts, then words
        // In the content, names stand in attributes, between tags or in lists with commas, and
        // these separators cut out all three.
        for (const auto& file : std::filesystem::recursive_directory_iterator(CONTENT))
            if (file.path().extension() == ".xml") Read(file.path(), "\"<>,\n");
    }
    /// Whether any file but `excludedFile` contains the name.
    bool Has(const std::string& name, const std::filesystem::path& excludedFile = {}) const {
        // The colour is cut off and the rest is looked up instead: "Amber Bush" is used if "Bush"
        // is.
        for (const std::string_view colour : BUSH_COLOURS)
            if (name.starts_with(colour)) return Has(name.substr(colour.size()));
        const auto found = files_.find(name);
        // An empty path means that several files contain the name, so at least one of them is not
        // the excluded one. Without an excluded file, the path to compare with is empty, and any
        // file that contains the name is enough.
        if (found != files_.end() && (found->second.empty() || found->second != excludedFile)) return true;
        // The name may be put together from a known beginning or a known ending, and something else.
        for (std::size_t i = 1; i < name.size(); ++i) {
            const bool isKnownBeginning =
                (name[i - 1] == ' ' || name[i - 1] == '_') && partialNames_.contains(name.substr(0, i));
            if (isKnownBeginning || (name[i] == ' ' && partialNames_.contains(name.substr(i)))) return true;
        }
        return false;
    }

private:
    void Read(const std::filesystem::path& file, std::string_view separators) {
        std::stringstream text;
        text << std::ifstream(file).rdbuf();
        const std::string content = text.str();
        const bool isCode = file.extension() != ".xml";
        for (std::size_t start = 0; start < content.size();) {
            // Without a further separator, find_first_of returns npos, and min makes the last name
            // end with the file.
            const std::size_t end = std::min(content.find_first_of(separators, start), content.size());
            std::string name = content.substr(start, end - start);
            start = end + 1;
            // Must come before the blanks are trimmed, because a blank at the start or end is what
            // shows that a text is only a part. Names in the content are complete, so only code
            // adds partial names.
            if (isCode && (name.starts_with(' ') || name.ends_with(' ') || name.ends_with('_')))
                partialNames_.insert(name);
            // If the name consists of blanks only, this removes all of it. The next line then
            // finds nothing, and npos + 1 is 0, which is a valid position in the empty name.
            name.erase(0, name.find_first_not_of(' '));
            name.erase(name.find_last_not_of(' ') + 1);
            // The first file that contains a name is stored, and a different one empties the path.
            // The second reading of the same source file finds its own path and changes nothing. A
            // path that was emptied stays empty.
            const auto [entry, isNew] = files_.emplace(name, file);
            if (!isNew && entry->second != file) entry->second.clear();
        }
    }

    std::map<std::string, std::filesystem::path> files_;  // by name; an empty path if several files contain the name
    std::set<std::string> partialNames_;
};
}  // namespace

TEST(ContentTest, EverythingThatWasDrawnIsUsed) {
    // Reads the files directly and not through Resources, so it needs no World yet.
    const UsedNames usedNames;
    World world({.contentFolder = CONTENT});
    const auto nameWithoutFolder = [](const std::string& path) {
        const std::string name = std::filesystem::path(path).stem().string();
        // Without the ending, find returns npos and the whole name is kept.
        return name.substr(0, name.find("_HD"));  // this ending marks pictures with a high resolution
    };
    for (const std::string& path : Resources::FilesBelow("Collections")) {
        if (!path.ends_with(".json")) continue;
        const std::string name = nameWithoutFolder(path);
        // Stored names include those of the code and of the XML files, but not those in the
        // collections themselves, so a drawing cannot count as its own use.
        EXPECT_TRUE(usedNames.Has(name)) << "nothing shows the collection " << name;
        for (const Clip& clip : Collection::Load("Collections/" + name)->Clips())
            EXPECT_TRUE(usedNames.Has(clip.name)) << "nothing plays \"" << clip.name << "\" of " << name;
    }
    // A ground must be named together with its folder, since the bare name could also be an
    // ordinary word in the code.
    for (const std::string& path : Resources::FilesBelow("Grounds"))
        EXPECT_TRUE(usedNames.Has("Grounds/" + nameWithoutFolder(path))) << "no stage has the ground " << path;
    for (const std::string& path : Resources::FilesBelow("Prefabs")) {
        // Built in the same form as the paths that UsedNames collects from CONTENT, since the two
        // are compared. It lets a template that is named only in its own file count as unused.
        const std::string file = CONTENT "/" + path, pathWithoutEnding = path.substr(0, path.rfind('.'));
        const std::string pathInPrefabs = pathWithoutEnding.substr(pathWithoutEnding.find('/') + 1);
        // Templates are named in three ways. For Prefabs/Enemy/Goo.xml, these are
        // "Prefabs/Enemy/Goo", "Enemy/Goo" and "Goo", and one of them in another file is enough.
        EXPECT_TRUE(usedNames.Has(pathWithoutEnding, file) || usedNames.Has(pathInPrefabs, file) ||
                    usedNames.Has(nameWithoutFolder(path), file))
            << "nothing uses " << pathWithoutEnding;
    }
}

// The collection is the player's book about units and enemies. When the content is baked, the numbers in the book are
// copied from the templates that the battle uses.
TEST(ContentTest, TheCollectionShowsTheNumbersThatTheBattleUses) {
    World world({.contentFolder = CONTENT});
    Log::Quiet(true);
    // Both functions must use the same format, because their texts are compared. A failure then
    // shows all numbers of both sides at once.
    const auto shownNumbers = [](const BasicStats& stats, const CharacterDetail& detail) {
        return fmt::format("{} {}-{} every {} s", stats.health, stats.attackValueRange.min, stats.attackValueRange.max,
                           detail.coolDownSpeed);
    };
    const auto battleNumbers = [](const CharacterDetail& detail, AttackType attackType) {
        // A shooter has two pauses between attacks, and the book shows the shorter one: with 2 and
        // 1.5 seconds it must say 1.5. For all others the second pause is ignored.
        const bool isShooter = attackType == AttackType::Range;
        return fmt::format(
            "{} {}-{} every {} s", detail.health, detail.attackValueRange.min, detail.attackValueRange.max,
            isShooter ? std::min(detail.coolDownSpeed, detail.coolDownSpeed_range) : detail.coolDownSpeed);
    };
    const auto data = GameData::Load();
    for (const UnitCollection& unit : data->collection.units) {
        if (unit.hidden) continue;
        const Object* prefab = Templates::Load("Prefabs/Player/" + ToText(unit.classType));
        // Must stop the test, because the next line reads from the template. The loop over the
        // enemies does the same.
        ASSERT_TRUE(prefab) << unit.name;
        const auto* controller = prefab->Get<PlayerController>();
        // The book has numbers for each upgrade, and only the first entry corresponds to the
        // template.
        EXPECT_EQ(shownNumbers(unit.upgradeStats[0], *unit.detail),
                  battleNumbers(controller->characterDetail, controller->attackType))
            << unit.name;
    }
    for (const EnemyCollection& enemy : data->collection.enemies) {
        if (enemy.hidden) continue;
        // The files of enemies have blanks in their names where the class type has underscores, as
        // with Cursed_Bat and "Cursed Bat.xml". Units are loaded by their class type as it is.
        const std::string name = Helper::SplitAndStitchString(ToText(enemy.classType), true);
        const Object* prefab = Templates::Load("Prefabs/Enemy/" + name);
        ASSERT_TRUE(prefab) << name;
        const auto* controller = prefab->Get<EnemyController>();
        EXPECT_EQ(shownNumbers(enemy.stats, *enemy.detail),
                  battleNumbers(controller->enemyDetail, controller->attackType))
            << name;
    }
}

TEST(ContentTest, BossesHaveEnoughHealthForEachOfTheirSpells) {
    World world({.contentFolder = CONTENT});
    Log::Quiet(true);
    int conditionCount = 0;
    for (const std::string& file : Resources::FilesBelow("Prefabs/Enemy")) {
        const std::string name = file.substr(0, file.rfind('.'));
        const Object* prefab = Templates::Load(name);
        const auto* boss = prefab ? prefab->Get<EnemyController>() : nullptr;
        // Passes over files that are no template, templates without an EnemyController and
        // ordinary enemies.
        if (!boss || !boss->GetIsBoss()) continue;
        // Conditions on inactive objects are included, since a spell may be switched off in the
        // template and still belong to the boss.
        for (const BaseCastSpellCond* condition : prefab->AllBelow<BaseCastSpellCond>(Inactive::Include))
            for (const char* memberName : {"minHealth", "minHpToCast"})
                if (const auto health = ClassTable::MemberAsText(*condition, memberName)) {
                    // The limit must be below the full health, not equal to it: a boss with 500
                    // health passes with a limit of 499 and fails with 500.
                    EXPECT_LT(std::stof(*health), boss->enemyDetail.health)
                        << name << " never has enough health for " << condition->object->name;
                    ++conditionCount;
                }
    }
    // The members are looked up by name, and a condition without them is skipped in silence. After
    // a renaming the loop would check nothing, which only this count can reveal.
    EXPECT_GT(conditionCount, 50) << "most conditions were not found: do these members have new names?";
}
