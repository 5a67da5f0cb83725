/*
 * Checks how an object from a pool lives, ends and lives again: Pool::Take hands out a copy of a
 * template, Pool::Return ends its life, and a later Take hands out the same object. The behaviours
 * append their callbacks to the shared `callLog`, which the tests compare and empty as they go, so
 * the order of the statements in a test matters. Time passes only when a test calls Frame or Run
 * on the fixture's world.
 */
#include "engine/scene/Pool.h"

#include <gtest/gtest.h>

#include "ContentFolder.h"
#include "engine/Engine.h"
#include "engine/World.h"
#include "engine/scene/Templates.h"

namespace {
std::string callLog;

/// An arrow from a pool. Records in `callLog` which of its functions are called.
class Arrow : public Behaviour {
public:
    int flights = 0;  // not set in `OnCreated`, so the arrow keeps the number when it is used again
    Lease<Arrow> ownLease;
    DESCRIBE(Arrow, (), flights, Fly)

    void OnCreated() override {
        callLog += "created ";
        // Taken anew in each life, because the lease of the last life ended when the arrow
        // returned to its pool.
        ownLease = Lease<Arrow>(this);
    }
    void OnEnabled() override { callLog += "enabled "; }
    void OnStarted() override { callLog += "started "; }
    void OnDisabled() override { callLog += "disabled "; }
    void OnDestroyed() override { callLog += "destroyed "; }
    // `flights` counts the starts, because it grows before the wait. "flown" is logged only if the
    // routine is still alive a second later.
    Sequence Fly() {
        ++flights;
        co_await Seconds(1);
        callLog += "flown ";
    }
};
DESCRIBED_BEHAVIOUR(Arrow);

/// Listens to events from its creation on, and starts a tween and a delayed call when it is disabled.
class Soldier : public Behaviour {
public:
    int heard = 0;  // how many events and delayed calls have arrived
    Event<> onHurt;
    inline static Event<> horn;
    DESCRIBE(Soldier, (), heard)

    void OnCreated() override {
        // `horn` is shared by all soldiers and outlives each of them. If the handler of the last
        // life were still there, a reused soldier would hear each event twice.
        horn.Add(this, &Soldier::Hear);
        onHurt.Add(this, &Soldier::Hear);
    }
    // Both end after 0.1 seconds, well within the half second that the test runs after the reuse.
    // If they survived, x would become 99 and `heard` would grow.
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
    // Differs from the arrow's "destroyed", so the log shows which of the two was destroyed first.
    void OnDestroyed() override { callLog += "rootDestroyed "; }
};
DESCRIBED_BEHAVIOUR(Shy);

class PoolTest : public testing::Test {
protected:
    static HostEnvironment CreateEnvironment(const ContentFolder& folder) {
        // A reused arrow must be back at 1 2 3 if Take is given no position.
        folder.Write("Arrow.xml", R"(<Object position="1 2 3"><Object name="Tip"><Arrow/></Object></Object>)");
        folder.Write("Shy.xml", R"(<Object><Shy/><Object name="Tip"><Arrow/></Object></Object>)");
        folder.Write("Soldier.xml", R"(<Object><Object name="Body"><Soldier/></Object></Object>)");
        HostEnvironment environment;
        environment.contentFolder = folder.path;
        return environment;
    }
    // GoogleTest calls this after the members are constructed, so each test begins with an empty
    // log, whatever came before.
    void SetUp() override { callLog.clear(); }
    /// Returns the arrow of an object that was made from "Arrow" or "Shy".
    static Arrow* ArrowOf(const Object* pooledObject) { return pooledObject->Child("Tip")->Get<Arrow>(); }

    // Must be declared before `world`: members are initialised in this order, and
    // CreateEnvironment writes the templates into the folder.
    ContentFolder folder;
    World world{CreateEnvironment(folder)};
};
}  // namespace

