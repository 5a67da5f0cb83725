/*
 * Builds small trees of objects in a fresh world for each test, steps that world by hand with
 * Frame, and compares what the behaviours noticed with the expected order. Helper behaviours leave
 * their traces in the shared callLog or in a sum of received values. TakeCallLog empties the log,
 * so a comparison covers only the calls since the log was last taken. Enabling and disabling are
 * expected to take effect at once, while starting and deletion wait for a frame, so the place of
 * each Frame call is part of what a test checks. The last four tests run no frames and look at
 * transforms, rotation helpers and searches.
 */
#include <gtest/gtest.h>

#include "engine/Engine.h"
#include "engine/World.h"

// Objects and their behaviours: when each function of a behaviour runs, events, lists of objects, positions, searches.

namespace {
// Lives outside the fixture because behaviours, including those defined inside single tests, write
// to it and have no access to the test object. It outlasts a test, so SetUp must clear it.
std::vector<std::string> callLog;
using CallLog = std::vector<std::string>;

/// Records every call that it gets.
class CallRecorder : public Behaviour {
public:
    void OnCreated() override { Record("created"); }
    void OnEnabled() override { Record("enabled"); }
    void OnStarted() override { Record("started"); }
    void OnFrame() override { Record("frame"); }
    void OnDisabled() override { Record("disabled"); }
    void OnDestroyed() override { Record("destroyed"); }

private:
    // The object's name comes first, so that one log can show the order of calls across several
    // recorders, as in "A disabled", "B disabled".
    void Record(const char* call) { callLog.push_back(object->name + " " + call); }
};

/// Activates its object again whenever it is deactivated.
class Reactivator : public Behaviour {
public:
    // Runs while the deactivation is still in progress, so the activation is nested inside the
    // outer Active(false).
    void OnDisabled() override { object->Active(true); }
    // Each activation starts a sequence. It waits far longer than its test lasts, so if it is no
    // longer running, something has stopped it.
    void OnEnabled() override { Start(WaitNineSeconds()); }
    Sequence WaitNineSeconds() { co_await Seconds(9); }
};

/// Adds up the values of the events that it receives.
class Listener : public Behaviour {
public:
    // Not owned. The test must set this and listenerToRemove before SwitchHandlers runs, and the
    // event must still exist at that moment.
    Event<int>* event = nullptr;
    Ref<Listener> listenerToRemove;
    int receivedSum = 0;

    void Receive(int amount) { receivedSum += amount; }
    /// Replaces this handler by `Receive`, and removes the handler of `listenerToRemove`.
    void SwitchHandlers(int) {
        // All three changes happen while the event is calling this very handler, so they alter the
        // list of handlers in the middle of its own loop.
        event->Remove(this, &Listener::SwitchHandlers);
        event->Remove(listenerToRemove.Get(), &Listener::Receive);
        event->Add(this, &Listener::Receive);
    }
};

class SceneTest : public testing::Test {
protected:
    // GoogleTest creates a new fixture for each test, so each test gets its own world, which
    // exists before SetUp and the test body run.
    World world;
    void SetUp() override { callLog.clear(); }
    /// Returns the recorded calls and forgets them.
    CallLog TakeCallLog() { return std::exchange(callLog, {}); }
};
}  // namespace

TEST_F(SceneTest, ABehaviourIsCreatedEnabledAndStartedBeforeItsFirstFrame) {
    Object* object = Object::Create("A");
    auto* recorder = object->Add<CallRecorder>();
    EXPECT_EQ(TakeCallLog(), (CallLog{"A created", "A enabled"}));
    world.Frame();
    EXPECT_EQ(TakeCallLog(), (CallLog{"A started", "A frame"}));

    // Disabling twice must report only one "disabled", and the frame that follows must add
    // nothing.
    recorder->Enabled(false);
    recorder->Enabled(false);
    world.Frame();
    EXPECT_EQ(TakeCallLog(), CallLog{"A disabled"});

    // The behaviour is already disabled here, so deactivating its object must not report
    // "disabled" again. OnEnabled needs both the behaviour enabled and the object active, and
    // comes only when the second condition is met.
    object->Active(false);
    recorder->Enabled(true);
    EXPECT_EQ(TakeCallLog(), CallLog{}) << "the object is still inactive";
    object->Active(true);
    EXPECT_EQ(TakeCallLog(), CallLog{"A enabled"});
}

