#include "Fight.h"

#include "enemies/BaseActiveSkill.h"
#include "engine/draw/Animator.h"
#include "engine/input/Input.h"
#include "engine/interface/Interface.h"
#include "engine/scene/Pool.h"
#include "records/DamageInfo.h"

// Examples to copy from: a button that opens a panel, a character that walks in from the left, a fighter that comes
// from a pool, and two abilities of an enemy.
//
// Rename the classes that you copy: no two behaviours may have the same name.
//
// In the game, a layout such as GREETING is a file of its own, content/Interface/Greeting.xml. Each class has a header,
// and a source with its DESCRIBED_BEHAVIOUR, in the folder where it belongs. One line below "Anchor" in
// content/Scenes/MainScene.xml shows the layout in front of all menus. The same line in the layout of a menu shows it
// together with that menu:
//     <Object name="Greeting" from="Interface/Greeting" position="512 -384 -500"/>
// This position counts from the upper left corner of a screen of 1024 x 768, so 512 -384 is the middle. X points right,
// y points up, and objects with a lower z are further in front.

namespace {
const char* const GREETING = R"(
<Object>
  <UIPanel atlas="Atlas/Common/AtlasCommon"/>
  <Object name="Open" position="-350 0 0">
    <BoxCollider size="160 58 1"/>
    <UIButtonSink/>
    <ExampleButton panel="../Panel"/>
    <Object name="Face" scale="160 63 1"><UISprite spriteName="button_leaf" kind="Sliced"/></Object>
    <Object name="Label" position="0 6 -1" scale="25"><UILabel text="Hello" font="Black"/><LocalizedUILabel/></Object>
  </Object>
  <Object name="Panel" position="0 40 -10" active="false">
    <Object name="Ground" scale="380 200 1"><UISprite spriteName="panel" kind="Sliced"/></Object>
    <Object name="Words" position="0 0 -1"><UILabel text="Good to see you!" color="#47324F"/><LocalizedUILabel/></Object>
  </Object>
  <Object name="Visitor" position="0 -200 0">
    <AnimatedSprite collection="Knight" scale="-192 192 192"/>  <!-- twice its own size, turned to the right -->
    <ExampleVisitor seconds="2"/>
  </Object>
</Object>)";

/// Opens and closes the panel that greets the player.
class ExampleButton : public Behaviour {
public:
    Ref<Object> panel;

    void OnClick() { panel->Active(!panel->Active()); }

    DESCRIBE(ExampleButton, (), panel, OnClick)
};
DESCRIBED_BEHAVIOUR(ExampleButton);

/// A character that walks in from the left and stops at its position in the layout.
class ExampleVisitor : public Behaviour {
public:
    float seconds = 3;

    void OnStarted() override { Start(WalkIn()); }

    Sequence WalkIn() {
        auto* figure = object->Get<AnimatedSprite>();
        const vec3 destination = object->LocalPosition();
        object->LocalPosition(destination - vec3(600, 0, 0));
        figure->Play("Walk");
        Tween::MoveLocal(object, destination, seconds);
        co_await Seconds(seconds);
        figure->Play("Idle");
    }

    DESCRIBE(ExampleVisitor, (), seconds)
};
DESCRIBED_BEHAVIOUR(ExampleVisitor);

/// A target that can be hurt.
class ExampleDummy : public Behaviour {
public:
    int health = 30;
    DESCRIBE(ExampleDummy, (), health)
};
DESCRIBED_BEHAVIOUR(ExampleDummy);

const char* const FIGHTER = R"(
<Object>
  <ExampleFighter damage="10"/>
  <Object name="Figure"><AnimatedSprite collection="Knight" clip="Idle"/></Object>
</Object>)";

/// A fighter from a pool. It walks to its target, hits the target once and returns to its pool. The same object is used
/// again and again. Pool.h describes what belongs into `OnCreated`, `OnEnabled` and `OnDisabled` of such an object.
class ExampleFighter : public Behaviour {
public:
    inline static Registry<ExampleFighter> fighters;  // all fighters that are in the battle now
    float speed = 100;
    int damage = 1;

