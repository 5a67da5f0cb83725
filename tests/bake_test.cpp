#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <nlohmann/json.hpp>
#include <set>

#include "ContentFolder.h"
#include "bake/Job.h"
#include "bake/Picture.h"
#include "bake/Records.h"

namespace fs = std::filesystem;

/// A content folder with one valid figure, named "Sound", and the messages that the baker prints.
class Baking : public testing::Test {
protected:
    void SetUp() override {
        Write("Colours.txt", "gold #ffcb4f\nfriend #fff4dc\nfoe #a8202e\n");
        Write("figures/parts/Hats.svg", "<svg>\n<g id='cap'><part rx='6' fill='$gold'/></g>\n</svg>");
        Write("figures/rigs/Small.xml",
              "<figure>\n"
              "<look cloth='$gold'/>\n"
              "<rest lean='0' mood='calm'/>\n"
              "<pose name='tilted' lean='30'/>\n"
              "<clip name='Nod' frames='4'><key at='0'/><key at='3' pose='tilted' event='hit'/></clip>\n"
              "<g id='figure'><g transform='rotate({lean})'><part width='9' height='20' fill='$cloth'/><slot "
              "name='hat'/></g></g>\n"
              "</figure>");
        Write("figures/Sound.xml", Figure("<g id='hat'><put from='figures/parts/Hats.svg' id='cap'/></g>"));
    }

    void Write(const std::string& file, const std::string& text) { folder.Write("content/art/" + file, text); }
    /// Returns the file of a figure with this text in its second line.
    static std::string Figure(const std::string& line) {
        return "<figure from=\"figures/rigs/Small.xml\">\n" + line + "\n</figure>";
    }
    std::string Bake(std::vector<bake::Job> (*jobs)(const bake::Folders&) = bake::FigureJobs) {
        testing::internal::CaptureStderr();
        isGood = bake::RunJobs(jobs(folders), folders) == 0;
        return testing::internal::GetCapturedStderr();
    }
    std::string Baked(const std::string& file) { return bake::ReadText(folders.out / "Collections" / file); }

    ContentFolder folder;
    bake::Folders folders{folder.path / "content", folder.path / "out"};
    bool isGood = false;
};

TEST_F(Baking, MakesTheSameFigureEachTime) {
    EXPECT_EQ(Bake(), "");
    EXPECT_TRUE(isGood);
    EXPECT_NE(Baked("Sound_HD.json").find(R"("events":[{"frame":3,"text":"hit"}])"), std::string::npos);
    const std::string picture = Baked("Sound_HD.png");
    fs::remove_all(folders.out);
    Bake();
    EXPECT_TRUE(picture == Baked("Sound_HD.png"));
    fs::resize_file(folders.out / "Collections/Sound_HD.png", 0);  // as if the disk had been full
    Bake();
    EXPECT_TRUE(picture == Baked("Sound_HD.png"));
}

TEST_F(Baking, AFootOnTheGroundMovesExactlyWithIt) {
    Write("figures/Walker.xml",
          "<figure pace='0.5'>\n"
          "<look size='2' speed='6'/><rest step='0' lift='0'/>\n"
          "<clip name='Walk' frames='8' loop='yes'><key at='0'/><stride lift='5'/></clip>\n"
          "<g id='figure' transform='scale({size})'><part x='{-step}' width='9' height='20' fill='$gold'/></g>\n"
          "</figure>");
    EXPECT_EQ(Bake(), "");
    // 6 units a second are 24 pixels, 2 for each of its 12 frames; they are drawn one and a half times as large.
    const auto frames = nlohmann::json::parse(Baked("Walker_HD.json"))["frames"];
    for (int i = 1; i < 4; ++i) EXPECT_EQ(int(frames[i]["ox"]) - int(frames[i - 1]["ox"]), 3) << i;
}

TEST_F(Baking, AValueThatJumpsChangesExactlyAtItsKey) {
    Write("figures/Bow.xml",
          "<figure>\n"
          "<rest arrow='9'/>\n"
          "<clip name='Shot' frames='4'><key at='0'/><key at='2' arrow='1' ease='jump' event='shoot'/></clip>\n"
          "<g id='figure'><part width='{arrow}' height='4' fill='$gold'/></g>\n"
          "</figure>");
    EXPECT_EQ(Bake(), "");
    EXPECT_NE(Baked("Bow_HD.json").find(R"("frames":[0,0,1,1],"events":[{"frame":2,"text":"shoot"}])"),
              std::string::npos)
        << Baked("Bow_HD.json");
}

