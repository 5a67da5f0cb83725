/*
 * Builds objects from small XML files and checks the result: templates, templates based on others,
 * copies, scenes and the reports on faulty content. A test first writes its files into `folder`
 * and then calls OpenContent, which makes a World on that folder and empties the shared `callLog`.
 * Figure, Archer and Purse give the XML something to fill in, since their described members are
 * set by attributes and child elements of the same names. Figure also writes to `callLog` when it
 * is created and started, so a test can see what ran and in which order.
 */
#include <gtest/gtest.h>

#include "ContentFolder.h"
#include "engine/Engine.h"
#include "engine/World.h"
#include "engine/data/ContentCheck.h"
#include "engine/scene/Pool.h"
#include "engine/scene/Templates.h"

namespace {
std::vector<std::string> callLog;  // such as "Left created"

// A record rather than a behaviour. The order of members in DESCRIBE matters: the one-line form "7
// ../Left" fills `coins` with 7 and then `owner` with the object at that path.
struct Purse {
    int coins = 1;
    Ref<Object> owner;
    DESCRIBE(Purse, (), coins, owner)
};

class Figure : public Behaviour {
public:
    float speed = 1;
    std::string title;
    std::vector<std::string> attacks;
    Ref<Object> muzzle, weapon;
    Ref<Figure> friendOfMine;
    // Two pointers of the same type, so that a test can let both hold one Purse and see whether a
    // copy still shares it.
    std::shared_ptr<Purse> purse, samePurse;
    DESCRIBE(Figure, (), speed, title, attacks, muzzle, weapon, friendOfMine, purse, samePurse)

    void OnCreated() override { callLog.push_back(object->name + " created"); }
    // Comes later than OnCreated: Copy alone logs "created", and the next frame adds "started".
    void OnStarted() override { callLog.push_back(object->name + " started"); }
};
DESCRIBED_BEHAVIOUR(Figure);

// Derives from Figure, so that a template can replace an inherited Figure by a more special class
// and keep its values.
class Archer : public Figure {
public:
    int arrows = 0;
    DESCRIBE(Archer, (Figure), arrows)
};
DESCRIBED_BEHAVIOUR(Archer);

/// An abstract behaviour, which no template can contain.
class Aim : public Behaviour {
public:
    virtual void At() = 0;
    DESCRIBE(Aim, ())
};
DESCRIBED_BEHAVIOUR(Aim);

class TemplatesTest : public testing::Test {
protected:
    ContentFolder folder;
    // Declared after `folder`, so it is destroyed before it. Swapping the two would leave the
    // World alive after its folder object is gone.
    std::unique_ptr<World> world;

    void SetUp() override { Log::Quiet(true); }
    // Call this after the files are written and before the first Load. `callLog` is global and
    // would otherwise still hold the entries of the test before.
    void OpenContent() {
        world = std::make_unique<World>(HostEnvironment{.contentFolder = folder.path});
        callLog.clear();
    }
};

// The muzzle path starts at the object that has the Figure. The two children named "Star" have the
// scales 2 and 1, which lets a derived template show how it matches equal names.
const char* const UNIT_XML = R"(<Object tag="Player" layer="Units">
  <Figure speed="2" title="Unit" muzzle="Body/Muzzle" attacks="Punch, Kick"/>
  <Object name="Body" position="1 2 3"><Object name="Muzzle"/></Object>
  <Object name="Star" scale="2"/>
  <Object name="Star"/>
</Object>)";
}  // namespace