TEST_F(SceneTest, AnInactiveBehaviourIsStartedWhenItIsActivated) {
    Object* parent = Object::Create("P");
    parent->Active(false);
    Object::Create("A", parent)->Add<CallRecorder>();
    // Frames pass on purpose: below an inactive parent, a behaviour gets OnCreated but neither
    // OnEnabled nor OnStarted, however long it waits.
    world.Frames(2);
    EXPECT_EQ(TakeCallLog(), CallLog{"A created"});
    parent->Active(true);
    world.Frame();
    EXPECT_EQ(TakeCallLog(), (CallLog{"A enabled", "A started", "A frame"}));
}

TEST_F(SceneTest, ABehaviourEnabledDuringOnFrameRunsInTheNextFrame) {
    class Enabler : public Behaviour {
    public:
        Ref<Behaviour> disabledBehaviour;
        void OnFrame() override { disabledBehaviour->Enabled(true); }
    };
    // The enabler is created before the recorder. Even so, the recorder must not get its turn in
    // the frame in which it is enabled.
    auto* enabler = Object::Create("S")->Add<Enabler>();
    auto* recorder = Object::Create("A")->Add<CallRecorder>();
    recorder->Enabled(false);
    enabler->disabledBehaviour = recorder;
    world.Frame();
    // The first three calls stem from the preparation above. Only the last "A enabled" happens
    // during the frame, without "A started" or "A frame" after it.
    EXPECT_EQ(TakeCallLog(), (CallLog{"A created", "A enabled", "A disabled", "A enabled"}));
    world.Frame();
    EXPECT_EQ(TakeCallLog(), (CallLog{"A started", "A frame"}));
}

TEST_F(SceneTest, DestroyedObjectsStayUntilTheEndOfTheFrameAndThenReadAsNull) {
    Object* parent = Object::Create("P");
    // A Ref is needed here instead of a plain pointer, because the test still looks at the
    // behaviours after their deletion.
    Ref<CallRecorder> firstChild = Object::Create("A", parent)->Add<CallRecorder>();
    Ref<CallRecorder> secondChild = Object::Create("B", parent)->Add<CallRecorder>();
    world.Frame();
    TakeCallLog();

    // This loop goes over the parent's own list of children, so Destroy must not take them out of
    // it immediately.
    for (Object* child : parent->Children()) child->Destroy();
    parent->Destroy();
    // The children are now marked by their own Destroy and through their parent, which is itself
    // destroyed twice. Each recorder must still report "disabled" and "destroyed" only once.
    parent->Destroy();
    EXPECT_TRUE(firstChild && secondChild);
    world.Frame();
    // Both children still get their last frame. After that, all are disabled before the first is
    // destroyed, so OnDisabled can still rely on the others.
    EXPECT_EQ(TakeCallLog(), (CallLog{"A frame", "B frame", "A disabled", "B disabled", "A destroyed", "B destroyed"}));
    EXPECT_TRUE(firstChild == nullptr && secondChild == nullptr);
    EXPECT_THROW(firstChild->Enabled(), NullRefError);
}

TEST_F(SceneTest, OnDestroyedFindsTheWholeTreeAndMayDestroyOthers) {
    class Destroyer : public Behaviour {
    public:
        Ref<Destroyer> child;
        Ref<Destroyer> secondBehaviour;  // on the same object
        Ref<Destroyer> neighbour;        // on an object elsewhere
        void OnDisabled() override {
            // Destroys a behaviour that is already going away with its object. It must still get
            // exactly one OnDestroyed.
            if (secondBehaviour) secondBehaviour->Destroy();
        }
        void OnDestroyed() override {
            callLog.push_back(object->name + (child ? " sees its child" : ""));
            if (child) child->object->Destroy();
            if (neighbour) neighbour->object->Destroy();
            if (neighbour) neighbour->object->Parent(object);  // below an object that is about to be deleted
        }
    };
    auto* parent = Object::Create("P")->Add<Destroyer>();
    parent->child = Object::Create("C", parent->object)->Add<Destroyer>();
    parent->secondBehaviour = parent->object->Add<Destroyer>();
    parent->neighbour = Object::Create("N")->Add<Destroyer>();
    const Ref<Object> destroyedLast = Object::Create("L");
    parent->child->neighbour = destroyedLast->Add<Destroyer>();
    world.Frame();

    parent->object->Destroy();
    world.Frame();
    // "P" appears twice because it has two behaviours, and only the first one has a child. N is
    // destroyed by P, and L by C, during OnDestroyed, yet both must be gone within this same
    // frame. The order is the one in which the behaviours were added.
    EXPECT_EQ(TakeCallLog(), (CallLog{"P sees its child", "C", "P", "N", "L"}));
    EXPECT_FALSE(destroyedLast);
    EXPECT_TRUE(Scene::Roots().empty() && Scene::Behaviours().empty());
}