TEST_F(Baking, TheOutlineOfAFigureShowsItsSide) {
    const std::string rest =
        "<clip name='Idle' frames='1'><key at='0'/></clip><g id='figure'><part width='40' height='40' "
        "fill='$gold'/></g></figure>";
    Write("figures/Ours.xml", "<figure kind='unit'>" + rest);
    Write("figures/Theirs.xml", "<figure kind='enemy'>" + rest);
    Write("effects/Nobodys.xml", "<figure>" + rest);
    EXPECT_EQ(Bake(), "");
    const auto isEdgeLike = [&](const std::string& name, std::uint32_t colour) {
        const auto picture = bake::Picture::Load(folders.out / "Collections" / (name + "_HD.png"));
        const std::uint32_t* pixel = picture.Row(picture.Height() / 2);
        while (*pixel >> 24 < 255) pixel++;
        int apart = 0;  // a line ends within a pixel
        for (int shift = 0; shift < 24; shift += 8)
            apart = std::max(apart, std::abs(int(*pixel >> shift & 255) - int(colour >> shift & 255)));
        return apart < 24;
    };
    EXPECT_TRUE(isEdgeLike("Ours", 0xfff4dc));
    EXPECT_TRUE(isEdgeLike("Theirs", 0xa8202e));
    EXPECT_TRUE(isEdgeLike("Nobodys", 0x2b2233));
}

TEST_F(Baking, DrawsAnAbilityOnlyForFiguresThatHaveIt) {
    const std::string rest =
        "<rest x='0'/><clip name='Idle' frames='1'><key at='0'/></clip>\n"
        "<clip name='Leap' frames='1' ability='yes'><key at='0' x='9'/></clip>\n"
        "<g id='figure'><part x='{x}' width='9' height='9' fill='$gold'/></g>\n"
        "</figure>";
    Write("figures/Frog.xml", "<figure abilities='Leap'>" + rest);
    Write("figures/Snail.xml", "<figure>" + rest);
    EXPECT_EQ(Bake(), "");
    EXPECT_EQ(nlohmann::json::parse(Baked("Frog_HD.json"))["clips"].size(), 2u);
    EXPECT_EQ(nlohmann::json::parse(Baked("Snail_HD.json"))["clips"].size(), 1u);
}

TEST_F(Baking, EmptySpaceInsideAPictureIsNotStored) {
    Write("figures/Star.xml",
          "<figure>\n"
          "<clip name='Shine' frames='1'><key at='0'/></clip>\n"
          "<g id='figure'><part width='9' height='20' fill='$gold'/>"
          "<g transform='translate(40,-160)'><part width='9' height='9' fill='$gold'/></g></g>\n"
          "</figure>");
    EXPECT_EQ(Bake(), "");
    const auto fine = nlohmann::json::parse(Baked("Star_HD.json"));
    const auto& picture = fine["frames"][0];
    EXPECT_EQ(picture["name"], "Shine");
    EXPECT_LT(picture["oy"], -160 * 1.5);
    ASSERT_EQ(picture["parts"].size(), 2u) << picture;
    const auto isWhole = [&](int length) { return std::fmod(length, double(fine["scale"])) == 0; };
    for (const char* side : {"w", "h", "ox", "oy"})  // otherwise the figure would jump where the plain art is used
        EXPECT_TRUE(isWhole(picture[side])) << side;

    const auto page = bake::Picture::Load(folders.out / "Collections/Star_HD.png");
    EXPECT_LT(page.Width() * page.Height(), int(picture["w"]) * int(picture["h"]) / 2);
    bake::Picture put(picture["w"], picture["h"]);
    for (const auto& part : picture["parts"]) {
        for (const auto& length : part) EXPECT_TRUE(isWhole(length) || &length == &part[0]) << part;
        put.Paste(page.Crop({part[1], part[2], part[3], part[4]}), part[5], part[6]);
    }
    EXPECT_NEAR(put.VisibleBox().height, put.Height(), 4) << "both parts must be there";
}

TEST_F(Baking, APictureWithFewColoursLooksLikeTheDrawing) {
    const int side = 256;
    bake::Picture drawn(side, side);
    drawn.Draw(
        "<defs><linearGradient id='across'><stop stop-color='#f80'/><stop offset='1' stop-color='#08f'/>"
        "</linearGradient><linearGradient id='down' x2='0' y2='1'><stop stop-color='#fff' stop-opacity='0'/>"
        "<stop offset='1' stop-color='#fff'/></linearGradient></defs><rect width='256' height='256' "
        "fill='url(#across)' opacity='.5'/><rect width='256' height='256' fill='url(#down)'/>",
        1);
    const fs::path file = folder.path / "soft.png";
    drawn.Save(file);
    const bake::Picture baked = bake::Picture::Load(file);
    int furthest = 0;
    for (int y = 0; y < side; y++) {
        for (int x = 0; x < side; x++) {
            for (int shift = 0; shift < 32; shift += 8) {
                const int apart = int(baked.Row(y)[x] >> shift & 255) - int(drawn.Row(y)[x] >> shift & 255);
                furthest = std::max(furthest, std::abs(apart));
            }
        }
    }
    EXPECT_LE(furthest, 24);

    bake::Picture(8, 8).Save(file);
    EXPECT_EQ(bake::Picture::Load(file), bake::Picture(8, 8));
}