TEST_F(TemplatesTest, ATemplateIsCreatedAsWritten) {
    // Paths start at the object that holds the behaviour, also inside a record. From "Left",
    // "../Right" goes up to "Pair" and down to "Right", and ".." is "Pair" itself.
    folder.Write("Units/Pair.xml", R"(<Object name="Pair" active="false">
      <Object name="Left" position="0 0 5" angles="0 270 0" scale="1 2 1">
        <Figure friendOfMine="../Right" weapon="Things/Bow" enabled="false">
          <attacks><string>Bite</string><string> </string></attacks>
          <purse coins="5"><owner>..</owner></purse>
        </Figure>
      </Object>
      <Object name="Right"><Figure purse="7 ../Left"/></Object>
    </Object>)");
    // The two files name each other as weapons, so loading one must not load the other without
    // end. The object has no name here, which is why it gets "Bow" from the file name.
    folder.Write("Things/Bow.xml", R"(<Object><Figure weapon="Units/Pair"/></Object>)");
    OpenContent();
    Object* pair = Templates::Load("Units/Pair")->Copy();
    // Both are created although "Pair" is inactive and the Figure of "Left" is disabled. No frame
    // runs in this test, so nothing is started.
    EXPECT_EQ(callLog, (std::vector<std::string>{"Left created", "Right created"}));
    EXPECT_FALSE(pair->Active());

    Object* left = pair->Child("Left");
    EXPECT_EQ(left->LocalPosition(), vec3(0, 0, 5));
    EXPECT_EQ(left->LocalEulerAngles(), vec3(0, 270, 0));
    EXPECT_EQ(left->LocalScale(), vec3(1, 2, 1));
    auto* figure = left->Get<Figure>();
    EXPECT_FALSE(figure->Enabled());
    EXPECT_EQ(figure->attacks, (std::vector<std::string>{"Bite", " "}));
    EXPECT_EQ(figure->friendOfMine, pair->Child("Right")->Get<Figure>());
    EXPECT_EQ(figure->purse->coins, 5);
    // `pair` is the copy, so the owner must have been redirected from the template's object to the
    // copied one.
    EXPECT_EQ(figure->purse->owner, pair);
    EXPECT_EQ(figure->friendOfMine->purse->coins, 7) << "a record in one line lists its members in their order";
    EXPECT_EQ(figure->friendOfMine->purse->owner, left);
    EXPECT_EQ(figure->weapon, Templates::Load("Things/Bow")) << "a path that names no object may name a template";
    EXPECT_EQ(figure->weapon->name, "Bow");
    EXPECT_EQ(Log::Has("Pair.xml"), false) << "the file has no faults to report";
}

TEST_F(TemplatesTest, ATemplateBasedOnAnotherChangesPartsAndAddsNewOnes) {
    folder.Write("Unit.xml", UNIT_XML);
    // Children are matched by name: "Body" is changed and gains a "Bow", while "Bar" is new and
    // brings a whole Unit with it. The tag and the speed are not mentioned and so come from
    // "Unit".
    folder.Write("Archer.xml", R"(<Object from="Unit" layer="Archers">
      <Archer arrows="9" title="Archer" attacks="Shoot"/>
      <Object name="Body"><Object name="Bow"/></Object>
      <Object name="Star"/>
      <Object name="Star" scale="3"/>
      <Object name="Star" scale="4"/>
      <Object name="Bar" from="Unit"/>
    </Object>)");
    // Both classes stand side by side here. The change must reach the Archer with the title "B",
    // not the Figure before it, although an Archer is a Figure, too.
    folder.Write("Pair.xml", R"(<Object><Figure title="A"/><Archer title="B"/></Object>)");
    folder.Write("ChangedPair.xml", R"(<Object from="Pair"><Archer arrows="4"/></Object>)");
    OpenContent();
    Object* archer = Templates::Load("Archer");
    EXPECT_EQ(archer->name, "Archer");
    EXPECT_EQ(archer->tag, "Player");
    EXPECT_EQ(archer->layer, Layer("Archers"));
    ASSERT_EQ(archer->Behaviours().size(), 1u) << "the derived class replaces its base class";
    auto* figure = archer->Get<Archer>();
    EXPECT_EQ(figure->arrows, 9);
    EXPECT_EQ(figure->speed, 2);
    EXPECT_EQ(figure->title, "Archer");
    // A list is replaced as a whole. "Punch" and "Kick" are gone.
    EXPECT_EQ(figure->attacks, std::vector<std::string>{"Shoot"});
    EXPECT_EQ(figure->muzzle, archer->Child("Body/Muzzle"));
    EXPECT_EQ(archer->Child("Body")->LocalPosition(), vec3(1, 2, 3));
    EXPECT_NE(archer->Child("Body/Bow"), nullptr);

    // The first two stars of the file change the two stars of "Unit", in the same order. The third one is new.
    std::vector<float> starScales;
    for (Object* child : archer->Children())
        if (child->name == "Star") starScales.push_back(child->LocalScale().x);
    // The 2 comes from "Unit" because the first star changes nothing, the 3 replaces a scale of 1,
    // and the 4 belongs to the added star.
    EXPECT_EQ(starScales, (std::vector<float>{2, 3, 4}));
    EXPECT_EQ(archer->Child("Bar")->Get<Figure>()->muzzle, archer->Child("Bar/Body/Muzzle"))
        << "the path must lead to the muzzle of the copy";
    EXPECT_EQ(Templates::Load("Unit")->Get<Figure>()->title, "Unit") << "the other template must not change";

    const Object* changedPair = Templates::Load("ChangedPair");
    ASSERT_EQ(changedPair->Behaviours().size(), 2u) << "only the Archer is changed";
    EXPECT_EQ(changedPair->Get<Archer>()->title, "B");
    EXPECT_EQ(changedPair->Get<Archer>()->arrows, 4);
}

