/*
 * Checks the text formats of described records by comparing exact strings, so a change in member
 * order, spacing or number formatting shows up as a failure. The records in the unnamed namespace
 * pass through ToXml or ToJson and come back through FromXml or FromJson. A result converts to
 * true on success and then gives access to the record; otherwise it carries a reason and the line
 * of the error. The last two tests need no records and call the name suggestion and text functions
 * directly.
 */
#include <gtest/gtest.h>

#include "engine/data/Json.h"
#include "engine/data/Nearest.h"
#include "engine/data/Text.h"
#include "engine/data/Xml.h"

// Writing records as XML and JSON, reading them back, and helpers for texts.

namespace {
struct Crew {
    NESTED_ENUM(Rank, Cook, Mate, Captain)
};
ENUM(Weather, Calm, Storm)
}  // namespace

// XML files use this name for the enumeration, not "Rank".
template <>
inline constexpr const char* XML_NAME<Crew::Rank> = "CrewRank";

namespace {
struct Harbour {
    std::string name;
    float depth = 0;
    DESCRIBE(Harbour, (), name, depth)
};

struct NakedVoyage {
    std::optional<std::string> ship;
    int days = 3;
    DESCRIBE(NakedVoyage, (), ship, days)
};

// In the XML, the base's ship and days come before the members listed here. The optional members,
// and the pointer home, can be missing, which is different from being empty.
struct Voyage : NakedVoyage {
    std::optional<std::string> motto;
    bool isSafe = false;
    Weather weather = Weather::Calm;
    std::vector<Harbour> harbours;
    std::optional<std::vector<int>> tolls;
    std::vector<Crew::Rank> crew;
    std::vector<bool> watches;
    std::vector<std::string> songs;
    std::shared_ptr<Harbour> home;
    SerializableDictionary<std::string, int> cargo;
    SerializableDictionary<std::string, Harbour> notes;
    Color flag;
    vec3 place{0};
    DateTime left;
    DESCRIBE(Voyage, (NakedVoyage), motto, isSafe, weather, harbours, tolls, crew, watches, songs, home, cargo, notes,
             flag, place, left, speed_)

    float speed_ = 0;  // "speed" in files
};

struct Fleet {
    std::vector<Voyage> voyages;
    DESCRIBE(Fleet, (), voyages)
};

// Contains itself through a vector, so a text can nest it to whatever depth a test needs.
struct Box {
    std::vector<Box> boxes;
    DESCRIBE(Box, (), boxes)
};

struct Logbook {
    std::vector<Harbour> list;
    std::optional<bool> done;
    DESCRIBE(Logbook, (), list, done)
};

// Begins with the three bytes of the UTF-8 byte order mark and ends with the opened root element,
// so a test appends the members and the closing tag.
const char* const VOYAGE_XML_START =
    "\xEF\xBB\xBF<?xml version=\"1.0\" encoding=\"utf-8\"?><Voyage "
    "xmlns:xsi=\"http://www.w3.org/2001/XMLSchema-instance\""
    " xmlns:xsd=\"http://www.w3.org/2001/XMLSchema\">";

/// Returns a record with a value in nearly every member.
Voyage FullVoyage() {
    Voyage voyage;
    // Needs escaping for &, < and >. The carriage return must be written as &#13; because an XML
    // parser turns a literal CR LF into a single LF, and the text would come back one character
    // shorter.
    voyage.ship = "Gull & <Tern>\r\n";
    voyage.motto = "";
    voyage.isSafe = true;
    voyage.weather = Weather::Storm;
    // These floats check that the shortest digits are written: 0.1f as 0.1 rather than
    // 0.100000001, and -1e20f with an exponent.
    voyage.harbours = {{"港", 0.1f}, {"", -1e20f}};
    voyage.crew = {Crew::Rank::Captain, Crew::Rank::Cook};
    voyage.watches = {true, false};
    // A text of only one space, which would be lost if whitespace between tags were dropped on
    // reading.
    voyage.songs = {" "};
    // 16777216 is 2^24 and must appear with its full digits, not with an exponent.
    voyage.home = std::make_shared<Harbour>(Harbour{"Home", 16777216});
    voyage.cargo.Add("rum", 7);
    voyage.cargo.Add("apples", -2);
    voyage.notes.Add("a", {"b", 2});
    voyage.flag = {1, 0.5f, 0, 1};
    voyage.place = {1, 2, -3};
    // The last number is milliseconds, so 30 becomes .030 and not .30.
    voyage.left = {2026, 12, 24, 6, 5, 4, 30};
    voyage.speed_ = 1.0f / 3;
    return voyage;
}
}  // namespace