TEST_F(Baking, BakesAgainWhenPartsChangeAndDeletesOldFiles) {
    Bake();
    const std::string picture = Baked("Sound_HD.png");
    Write("figures/parts/Hats.svg", "<svg><g id='cap'><part rx='9' fill='$gold'/></g></svg>");
    Bake();
    EXPECT_FALSE(picture == Baked("Sound_HD.png"));

    fs::remove(folders.content / "art/figures/Sound.xml");
    Bake();
    EXPECT_TRUE(fs::is_empty(folders.out / "Collections"));
}

TEST_F(Baking, AChangedColourOnlyAffectsFiguresThatUseIt) {
    Bake();
    folder.Write("out/Collections/Sound_HD.png", "as it was");
    Write("Colours.txt", "gold #ffcb4f\nfriend #fff4dc\nfoe #a8202e\nnew #123456\n");
    Bake();
    EXPECT_EQ(Baked("Sound_HD.png"), "as it was");
    Write("Colours.txt", "gold #ffcb40\nfriend #fff4dc\nfoe #a8202e\n");
    Bake();
    EXPECT_NE(Baked("Sound_HD.png"), "as it was");
}

TEST_F(Baking, ReportsFileAndLineOfAFaultAndGoesOn) {
    struct {
        const char *line, *message, *place = "Faulty.xml:2: ";
    } const faults[] = {
        {"<look cloth='$goold'/>", "unknown colour $goold"},
        {"<look cloht='$gold'/>", "the rig has no look \"cloht\"; there are cloth"},
        {"<look cloth='gold'/>", "cloth=\"gold\" is no colour"},
        {"<g id='hat'><put from='figures/parts/Hats.svg' id='cup'/></g>", "no \"cup\" in Hats.svg"},
        {"<g id='hat'><put from='figures/parts/Hat.svg' id='cap'/></g>", "no file figures/parts/Hat.svg"},
        {"<g id='hatt'/>", "the rig has no slot \"hatt\""},
        {"<g id='hat'><part rx='{laen}' fill='$gold'/></g>", "unknown value {laen}"},
        {"<pose name='tilted' laen='3'/>", "unknown value \"laen\""},
        {"<clip name='Bow' frames='2'><key at='0' pose='titled'/></clip>", "unknown pose \"titled\""},
        {"<clip name='Bow' like='Nood'/>", "no clip \"Nood\" to be like"},
        {"<clip name='Bow' frames='2' lop='yes'/>", "a clip has no lop"},
        {"<clip name='Bow' frames='2'><key at='0' ease='quick'/></clip>", "unknown ease \"quick\""},
        {"<g id='hat'><part width='900' fill='$gold'/></g>", "reaches beyond the picture",
         "Small.xml:5: "},  // reported where the clip is written
        {"<g id='hat'>", "mismatch", "Faulty.xml:3: "},
    };
    for (auto& [line, message, place] : faults) {
        Write("figures/Faulty.xml", Figure(line));
        const std::string said = Bake();
        EXPECT_FALSE(isGood) << line;
        EXPECT_NE(said.find(message), std::string::npos) << said;
        EXPECT_NE(said.find(place), std::string::npos) << said;
    }
    EXPECT_FALSE(Baked("Sound_HD.json").empty());
}

TEST_F(Baking, ReportsWhichFileUsesAFaultyPart) {
    Write("figures/parts/Hats.svg", "<svg>\n<g id='cap'><part rx='6' fill='$goold'/></g>\n</svg>");
    EXPECT_NE(Bake().find("Hats.svg:2: unknown colour $goold (in figures/Sound.xml)\n"), std::string::npos);
}

TEST_F(Baking, CopiesOnlyTextsThatCanBeParsed) {
    folder.Write("content/Data/List.json", "{\"list\": [\n  1\n  2\n]}");
    folder.Write("content/Data/List.xml", "<List>\n  <int>1</Int>\n</List>");
    folder.Write("content/Data/Skill.xml", "<text>from {Regen 1 to {Regen 2}</text>");
    folder.Write("content/version.txt", "1");
    const std::string said = Bake(bake::TextJobs);
    EXPECT_NE(said.find("Skill.xml: \"{Regen 1\" lacks its }"), std::string::npos) << said;
    EXPECT_NE(said.find("List.json:3: "), std::string::npos) << said;
    EXPECT_NE(said.find("List.xml:2: "), std::string::npos) << said;
    EXPECT_FALSE(fs::exists(folders.out / "Data/List.json"));
    EXPECT_TRUE(fs::exists(folders.out / "version.txt"));
}