TEST_F(TemplatesTest, ATemplateDoesNotRunAndCopiesTakeItsPresentValues) {
    folder.Write("Unit.xml", UNIT_XML);
    OpenContent();
    Object* unit = Templates::Load("Unit");
    auto* original = unit->Get<Figure>();
    // Load hands out the template itself, so this edit reaches the copies made later: they get 7
    // instead of the 2 in the file.
    original->speed = 7;
    // One Purse in two members, with an owner inside the template. The copy must keep the sharing
    // and still point to its own "Star".
    original->purse = original->samePurse = std::make_shared<Purse>(Purse{3, unit->Child("Star")});
    world->Frames(2);
    EXPECT_EQ(callLog, std::vector<std::string>());
    EXPECT_EQ(Scene::Find("Unit"), nullptr) << "a template does not belong to the scene";

    Object* copy = unit->Copy(vec3(4, 0, 4));
    world->Frame();
    EXPECT_EQ(callLog, (std::vector<std::string>{"Unit created", "Unit started"}));
    auto* figure = copy->Get<Figure>();
    EXPECT_EQ(copy->Position(), vec3(4, 0, 4));
    EXPECT_EQ(figure->speed, 7);
    EXPECT_EQ(figure->muzzle, copy->Child("Body/Muzzle"));
    EXPECT_EQ(figure->purse->owner, copy->Child("Star"));
    EXPECT_EQ(figure->purse, figure->samePurse) << "members that share a record must share its copy";
    figure->purse->coins = 0;
    EXPECT_EQ(original->purse->coins, 3) << "a copy shares nothing with its template";

    // No frame runs between Destroy and Copy, so the copy must leave out an object that was
    // destroyed only just now.
    copy->Child("Body")->Destroy();
    EXPECT_EQ(copy->Copy()->Child("Body"), nullptr) << "destroyed objects are not copied";

    // Gives up the template with its edited speed of 7. The next Load therefore yields the 2 of
    // the file.
    unit->Destroy();
    world->Frame();
    EXPECT_EQ(Templates::Load("Unit")->Copy()->Get<Figure>()->speed, 2) << "the file is read again";
}

TEST_F(TemplatesTest, AllObjectsOfASceneExistBeforeTheFirstIsCreated) {
    // "A" refers to "B", which comes later in the file. The reference can only be resolved once
    // both objects exist.
    folder.Write("Scenes/Main.xml", R"(<Scene>
      <Object name="A"><Figure friendOfMine="../B"/></Object>
      <Object name="B"><Figure/></Object>
    </Scene>)");
    OpenContent();
    EXPECT_FALSE(Scene::Load("Scenes/Other"));
    EXPECT_TRUE(Scene::Load("Scenes/Main"));
    world->Frame();
    EXPECT_EQ(callLog, (std::vector<std::string>{"A created", "B created", "A started", "B started"}));
    EXPECT_EQ(Scene::Find("A")->Get<Figure>()->friendOfMine, Scene::Find("B")->Get<Figure>());
    // The <Scene> element does not become an object; its children are roots.
    EXPECT_EQ(Scene::Find("A")->Parent(), nullptr);

    Scene::Find("A")->KeepOverScenes();
    EXPECT_TRUE(Scene::Load("Scenes/Main"));
    // Created after Load has returned but before the next frame. Of the old scene only the kept
    // "A" survives, so "B" and "Late" vanish, and the new "A" and "B" follow: "AAB".
    Object::Create("Late");
    world->Frame();
    std::string names;
    for (const Object* root : Scene::Roots()) names += root->name;
    EXPECT_EQ(names, "AAB") << "objects created after the call belong to the old scene, too";
}