TEST_F(SceneTest, TheWholeTreeIsActivatedBeforeTheFirstOnEnabled) {
    class ChildFinder : public Behaviour {
    public:
        void OnEnabled() override { callLog.push_back(Scene::Find("Child") ? "sees" : "misses"); }
        void OnDisabled() override { callLog.push_back(Scene::Find("Child") ? "sees" : "misses"); }
    };
    Object* parent = Object::Create("P");
    Object::Create("Child", parent);
    parent->Add<ChildFinder>();
    parent->Active(false);
    parent->Active(true);
    // The first "sees" comes from Add, since the object is active and already has its child.
    // Scene::Find skips inactive objects, so "misses" shows that the whole tree was switched off
    // before OnDisabled ran.
    EXPECT_EQ(TakeCallLog(), (CallLog{"sees", "misses", "sees"}))
        << "OnEnabled must find the child, OnDisabled must not";
}

TEST_F(SceneTest, ReactivatingInOnDisabledKeepsTheSequencesStartedSince) {
    Object* object = Object::Create("A");
    auto* reactivator = object->Add<Reactivator>();
    auto* childRecorder = Object::Create("B", object)->Add<CallRecorder>();
    // OnDisabled of the reactivator turns the object on again within this call. When the outer
    // deactivation continues, it must neither stop the new sequence nor disable the child.
    object->Active(false);
    EXPECT_TRUE(object->Active() && reactivator->IsOn() && childRecorder->IsOn());
    EXPECT_TRUE(reactivator->IsRunning(&Reactivator::WaitNineSeconds));
    EXPECT_EQ(TakeCallLog(), (CallLog{"B created", "B enabled"}))
        << "the child is active again before it notices anything";
}

TEST_F(SceneTest, ABehaviourCanBeDestroyedAloneAndAnErrorEndsOnlyItsOwnCall) {
    class ThrowingBehaviour : public Behaviour {
    public:
        void OnFrame() override { throw std::runtime_error("no luck"); }
    };
    Log::Quiet(true);
    Object* object = Object::Create("A");
    Ref<ThrowingBehaviour> throwing = object->Add<ThrowingBehaviour>();
    // Added after the throwing behaviour on the same object, so its "frame" shows that the error
    // did not end the rest of the frame.
    auto* recorder = object->Add<CallRecorder>();
    world.Frame();
    EXPECT_TRUE(Log::Has("OnFrame of \"A\" failed: no luck"));
    EXPECT_EQ(TakeCallLog().back(), "A frame");
    throwing->Destroy();
    world.Frame();
    EXPECT_TRUE(!throwing && object->Behaviours() == std::vector<Behaviour*>{recorder});
}

TEST_F(SceneTest, HandlersCanBeAddedRemovedAndDestroyedWhileAnEventFires) {
    Event<int> event;
    Listener* listeners[4];
    // The reference to the pointer is needed to fill the array. A plain auto* would only change a
    // copy.
    for (auto*& listener : listeners) listener = Object::Create("L")->Add<Listener>();
    auto [first, switching, removed, last] = listeners;
    switching->event = &event;
    switching->listenerToRemove = removed;
    event.Add(first, &Listener::Receive);
    event.Add(first, &Listener::Receive);
    event.Add(switching, &Listener::SwitchHandlers);
    event.Add(removed, &Listener::Receive);
    event.Add(last, &Listener::Receive);
    event.Remove(removed, &Listener::SwitchHandlers);  // was never added
    EXPECT_THROW(event.Add(Ref<Listener>().Get(), &Listener::Receive), NullRefError);

    event(1);
    EXPECT_EQ(first->receivedSum, 2) << "a handler that was added twice is called twice";
    EXPECT_EQ(switching->receivedSum, 0) << "a handler that was added meanwhile is called next time";
    EXPECT_EQ(removed->receivedSum, 0) << "a handler that was removed meanwhile is not called";
    EXPECT_EQ(last->receivedSum, 1);

    event.Remove(first, &Listener::Receive);  // removes one of its two handlers
    last->object->Destroy();
    // Fires between Destroy and the actual deletion. The value 0 leaves all sums unchanged,
    // whether or not the destroyed listener is still called.
    event(0);
    world.Frame();

    int subscribedSum = 0;
    {
        // The handler lasts only as long as the Subscription, so it gets the 10 but not the 100
        // that is fired after the block.
        Subscription subscription = event.Listen([&](int amount) { subscribedSum += amount; });
        event(10);
    }
    event(100);
    // The first listener has 2 from its two handlers, then 0, 10 and 100 through the remaining
    // one. The switching listener missed the first event, so it has 110.
    EXPECT_EQ(first->receivedSum, 112);
    EXPECT_EQ(switching->receivedSum, 110);
    EXPECT_EQ(subscribedSum, 10);
}