TEST_F(Baking, TranslationsContainTheNamesOfLevelsInTheirOwnLanguage) {
    folder.Write("content/Levels/Levels.xml", "<Levels><Level name='Level 0' title='Green Hill'/></Levels>");
    folder.Write("content/Table.json",
                 "{\"list\":[{\"jap\" :  \"緑の丘\",\n \"eng\":\"Green Hill\"},\n"
                 "{\"eng\": \"Win {Level 0}\", \"jap\":\"{Level 0}で勝つ\"}]}");
    EXPECT_EQ(Bake(bake::TextJobs), "");
    const auto row = nlohmann::json::parse(bake::ReadText(folders.out / "Table.json"))["list"][1];
    EXPECT_EQ(row["eng"], "Win Green Hill");
    EXPECT_EQ(row["jap"], "緑の丘で勝つ");
}

/// Returns the texts of all elements with this name, separated by blanks.
std::string All(const std::string& file, const char* name) {
    pugi::xml_document document;
    document.load_file(file.c_str());
    std::string all;
    for (auto& found : document.select_nodes((std::string("//") + name).c_str()))
        all += (all.empty() ? "" : " ") + std::string(found.node().child_value());
    return all;
}

TEST_F(Baking, AStageIsCompletedFromTheListOfLevelsAndFromOtherStages) {
    folder.Write("content/Levels/Levels.xml", R"(<Levels>
        <Difficulty mode="Story" name="Hard" attackMultiplier="1.2" bosses="Hard"/>
        <Level name="Hill" title="Green Hill" description="High up." card="1 -2"/><Level name="Moor"/>
        <Level name="Dale" title="Deep Dale" description="Far down." card="3 -4"/>
        <Level name="Lost" title="Nowhere" description="" card="5 -6"/></Levels>)");
    folder.Write("content/Levels/Story/Easy/Hill.xml", R"(<SceneInfoHandler><sceneInfo>
        <experienceShare>0.5</experienceShare><musicName>Wind</musicName><mana>9</mana><health>5</health><enemySpawns>
        <EnemySpawn><name>Wolves</name><x>1</x><multipleSpawns><MultipleSpawn><classType>Grey_Wolf</classType>
            <amount>4</amount></MultipleSpawn></multipleSpawns></EnemySpawn>
        <EnemySpawn><name>Boss</name><multipleSpawns><MultipleSpawn><classType>Chief</classType><amount>1</amount>
            </MultipleSpawn></multipleSpawns></EnemySpawn>
        </enemySpawns><gameAssets><GameAsset times="2"><name>Pup</name></GameAsset></gameAssets></sceneInfo>
        </SceneInfoHandler>)");
    folder.Write("content/Levels/Story/Hard/Hill.xml", R"(<SceneInfoHandler from="Story/Easy/Hill">
        <sceneInfo without="health"><mana>7</mana><enemySpawns><EnemySpawn without="x"><name>Wolves</name></EnemySpawn>
        <EnemySpawn><name>Boss</name><attackMultiplier>1</attackMultiplier></EnemySpawn></enemySpawns></sceneInfo>
        </SceneInfoHandler>)");
    folder.Write("content/Levels/Story/Easy/Moor.xml", "<SceneInfoHandler><sceneInfo/></SceneInfoHandler>");
    folder.Write("content/Levels/Story/Easy/Dale.xml",
                 "<SceneInfoHandler><sceneInfo><switchSpawns>\n<SwitchSpawn type='Gnog'/></switchSpawns></sceneInfo>"
                 "</SceneInfoHandler>");
    const auto enemy = [](const char* name, const char* exp) {
        return std::string("<Object><EnemyController classType='") + name + "'><enemyDetail exp='" + exp +
               "'/></EnemyController></Object>";
    };
    folder.Write("content/Prefabs/Enemy/Grey Wolf.xml", enemy("Grey_Wolf", "5"));
    folder.Write("content/Prefabs/Enemy/Chief.xml", enemy("Chief", "20"));
    folder.Write("content/Prefabs/Enemy/Chief Hard.xml", "<Object from='Prefabs/Enemy/Chief'/>");
    folder.Write("content/Prefabs/Enemy/Pup.xml", enemy("Pup", "1"));
    folder.Write("content/Prefabs/Stage/Gong.xml", "<Object/>");
    folder.Write("content/Levels/Story/Easy/Dale copy.xml", "<SceneInfoHandler/>");
    for (const char* ground : {"Hill", "Moor", "Dale", "Lost"})
        folder.Write(std::string("content/art/grounds/") + ground + ".xml", "<ground/>");

    const std::string said = Bake(bake::StageJobs);
    EXPECT_NE(said.find("Dale copy.xml:1: no level in Levels/Levels.xml has this name"), said.npos) << said;
    EXPECT_NE(said.find("Dale.xml:2: there is no Prefabs/Stage/Gnog.xml; Gong?"), said.npos) << said;
    EXPECT_NE(said.find("Levels.xml:5: there is no Levels/Story/Easy/Lost.xml"), said.npos) << said;

    const std::string easy = folders.out / "Levels/Story/Easy/Hill.xml",
                      hard = folders.out / "Levels/Story/Hard/Hill.xml";
    EXPECT_EQ(All(easy, "sceneNameForDisplay"), "Green Hill");
    EXPECT_EQ(All(easy, "GameAsset/name"), "Hill Summoner Grey Wolf Grey Wolf Grey Wolf Grey Wolf Chief Pup Pup");
    EXPECT_EQ(All(easy, "maxExpPoints") + ": " + All(easy, "StarScoreCondition/value"), "20: 8 14 20");
    EXPECT_EQ(All(easy, "attackMultiplier"), "");
    EXPECT_EQ(All(hard, "mana") + All(hard, "health") + All(hard, "x"), "7");
    EXPECT_EQ(All(hard, "attackMultiplier"), "1.2 1");
    EXPECT_EQ(All(folders.out / "Levels/Story/Easy/Moor.xml", "musicName"), "Wind")
        << "a stage without music continues that of the level before";
    EXPECT_NE(All(hard, "GameAsset/name").find("Chief Hard"), std::string::npos);
    EXPECT_EQ(All(folders.out / "Levels/Challenge/Hard/Hill.xml", "StarScoreCondition/triggerName"), "Boss");

    // A line in a baked file can be traced back to the line that was written.
    const std::string baked = bake::ReadText(easy);
    const auto origin = [&](const char* text) {
        const auto line = 1 + std::count(baked.begin(), baked.begin() + std::ptrdiff_t(baked.find(text)), '\n');
        return bake::FindOrigin(folders, "Levels/Story/Easy/Hill.xml", int(line));
    };
    EXPECT_EQ(origin("<classType>Chief"), "Levels/Story/Easy/Hill.xml:5");
    EXPECT_EQ(origin("Green Hill"), "Levels/Levels.xml:3");
    EXPECT_EQ(bake::FindOrigin(folders, "Data/Other.xml", 3), "");
}

