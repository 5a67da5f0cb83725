#include "engine/scene/Pool.h"

#include <gtest/gtest.h>

#include "ContentFolder.h"
#include "engine/Engine.h"
#include "engine/World.h"
#include "engine/scene/Templates.h"

namespace {
std::string diary;

/// A shot from a pool, which records its calls.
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

/// Listens to events from its creation on, and starts a tween and a late call when it is disabled.
class Soldier : public Behaviour {
public:
    int heard = 0;
    Event<> onHurt;
    inline static Event<> horn;
    DESCRIBE(Soldier, (), heard)

    void OnCreated() override {
        horn.Add(this, &Soldier::Hear);
        onHurt.Add(this, &Soldier::Hear);
    }
    void OnDisabled() override {
        Tween::MoveLocalX(object, 99, 0.1f);
        CallLater(&Soldier::Hear, 0.1f);
    }
    void Hear() { ++heard; }
};
DESCRIBED_BEHAVIOUR(Soldier);

/// Returns to its pool as soon as it is disabled.
class Shy : public Behaviour {
public:
    DESCRIBE(Shy, ())
    void OnDisabled() override { Pool::Return(object); }
    void OnDestroyed() override { diary += "gone "; }
};
DESCRIBED_BEHAVIOUR(Shy);

class PoolTest : public testing::Test {
protected:
    static HostEnvironment Around(const ContentFolder& folder) {
        folder.Write("Arrow.xml", R"(<Object position="1 2 3"><Object name="Tip"><Arrow/></Object></Object>)");
        folder.Write("Shy.xml", R"(<Object><Shy/><Object name="Tip"><Arrow/></Object></Object>)");
        folder.Write("Soldier.xml", R"(<Object><Object name="Body"><Soldier/></Object></Object>)");
        HostEnvironment around;
        around.contentFolder = folder.path;
        return around;
    }
    void SetUp() override { diary.clear(); }
    static Arrow* Tip(const Object* arrow) { return arrow->Child("Tip")->Get<Arrow>(); }

    ContentFolder folder;
    World world{Around(folder)};
};
}  // namespace

TEST_F(PoolTest, AReusedObjectStartsANewLife) {
    Object* target = Object::Create("Target");
    Object* object = Pool::Take("Arrow", {5, 0, 0});
    object->Parent(target);
    Arrow* arrow = Tip(object);
    arrow->Start(arrow->Fly());
    world.Frame();
    EXPECT_EQ(std::exchange(diary, ""), "created enabled started ");

    Pool::Return(object);
    Pool::Return(object);
    EXPECT_EQ(std::exchange(diary, ""), "disabled destroyed ") << "both calls come inside Return, and only once";
    EXPECT_TRUE(target->Children().empty());
    object->Active(true);
    EXPECT_EQ(diary, "") << "an object in the pool cannot be activated";
    world.Run(1.5f);

    EXPECT_EQ(Pool::Take("Arrow"), object);
    EXPECT_EQ(std::exchange(diary, ""), "created enabled ");
    EXPECT_EQ(object->Position(), vec3(1, 2, 3)) << "the object must be at the template's position";
    EXPECT_EQ(arrow->flights, 1) << "members that no call sets keep their values";
    EXPECT_NE(Pool::Take("Arrow"), object) << "the first object is in use";

    Pool::SkipOnDestroyedWhenReturned(arrow->object);
    Pool::Return(object);
    diary.clear();
    object->Destroy();
    EXPECT_NE(Pool::Take("Arrow"), object) << "an object that is being destroyed must not be reused";
    diary.clear();
    world.Frame();
    EXPECT_EQ(diary, "started started destroyed ") << "OnDestroyed was not called when the object returned to its pool";
    EXPECT_EQ(Pool::Take("Nothing"), nullptr);
}