TEST_F(PoolTest, AReusedObjectStartsANewLife) {
    Object* parent = Object::Create("Target");
    Object* object = Pool::Take("Arrow", {5, 0, 0});
    object->Parent(parent);
    Arrow* arrow = ArrowOf(object);
    // The flight takes one second and only one frame passes, so the arrow is still flying when it
    // returns to the pool.
    arrow->Start(arrow->Fly());
    world.Frame();
    // std::exchange empties the log while reading it, so the next check sees only newer calls.
    EXPECT_EQ(std::exchange(callLog, ""), "created enabled started ");

    Pool::Return(object);
    Pool::Return(object);
    EXPECT_EQ(std::exchange(callLog, ""), "disabled destroyed ") << "both calls come inside Return, and only once";
    EXPECT_TRUE(parent->Children().empty());
    object->Active(true);
    EXPECT_EQ(callLog, "") << "an object in the pool cannot be activated";
    // Longer than the flight. Had it gone on in the pool, the next log would begin with "flown".
    world.Run(1.5f);

    EXPECT_EQ(Pool::Take("Arrow"), object);
    // There is no "started" yet, because that call waits for the next frame.
    EXPECT_EQ(std::exchange(callLog, ""), "created enabled ");
    EXPECT_EQ(object->Position(), vec3(1, 2, 3)) << "the object must be at the template's position";
    EXPECT_EQ(arrow->flights, 1) << "members that OnCreated does not set keep their values";
    EXPECT_NE(Pool::Take("Arrow"), object) << "the first object is in use";

    Pool::SkipOnDestroyedWhenReturned(arrow->object);
    Pool::Return(object);
    callLog.clear();
    object->Destroy();
    EXPECT_NE(Pool::Take("Arrow"), object) << "an object that is being destroyed must not be reused";
    callLog.clear();
    world.Frame();
    EXPECT_EQ(callLog, "started started destroyed ")
        << "the two new arrows start, and OnDestroyed, which was skipped when the object returned, is called now";
    EXPECT_EQ(Pool::Take("Nothing"), nullptr);
}

TEST_F(PoolTest, ALeaseAndADelayedCallEndWhenTheirObjectIsReused) {
    Object* object = Pool::Take("Arrow");
    EXPECT_EQ(ArrowOf(object)->ownLease.Get(), ArrowOf(object)) << "a lease can be taken in OnCreated";
    // Counts the delayed calls that find the lease valid. The lambda holds a lease on the arrow's
    // first life.
    int validLeaseCount = 0;
    const auto countIfLeaseIsValid = [&validLeaseCount, lease = Lease<Arrow>(ArrowOf(object))] {
        validLeaseCount += lease ? 1 : 0;
    };
    auto* callOwner = Object::Create("Battle")->Add<Arrow>();  // from no pool, so its delayed calls are made
    callOwner->CallLater(countIfLeaseIsValid, 0.1f);
    world.Run(0.2f);
    EXPECT_EQ(validLeaseCount, 1);

    callOwner->CallLater(countIfLeaseIsValid, 0.1f);
    ArrowOf(object)->CallLater(&Arrow::Fly, 0.1f);
    Pool::Return(object);
    // The arrow has the same address as before, so a plain pointer could not tell its two lives
    // apart. The lease must.
    ASSERT_EQ(Pool::Take("Arrow"), object);
    world.Run(0.2f);
    // The owner of this call is in no pool, so the call is made, but it finds the lease ended and
    // adds 0.
    EXPECT_EQ(validLeaseCount, 1) << "the lease ends when the arrow returns to its pool";
    EXPECT_EQ(ArrowOf(object)->flights, 0) << "a delayed call ends when its object returns to the pool";

    const Lease<Arrow> unpooledArrow(Object::Create("Other")->Add<Arrow>());
    unpooledArrow->object->Parent(object);
    EXPECT_TRUE(unpooledArrow) << "a new parent from a pool must not end the lease";
}