TEST_F(Baking, CircularReferencesAreReportedAndEnd) {
    folder.Write("content/Levels/Levels.xml",
                 "<Levels><Level name='Moor'/><Level name='Hill' title='Up {Hill}'/></Levels>");
    folder.Write("content/Levels/Story/Easy/Hill.xml",
                 "<SceneInfoHandler><sceneInfo>\n<allowedUnits from='Story/Easy/Hill'><AllowedUnit/></allowedUnits>"
                 "</sceneInfo></SceneInfoHandler>");
    folder.Write("content/Levels/Story/Easy/Moor.xml",
                 "<SceneInfoHandler><sceneInfo><enemySpawns><EnemySpawn><multipleSpawns><MultipleSpawn classType='Goo' "
                 "amount='1'/></multipleSpawns></EnemySpawn></enemySpawns></sceneInfo></SceneInfoHandler>");
    folder.Write("content/Prefabs/Enemy/Goo.xml",
                 "<Object><EnemyController classType='Goo'/>\n<PassiveSkill_Multiply enemyClass='Goo'/></Object>");
    folder.Write("content/Data/Texts.xml", "<text>{Hill}</text>");
    for (const char* ground : {"Hill", "Moor"})
        folder.Write(std::string("content/art/grounds/") + ground + ".xml", "<ground/>");

    const std::string said = Bake(bake::StageJobs);
    EXPECT_NE(said.find("Hill.xml:2: the stage starts from itself"), said.npos) << said;
    EXPECT_NE(said.find("Goo.xml:2: Goo splits without end"), said.npos) << said;
    Bake(bake::TextJobs);
    EXPECT_EQ(bake::ReadText(folders.out / "Data/Texts.xml"), "<text>Up {Hill}</text>");
}