    /// Starts a new life: resets everything that belonged to the last one, and finds the parts below this object.
    void OnCreated() override {
        life = Life();
        figure = object->GetBelow<AnimatedSprite>(Inactive::Include);
    }
    void OnEnabled() override { fighters.Add(this); }
    void OnDisabled() override { fighters.Remove(this); }

    /// Walks to the target and hits it. Returning the fighter to its pool ends this sequence, too.
    Sequence Fight(Ref<ExampleDummy> target) {
        const vec3 targetPosition = target->object->Position();
        const float seconds = glm::distance(targetPosition, object->Position()) / speed;
        figure->Play("Walk");
        Tween::Move(object, targetPosition, seconds);
        co_await Seconds(seconds);

        const ClipMoment moment = co_await figure->PlayToEvent("Attack");
        if (moment == ClipMoment::Event && target) {  // `target` is null if it was destroyed meanwhile
            target->health -= damage;
            ++life.strikes;
        }
        co_await figure->PlayToEnd();
        Pool::Return(object);
    }
    int Strikes() const { return life.strikes; }

    DESCRIBE(ExampleFighter, (), speed, damage)

private:
    /// All state that belongs to one life.
    struct Life {
        int strikes = 0;
    };
    Life life;
    Ref<AnimatedSprite> figure;
};
DESCRIBED_BEHAVIOUR(ExampleFighter);

// An enemy gets its abilities from its template, so a new ability needs no change in the enemy's class.
const char* const NETTLE_WOLF = R"(
<Object from="Prefabs/Wolf">
  <PassiveSkill_ExampleNettles sting="7"/>
  <ActiveSkill_ExampleHowl healing="10" initialCoolDownTime="1" skillTimeInterval="60" skillAnimName="Howl"/>
</Object>)";

/// Hurts each unit that hurts the enemy with this ability.
class PassiveSkill_ExampleNettles : public BaseAbility {
public:
    int sting = 0;

    void OnCreated() override { Enemy()->ReceivedDamageEventHandler.Add(this, &PassiveSkill_ExampleNettles::Sting); }

    DESCRIBE(PassiveSkill_ExampleNettles, (BaseAbility), sting)

private:
    void Sting(const DamageInfo& damage) {
        if (damage.attacker) damage.attacker->Get<PlayerController>()->DecrementHealth(sting);
    }
};
DESCRIBED_BEHAVIOUR(PassiveSkill_ExampleNettles);

/// A skill that an enemy sometimes uses instead of an attack. It heals the other members of the enemy's group.
class ActiveSkill_ExampleHowl : public TimedActiveSkill {
public:
    int healing = 0;

    EnemyActiveSkill Kind() const override { return EnemyActiveSkill::Buff; }
    void UseSkill(int /*damage*/) override {
        for (EnemyController* comrade : Enemy()->Comrades()) comrade->IncrementHealth(healing);
        RestartCooldown();
    }

    DESCRIBE(ActiveSkill_ExampleHowl, (TimedActiveSkill), healing)
};
DESCRIBED_BEHAVIOUR(ActiveSkill_ExampleHowl);

/// A fight in which wolves with these two abilities can be spawned.
class ExamplesFight : public Fight {
protected:
    void SetUp() override {
        content.Write("Prefabs/Nettle Wolf.xml", NETTLE_WOLF);
        Fight::SetUp();
    }
};

/// Copies the pictures of the knight and some of the interface into the folder. Returns the environment for a world
/// that uses them.
HostEnvironment CreateEnvironment(const ContentFolder& content) {
    for (const char* folder : {"Atlas/Common", "Collections"})
        std::filesystem::create_directories(content.path / folder);
    for (const char* file : {"Atlas/Common/AtlasCommon.json", "Atlas/Common/AtlasCommon.png",
                             "Collections/Knight_HD.json", "Collections/Knight_HD.png"})
        std::filesystem::copy(std::filesystem::path(CONTENT) / file, content.path / file);
    HostEnvironment environment;
    environment.contentFolder = content.path;
    environment.memoryInMegabytes = 1000;  // so little that the knight's pictures are shrunk when they are loaded
    return environment;
}
}  // namespace

