/*
 * Runs the baker on small content folders and checks the files it makes and the errors it prints.
 * The fixture writes colours, a rig, a part and one valid figure; a test adds or replaces files,
 * runs one kind of job through BakeAndGetErrors, and then reads the out folder. Both folders last
 * for a whole test, so a second run shows what the baker does again and what it leaves alone. Many
 * expected errors contain a line number, which ties them to the line breaks in the texts that the
 * tests write.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <nlohmann/json.hpp>
#include <set>

#include "ContentFolder.h"
#include "bake/ContentReader.h"
#include "bake/Job.h"
#include "bake/Picture.h"

namespace fs = std::filesystem;

/// A content folder with one figure, named "Valid", that has no errors.
class Baking : public testing::Test {
protected:
    void SetUp() override {
        WriteArt("Colours.txt", "gold #ffcb4f\nfriend #fff4dc\nfoe #a8202e\n");
        WriteArt("figures/parts/Hats.svg", "<svg>\n<g id='cap'><part rx='6' fill='$gold'/></g>\n</svg>");
        WriteArt("figures/rigs/Small.xml",
                 "<figure>\n"
                 "<look cloth='$gold'/>\n"
                 "<rest lean='0' mood='calm'/>\n"
                 "<pose name='tilted' lean='30'/>\n"
                 "<clip name='Nod' frames='4'><key at='0'/><key at='3' pose='tilted' event='hit'/></clip>\n"
                 "<g id='figure'><g transform='rotate({lean})'><part width='9' height='20' fill='$cloth'/><slot "
                 "name='hat'/></g></g>\n"
                 "</figure>");
        WriteArt("figures/Valid.xml", FigureXml("<g id='hat'><put from='figures/parts/Hats.svg' id='cap'/></g>"));
    }

    void WriteArt(const std::string& file, const std::string& text) { testFolder.Write("content/art/" + file, text); }
    /// Returns the file of a figure with this text in its second line.
    static std::string FigureXml(const std::string& element) {
        return "<figure from=\"figures/rigs/Small.xml\">\n" + element + "\n</figure>";
    }
    /// Runs the jobs and returns the errors that the baker prints.
    std::string BakeAndGetErrors(std::vector<bake::Job> (*makeJobs)(const bake::Folders&) = bake::FigureJobs) {
        // The list of jobs is made while the error stream is already captured, so errors found at
        // that stage are returned, too. RunJobs returns 0 if nothing has failed.
        testing::internal::CaptureStderr();
        hasSucceeded = bake::RunJobs(makeJobs(folders), folders) == 0;
        return testing::internal::GetCapturedStderr();
    }
    std::string ReadBakedCollection(const std::string& file) {
        return bake::ReadText(folders.out / "Collections" / file);
    }

    // Must be declared before `folders`, whose initializer uses its path.
    ContentFolder testFolder;
    bake::Folders folders{testFolder.path / "content", testFolder.path / "out"};
    bool hasSucceeded = false;
};

// The key at frame 3 of the clip Nod carries the event "hit", so the baked event has the same
// frame number.
TEST_F(Baking, MakesTheSameFigureEachTime) {
    EXPECT_EQ(BakeAndGetErrors(), "");
    EXPECT_TRUE(hasSucceeded);
    EXPECT_NE(ReadBakedCollection("Valid_HD.json").find(R"("events":[{"frame":3,"text":"hit"}])"), std::string::npos);
    const std::string firstImage = ReadBakedCollection("Valid_HD.png");
    fs::remove_all(folders.out);
    BakeAndGetErrors();
    // Images are compared inside EXPECT_TRUE, which keeps their bytes out of the message if they
    // differ.
    EXPECT_TRUE(firstImage == ReadBakedCollection("Valid_HD.png"));
    // The sources have not changed, so the baker has to notice from the output itself that this
    // file must be made again.
    fs::resize_file(folders.out / "Collections/Valid_HD.png", 0);  // as if the disk had been full
    BakeAndGetErrors();
    EXPECT_TRUE(firstImage == ReadBakedCollection("Valid_HD.png"));
}

TEST_F(Baking, AFootOnTheGroundMovesExactlyWithIt) {
    // The part stands at minus `step`, and `stride` changes `step` from frame to frame, so the
    // position of the part shows how far the foot has moved.
    WriteArt("figures/Walker.xml",
             "<figure pace='0.5'>\n"
             "<look size='2' speed='6'/><rest step='0' lift='0'/>\n"
             "<clip name='Walk' frames='8' loop='yes'><key at='0'/><stride lift='5'/></clip>\n"
             "<g id='figure' transform='scale({size})'><part x='{-step}' width='9' height='20' fill='$gold'/></g>\n"
             "</figure>");
    EXPECT_EQ(BakeAndGetErrors(), "");
    // The clip has 12 frames a second. 6 units a second are 24 pixels: 2 in each frame, and 3 in the larger _HD art.
    const auto frames = nlohmann::json::parse(ReadBakedCollection("Walker_HD.json"))["frames"];
    constexpr int FRAMES_ON_GROUND = 4;  // the first half of the clip
    // `ox` is the horizontal offset of a frame. Only differences are compared, so it does not
    // matter where the foot starts. Four frames on the ground give three differences.
    for (int i = 1; i < FRAMES_ON_GROUND; ++i) EXPECT_EQ(int(frames[i]["ox"]) - int(frames[i - 1]["ox"]), 3) << i;
}

// With the ease "jump" the arrow keeps its width of 9 through frames 0 and 1 and has the width 1
// from frame 2 on, with nothing in between. Equal frames share a picture, so the four frames refer
// to pictures 0, 0, 1 and 1.
TEST_F(Baking, AValueThatJumpsChangesExactlyAtItsKey) {
    WriteArt("figures/Bow.xml",
             "<figure>\n"
             "<rest arrow='9'/>\n"
             "<clip name='Shot' frames='4'><key at='0'/><key at='2' arrow='1' ease='jump' event='shoot'/></clip>\n"
             "<g id='figure'><part width='{arrow}' height='4' fill='$gold'/></g>\n"
             "</figure>");
    EXPECT_EQ(BakeAndGetErrors(), "");
    EXPECT_NE(ReadBakedCollection("Bow_HD.json").find(R"("frames":[0,0,1,1],"events":[{"frame":2,"text":"shoot"}])"),
              std::string::npos)
        << ReadBakedCollection("Bow_HD.json");
}

TEST_F(Baking, TheOutlineOfAFigureShowsItsSide) {
    // Has no opening tag, because each file below adds its own, with or without a kind.
    const std::string figureBody =
        "<clip name='Idle' frames='1'><key at='0'/></clip><g id='figure'><part width='40' height='40' "
        "fill='$gold'/></g></figure>";
    WriteArt("figures/Ours.xml", "<figure kind='unit'>" + figureBody);
    WriteArt("figures/Theirs.xml", "<figure kind='enemy'>" + figureBody);
    WriteArt("effects/Nobodys.xml", "<figure>" + figureBody);
    EXPECT_EQ(BakeAndGetErrors(), "");
    // Looks along the middle row from the left until the first opaque pixel, which belongs to the
    // outline. The search has no other end, so the figure must cross that row; the square of 40 by
    // 40 does.
    const auto hasOutlineColour = [&](const std::string& name, std::uint32_t colour) {
        const auto picture = bake::Picture::Load(folders.out / "Collections" / (name + "_HD.png"));
        const std::uint32_t* pixel = picture.Row(picture.Height() / 2);
        while (*pixel >> 24 < 255) pixel++;  // skips the transparent margin
        int maxDifference = 0;               // above 0 because the edge of the outline is blended
        // The top byte of a pixel is its opacity. The three bytes below it are compared one by
        // one, and the largest difference counts.
        for (int shift = 0; shift < 24; shift += 8)
            maxDifference = std::max(maxDifference, std::abs(int(*pixel >> shift & 255) - int(colour >> shift & 255)));
        return maxDifference < 24;
    };
    EXPECT_TRUE(hasOutlineColour("Ours", 0xfff4dc));     // $friend
    EXPECT_TRUE(hasOutlineColour("Theirs", 0xa8202e));   // $foe
    EXPECT_TRUE(hasOutlineColour("Nobodys", 0x2b2233));  // only the dark line around each part
}

// Both figures have the same clips, and Leap is marked as an ability. Frog lists it and gets two
// clips, while Snail does not and keeps only Idle.
TEST_F(Baking, DrawsAnAbilityOnlyForFiguresThatHaveIt) {
    const std::string figureBody =
        "<rest x='0'/><clip name='Idle' frames='1'><key at='0'/></clip>\n"
        "<clip name='Leap' frames='1' ability='yes'><key at='0' x='9'/></clip>\n"
        "<g id='figure'><part x='{x}' width='9' height='9' fill='$gold'/></g>\n"
        "</figure>";
    WriteArt("figures/Frog.xml", "<figure abilities='Leap'>" + figureBody);
    WriteArt("figures/Snail.xml", "<figure>" + figureBody);
    EXPECT_EQ(BakeAndGetErrors(), "");
    EXPECT_EQ(nlohmann::json::parse(ReadBakedCollection("Frog_HD.json"))["clips"].size(), 2u);
    EXPECT_EQ(nlohmann::json::parse(ReadBakedCollection("Snail_HD.json"))["clips"].size(), 1u);
}

TEST_F(Baking, EmptySpaceInsideAPictureIsNotStored) {
    // Two small parts lie far apart, the second 160 units above the first, so the box around the
    // whole frame is mostly empty.
    WriteArt("figures/Star.xml",
             "<figure>\n"
             "<clip name='Shine' frames='1'><key at='0'/></clip>\n"
             "<g id='figure'><part width='9' height='20' fill='$gold'/>"
             "<g transform='translate(40,-160)'><part width='9' height='9' fill='$gold'/></g></g>\n"
             "</figure>");
    EXPECT_EQ(BakeAndGetErrors(), "");
    const auto collection = nlohmann::json::parse(ReadBakedCollection("Star_HD.json"));
    const auto& frame = collection["frames"][0];
    EXPECT_EQ(frame["name"], "Shine");
    // `oy` is the upper edge of the frame and is negative above the origin. The upper part starts
    // at -160, which is -240 in the _HD art, and its outline reaches further.
    EXPECT_LT(frame["oy"], -160 * 1.5);  // the _HD art has 1.5 times the size of the drawing
    ASSERT_EQ(frame["parts"].size(), 2u) << frame;
    const auto isMultipleOfScale = [&](int length) { return std::fmod(length, double(collection["scale"])) == 0; };
    for (const char* side : {"w", "h", "ox", "oy"})  // otherwise the figure would jump when the game shrinks its art
        EXPECT_TRUE(isMultipleOfScale(frame[side])) << side;

    const auto page = bake::Picture::Load(folders.out / "Collections/Star_HD.png");
    // The two parts together must take less than half of the area that the whole frame would need.
    EXPECT_LT(page.Width() * page.Height(), int(frame["w"]) * int(frame["h"]) / 2);
    // The numbers of a part are its page, its area there (x, y, width, height) and its position in the frame.
    bake::Picture reassembled(frame["w"], frame["h"]);
    for (const auto& part : frame["parts"]) {
        for (const auto& number : part) {
            // The index of the page is no length, so it need not be a multiple of the scale.
            // Comparing addresses recognizes the first number of the part.
            const bool isPageIndex = &number == &part[0];
            EXPECT_TRUE(isMultipleOfScale(number) || isPageIndex) << part;
        }
        // Puts each piece back at its position in the frame, as the game has to do when it draws
        // the figure.
        reassembled.Paste(page.Crop({part[1], part[2], part[3], part[4]}), part[5], part[6]);
    }
    // The visible area reaches nearly from top to bottom only if the upper and the lower part are
    // both in place. A few pixels of margin are allowed.
    EXPECT_NEAR(reassembled.VisibleBox().height, reassembled.Height(), 4) << "both parts must be there";
}

// Two gradients, one of them with changing opacity, give far more colours than a palette can hold,
// so saving has to lose something. Every channel of every pixel, opacity included, may differ by
// at most 24 of 255.
TEST_F(Baking, APictureSavedWithAPaletteLooksLikeTheDrawing) {
    const int side = 256;
    bake::Picture original(side, side);
    original.Draw(
        "<defs><linearGradient id='across'><stop stop-color='#f80'/><stop offset='1' stop-color='#08f'/>"
        "</linearGradient><linearGradient id='down' x2='0' y2='1'><stop stop-color='#fff' stop-opacity='0'/>"
        "<stop offset='1' stop-color='#fff'/></linearGradient></defs><rect width='256' height='256' "
        "fill='url(#across)' opacity='.5'/><rect width='256' height='256' fill='url(#down)'/>",
        1);
    const fs::path file = testFolder.path / "soft.png";
    original.Save(file);
    const bake::Picture loaded = bake::Picture::Load(file);
    int maxDifference = 0;
    for (int y = 0; y < side; y++) {
        for (int x = 0; x < side; x++) {
            for (int shift = 0; shift < 32; shift += 8) {
                const int difference = int(loaded.Row(y)[x] >> shift & 255) - int(original.Row(y)[x] >> shift & 255);
                maxDifference = std::max(maxDifference, std::abs(difference));
            }
        }
    }
    EXPECT_LE(maxDifference, 24);

    // An empty picture does not change at all.
    bake::Picture(8, 8).Save(file);
    EXPECT_EQ(bake::Picture::Load(file), bake::Picture(8, 8));
}

// Valid.xml itself does not change here, only the file that it takes its cap from. Once the figure
// is removed, its baked files have to go as well, and nothing else is in that folder.
TEST_F(Baking, BakesAgainWhenPartsChangeAndDeletesOldFiles) {
    BakeAndGetErrors();
    const std::string oldImage = ReadBakedCollection("Valid_HD.png");
    WriteArt("figures/parts/Hats.svg", "<svg><g id='cap'><part rx='9' fill='$gold'/></g></svg>");
    BakeAndGetErrors();
    EXPECT_FALSE(oldImage == ReadBakedCollection("Valid_HD.png"));

    fs::remove(folders.content / "art/figures/Valid.xml");
    BakeAndGetErrors();
    EXPECT_TRUE(fs::is_empty(folders.out / "Collections"));
}

TEST_F(Baking, AChangedColourOnlyAffectsFiguresThatUseIt) {
    BakeAndGetErrors();
    // A marker in place of the image shows whether the file is written again. The baker leaves it
    // alone as long as the colours in use stay the same, since the file is not empty; an emptied
    // one is made again, as in MakesTheSameFigureEachTime.
    testFolder.Write("out/Collections/Valid_HD.png", "as it was");
    WriteArt("Colours.txt", "gold #ffcb4f\nfriend #fff4dc\nfoe #a8202e\nnew #123456\n");
    BakeAndGetErrors();
    EXPECT_EQ(ReadBakedCollection("Valid_HD.png"), "as it was");
    // Now gold itself differs in its last digit, and Valid uses it for the cloth and the cap.
    WriteArt("Colours.txt", "gold #ffcb40\nfriend #fff4dc\nfoe #a8202e\n");
    BakeAndGetErrors();
    EXPECT_NE(ReadBakedCollection("Valid_HD.png"), "as it was");
}

// Each fault goes into Faulty.xml, next to the figure Valid, which must be baked all the same. The
// messages name the wrong word and, for some faults, the words that would be possible.
TEST_F(Baking, ReportsFileAndLineOfAFaultAndGoesOn) {
    struct {
        // Most faults are reported in the second line of Faulty.xml, so only the exceptions give a
        // location.
        const char *element, *message, *location = "Faulty.xml:2: ";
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
    for (auto& [element, message, location] : faults) {
        WriteArt("figures/Faulty.xml", FigureXml(element));
        const std::string errors = BakeAndGetErrors();
        EXPECT_FALSE(hasSucceeded) << element;
        EXPECT_NE(errors.find(message), std::string::npos) << errors;
        EXPECT_NE(errors.find(location), std::string::npos) << errors;
    }
    EXPECT_FALSE(ReadBakedCollection("Valid_HD.json").empty());
}

// The fault is reported where it was written, in the file of the part, and the message adds which
// figure uses it.
TEST_F(Baking, ReportsWhichFileUsesAFaultyPart) {
    WriteArt("figures/parts/Hats.svg", "<svg>\n<g id='cap'><part rx='6' fill='$goold'/></g>\n</svg>");
    EXPECT_NE(BakeAndGetErrors().find("Hats.svg:2: unknown colour $goold (in figures/Valid.xml)\n"), std::string::npos);
}

TEST_F(Baking, CopiesOnlyTextsThatCanBeParsed) {
    testFolder.Write("content/Data/List.json", "{\"list\": [\n  1\n  2\n]}");
    testFolder.Write("content/Data/List.xml", "<List>\n  <int>1</Int>\n</List>");
    // The second brace opens before the first is closed, so "{Regen 1" is reported without its
    // end.
    testFolder.Write("content/Data/Skill.xml", "<text>from {Regen 1 to {Regen 2}</text>");
    testFolder.Write("content/version.txt", "1");
    const std::string errors = BakeAndGetErrors(bake::TextJobs);
    EXPECT_NE(errors.find("Skill.xml: \"{Regen 1\" lacks its }"), std::string::npos) << errors;
    EXPECT_NE(errors.find("List.json:3: "), std::string::npos) << errors;
    EXPECT_NE(errors.find("List.xml:2: "), std::string::npos) << errors;
    // A text that cannot be parsed is not copied, while the correct file beside it is.
    EXPECT_FALSE(fs::exists(folders.out / "Data/List.json"));
    EXPECT_TRUE(fs::exists(folders.out / "version.txt"));
}

// The title of Level 0 is itself a row of the table. So {Level 0} becomes "Green Hill" in the
// English text, and in the Japanese text it becomes the translation from that row. The languages
// can stand in either order in a row.
TEST_F(Baking, TranslationsContainTheNamesOfLevelsInTheirOwnLanguage) {
    testFolder.Write("content/Levels/Levels.xml", "<Levels><Level name='Level 0' title='Green Hill'/></Levels>");
    testFolder.Write("content/Table.json",
                     "{\"list\":[{\"jap\" :  \"緑の丘\",\n \"eng\":\"Green Hill\"},\n"
                     "{\"eng\": \"Win {Level 0}\", \"jap\":\"{Level 0}で勝つ\"}]}");
    EXPECT_EQ(BakeAndGetErrors(bake::TextJobs), "");
    const auto row = nlohmann::json::parse(bake::ReadText(folders.out / "Table.json"))["list"][1];
    EXPECT_EQ(row["eng"], "Win Green Hill");
    EXPECT_EQ(row["jap"], "緑の丘で勝つ");
}

/// Returns the texts of all elements with this name, separated by blanks. The name can begin with those of elements
/// around them: "GameAsset/name".
std::string ElementTexts(const std::string& file, const char* name) {
    // Only the text directly inside an element counts, not that of its children. A name that is
    // not found gives an empty text, and so does a file that cannot be loaded, because the result
    // of loading is not checked.
    pugi::xml_document document;
    document.load_file(file.c_str());
    std::string texts;
    for (auto& match : document.select_nodes((std::string("//") + name).c_str()))
        texts += (texts.empty() ? "" : " ") + std::string(match.node().child_value());
    return texts;
}

TEST_F(Baking, AStageIsCompletedFromTheListOfLevelsAndFromOtherStages) {
    testFolder.Write("content/Levels/Levels.xml", R"(<Levels>
        <Difficulty mode="Story" name="Hard" attackMultiplier="1.2" bosses="Hard"/>
        <Level name="Hill" title="Green Hill" description="High up." card="1 -2"/><Level name="Moor"/>
        <Level name="Dale" title="Deep Dale" description="Far down." card="3 -4"/>
        <Level name="Lost" title="Nowhere" description="" card="5 -6"/></Levels>)");
    testFolder.Write("content/Levels/Story/Easy/Hill.xml", R"(<SceneInfoHandler><sceneInfo>
        <experienceShare>0.5</experienceShare><musicName>Wind</musicName><mana>9</mana><health>5</health><enemySpawns>
        <EnemySpawn><name>Wolves</name><x>1</x><multipleSpawns><MultipleSpawn><classType>Grey_Wolf</classType>
            <amount>4</amount></MultipleSpawn></multipleSpawns></EnemySpawn>
        <EnemySpawn><name>Boss</name><multipleSpawns><MultipleSpawn><classType>Chief</classType><amount>1</amount>
            </MultipleSpawn></multipleSpawns></EnemySpawn>
        </enemySpawns><gameAssets><GameAsset times="2"><name>Pup</name></GameAsset></gameAssets></sceneInfo>
        </SceneInfoHandler>)");
    // Starts as a copy of the Easy stage and changes only what it mentions. Enemy groups are
    // matched by their names, and `without` removes elements that would otherwise be taken over.
    testFolder.Write("content/Levels/Story/Hard/Hill.xml", R"(<SceneInfoHandler from="Story/Easy/Hill">
        <sceneInfo without="health"><mana>7</mana><enemySpawns><EnemySpawn without="x"><name>Wolves</name></EnemySpawn>
        <EnemySpawn><name>Boss</name><attackMultiplier>1</attackMultiplier></EnemySpawn></enemySpawns></sceneInfo>
        </SceneInfoHandler>)");
    testFolder.Write("content/Levels/Story/Easy/Moor.xml", "<SceneInfoHandler><sceneInfo/></SceneInfoHandler>");
    testFolder.Write(
        "content/Levels/Story/Easy/Dale.xml",
        "<SceneInfoHandler><sceneInfo><switchSpawns>\n<SwitchSpawn type='Gnog'/></switchSpawns></sceneInfo>"
        "</SceneInfoHandler>");
    const auto enemyXml = [](const char* name, const char* exp) {
        return std::string("<Object><EnemyController classType='") + name + "'><enemyDetail exp='" + exp +
               "'/></EnemyController></Object>";
    };
    // The class Grey_Wolf has a blank instead of the underscore in the name of its file.
    testFolder.Write("content/Prefabs/Enemy/Grey Wolf.xml", enemyXml("Grey_Wolf", "5"));
    testFolder.Write("content/Prefabs/Enemy/Chief.xml", enemyXml("Chief", "20"));
    // The difficulty Hard has bosses="Hard" in Levels.xml, so this variant replaces the Chief
    // there.
    testFolder.Write("content/Prefabs/Enemy/Chief Hard.xml", "<Object from='Prefabs/Enemy/Chief'/>");
    testFolder.Write("content/Prefabs/Enemy/Pup.xml", enemyXml("Pup", "1"));
    testFolder.Write("content/Prefabs/Stage/Gong.xml", "<Object/>");
    testFolder.Write("content/Levels/Story/Easy/Dale copy.xml", "<SceneInfoHandler/>");
    for (const char* ground : {"Hill", "Moor", "Dale", "Lost"})
        testFolder.Write(std::string("content/art/grounds/") + ground + ".xml", "<ground/>");

    // Levels with errors do not keep the others from being baked.
    const std::string errors = BakeAndGetErrors(bake::StageJobs);
    // The three errors are a stage whose name is not in the list, a misspelt object with a
    // suggestion for the right one, and a level in the list without a stage.
    EXPECT_NE(errors.find("Dale copy.xml:1: no level in Levels/Levels.xml has this name"), errors.npos) << errors;
    EXPECT_NE(errors.find("Dale.xml:2: there is no Prefabs/Stage/Gnog.xml; Gong?"), errors.npos) << errors;
    EXPECT_NE(errors.find("Levels.xml:5: there is no Levels/Story/Easy/Lost.xml"), errors.npos) << errors;

    const std::string easy = folders.out / "Levels/Story/Easy/Hill.xml",
                      hard = folders.out / "Levels/Story/Hard/Hill.xml";
    EXPECT_EQ(ElementTexts(easy, "sceneNameForDisplay"), "Green Hill");
    // The list holds the level's own name, the Summoner, one entry for each enemy (four wolves and
    // the Chief) and the Pup twice, because its entry says times="2".
    EXPECT_EQ(ElementTexts(easy, "GameAsset/name"),
              "Hill Summoner Grey Wolf Grey Wolf Grey Wolf Grey Wolf Chief Pup Pup");
    // The enemies have 40 experience. Half of that gives all stars, and 40 and 70 % of this half give the first two.
    EXPECT_EQ(ElementTexts(easy, "maxExpPoints") + ": " + ElementTexts(easy, "StarScoreCondition/value"),
              "20: 8 14 20");
    EXPECT_EQ(ElementTexts(easy, "attackMultiplier"), "");
    // The texts are joined, so "7" means that mana was replaced and that the other two are gone.
    EXPECT_EQ(ElementTexts(hard, "mana") + ElementTexts(hard, "health") + ElementTexts(hard, "x"), "7")
        << "`without` excludes health and x";
    // The wolves get the multiplier of the difficulty, while a value written in the stage takes
    // precedence.
    EXPECT_EQ(ElementTexts(hard, "attackMultiplier"), "1.2 1") << "the boss has a multiplier of its own";
    EXPECT_EQ(ElementTexts(folders.out / "Levels/Story/Easy/Moor.xml", "musicName"), "Wind")
        << "a stage without music continues that of the level before";
    EXPECT_NE(ElementTexts(hard, "GameAsset/name").find("Chief Hard"), std::string::npos);
    // Nobody has written this challenge. It is made from the Story stage of the same difficulty,
    // and its star is for the last group of enemies.
    EXPECT_EQ(ElementTexts(folders.out / "Levels/Challenge/Hard/Hill.xml", "StarScoreCondition/triggerName"), "Boss");

    // A line in a baked file can be traced back to the line that was written.
    const std::string baked = bake::ReadText(easy);
    // The number of a line is one more than the number of line breaks before the text. The text
    // must occur in the baked file.
    const auto findOrigin = [&](const char* text) {
        const auto line = 1 + std::count(baked.begin(), baked.begin() + std::ptrdiff_t(baked.find(text)), '\n');
        return bake::FindOrigin(folders, "Levels/Story/Easy/Hill.xml", int(line));
    };
    EXPECT_EQ(findOrigin("<classType>Chief"), "Levels/Story/Easy/Hill.xml:5");
    EXPECT_EQ(findOrigin("Green Hill"), "Levels/Levels.xml:3");
    // A file that was not baked from a stage has no origin, which gives an empty text and no
    // error.
    EXPECT_EQ(bake::FindOrigin(folders, "Data/Other.xml", 3), "");
}

// There are three circles: a title that contains its own level, a stage that takes its units from
// itself, and an enemy that splits into its own kind. The last two are errors.
TEST_F(Baking, CircularReferencesAreNotFollowedForever) {
    testFolder.Write("content/Levels/Levels.xml",
                     "<Levels><Level name='Moor'/><Level name='Hill' title='Up {Hill}'/></Levels>");
    testFolder.Write("content/Levels/Story/Easy/Hill.xml",
                     "<SceneInfoHandler><sceneInfo>\n<allowedUnits from='Story/Easy/Hill'><AllowedUnit/></allowedUnits>"
                     "</sceneInfo></SceneInfoHandler>");
    testFolder.Write(
        "content/Levels/Story/Easy/Moor.xml",
        "<SceneInfoHandler><sceneInfo><enemySpawns><EnemySpawn><multipleSpawns><MultipleSpawn classType='Goo' "
        "amount='1'/></multipleSpawns></EnemySpawn></enemySpawns></sceneInfo></SceneInfoHandler>");
    testFolder.Write("content/Prefabs/Enemy/Goo.xml",
                     "<Object><EnemyController classType='Goo'/>\n<PassiveSkill_Multiply enemyClass='Goo'/></Object>");
    testFolder.Write("content/Data/Texts.xml", "<text>{Hill}</text>");
    for (const char* ground : {"Hill", "Moor"})
        testFolder.Write(std::string("content/art/grounds/") + ground + ".xml", "<ground/>");

    const std::string errors = BakeAndGetErrors(bake::StageJobs);
    EXPECT_NE(errors.find("Hill.xml:2: the stage starts from itself"), errors.npos) << errors;
    EXPECT_NE(errors.find("Goo.xml:2: Goo splits without end"), errors.npos) << errors;
    BakeAndGetErrors(bake::TextJobs);
    // The title is put in once, and the {Hill} inside it stays as it is.
    EXPECT_EQ(bake::ReadText(folders.out / "Data/Texts.xml"), "<text>Up {Hill}</text>");
}

TEST_F(Baking, AChallengeIsMadeFromItsLevelAndItsRulesAreChecked) {
    testFolder.Write("content/Levels/Levels.xml", "<Levels><Level name='Hill' title='' card='1 -2'/></Levels>");
    // The text ends inside sceneInfo, and the closing tags are kept apart because the challenge
    // files further down need them as well.
    const std::string storyXml = R"(<SceneInfoHandler><sceneInfo>
        <hasComic>true</hasComic><pathPoints><PathPoint><name>Top</name><comic>End</comic><stayInBattleCond>
        <affectedEnemySpawns><string>Wolves</string></affectedEnemySpawns></stayInBattleCond></PathPoint></pathPoints>
        <enemySpawns><EnemySpawn><name>Wolves</name></EnemySpawn><EnemySpawn><name>Birds</name></EnemySpawn></enemySpawns>
        <allowedUnits><AllowedUnit><classType>Knight</classType><maxLevel>3</maxLevel></AllowedUnit><AllowedUnit>
        <classType>Archer</classType><maxLevel>2</maxLevel></AllowedUnit></allowedUnits><tutorials><Tutorial/></tutorials>
        )",
                      closingTags = "</sceneInfo></SceneInfoHandler>";
    testFolder.Write("content/Levels/Story/Easy/Hill.xml", storyXml + closingTags);
    testFolder.Write("content/art/grounds/Hill.xml", "<ground width='1400'/>");
    // The category of a unit comes from its template, so the challenge can only forbid categories
    // for which templates exist here.
    const auto writeUnit = [&](const std::string& name, const std::string& category) {
        testFolder.Write("content/Prefabs/Player/" + name + ".xml",
                         "<Object><UnitController unitCategory='" + category + "'/></Object>");
    };
    writeUnit("Knight", "Warrior"), writeUnit("Archer", "Ranged"), writeUnit("Hunter", "Ranged");
    // Hunter is in the collection, but the Story stage does not allow him.
    testFolder.Write(
        "content/Data/GameData.xml",
        "<GameData><collection><units><U><classType>Knight</classType></U><U><classType>Archer</classType></U>"
        "<U><classType>Hunter</classType></U></units></collection></GameData>");
    EXPECT_EQ(BakeAndGetErrors(bake::StageJobs), "");

    // Easy and Medium forbid different categories of units. The limit for upgrades is lower on Medium.
    const std::string easy = folders.out / "Levels/Challenge/Easy/Hill.xml",
                      medium = folders.out / "Levels/Challenge/Medium/Hill.xml";
    // The category and the limit are joined, so "Warrior3" means no Warriors and upgrades up to
    // level 3.
    EXPECT_EQ(ElementTexts(easy, "withoutCategory") + ElementTexts(easy, "maxUpgradeLevel"), "Warrior3");
    EXPECT_EQ(ElementTexts(easy, "AllowedUnit/classType") + " without " + ElementTexts(easy, "sealedUnits/*"),
              "Archer without Knight");
    EXPECT_EQ(ElementTexts(medium, "withoutCategory") + ElementTexts(medium, "maxUpgradeLevel"), "Ranged2");
    // Forbidding a category seals each unit of it in the collection, so Hunter is sealed as well,
    // although the level never offered him.
    EXPECT_EQ(ElementTexts(medium, "AllowedUnit/classType") + " without " + ElementTexts(medium, "sealedUnits/*"),
              "Knight without Archer Hunter");
    EXPECT_EQ(ElementTexts(easy, "triggerName"), "Wolves")
        << "the star is for the last group that the summoner must defeat, and she does not wait for the birds";
    // The comic and the tutorial belong to the story and must not be repeated in the challenge, so
    // all three texts are empty.
    EXPECT_EQ(ElementTexts(easy, "hasComic") + ElementTexts(easy, "comic") + ElementTexts(easy, "Tutorial"), "");
    // The width comes from the file of the ground, as the stage itself gives none.
    EXPECT_EQ(ElementTexts(easy, "terrainSize/*"), "1400 768");

    // Now the challenge has a file of its own, with a mistake.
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
    // Written only now, because the earlier checks need no enemies with experience.
    testFolder.Write("content/Prefabs/Enemy/Wolf.xml",
                     "<Object><EnemyController classType='Wolf'><enemyDetail exp='4'/></EnemyController></Object>");
    // The file is replaced each time, so the faults do not add up.
    for (auto& [element, message] : faults) {
        testFolder.Write("content/Levels/Challenge/Easy/Hill.xml",
                         "<SceneInfoHandler from='Story/Easy/Hill'><sceneInfo>" + element + closingTags);
        const std::string errors = BakeAndGetErrors(bake::StageJobs);
        EXPECT_NE(errors.find(message), errors.npos) << errors;
    }
}

// A name without `only` goes into both files. The others go into the file of their own mode, at
// whatever depth they stand.
TEST_F(Baking, AnimEventsAreSplitIntoThoseOfTheStoryAndOfChallenges) {
    testFolder.Write("content/Levels/Levels.xml", "<Levels/>");
    testFolder.Write("content/Interface/WorldMap.xml", "<Object/>");
    testFolder.Write(
        "content/Data/AnimEventData.xml",
        "<Data><name>Fog</name><name only='Story'>Help!</name><e><name only='Challenge'>Drum</name></e></Data>");
    EXPECT_EQ(BakeAndGetErrors(bake::LevelJobs), "");
    EXPECT_EQ(ElementTexts(folders.out / "Data/AnimEventData.xml", "name"), "Fog Help!");
    EXPECT_EQ(ElementTexts(folders.out / "Data/AnimEventData_ch.xml", "name"), "Fog Drum");
}

TEST_F(Baking, ReportsARoadThatMissesANewLevel) {
    // The cards are 80 apart. The road starts at 181, so the card of Dale is at 181 + 80 = 261,
    // and the road ends 39 too far to the right.
    testFolder.Write("content/Levels/Levels.xml",
                     "<Levels><Level name='Hill' card='10 -10'/><Level name='Dale' card='90 -10'/></Levels>");
    // The road ends at 300,55. In the drawing of the map, the card of Dale stands at 261,55.
    WriteArt("props/Map.svg", "<svg>\n<path id='Hill' d='M181,55 C190,55 290,55 300,55'/></svg>");
    EXPECT_NE(BakeAndGetErrors(bake::TrailJobs)
                  .find("Map.svg:2: the road from \"Hill\" misses a card, which stands at 261,55"),
              std::string::npos);
}

// The values pass through two templates: Knight takes everything from Any that he does not set
// himself. His own health of 11 replaces 10, and the upgrade sets it to 12 from the second tab on.
TEST_F(Baking, TheCollectionTakesItsNumbersFromTheTemplates) {
    testFolder.Write("content/Levels/Levels.xml", R"(<Levels><Level name="Level 0" title="Hill" card="1 -2"/>
        <Level name="Level 1" title="Dale" card="1 -2"/><Level name="Level 3" card="1 -2"/>
        <Level name="Level 6" card="1 -2"/><Level name="Level 9" card="1 -2"/></Levels>)");
    // The Wolf appears in two levels. The first becomes the one where he is unlocked, and the
    // later one is listed under alsoMetIn.
    for (const char* level : {"Level 1", "Level 6"})
        testFolder.Write("content/Levels/Story/Easy/" + std::string(level) + ".xml",
                         "<S><classType>Wolf</classType></S>");
    testFolder.Write("content/Prefabs/Player/Any.xml", R"(<Object><UnitController attackType="Melee" combatType="Magic">
        <characterDetail health="10" mana="7" coolDownSpeed="2"/></UnitController><UpgradeController><levelUps><LevelUp>
        <upgrades><UpgradeSetting type="Health" valueType="Replace" value="12"/></upgrades></LevelUp></levelUps>
        </UpgradeController></Object>)");
    testFolder.Write("content/Prefabs/Player/Knight.xml", R"(<Object from="Prefabs/Player/Any"><UnitController>
        <characterDetail health="11" attackValueRange="3 5"/></UnitController></Object>)");
    testFolder.Write("content/Prefabs/Enemy/Wolf.xml",
                     R"(<Object><EnemyController><enemyDetail health="9"/></EnemyController></Object>)");
    testFolder.Write("content/Data/GameData.xml",
                     R"(<GameData><collection><units><UnitCollection><classType>Knight</classType>
        <unlockAtLevel>Level 1</unlockAtLevel></UnitCollection></units><enemies><EnemyCollection>
        <classType>Wolf</classType></EnemyCollection></enemies></collection><quests><Quest><title>Win {Level 1}</title>
        </Quest></quests></GameData>)");
    EXPECT_EQ(BakeAndGetErrors(bake::BookJobs), "");

    // The Knight's page has six tabs. He has 11 health, and 12 after his first upgrade.
    const std::string data = folders.out / "Data/GameData.xml";
    EXPECT_EQ(ElementTexts(data, "units//health"), "11 12 12 12 12 12");
    // The upper end of the attack range "3 5", which no upgrade changes, so all tabs show the
    // same.
    EXPECT_EQ(ElementTexts(data, "units//max"), "5 5 5 5 5 5");
    EXPECT_EQ(ElementTexts(data, "units//mana") + ElementTexts(data, "units//combatType"), "7Magic");
    // The entry in the collection gives the level for the unit itself, and the later tabs are
    // unlocked one after the other up to Level 9.
    EXPECT_EQ(ElementTexts(data, "units//unlockAtLevel"), "Level 1 Level 1 Level 3 Level 6 Level 9 Level 9");
    EXPECT_EQ(ElementTexts(data, "enemies//unlockAtLevel") + ElementTexts(data, "enemies//alsoMetIn/string"),
              "Level 1Level 6");
    // {Level 1} in a quest is replaced by the title of that level.
    EXPECT_EQ(ElementTexts(data, "title"), "Win Dale");
}

TEST_F(Baking, MakesInterfaceSpritesAtBothSizes) {
    // A sprite can show a frame of a figure, with values such as `lean` set from outside, or a
    // drawing of its own. data-slice gives the borders of a sprite that is stretched.
    WriteArt("atlases/Atlas/Menu.svg",
             "<svg>\n"
             "<svg id='hero' width='40' height='30'><figure from='figures/Valid.xml' clip='Nod' lean='9'/></svg>\n"
             "<svg id='panel' width='20' height='12' data-slice='4 5 6 7'><rect width='20' height='12'/></svg>\n"
             "</svg>");
    EXPECT_EQ(BakeAndGetErrors(bake::InterfaceJobs), "");

    const std::string plainAtlas = bake::ReadText(folders.out / "Atlas/Menu.json");
    const std::string hdAtlas = bake::ReadText(folders.out / "Atlas/Menu_HD.json");
    // The _HD atlas of the interface has twice the size of the plain one, borders included, while
    // figures grow by 1.5 only.
    EXPECT_NE(plainAtlas.find(R"("w":20,"h":12,"ox":0,"oy":0,"slice":[4,5,6,7])"), std::string::npos) << plainAtlas;
    EXPECT_NE(hdAtlas.find(R"("w":40,"h":24,"ox":0,"oy":0,"slice":[8,10,12,14])"), std::string::npos) << hdAtlas;

    const std::pair<const char*, const char*> faults[] = {
        {"<svg id='a' width='9.5' height='4'/>", "width and height are whole pixels"},
        {"<svg width='9' height='4'/>", "svg needs id"},
        {"<svg id='a' width='9' height='4' data-slice='5 0 5 0'/>", "larger than the sprite"},
        {"<svg id='a' width='9' height='4'><figure from='figures/Valid.xml' clip='Bow'/></svg>", "no clip \"Bow\""},
        {"<svg id='a' width='9' height='4'><figure from='figures/Valid.xml' clip='Nod' laen='9'/></svg>",
         "no value \"laen\""},
    };
    for (auto& [element, message] : faults) {
        WriteArt("atlases/Atlas/Menu.svg", std::string("<svg>\n") + element + "\n</svg>");
        const std::string errors = BakeAndGetErrors(bake::InterfaceJobs);
        EXPECT_FALSE(hasSucceeded) << element;
        EXPECT_NE(errors.find("Menu.svg:2: "), std::string::npos) << errors;
        EXPECT_NE(errors.find(message), std::string::npos) << errors;
    }
}

TEST_F(Baking, AnAtlasShowsTheFaceOfEachFigure) {
    WriteArt("figures/Red Hat.xml", FigureXml("<face scale='1.5' x='1' y='2' place='gold'/>"));
    // The template is repeated for each figure, and the words in braces are filled in from that
    // figure and its `face` element. Blanks are left out of the name, so "Red Hat" gives
    // face_RedHat.
    WriteArt("atlases/Atlas/Menu.svg",
             "<svg>\n<each of='enemies'><svg id='face_{name}' width='40' height='30'><rect width='{x}' height='9' "
             "fill='$sky'/><figure from='{figure}' clip='Nod'/></svg></each>\n</svg>");
    EXPECT_EQ(BakeAndGetErrors(bake::InterfaceJobs), "");
    EXPECT_NE(bake::ReadText(folders.out / "Atlas/Menu.json").find("face_RedHat"), std::string::npos);
    WriteArt("figures/Red Hat.xml", FigureXml("<face place='glod'/>"));
    // The fault is reported in the file of the figure, where the face was written, and not in the
    // atlas that shows it.
    EXPECT_NE(BakeAndGetErrors(bake::InterfaceJobs).find("Red Hat.xml:2: place=\"glod\""), std::string::npos);
}

TEST_F(Baking, AnAtlasIncludesTheSpritesOfOtherFiles) {
    WriteArt("classes/Hats.svg",
             "<svg>\n<svg id='cap' width='8' height='6'><rect width='8' height='6'/></svg>\n</svg>");
    // Left open at the end, so that the second half of the test can add a sprite. A `put` without
    // an id takes in all sprites of the other file.
    const std::string atlasStart = "<svg>\n<put from='classes/Hats.svg'/>\n<svg id='panel' width='20' height='12'/>\n";
    WriteArt("atlases/Atlas/Menu.svg", atlasStart + "</svg>");
    EXPECT_EQ(BakeAndGetErrors(bake::InterfaceJobs), "");
    const std::string menu = bake::ReadText(folders.out / "Atlas/Menu.json");
    EXPECT_NE(menu.find(R"("name":"panel")"), std::string::npos) << menu;
    EXPECT_NE(menu.find(R"("name":"cap")"), std::string::npos) << menu;

    WriteArt("atlases/Atlas/Menu.svg", atlasStart + "<svg id='cap' width='8' height='6'/>\n</svg>");
    const std::string errors = BakeAndGetErrors(bake::InterfaceJobs);
    EXPECT_NE(errors.find("Hats.svg:2: a second \"cap\""), std::string::npos) << errors;
}

TEST_F(Baking, DrawsOnlyChangedPagesAgain) {
    // The two widths are the only things that change, so a picture needs to be drawn again only if
    // it shows the hat whose width is different.
    const auto writeHats = [this](const std::string& capWidth, const std::string& crownWidth) {
        WriteArt("classes/Hats.svg", "<svg><rect id='cap' width='" + capWidth +
                                         "' height='6'/><rect id='crown' width='" + crownWidth +
                                         "' height='6'/></svg>");
    };
    const std::string capXml = "<put from='classes/Hats.svg' id='cap'/>",
                      crownXml = "<put from='classes/Hats.svg' id='crown'/>";
    WriteArt("pictures/Cap.svg", "<svg width='8' height='6'>" + capXml + "</svg>");
    // data-page moves the crown to a page of its own, so the two hats of one atlas can be told
    // apart by their files.
    WriteArt("atlases/Hats.svg", "<svg><svg id='cap' width='8' height='6'>" + capXml +
                                     "</svg><svg id='crown' width='8' height='6' data-page='royal'>" + crownXml +
                                     "</svg></svg>");
    writeHats("4", "4");
    EXPECT_EQ(BakeAndGetErrors(bake::InterfaceJobs), "");

    const char* files[] = {"Cap.png", "Hats.png", "Hats page 2.png"};  // page 2 contains the crown
    // Marks each file with "x" if it is drawn again for hats of these widths, and with "-" if it stays.
    const auto findRedrawnFiles = [&](const std::string& capWidth, const std::string& crownWidth) {
        // The markers replace all images before each run, so a file that still holds its marker
        // was not drawn. Each call compares with the widths of the run before.
        for (auto& file : files) testFolder.Write(std::string("out/") + file, "as it was");
        writeHats(capWidth, crownWidth);
        BakeAndGetErrors(bake::InterfaceJobs);
        std::string redrawn;
        for (auto& file : files) redrawn += bake::ReadText(folders.out / file) == "as it was" ? '-' : 'x';
        return redrawn;
    };
    // Only the crown has changed, from 4 to 8, and it is on page 2 alone.
    EXPECT_EQ(findRedrawnFiles("4", "8"), "--x");
    // Now the cap changes, which is on the first page of the atlas and in the separate picture.
    EXPECT_EQ(findRedrawnFiles("8", "8"), "xx-");
    fs::remove(folders.out / "Hats.json");
    EXPECT_EQ(findRedrawnFiles("8", "8"), "-xx") << "a file of the atlas is missing, so all its pages are drawn again";

    // A run that fails must not make the baker forget what it has already drawn.
    writeHats("$gone", "8");
    EXPECT_NE(BakeAndGetErrors(bake::InterfaceJobs), "");
    EXPECT_EQ(findRedrawnFiles("8", "8"), "---") << "nothing is drawn again once the fault has been corrected";

    // After all these changes, the files are the same as in an empty folder.
    writeHats("6", "8");
    BakeAndGetErrors(bake::InterfaceJobs);
    // Uses the same sources with an out folder that has never been baked into.
    const bake::Folders cleanFolders{folders.content, testFolder.path / "clean"};
    EXPECT_EQ(bake::RunJobs(bake::InterfaceJobs(cleanFolders), cleanFolders), 0);
    // "Hats page 2.png" is not in the list, because it still holds its marker: the crown has kept
    // its width of 8 since then.
    for (auto& file : {"Hats.png", "Hats page 2_HD.png", "Hats.json"})
        EXPECT_TRUE(bake::ReadText(folders.out / file) == bake::ReadText(cleanFolders.out / file)) << file;
}

TEST_F(Baking, AnInterruptedRunGoesOnWhereItStopped) {
    // With a single job at a time, no other job can be half done when the process ends.
    setenv("JOBS", "1", /*overwrite=*/true);  // the baker runs one job after the other
    // Never equal to the number of a job, so the run reaches its end.
    constexpr int NO_JOB = -1;
    std::string content = "old";
    std::set<int> finishedJobs;
    // Runs three jobs, and returns the numbers of those that were due. The process ends in the middle of the job
    // `interruptedJob`, unless this is NO_JOB.
    const auto runJobs = [&](int interruptedJob) {
        std::vector<bake::Job> jobs;
        for (int i = 0; i < 3; ++i) {
            const fs::path out = folders.out / std::to_string(i);
            // The index, the path and the number of the interrupted job are copied, because this
            // function is called after the loop has ended. The rest is captured by reference and
            // lives outside the loop.
            const auto write = [&, i, out, interruptedJob](auto&) {
                // The file exists with wrong content when the process ends. A baker that only
                // looked for existing files would take the job for finished.
                testFolder.Write("out/" + std::to_string(i), "half");
                // _exit ends the process at once, without destructors or other cleanup, much like
                // a crash.
                if (i == interruptedJob) _exit(1);
                testFolder.Write("out/" + std::to_string(i), content);
                finishedJobs.insert(i);
            };
            const auto draft = [&, write] { return bake::Draft{{content}, write}; };
            jobs.push_back({std::to_string(i), {}, {out}, content, {}, draft});
        }
        finishedJobs.clear();
        bake::RunJobs(jobs, folders);
        return finishedJobs;
    };
    // EXPECT_EXIT runs the call in a child process. What it adds to finishedJobs is lost with it,
    // and only its files remain: job 0 is finished and job 1 is half written.
    EXPECT_EXIT(runJobs(1), testing::ExitedWithCode(1), "");
    // Job 0 is not repeated, job 1 must replace its half-written file, and job 2 has not run yet.
    EXPECT_EQ(runJobs(NO_JOB), (std::set{1, 2}));

    content = "new";
    EXPECT_EXIT(runJobs(1), testing::ExitedWithCode(1), "");
    content = "old";             // the change is taken back
    std::set<int> changedFiles;  // which ones depends on the order in which the jobs have run
    // Any file that does not hold the old content has been touched by the interrupted run. If the
    // jobs had run in the order 0, 1, 2, file 0 would contain "new" and file 1 "half", and the set
    // would be {0, 1}.
    for (const int i : {0, 1, 2})
        if (bake::ReadText(folders.out / std::to_string(i)) != content) changedFiles.insert(i);
    // Taking the change back must restore exactly these files, even though the interrupted run
    // never reached its end.
    EXPECT_EQ(runJobs(NO_JOB), changedFiles) << "the other files have not changed";
}