TEST_F(SceneTest, AFailingHandlerIsLoggedWithItsObjectAndTheOthersAreCalled) {
    class FailingListener : public Behaviour {
    public:
        void Receive(int) { throw std::runtime_error("no ears"); }
    };
    Log::Quiet(true);
    Event<int> event;
    auto* failingListener = Object::Create("Deaf")->Add<FailingListener>();
    auto* otherListener = Object::Create("L")->Add<Listener>();
    // The failing handler is added first, so the other one is reached only if the error is caught
    // for each handler separately.
    event.Add(failingListener, &FailingListener::Receive);
    event.Add(otherListener, &Listener::Receive);
    event(1);
    EXPECT_TRUE(Log::Has("handler of \"Deaf\" failed: no ears"));
    EXPECT_EQ(otherListener->receivedSum, 1);
}

TEST_F(SceneTest, ARegistryCanChangeWhileItIsIterated) {
    Registry<Listener> registry;
    std::vector<Ref<Listener>> listeners;
    for (int i = 0; i < 4; ++i) {
        listeners.push_back(Object::Create(std::to_string(i))->Add<Listener>());
        registry.Add(listeners.back());
        registry.Add(listeners.back());  // ignored, because the list already has this member
    }
    std::string visitedNames;
    for (Listener* listener : registry.All()) {
        visitedNames += listener->object->name;
        // True only in the first round, because the text grows with each visit. It removes the
        // member being visited and one still ahead, and adds a new one at the end.
        if (visitedNames == "0") {
            registry.Remove(listeners[0]);
            registry.Remove(listeners[2]);
            registry.Add(Object::Create("4")->Add<Listener>());
        }
    }
    EXPECT_EQ(visitedNames, "013") << "a loop must skip removed members and not reach new ones";
    listeners[1]->object->Destroy();
    world.Frame();
    // Members 1, 3 and 4 were left after the loop. Destroying the object of 1 must remove it
    // without a call of Remove, which leaves 3 in front.
    EXPECT_EQ(registry.Count(), 2u);
    EXPECT_EQ(registry.First(), listeners[3]);
}

TEST_F(SceneTest, PositionsFollowTheParentAndStayWhenTheParentChanges) {
    Object* parent = Object::Create("P");
    Object* child = Object::Create("C", parent);
    parent->Position({10, 0, 0});
    parent->EulerAngles({0, 0, 90});
    parent->LocalScale({2, 2, 2});
    child->LocalPosition({1, 0, 0});
    // The local point (1, 0, 0) is scaled to (2, 0, 0), turned by 90 degrees to (0, 2, 0) and
    // moved by the parent's position to (10, 2, 0).
    EXPECT_LT(glm::distance(child->Position(), vec3(10, 2, 0)), 1e-4f);
    child->Parent(nullptr);
    EXPECT_LT(glm::distance(child->LocalPosition(), vec3(10, 2, 0)), 1e-4f);
    EXPECT_NEAR(child->EulerAngles().z, 90, 1e-3f);

    // A scale of zero cannot be inverted, so no local position leads to the requested world
    // position. The result must at least not be NaN, which would spread to later calculations.
    parent->LocalScale({0, 0, 0});  // a closed panel
    child->Parent(parent);
    child->Position({5, 5, 5});
    EXPECT_FALSE(std::isnan(child->LocalPosition().x));
    // Tiny but still invertible: the local position becomes about 500,000 on each axis, and the
    // world position must nevertheless be exact.
    parent->LocalScale(vec3(1e-5f));  // a panel that starts to open
    child->Position({5, 5, 5});
    EXPECT_LT(glm::distance(child->Position(), vec3(5, 5, 5)), 1e-4f);
    EXPECT_THROW(parent->Parent(child), std::logic_error) << "an object cannot be below its own child";

    // Angles must be read back as they were set, even if the object looks straight down.
    Object* figure = Object::Create("Figure", Object::Create("Ground"));
    // At 90 degrees around x, turns around y and z have the same effect, so the angles are
    // ambiguous and the test expects z to be 0. Values such as 270 and 350 must not come back as
    // negative angles.
    for (const vec3 angles :
         {vec3(90, 0, 0), vec3(90, 45, 0), vec3(89.9f, 45, 0), vec3(0, 270, 0), vec3(30, 200, 10), vec3(350, 0, 45)}) {
        figure->EulerAngles(angles);
        EXPECT_LT(glm::distance(figure->EulerAngles(), angles), 0.01f) << angles.x << " " << angles.y;
    }
}