TEST(ExamplesTest, AButtonOpensItsPanelAndACharacterWalksIn) {
    ContentFolder content;
    content.Write("Interface/Greeting.xml", GREETING);
    World world(CreateEnvironment(content));
    auto* root = Object::Create("Interface")->Add<UIRoot>();

    Object* greeting = Templates::Load("Interface/Greeting")->Copy(root->object);
    Object* visitor = greeting->Child("Visitor");
    world.Run(1);
    EXPECT_NEAR(visitor->LocalPosition().x, -300, 12) << "after half of the time, half of the way must be left";
    EXPECT_TRUE(visitor->Get<AnimatedSprite>()->IsPlaying("Walk"));

    Input::Press(root->Camera()->WorldToScreen(greeting->Child("Open")->Position()));
    world.Frames(3);
    Input::Release();
    world.Run(1.2f);
    EXPECT_TRUE(greeting->Child("Panel")->Active());
    EXPECT_EQ(visitor->LocalPosition().x, 0);
    EXPECT_TRUE(visitor->Get<AnimatedSprite>()->IsPlaying("Idle"));
    for (const Log::Line& line : Log::Lines()) ADD_FAILURE() << "unexpected line in the log: " << line.text;
}

TEST(ExamplesTest, AFighterWalksStrikesAtTheRightMomentAndReturnsToItsPool) {
    ContentFolder content;
    content.Write("Units/Fighter.xml", FIGHTER);
    World world(CreateEnvironment(content));
    auto* dummy = Object::Create("Dummy")->Add<ExampleDummy>();
    dummy->object->Position({100, 0, 0});

    // The fighter walks for 1 second. The clip of its attack reaches the hit 0.4 seconds later.
    auto* fighter = Pool::Take<ExampleFighter>("Units/Fighter", {0, 0, 0});
    fighter->Start(fighter->Fight(dummy));
    world.Run(1.3f);
    EXPECT_EQ(dummy->health, 30) << "the clip has not reached the hit yet";
    world.Run(0.2f);
    EXPECT_EQ(dummy->health, 20);
    EXPECT_EQ(ExampleFighter::fighters.Count(), 1u);
    world.Run(2);
    EXPECT_TRUE(ExampleFighter::fighters.Empty());

    EXPECT_EQ(Pool::Take<ExampleFighter>("Units/Fighter", {0, 0, 0}), fighter)
        << "the pool must return the same object for a new life";
    EXPECT_EQ(fighter->Strikes(), 0) << "the strikes of the last life must not count";
    fighter->Start(fighter->Fight(dummy));
    world.Run(1.3f);
    Pool::Return(fighter->object);
    world.Run(2);
    EXPECT_EQ(dummy->health, 20) << "the fighter returned to its pool before it could hit";
    for (const Log::Line& line : Log::Lines()) ADD_FAILURE() << "unexpected line in the log: " << line.text;
}

TEST_F(ExamplesFight, AnEnemyGetsItsAbilitiesFromItsTemplate) {
    FillPool("Nettle Wolf", 2);
    const Enemies wolves = Spawn(DescribeWolfPack(SpawnMode::Blockage, 2));
    EnemyController *wounded = wolves.front(), *comrade = wolves.back();
    wounded->DecrementHealth(30, SummonerController::summoner, /*isRangeAttack=*/false, /*effectName=*/"");
    EXPECT_EQ(DamageToSummoner(), 7) << "the nettles must sting the attacker";

    for (int i = 0; i < 200 && wounded->enemyDetail.health == 30; ++i) world->Run(0.1f);
    EXPECT_EQ(wounded->enemyDetail.health, 40) << "the howl of the other wolf must have healed this one";
    EXPECT_TRUE(comrade->IsBattling()) << "enemies use such a skill only while they fight";
}