TEST_F(Baking, AChallengeIsMadeFromItsLevelAndItsRulesAreChecked) {
    folder.Write("content/Levels/Levels.xml", "<Levels><Level name='Hill' title='' card='1 -2'/></Levels>");
    const std::string story = R"(<SceneInfoHandler><sceneInfo>
        <hasComic>true</hasComic><pathPoints><PathPoint><name>Top</name><comic>End</comic><stayInBattleCond>
        <affectedEnemySpawns><string>Wolves</string></affectedEnemySpawns></stayInBattleCond></PathPoint></pathPoints>
        <enemySpawns><EnemySpawn><name>Wolves</name></EnemySpawn><EnemySpawn><name>Birds</name></EnemySpawn></enemySpawns>
        <allowedUnits><AllowedUnit><classType>Knight</classType><maxLevel>3</maxLevel></AllowedUnit><AllowedUnit>
        <classType>Archer</classType><maxLevel>2</maxLevel></AllowedUnit></allowedUnits><tutorials><Tutorial/></tutorials>
        )",
                      end = "</sceneInfo></SceneInfoHandler>";
    folder.Write("content/Levels/Story/Easy/Hill.xml", story + end);
    folder.Write("content/art/grounds/Hill.xml", "<ground width='1400'/>");
    const auto unit = [&](const std::string& name, const std::string& category) {
        folder.Write("content/Prefabs/Player/" + name + ".xml",
                     "<Object><UnitController unitCategory='" + category + "'/></Object>");
    };
    unit("Knight", "Warrior"), unit("Archer", "Ranged"), unit("Hunter", "Ranged");
    folder.Write("content/Data/GameData.xml",
                 "<GameData><collection><units><U><classType>Knight</classType></U><U><classType>Archer</classType></U>"
                 "<U><classType>Hunter</classType></U></units></collection></GameData>");
    EXPECT_EQ(Bake(bake::StageJobs), "");
    const std::string easy = folders.out / "Levels/Challenge/Easy/Hill.xml",
                      medium = folders.out / "Levels/Challenge/Medium/Hill.xml";
    EXPECT_EQ(All(easy, "withoutCategory") + All(easy, "maxUpgradeLevel"), "Warrior3");
    EXPECT_EQ(All(easy, "AllowedUnit/classType") + " or " + All(easy, "sealedUnits/*"), "Archer or Knight");
    EXPECT_EQ(All(medium, "withoutCategory") + All(medium, "maxUpgradeLevel"), "Ranged2");
    EXPECT_EQ(All(medium, "AllowedUnit/classType") + " or " + All(medium, "sealedUnits/*"), "Knight or Archer Hunter");
    EXPECT_EQ(All(easy, "triggerName"), "Wolves");  // the summoner does not wait for the birds
    EXPECT_EQ(All(easy, "hasComic") + All(easy, "comic") + All(easy, "Tutorial"), "");
    EXPECT_EQ(All(easy, "terrainSize/*"), "1400 768");

    const std::pair<std::string, const char*> faults[] = {
        {"<challengePanel><withoutCategory>Magic</withoutCategory></challengePanel>",
         "Challenge/Easy/Hill.xml:1: \"No Magic\" forbids nobody, or everybody; there are Ranged, Warrior"},
        {"<maxExpPoints>9</maxExpPoints><enemySpawns><EnemySpawn><multipleSpawns><MultipleSpawn><classType>Wolf</"
         "classType>"
         "<amount>2</amount></MultipleSpawn></multipleSpawns></EnemySpawn></enemySpawns>",
         "Hill.xml:1: the last star wants 9 experience, and all that ever comes has 8"},
        {"<terrainSize><width>1500</width></terrainSize>",
         "Hill.xml:1: the ground ends before the stage: its width is 1400"},
    };
    folder.Write("content/Prefabs/Enemy/Wolf.xml",
                 "<Object><EnemyController classType='Wolf'><enemyDetail exp='4'/></EnemyController></Object>");
    for (auto& [line, message] : faults) {
        folder.Write("content/Levels/Challenge/Easy/Hill.xml",
                     "<SceneInfoHandler from='Story/Easy/Hill'><sceneInfo>" + line + end);
        const std::string said = Bake(bake::StageJobs);
        EXPECT_NE(said.find(message), said.npos) << said;
    }
}

TEST_F(Baking, AnimEventsAreSplitIntoThoseOfTheStoryAndOfChallenges) {
    folder.Write("content/Levels/Levels.xml", "<Levels/>");
    folder.Write("content/Interface/WorldMap.xml", "<Object/>");
    folder.Write(
        "content/Data/AnimEventData.xml",
        "<Data><name>Fog</name><name only='Story'>Help!</name><e><name only='Challenge'>Drum</name></e></Data>");
    EXPECT_EQ(Bake(bake::LevelJobs), "");
    EXPECT_EQ(All(folders.out / "Data/AnimEventData.xml", "name"), "Fog Help!");
    EXPECT_EQ(All(folders.out / "Data/AnimEventData_ch.xml", "name"), "Fog Drum");
}

TEST_F(Baking, ReportsARoadThatMissesANewLevel) {
    folder.Write("content/Levels/Levels.xml",
                 "<Levels><Level name='Hill' card='10 -10'/><Level name='Dale' card='90 -10'/></Levels>");
    Write("props/Map.svg", "<svg>\n<path id='Hill' d='M181,55 C190,55 290,55 300,55'/></svg>");
    EXPECT_NE(Bake(bake::TrailJobs).find("Map.svg:2: the road from \"Hill\" misses a card, which stands at 261,55"),
              std::string::npos);
}