TEST_F(SceneTest, LookAlongTurnsTheForwardAxisToTheDirection) {
    // The directions need not have length 1. The last two cases have no unique answer: a direction
    // parallel to the up vector, and one of length zero, which must give no rotation.
    const struct {
        vec3 direction, up, angles;
    } cases[] = {
        {{1, 0, 0}, {0, 1, 0}, {0, 90, 0}},  {{-2, 0, -2}, {0, 1, 0}, {0, 225, 0}},
        {{0, 0, 1}, {1, 0, 0}, {0, 0, 270}},  // with the y axis along x instead of upwards
        {{0, -1, 0}, {0, 1, 0}, {90, 0, 0}}, {{0, 0, 0}, {0, 1, 0}, {0, 0, 0}},
    };
    for (const auto& testCase : cases) {
        const vec3 angles = ToEulerAngles(LookAlong(testCase.direction, testCase.up));
        EXPECT_LT(glm::distance(angles, testCase.angles), 0.01f) << angles.x << " " << angles.y << " " << angles.z;
    }
}

TEST_F(SceneTest, SlerpMovesOnAnArcAroundTheOrigin) {
    // Halfway between lengths 2 and 4 the length is 3, and the direction is midway between the x
    // and z axes.
    EXPECT_LT(glm::distance(Slerp({2, 0, 0}, {0, 0, 4}, 0.5f), vec3(1, 0, 1) * 3.0f / std::sqrt(2.0f)), 1e-4f);
    // Equal vectors have no angle between them, so dividing by its sine would fail. The result
    // must match exactly.
    EXPECT_EQ(Slerp({1, 500, 1}, {1, 500, 1}, 0.5f), vec3(1, 500, 1));
    EXPECT_LT(glm::distance(Slerp({0, 500, 0}, {90, 500, 0}, 7), vec3(90, 500, 0)), 1e-3f) << "7 counts as 1";
}

TEST_F(SceneTest, ObjectsAreFoundByNamePathTagAndTypeWhileTheyAreActive) {
    Object* panel = Object::Create("Panel", Object::Create("Root"));
    Object* button = Object::Create("Button", panel);
    button->tag = "Tap";
    // A path may begin below the root, as here, where "Root" is left out.
    EXPECT_EQ(Scene::Find("Panel/Button"), button);
    EXPECT_EQ(Scene::Find("Root")->Child("Panel/Button"), button);
    EXPECT_EQ(Scene::FindTagged("Tap"), button);
    auto* listener = button->Add<Listener>();
    EXPECT_EQ(panel->GetBelow<Listener>(), listener);
    EXPECT_EQ(Scene::First<Listener>(), listener);

    // The button itself is not switched off. It must disappear from the searches because an object
    // above it is inactive.
    panel->Active(false);
    EXPECT_EQ(Scene::Find("Button"), nullptr);
    EXPECT_EQ(Scene::FindTagged("Tap"), nullptr);
    EXPECT_EQ(Scene::First<Listener>(), nullptr);
    EXPECT_EQ(Scene::First<Listener>(Inactive::Include), listener);
    EXPECT_EQ(panel->GetBelow<Listener>(), nullptr);
    EXPECT_EQ(panel->GetBelow<Listener>(Inactive::Include), listener);
    EXPECT_EQ(button->GetAbove<Listener>(), listener) << "this search includes inactive objects";
}
