#include "engine/scene/Pool.h"

#include <gtest/gtest.h>

#include "ContentFolder.h"
#include "engine/Engine.h"
#include "engine/World.h"
#include "engine/scene/Templates.h"

namespace {
std::string diary;

/// A shot that is used again and again.
class Arrow : public Behaviour {
public:
    int flights = 0;
    Lease<Arrow> own;
    DESCRIBE(Arrow, (), flights, Fly)

    void OnCreated() override {
        diary += "created ";
        own = Lease<Arrow>(this);
    }
    void OnEnabled() override { diary += "enabled "; }
    void OnStarted() override { diary += "started "; }
    void OnDisabled() override { diary += "disabled "; }
    void OnDestroyed() override { diary += "destroyed "; }
    Sequence Fly() {
        ++flights;
        co_await Seconds(1);
        diary += "flown ";
    }
};
DESCRIBED_BEHAVIOUR(Arrow);

/// Goes back to its pool as soon as it is switched off.
class Shy : public Behaviour {
public:
    DESCRIBE(Shy, ())
    void OnDisabled() override { Pool::Return(object); }
    void OnDestroyed() override { diary += "gone "; }
};
DESCRIBED_BEHAVIOUR(Shy);

class PoolTest : public testing::Test {
protected:
    static Surroundings Around(const ContentFolder& folder) {
        folder.Write("Arrow.xml", R"(<Object position="1 2 3"><Object name="Tip"><Arrow/></Object></Object>)");
        folder.Write("Shy.xml", R"(<Object><Shy/><Object name="Tip"><Arrow/></Object></Object>)");
        Surroundings around;
        around.content = folder.path;
        return around;
    }
    void SetUp() override { diary.clear(); }
    static Arrow* Tip(const Object* arrow) { return arrow->Child("Tip")->Get<Arrow>(); }

    ContentFolder folder;
    World world{Around(folder)};
};
}  // namespace

TEST_F(PoolTest, WhatIsTakenAgainLivesAnew) {
    Object* target = Object::Create("Target");
    Object* object = Pool::Take("Arrow", {5, 0, 0});
    object->Parent(target);
    Arrow* arrow = Tip(object);
    arrow->Start(arrow->Fly());
    world.Frame();
    EXPECT_EQ(std::exchange(diary, ""), "created enabled started ");

    Pool::Return(object);
    Pool::Return(object);
    EXPECT_EQ(std::exchange(diary, ""), "disabled destroyed ") << "inside the call, and once";
    EXPECT_TRUE(target->Children().empty());
    object->Active(true);
    EXPECT_EQ(diary, "") << "nobody can switch on what rests";
    world.Run(1.5f);

    EXPECT_EQ(Pool::Take("Arrow"), object);
    EXPECT_EQ(std::exchange(diary, ""), "created enabled ");
    EXPECT_EQ(object->Position(), vec3(1, 2, 3)) << "at the template's own place";
    EXPECT_EQ(arrow->flights, 1) << "what no step sets keeps its value";
    EXPECT_NE(Pool::Take("Arrow"), object) << "it is out";

    Pool::ExceptOnDestroy(arrow->object);
    Pool::Return(object);
    diary.clear();
    object->Destroy();
    EXPECT_NE(Pool::Take("Arrow"), object) << "nobody gets what is about to go";
    diary.clear();
    world.Frame();
    EXPECT_EQ(diary, "started started destroyed ") << "it had been spared this until now";
    EXPECT_EQ(Pool::Take("Nothing"), nullptr);
}

TEST_F(PoolTest, ALateCallSeesThatItsObjectHasBeenHandedOutAgain) {
    Object* object = Pool::Take("Arrow");
    EXPECT_EQ(Tip(object)->own.Get(), Tip(object)) << "a lease may be taken in the creation step";
    int landed = 0;
    const auto land = [&landed, lease = Lease<Arrow>(Tip(object))] { landed += lease ? 1 : 0; };
    Tween::Later(nullptr, 0.1f, land);
    world.Run(0.2f);
    EXPECT_EQ(landed, 1);

    Tween::Later(nullptr, 0.1f, land);
    Tip(object)->CallLater("Fly", 0.1f);
    Pool::Return(object);
    ASSERT_EQ(Pool::Take("Arrow"), object);
    world.Run(0.2f);
    EXPECT_EQ(landed, 1) << "this is another flight";
    EXPECT_EQ(Tip(object)->flights, 0) << "a call by name belongs to the flight in which it was made";

    const Lease<Arrow> other(Object::Create("Other")->Add<Arrow>());
    other->object->Parent(object);
    EXPECT_TRUE(other) << "to hang below a pooled object changes nothing";
}

TEST_F(PoolTest, ADisableStepMayReturnItsOwnObject) {
    Object* target = Object::Create("Target");
    Object* object = Pool::Take("Shy");
    object->Parent(target);
    diary.clear();
    target->Active(false);
    EXPECT_EQ(std::exchange(diary, ""), "disabled gone destroyed ") << "first everybody is off";
    ASSERT_EQ(Pool::Take("Shy"), object);
    EXPECT_EQ(std::exchange(diary, ""), "created enabled ");
    object->Get<Shy>()->Destroy();
    world.Frame();
    EXPECT_EQ(diary, "started disabled gone destroyed ") << "and nobody goes twice";
}

TEST_F(PoolTest, AWalkOverChildrenMayReturnThem) {
    Object* target = Object::Create("Target");
    for (int i = 0; i < 4; ++i) Pool::Take("Arrow")->Parent(target);
    for (Object* arrow : target->Children()) Pool::Return(arrow);
    EXPECT_TRUE(target->Children().empty());
}

TEST_F(PoolTest, CopiesDoNotOutliveWhatTheyWereCopiedFrom) {
    Object* original = Object::Create("Original");
    original->Add<Arrow>();
    Ref<Object> out = Pool::Take(original);
    Ref<Object> resting = Pool::Take(original);
    Pool::Return(resting);
    original->Destroy();
    world.Frame();
    Pool::Return(out);
    world.Frame();
    EXPECT_FALSE(out) << "nobody could ever take it again";
}