TEST(RecordsTest, XmlContainsAllMembersInTheirOrder) {
    // tolls is never set by FullVoyage, so no element for it stands between harbours and crew.
    EXPECT_EQ(ToXml(FullVoyage()),
              std::string(VOYAGE_XML_START) +
                  "<ship>Gull &amp; &lt;Tern&gt;&#13;\n</ship><days>3</days><motto /><isSafe>true</isSafe>"
                  "<weather>Storm</weather>"
                  "<harbours><Harbour><name>港</name><depth>0.1</depth></Harbour>"
                  "<Harbour><name /><depth>-1e+20</depth></Harbour></harbours>"
                  "<crew><CrewRank>Captain</CrewRank><CrewRank>Cook</CrewRank></crew>"
                  "<watches><boolean>true</boolean><boolean>false</boolean></watches><songs><string> </string></songs>"
                  "<home><name>Home</name><depth>16777216</depth></home>"
                  "<cargo><item><key><string>rum</string></key><value><int>7</int></value></item>"
                  "<item><key><string>apples</string></key><value><int>-2</int></value></item></cargo>"
                  "<notes><item><key><string>a</string></key><value><Harbour><name>b</name><depth>2</depth></Harbour>"
                  "</value></item></notes>"
                  "<flag><r>1</r><g>0.5</g><b>0</b><a>1</a></flag><place><x>1</x><y>2</y><z>-3</z></place>"
                  "<left>2026-12-24T06:05:04.030</left><speed>0.33333334</speed></Voyage>");
}

TEST(RecordsTest, XmlReadsBackWhatItWrote) {
    // The default voyage covers the opposite case, with unset optionals, a null home and empty
    // lists.
    for (const Voyage& voyage : {FullVoyage(), Voyage()}) {
        const std::string text = ToXml(voyage);
        Result<Voyage> readVoyage = FromXml<Voyage>(text);
        ASSERT_TRUE(readVoyage) << readVoyage.reason;
        // Equal texts alone would not reveal something lost already in the first writing, so a few
        // members are also compared directly below.
        EXPECT_EQ(ToXml(*readVoyage), text);
        EXPECT_EQ(readVoyage->ship, voyage.ship);
        EXPECT_EQ(readVoyage->speed_, voyage.speed_);
        EXPECT_EQ(readVoyage->home == nullptr, voyage.home == nullptr);
    }
}

TEST(RecordsTest, MissingAndEmptyMembersAreDifferent) {
    Result<Voyage> voyage = FromXml<Voyage>("<Voyage><motto/><tolls></tolls></Voyage>");
    ASSERT_TRUE(voyage) << voyage.reason;
    EXPECT_EQ(voyage->ship, std::nullopt);
    EXPECT_EQ(voyage->motto, "");
    EXPECT_EQ(voyage->tolls, std::vector<int>());
    EXPECT_EQ(voyage->days, 3) << "a missing member keeps its default";

    const std::string text = ToXml(*voyage);
    // The search leaves out the closing bracket so that it would find both <ship> and <ship />.
    EXPECT_EQ(text.find("<ship"), std::string::npos) << "a missing member must be left out";
    EXPECT_NE(text.find("<tolls />"), std::string::npos) << "an empty list must be written";
    EXPECT_EQ(ToXml(Voyage()).find("<tolls"), std::string::npos);
}

TEST(RecordsTest, XmlIsReadInAnyOrderAndWithUnknownElements) {
    // Here days, a member of the base, comes last, and kraken and Reef are unknown. Reef stands
    // inside a list and must not add an element to it. The number has spaces and a plus sign, and
    // the name is joined from a CDATA section and plain text.
    Result<Voyage> voyage = FromXml<Voyage>(R"(<?xml version="1.0"?>
        <!-- written by hand -->
        <Voyage xmlns:xsi="http://www.w3.org/2001/XMLSchema-instance">
          <cargo><item><key><string>tea</string></key><value><int> +5 </int></value></item></cargo>
          <kraken><arms>8</arms></kraken>
          <harbours><Harbour><depth>2</depth><name><![CDATA[A & ]]>B</name></Harbour><Reef/></harbours>
          <left>2026-02-28T01:02:03.1234567+01:00</left>
          <days>9</days>
        </Voyage>)");
    ASSERT_TRUE(voyage) << voyage.reason;
    EXPECT_EQ(voyage->days, 9);
    EXPECT_EQ(voyage->cargo["tea"], 5);
    ASSERT_EQ(voyage->harbours.size(), 1u);
    EXPECT_EQ(voyage->harbours[0].name, "A & B");
    EXPECT_EQ(voyage->left, (DateTime{2026, 2, 28, 1, 2, 3, 123})) << "the time zone is ignored";
}