TEST_F(Baking, TheCollectionTakesItsNumbersFromTheTemplates) {
    folder.Write("content/Levels/Levels.xml", R"(<Levels><Level name="Level 0" title="Hill" card="1 -2"/>
        <Level name="Level 1" title="Dale" card="1 -2"/><Level name="Level 3" card="1 -2"/>
        <Level name="Level 6" card="1 -2"/><Level name="Level 9" card="1 -2"/></Levels>)");
    for (const char* level : {"Level 1", "Level 6"})
        folder.Write("content/Levels/Story/Easy/" + std::string(level) + ".xml", "<S><classType>Wolf</classType></S>");
    folder.Write("content/Prefabs/Player/Any.xml", R"(<Object><UnitController attackType="Melee" combatType="Magic">
        <characterDetail health="10" mana="7" coolDownSpeed="2"/></UnitController><UpgradeController><levelUps><LevelUp>
        <upgrades><UpgradeSetting type="Health" valueType="Replace" value="12"/></upgrades></LevelUp></levelUps>
        </UpgradeController></Object>)");
    folder.Write("content/Prefabs/Player/Knight.xml", R"(<Object from="Prefabs/Player/Any"><UnitController>
        <characterDetail health="11" attackValueRange="3 5"/></UnitController></Object>)");
    folder.Write("content/Prefabs/Enemy/Wolf.xml",
                 R"(<Object><EnemyController><enemyDetail health="9"/></EnemyController></Object>)");
    folder.Write("content/Data/GameData.xml",
                 R"(<GameData><collection><units><UnitCollection><classType>Knight</classType>
        <unlockAtLevel>Level 1</unlockAtLevel></UnitCollection></units><enemies><EnemyCollection>
        <classType>Wolf</classType></EnemyCollection></enemies></collection><quests><Quest><title>Win {Level 1}</title>
        </Quest></quests></GameData>)");
    EXPECT_EQ(Bake(bake::BookJobs), "");
    const std::string data = folders.out / "Data/GameData.xml";
    EXPECT_EQ(All(data, "units//health"), "11 12 12 12 12 12");
    EXPECT_EQ(All(data, "units//max"), "5 5 5 5 5 5");
    EXPECT_EQ(All(data, "units//mana") + All(data, "units//combatType"), "7Magic");
    EXPECT_EQ(All(data, "units//unlockAtLevel"), "Level 1 Level 1 Level 3 Level 6 Level 9 Level 9");
    EXPECT_EQ(All(data, "enemies//unlockAtLevel") + All(data, "enemies//alsoMetIn/string"), "Level 1Level 6");
    EXPECT_EQ(All(data, "title"), "Win Dale");
}

TEST_F(Baking, MakesInterfaceSpritesAtBothSizes) {
    Write("atlases/Atlas/Menu.svg",
          "<svg>\n"
          "<svg id='hero' width='40' height='30'><figure from='figures/Sound.xml' clip='Nod' lean='9'/></svg>\n"
          "<svg id='panel' width='20' height='12' data-slice='4 5 6 7'><rect width='20' height='12'/></svg>\n"
          "</svg>");
    EXPECT_EQ(Bake(bake::InterfaceJobs), "");
    const std::string small = bake::ReadText(folders.out / "Atlas/Menu.json");
    const std::string large = bake::ReadText(folders.out / "Atlas/Menu_HD.json");
    EXPECT_NE(small.find(R"("w":20,"h":12,"ox":0,"oy":0,"slice":[4,5,6,7])"), std::string::npos) << small;
    EXPECT_NE(large.find(R"("w":40,"h":24,"ox":0,"oy":0,"slice":[8,10,12,14])"), std::string::npos) << large;

    const std::pair<const char*, const char*> faults[] = {
        {"<svg id='a' width='9.5' height='4'/>", "width and height are whole pixels"},
        {"<svg width='9' height='4'/>", "svg needs id"},
        {"<svg id='a' width='9' height='4' data-slice='5 0 5 0'/>", "larger than the sprite"},
        {"<svg id='a' width='9' height='4'><figure from='figures/Sound.xml' clip='Bow'/></svg>", "no clip \"Bow\""},
        {"<svg id='a' width='9' height='4'><figure from='figures/Sound.xml' clip='Nod' laen='9'/></svg>",
         "no value \"laen\""},
    };
    for (auto& [line, message] : faults) {
        Write("atlases/Atlas/Menu.svg", std::string("<svg>\n") + line + "\n</svg>");
        const std::string said = Bake(bake::InterfaceJobs);
        EXPECT_FALSE(isGood) << line;
        EXPECT_NE(said.find("Menu.svg:2: "), std::string::npos) << said;
        EXPECT_NE(said.find(message), std::string::npos) << said;
    }
}

TEST_F(Baking, AnAtlasShowsTheFaceOfEachFigure) {
    Write("figures/Red Hat.xml", Figure("<face scale='1.5' x='1' y='2' place='gold'/>"));
    Write("atlases/Atlas/Menu.svg",
          "<svg>\n<each of='enemies'><svg id='face_{name}' width='40' height='30'><rect width='{x}' height='9' "
          "fill='$sky'/><figure from='{figure}' clip='Nod'/></svg></each>\n</svg>");
    EXPECT_EQ(Bake(bake::InterfaceJobs), "");
    EXPECT_NE(bake::ReadText(folders.out / "Atlas/Menu.json").find("face_RedHat"), std::string::npos);
    Write("figures/Red Hat.xml", Figure("<face place='glod'/>"));
    EXPECT_NE(Bake(bake::InterfaceJobs).find("Red Hat.xml:2: place=\"glod\""), std::string::npos);
}