TEST_F(PoolTest, ALeaseAndALateCallEndWhenTheirObjectIsReused) {
    Object* object = Pool::Take("Arrow");
    EXPECT_EQ(Tip(object)->own.Get(), Tip(object)) << "a lease can be taken in OnCreated";
    int landed = 0;
    const auto land = [&landed, lease = Lease<Arrow>(Tip(object))] { landed += lease ? 1 : 0; };
    auto* battle = Object::Create("Battle")->Add<Arrow>();
    battle->CallLater(land, 0.1f);
    world.Run(0.2f);
    EXPECT_EQ(landed, 1);

    battle->CallLater(land, 0.1f);
    Tip(object)->CallLater(&Arrow::Fly, 0.1f);
    Pool::Return(object);
    ASSERT_EQ(Pool::Take("Arrow"), object);
    world.Run(0.2f);
    EXPECT_EQ(landed, 1) << "the arrow has a new life";
    EXPECT_EQ(Tip(object)->flights, 0) << "a late call ends with the life in which it was made";

    const Lease<Arrow> other(Object::Create("Other")->Add<Arrow>());
    other->object->Parent(object);
    EXPECT_TRUE(other) << "a new parent from a pool must not end the lease";
}

TEST_F(PoolTest, ANewLifeInheritsNothingFromTheLastOne) {
    auto* soldier = Pool::Take<Soldier>("Soldier", {1, 0, 0});
    Object* whole = soldier->object->Parent();
    auto* wound = Pool::Take<Arrow>("Arrow");
    const Lease<Arrow> lease(wound);
    wound->object->Parent()->Parent(soldier->object);
    Tween::MoveLocalX(whole, 50, 1);
    Tween::MoveLocalX(soldier->object, 50, 1);
    world.Frame();

    Pool::Return(whole);
    EXPECT_FALSE(lease) << "the arrow must have returned to its pool, too";
    Tween::MoveLocalX(whole, 70, 1);  // as by a caller that does not know that the object has returned
    ASSERT_EQ(Pool::Take<Soldier>("Soldier", {2, 0, 0}), soldier);
    EXPECT_TRUE(soldier->object->Children().empty());
    const float place = soldier->object->LocalPosition().x;
    soldier->heard = 0;
    world.Run(0.5f);
    EXPECT_EQ(whole->Position(), vec3(2, 0, 0));
    EXPECT_EQ(soldier->object->LocalPosition().x, place);
    EXPECT_EQ(soldier->heard, 0) << "the late call of the last life must not come";
    Soldier::horn();
    soldier->onHurt();
    EXPECT_EQ(soldier->heard, 2) << "the handlers were added in each life, but must be there only once";
    EXPECT_EQ(Pool::Take<Arrow>("Arrow"), wound);

    Log::Quiet(true);
    EXPECT_EQ(Pool::Take<Shy>("Arrow"), nullptr);
    EXPECT_TRUE(Log::Has("\"Arrow\" has no such behaviour"));
}

TEST_F(PoolTest, OnDisabledMayReturnItsOwnObject) {
    Object* target = Object::Create("Target");
    Object* object = Pool::Take("Shy");
    object->Parent(target);
    diary.clear();
    target->Active(false);
    EXPECT_EQ(std::exchange(diary, ""), "disabled gone destroyed ")
        << "all behaviours are disabled before the first is destroyed";
    ASSERT_EQ(Pool::Take("Shy"), object);
    EXPECT_EQ(std::exchange(diary, ""), "created enabled ");
    object->Get<Shy>()->Destroy();
    world.Frame();
    EXPECT_EQ(diary, "started disabled gone destroyed ") << "OnDestroyed must be called only once";
}

TEST_F(PoolTest, ChildrenCanBeReturnedWhileTheyAreIterated) {
    Object* target = Object::Create("Target");
    for (int i = 0; i < 4; ++i) Pool::Take("Arrow")->Parent(target);
    for (Object* arrow : target->Children()) Pool::Return(arrow);
    EXPECT_TRUE(target->Children().empty());
}

TEST_F(PoolTest, PooledCopiesAreDestroyedWithTheirOriginal) {
    Object* original = Object::Create("Original");
    original->Add<Arrow>();
    Ref<Object> out = Pool::Take(original);
    Ref<Object> resting = Pool::Take(original);
    Pool::Return(resting);
    original->Destroy();
    world.Frame();
    Pool::Return(out);
    world.Frame();
    EXPECT_FALSE(out) << "the copy could never be used again";
}