TEST(RecordsTest, InvalidXmlFailsWithItsLine) {
    struct Case {
        const char* text;
        int line;  // 0 if the text is not UTF-8
    };
    // Must outlive the cases, which keep only a pointer to its characters. The 100000 open
    // elements must give an ordinary failure instead of exhausting the stack.
    const std::string deeplyNested = [] {
        std::string text = "<Voyage>";
        for (int i = 0; i < 100000; ++i) text += "<home>";
        return text;
    }();
    const Case cases[] = {
        {"", 1},
        {"<Voyage><days>1</Voyage>", 1},
        {"<Voyage>\n<weather>Fog</weather></Voyage>", 2},
        {"<Voyage>\n\n<days>5000000000</days></Voyage>", 3},
        {"<Voyage><days>1.5</days></Voyage>", 1},
        {"<Voyage><isSafe>maybe</isSafe></Voyage>", 1},
        {"<Voyage><left>2026-02-30T00:00:00</left></Voyage>", 1},
        {"<Voyage><left>2026-02-28T00:00:00+02</left></Voyage>", 1},  // a time zone without minutes
        // A dictionary with a key that has no value, and one with the same key twice.
        {"<Voyage><cargo><item><key><string>a</string></key></item></cargo></Voyage>", 1},
        {"<Voyage><cargo><item><key><string>a</string></key><value><int>1</int></value></item>\n"
         "<item><key><string>a</string></key><value><int>1</int></value></item></cargo></Voyage>",
         2},
        {"<Harbour/>", 1},  // another record
        {"<!DOCTYPE Voyage [<!ENTITY a \"aaaa\"><!ENTITY b \"&a;&a;\">]><Voyage><ship>&b;</ship></Voyage>", 1},
        {"<Voyage><ship>\xFF</ship></Voyage>", 0},
        {deeplyNested.c_str(), 1},
    };
    for (const Case& testCase : cases) {
        const Result<Voyage> voyage = FromXml<Voyage>(testCase.text);
        // Shortened because the deeply nested text has 600008 characters.
        EXPECT_FALSE(voyage) << std::string(testCase.text).substr(0, 100);
        EXPECT_EQ(voyage.line, testCase.line) << voyage.reason;
        EXPECT_NE(voyage.reason, "");
    }
    // The length is given because the string would otherwise end at the zero byte: 8 characters,
    // the zero and 9 more make 18.
    EXPECT_FALSE(FromXml<Voyage>(std::string("<Voyage>\0</Voyage>", 18))) << "a text must not contain a zero byte";
    Result<Voyage> withUnknownEntity = FromXml<Voyage>("<Voyage><ship>&file;</ship></Voyage>");
    EXPECT_TRUE(!withUnknownEntity || withUnknownEntity->ship == "&file;") << "an unknown entity must not be replaced";
}

TEST(RecordsTest, AnUnknownValueRemovesOnlyTheItemThatContainsIt) {
    // "Fog" is no weather, so the whole first voyage is left out. "Baker" is no rank, but stands in a list of its own,
    // so only this rank is left out.
    const char* text = R"(<Fleet><voyages>
        <Voyage><days>1</days><weather>Fog</weather><harbours><Harbour/></harbours></Voyage>
        <Voyage><days>2</days><crew><CrewRank>Cook</CrewRank><CrewRank>Baker</CrewRank></crew></Voyage>
        </voyages></Fleet>)";
    // Without SkipItem, one unknown value makes the whole reading fail.
    EXPECT_FALSE(FromXml<Fleet>(text));
    Fleet fleet;
    // The weather precedes harbours in the first voyage, so the rest of that voyage must be passed
    // over before the second is read.
    const Reading result = FromXml(text, TypeOf<Fleet>(), &fleet, UnknownNames::SkipItem);
    ASSERT_TRUE(result) << result.reason;
    ASSERT_EQ(fleet.voyages.size(), 1u);
    EXPECT_EQ(fleet.voyages[0].days, 2);
    EXPECT_EQ(fleet.voyages[0].crew, std::vector{Crew::Rank::Cook});

    Voyage voyage;
    EXPECT_FALSE(FromXml("<Voyage><weather>Fog</weather></Voyage>", TypeOf<Voyage>(), &voyage, UnknownNames::SkipItem))
        << "a voyage that is not in a list cannot be left out";
}