TEST_F(TemplatesTest, FaultsAreReportedWithTheirLineAndTheRestIsLoaded) {
    folder.Write("Bad.xml", R"(<Object name="Bad" colour="red" from="Nobody">
      <Figure sped="3" speed="fast" title="Stands"/>
      <Figur/>
      <Object name="Child" position="here">
        <Figure muzzle="Nowhere">
          <atacks/>
          <attacks><int>3</int></attacks>
          <friendOfMine>..</friendOfMine>
        </Figure>
      </Object>
    </Object>)");
    folder.Write("Base.xml", R"(<Object><Figure><purse coins="3"/></Figure><Object name="Staff"/></Object>)");
    folder.Write("Slips.xml", R"(<Object from="Base">
      <Figure speed="1" speed="2"><purse
        coins="-3"/></Figure>
      <Object name="Staf"/>
      <Aim/>
    </Object>)");
    folder.Write("Broken.xml", "<Object>\n<Object>");
    folder.Write("Circle.xml", R"(<Object from="Circle"/>)");
    folder.Write("Data/Purse.xml", "<Purse>\n<coins>many</coins></Purse>");
    folder.Write("Data/Who.xml", "<Who/>");
    folder.Write("Data/List.json", "{]");
    OpenContent();
    // The unknown base, the misspelt member and the bad speed do not keep the title from being
    // set.
    EXPECT_EQ(Templates::Load("Bad")->Get<Figure>()->title, "Stands");
    EXPECT_TRUE(Log::Has("Bad.xml:2: Figure has no \"sped\""));

    // Lets a file have <Purse> as its root, so the bad coins in Data/Purse.xml are found. Nothing
    // is registered for <Who>, which is reported as unread.
    ContentCheck::AddRecord<Purse>();
    ContentCheck::Add<Figure>([](const Figure& figure, const ContentCheck::FaultReporter& complain) {
        if (figure.title == "Stands") complain("should sit");
    });
    // Also reaches a Purse inside a Figure. Naming the member through About moves the fault to the
    // line of `coins`, which is 3 in Slips.xml.
    ContentCheck::AddValue<Purse>([](const Purse& purse, const ContentCheck::FaultReporter& complain) {
        if (purse.coins < 0) complain.About(purse.coins, "owes");
    });
    std::vector<std::string> faults;
    for (const Fault& fault : ContentCheck::Run()) faults.push_back(fault.Text());
    EXPECT_EQ(faults, (std::vector<std::string>{
                          "Bad.xml:1: an object cannot have colour=\"red\"",
                          "Bad.xml:1: there is no template \"Nobody\"",
                          "Bad.xml:2: Figure has no \"sped\"; speed?",
                          "Bad.xml:2: Figure: should sit",
                          "Bad.xml:2: speed cannot be \"fast\"",
                          "Bad.xml:3: there is no behaviour \"Figur\"; Figure?",
                          "Bad.xml:4: an object cannot have position=\"here\"",
                          "Bad.xml:5: muzzle: there is no \"Nowhere\"",
                          "Bad.xml:6: Figure has no \"atacks\"; attacks?",
                          "Bad.xml:7: attacks is a list of string, not of int",
                          "Broken.xml:2: Start-end tags mismatch",
                          "Circle.xml:1: too many objects or templates inside each other",
                          "Data/List.json: is not JSON",
                          "Data/Purse.xml:2: coins cannot be \"many\"",
                          "Data/Who.xml:1: nobody reads a <Who>",
                          "Slips.xml:2: Figure says \"speed\" twice",
                          "Slips.xml:3: Figure: owes",
                          "Slips.xml:4: there is no \"Staf\" to change; Staff?",
                          "Slips.xml:5: nobody can make \"Aim\": it lacks an operation of its base",
                      }));
}