TEST_F(Baking, AnAtlasIncludesTheSpritesOfOtherFiles) {
    Write("classes/Hats.svg", "<svg>\n<svg id='cap' width='8' height='6'><rect width='8' height='6'/></svg>\n</svg>");
    const std::string atlas = "<svg>\n<put from='classes/Hats.svg'/>\n<svg id='panel' width='20' height='12'/>\n";
    Write("atlases/Atlas/Menu.svg", atlas + "</svg>");
    EXPECT_EQ(Bake(bake::InterfaceJobs), "");
    const std::string menu = bake::ReadText(folders.out / "Atlas/Menu.json");
    EXPECT_NE(menu.find(R"("name":"panel")"), std::string::npos) << menu;
    EXPECT_NE(menu.find(R"("name":"cap")"), std::string::npos) << menu;

    Write("atlases/Atlas/Menu.svg", atlas + "<svg id='cap' width='8' height='6'/>\n</svg>");
    const std::string said = Bake(bake::InterfaceJobs);
    EXPECT_NE(said.find("Hats.svg:2: a second \"cap\""), std::string::npos) << said;
}

TEST_F(Baking, DrawsOnlyPagesAgainThatHaveChanged) {
    const auto hats = [this](const std::string& cap, const std::string& crown) {
        Write("classes/Hats.svg", "<svg><rect id='cap' width='" + cap + "' height='6'/><rect id='crown' width='" +
                                      crown + "' height='6'/></svg>");
    };
    const std::string cap = "<put from='classes/Hats.svg' id='cap'/>",
                      crown = "<put from='classes/Hats.svg' id='crown'/>";
    Write("pictures/Cap.svg", "<svg width='8' height='6'>" + cap + "</svg>");
    Write("atlases/Hats.svg", "<svg><svg id='cap' width='8' height='6'>" + cap +
                                  "</svg><svg id='crown' width='8' height='6' data-page='royal'>" + crown +
                                  "</svg></svg>");
    hats("4", "4");
    EXPECT_EQ(Bake(bake::InterfaceJobs), "");
    const char* files[] = {"Cap.png", "Hats.png", "Hats page 2.png"};
    const auto again = [&](const std::string& width, const std::string& other) {
        for (auto& file : files) folder.Write(std::string("out/") + file, "as it was");
        hats(width, other);
        Bake(bake::InterfaceJobs);
        std::string painted;
        for (auto& file : files) painted += bake::ReadText(folders.out / file) == "as it was" ? '-' : 'x';
        return painted;
    };
    EXPECT_EQ(again("4", "8"), "--x");
    EXPECT_EQ(again("8", "8"), "xx-");
    fs::remove(folders.out / "Hats.json");
    EXPECT_EQ(again("8", "8"), "-xx");

    hats("$gone", "8");
    EXPECT_NE(Bake(bake::InterfaceJobs), "");
    EXPECT_EQ(again("8", "8"), "---") << "nothing is drawn again once the fault has been corrected";

    hats("6", "8");
    Bake(bake::InterfaceJobs);
    const bake::Folders anew{folders.content, folder.path / "anew"};
    EXPECT_EQ(bake::RunJobs(bake::InterfaceJobs(anew), anew), 0);
    for (auto& file : {"Hats.png", "Hats page 2_HD.png", "Hats.json"})
        EXPECT_TRUE(bake::ReadText(folders.out / file) == bake::ReadText(anew.out / file)) << file;
}

TEST_F(Baking, AnInterruptedRunGoesOnWhereItStopped) {
    setenv("JOBS", "1", true);  // one after the other
    std::string look = "old";
    std::set<int> done;
    const auto run = [&](int breaksOffAt) {
        std::vector<bake::Job> jobs;
        for (int i = 0; i < 3; ++i) {
            const fs::path out = folders.out / std::to_string(i);
            const auto write = [&, i, out, breaksOffAt](auto&) {
                folder.Write("out/" + std::to_string(i), "half");
                if (i == breaksOffAt) _exit(1);
                folder.Write("out/" + std::to_string(i), look);
                done.insert(i);
            };
            const auto draft = [&, write] { return bake::Draft{{look}, write}; };
            jobs.push_back({std::to_string(i), {}, {out}, look, {}, draft});
        }
        done.clear();
        bake::RunJobs(jobs, folders);
        return done;
    };
    EXPECT_EXIT(run(1), testing::ExitedWithCode(1), "");
    EXPECT_EQ(run(-1), (std::set{1, 2}));

    look = "new";
    EXPECT_EXIT(run(1), testing::ExitedWithCode(1), "");
    look = "old";
    std::set<int> changed;  // depends on the order in which the jobs have run
    for (const int i : {0, 1, 2})
        if (bake::ReadText(folders.out / std::to_string(i)) != look) changed.insert(i);
    EXPECT_EQ(run(-1), changed) << "the other files have not changed";
}