TEST_F(PoolTest, ANewLifeInheritsNothingFromTheLastOne) {
    auto* soldier = Pool::Take<Soldier>("Soldier", {1, 0, 0});
    Object* soldierRoot = soldier->object->Parent();
    auto* stuckArrow = Pool::Take<Arrow>("Arrow");
    const Lease<Arrow> arrowLease(stuckArrow);
    Object* arrowRoot = stuckArrow->object->Parent();
    // The arrow now hangs below the soldier, so returning the soldier's root reaches an object of
    // another pool.
    arrowRoot->Parent(soldier->object);
    Tween::MoveLocalX(soldierRoot, 50, 1);
    Tween::MoveLocalX(soldier->object, 50, 1);
    world.Frame();

    Pool::Return(soldierRoot);  // the soldier starts another tween and a delayed call
    EXPECT_FALSE(arrowLease) << "the arrow must have returned to its pool, too";
    Tween::MoveLocalX(soldierRoot, 70, 1);  // like a caller that does not know that the object has returned

    ASSERT_EQ(Pool::Take<Soldier>("Soldier", {2, 0, 0}), soldier);
    EXPECT_TRUE(soldier->object->Children().empty());
    const float startX = soldier->object->LocalPosition().x;
    // OnCreated does not reset this member, so the count of the last life would spoil the checks.
    soldier->heard = 0;
    world.Run(0.5f);
    EXPECT_EQ(soldierRoot->Position(), vec3(2, 0, 0)) << "all tweens from before the reuse must have ended";
    EXPECT_EQ(soldier->object->LocalPosition().x, startX);
    EXPECT_EQ(soldier->heard, 0) << "the delayed call from before the reuse must not run";
    Soldier::horn();
    soldier->onHurt();
    // One call comes from `horn` and one from `onHurt`. If the handlers were there twice, the
    // count would be 4.
    EXPECT_EQ(soldier->heard, 2) << "OnCreated adds the handlers each time, but they must be there only once";
    EXPECT_EQ(Pool::Take<Arrow>("Arrow"), stuckArrow);

    Log::Quiet(true);
    EXPECT_EQ(Pool::Take<Shy>("Arrow"), nullptr);
    EXPECT_TRUE(Log::Has("\"Arrow\" was taken from its pool for a behaviour that it does not have"));
}

TEST_F(PoolTest, OnDisabledMayReturnItsOwnObject) {
    Object* parent = Object::Create("Target");
    Object* object = Pool::Take("Shy");  // a Shy, and an Arrow on a child of its object
    object->Parent(parent);
    callLog.clear();
    // This disables the Shy, which returns the whole object while its behaviours are still being
    // disabled.
    parent->Active(false);
    EXPECT_EQ(std::exchange(callLog, ""), "disabled rootDestroyed destroyed ")
        << "all behaviours are disabled before the first is destroyed";
    ASSERT_EQ(Pool::Take("Shy"), object);
    EXPECT_EQ(std::exchange(callLog, ""), "created enabled ");
    // Destroying the Shy disables it first, and its OnDisabled then returns the object. So two
    // paths lead to the same OnDestroyed.
    object->Get<Shy>()->Destroy();
    world.Frame();
    EXPECT_EQ(callLog, "started disabled rootDestroyed destroyed ") << "OnDestroyed must be called only once";
}

TEST_F(PoolTest, ChildrenCanBeReturnedWhileTheyAreIterated) {
    Object* parent = Object::Create("Target");
    for (int i = 0; i < 4; ++i) Pool::Take("Arrow")->Parent(parent);
    // Each Return removes a child from the list being walked. A loop by index over the live list
    // would skip every second arrow and leave two of the four.
    for (Object* arrow : parent->Children()) Pool::Return(arrow);
    EXPECT_TRUE(parent->Children().empty());
}

TEST_F(PoolTest, ACopyThatReturnsAfterItsOriginalIsGoneIsDestroyed) {
    Object* original = Object::Create("Original");
    original->Add<Arrow>();
    Ref<Object> usedCopy = Pool::Take(original);
    Ref<Object> returnedCopy = Pool::Take(original);
    Pool::Return(returnedCopy);
    original->Destroy();
    // The original is destroyed in this frame, while one copy is in the pool and the other is
    // still in use.
    world.Frame();
    Pool::Return(usedCopy);
    world.Frame();
    EXPECT_FALSE(usedCopy) << "the copy could never be used again";
}