TEST(RecordsTest, RecordsCanOnlyBeNestedToALimitedDepth) {
    // Each level adds two elements, so nested(1) gives <Box><boxes><Box></Box></boxes></Box>. The
    // tags are balanced, so the failure at 20000 comes from the depth and not from malformed XML.
    const auto nested = [](int depth) {
        std::string text;
        for (int i = 0; i < depth; ++i) text += "<boxes><Box>";
        for (int i = 0; i < depth; ++i) text += "</Box></boxes>";
        return "<Box>" + text + "</Box>";
    };
    EXPECT_TRUE(FromXml<Box>(nested(5)));
    EXPECT_FALSE(FromXml<Box>(nested(20000)));
}

TEST(RecordsTest, RecordsCanBeWrittenAsJsonAndReadBack) {
    // The empty braces at the end leave done unset, so the JSON has no "done" at all.
    const Logbook log{{{"港 \"one\"", 0.1f}, {"", 2}}, {}};
    const std::string compact = R"({"list":[{"name":"港 \"one\"","depth":0.1},{"name":"","depth":2}]})";
    EXPECT_EQ(ToJson(log), compact);
    EXPECT_EQ(ToJson(Logbook{{}, true}, JsonForm::Indented), "{\n    \"list\": [],\n    \"done\": true\n}");

    // A byte order mark before the JSON must be skipped.
    Result<Logbook> readLogbook = FromJson<Logbook>("\xEF\xBB\xBF" + compact);
    ASSERT_TRUE(readLogbook) << readLogbook.reason;
    EXPECT_EQ(ToJson(*readLogbook), compact);
    EXPECT_EQ(FromJson<Logbook>("{\"list\":\n[}").line, 2);
    EXPECT_EQ(FromJson<Logbook>(R"({"list":[{"depth":"deep"}]})").reason, "depth cannot be \"deep\"");
    EXPECT_FALSE(FromJson<Logbook>("[]"));
    // 1e999 is beyond the range of a float and must fail rather than become infinity.
    EXPECT_FALSE(FromJson<Logbook>(R"({"list":[{"depth":1e999}]})"));
}

TEST(RecordsTest, ATypoLeadsToTheNearestNameButNotToAnotherNumber) {
    const std::vector<std::string> levels = {"Level 1", "Level 3"};
    EXPECT_EQ(SuggestNearest("Levle 3", levels), "; Level 3?");
    EXPECT_EQ(SuggestNearest("Level l", levels), "; Level 1?");
    // Removing one character would give "Level 1", but that is a different number, so nothing is
    // suggested.
    EXPECT_EQ(SuggestNearest("Level 16", levels), "");
}

TEST(RecordsTest, TextsAreTrimmedSplitAndRecoded) {
    // The ideographic space U+3000 and the no-break space U+00A0 are trimmed too, while the space
    // inside the text stays.
    EXPECT_EQ(Text::Trim(" \t\r\n\u3000\u00A0 a 港\u3000"), "a 港");
    EXPECT_EQ(Text::Trim("\u3000"), "");
    // Empty pieces are left out, whether at the start, in the middle or at the end.
    EXPECT_EQ(Text::Split("__a__b_", "_"), (std::vector<std::string>{"a", "b"}));
    EXPECT_TRUE(Text::EqualsIgnoringCase("Tap to START", "tap TO start"));
    // Case is ignored for ASCII letters, but Ä and ä stay different.
    EXPECT_FALSE(Text::EqualsIgnoringCase("Ä", "ä"));
    const std::string text = "a港😀";
    // The bytes are little-endian without a byte order mark. U+1F600 needs a surrogate pair, D83D
    // and DE00, so the three characters take 2 + 2 + 4 = 8 bytes.
    EXPECT_EQ(Text::ToUtf16(text), std::string("a\0\x2F\x6E\x3D\xD8\x00\xDE", 8));
    EXPECT_EQ(Text::FromUtf16(Text::ToUtf16(text)), text);
    EXPECT_EQ(Text::FromUtf16("\x3D\xD8"), "\uFFFD") << "half of a surrogate pair";
    // C0 AF would decode to 2F, the slash, which fits into one byte.
    EXPECT_FALSE(Text::IsUtf8("\xC0\xAF")) << "an encoding that is longer than necessary";
}
