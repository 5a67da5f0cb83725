#include <gtest/gtest.h>

#include "engine/Engine.h"
#include "engine/World.h"

namespace {
std::vector<std::string> diary;
using Diary = std::vector<std::string>;

/// Records every call that it gets.
class Chronicler : public Behaviour {
public:
    void OnCreated() override { Note("created"); }
    void OnEnabled() override { Note("enabled"); }
    void OnStarted() override { Note("started"); }
    void OnFrame() override { Note("frame"); }
    void OnDisabled() override { Note("disabled"); }
    void OnDestroyed() override { Note("destroyed"); }

private:
    void Note(const char* step) { diary.push_back(object->name + " " + step); }
};

/// Activates its object again whenever it is deactivated.
class Stubborn : public Behaviour {
public:
    void OnDisabled() override { object->Active(true); }
    void OnEnabled() override { Start(Stay()); }
    Sequence Stay() { co_await Seconds(9); }
};

class Listener : public Behaviour {
public:
    Event<int>* event = nullptr;
    Ref<Listener> victim;
    int heard = 0;

    void Hear(int amount) { heard += amount; }
    void LeaveAndDestroy(int) {
        event->Remove(this, &Listener::LeaveAndDestroy);
        event->Remove(victim.Get(), &Listener::Hear);
        event->Add(this, &Listener::Hear);
    }
};

class SceneTest : public testing::Test {
protected:
    World world;
    void SetUp() override { diary.clear(); }
    Diary Since() { return std::exchange(diary, {}); }
};
}  // namespace

TEST_F(SceneTest, ABehaviourIsCreatedEnabledStartedAndSteppedInThatOrder) {
    Object* object = Object::Create("A");
    auto* behaviour = object->Add<Chronicler>();
    EXPECT_EQ(Since(), (Diary{"A created", "A enabled"}));
    world.Frame();
    EXPECT_EQ(Since(), (Diary{"A started", "A frame"}));

    behaviour->Enabled(false);
    behaviour->Enabled(false);
    world.Frame();
    EXPECT_EQ(Since(), Diary{"A disabled"});
    object->Active(false);
    behaviour->Enabled(true);
    EXPECT_EQ(Since(), Diary{}) << "its object is still inactive";
    object->Active(true);
    EXPECT_EQ(Since(), Diary{"A enabled"});
}

TEST_F(SceneTest, AnInactiveBehaviourIsStartedWhenItIsActivated) {
    Object* parent = Object::Create("P");
    parent->Active(false);
    Object::Create("A", parent)->Add<Chronicler>();
    world.Frames(2);
    EXPECT_EQ(Since(), Diary{"A created"});
    parent->Active(true);
    world.Frame();
    EXPECT_EQ(Since(), (Diary{"A enabled", "A started", "A frame"}));
}

TEST_F(SceneTest, ABehaviourEnabledDuringOnFrameRunsInTheNextFrame) {
    class Switcher : public Behaviour {
    public:
        Ref<Behaviour> other;
        void OnFrame() override { other->Enabled(true); }
    };
    auto* switcher = Object::Create("S")->Add<Switcher>();
    auto* later = Object::Create("A")->Add<Chronicler>();
    later->Enabled(false);
    switcher->other = later;
    world.Frame();
    EXPECT_EQ(Since(), (Diary{"A created", "A enabled", "A disabled", "A enabled"}));
    world.Frame();
    EXPECT_EQ(Since(), (Diary{"A started", "A frame"}));
}

TEST_F(SceneTest, DestroyedObjectsStayUntilTheEndOfTheFrameAndThenReadAsNull) {
    Object* parent = Object::Create("P");
    Ref<Chronicler> a = Object::Create("A", parent)->Add<Chronicler>();
    Ref<Chronicler> b = Object::Create("B", parent)->Add<Chronicler>();
    world.Frame();
    Since();
    for (Object* child : parent->Children()) child->Destroy();
    parent->Destroy();
    parent->Destroy();
    EXPECT_TRUE(a && b);
    world.Frame();
    EXPECT_EQ(Since(), (Diary{"A frame", "B frame", "A disabled", "B disabled", "A destroyed", "B destroyed"}));
    EXPECT_TRUE(a == nullptr && b == nullptr);
    EXPECT_THROW(a->Enabled(), NullRefError);
}

TEST_F(SceneTest, OnDestroyedFindsTheWholeTreeAndMayDestroyOthers) {
    class Heir : public Behaviour {
    public:
        Ref<Heir> child, brother, neighbour;
        void OnDisabled() override {
            if (brother) brother->Destroy();
        }
        void OnDestroyed() override {
            diary.push_back(object->name + (child ? " sees its child" : ""));
            if (child) child->object->Destroy();
            if (neighbour) neighbour->object->Destroy();
            if (neighbour) neighbour->object->Parent(object);
        }
    };
    auto* parent = Object::Create("P")->Add<Heir>();
    parent->child = Object::Create("C", parent->object)->Add<Heir>();
    parent->brother = parent->object->Add<Heir>();
    parent->neighbour = Object::Create("N")->Add<Heir>();
    const Ref<Object> late = Object::Create("L");
    parent->child->neighbour = late->Add<Heir>();
    world.Frame();
    parent->object->Destroy();
    world.Frame();
    EXPECT_EQ(Since(), (Diary{"P sees its child", "C", "P", "N", "L"}));
    EXPECT_FALSE(late);
    EXPECT_TRUE(Scene::Roots().empty() && Scene::Behaviours().empty());
}

TEST_F(SceneTest, TheWholeTreeIsActivatedBeforeTheFirstOnEnabled) {
    class Looker : public Behaviour {
    public:
        void OnEnabled() override { diary.push_back(Scene::Find("Child") ? "sees" : "misses"); }
        void OnDisabled() override { diary.push_back(Scene::Find("Child") ? "sees" : "misses"); }
    };
    Object* parent = Object::Create("P");
    Object::Create("Child", parent);
    parent->Add<Looker>();
    parent->Active(false);
    parent->Active(true);
    EXPECT_EQ(Since(), (Diary{"sees", "misses", "sees"}));
}

TEST_F(SceneTest, ReactivatingInOnDisabledKeepsTheSequencesStartedSince) {
    Object* object = Object::Create("A");
    auto* stubborn = object->Add<Stubborn>();
    auto* other = Object::Create("B", object)->Add<Chronicler>();
    object->Active(false);
    EXPECT_TRUE(object->Active() && stubborn->IsOn() && other->IsOn());
    EXPECT_TRUE(stubborn->IsRunning(&Stubborn::Stay));
    EXPECT_EQ(Since(), (Diary{"B created", "B enabled"})) << "for B nothing has changed";
}

TEST_F(SceneTest, ABehaviourCanBeDestroyedAloneAndAnErrorEndsOnlyItsOwnCall) {
    class Broken : public Behaviour {
    public:
        void OnFrame() override { throw std::runtime_error("no luck"); }
    };
    Log::Quiet(true);
    Object* object = Object::Create("A");
    Ref<Broken> broken = object->Add<Broken>();
    auto* other = object->Add<Chronicler>();
    world.Frame();
    EXPECT_TRUE(Log::Has("OnFrame of \"A\" failed: no luck"));
    EXPECT_EQ(Since().back(), "A frame");
    broken->Destroy();
    world.Frame();
    EXPECT_TRUE(!broken && object->Behaviours() == std::vector<Behaviour*>{other});
}

TEST_F(SceneTest, HandlersCanBeAddedRemovedAndDestroyedWhileAnEventFires) {
    Event<int> event;
    Listener* listeners[4];
    for (auto*& listener : listeners) listener = Object::Create("L")->Add<Listener>();
    auto [first, restless, victim, last] = listeners;
    restless->event = &event;
    restless->victim = victim;
    event.Add(first, &Listener::Hear);
    event.Add(first, &Listener::Hear);
    event.Add(restless, &Listener::LeaveAndDestroy);
    event.Add(victim, &Listener::Hear);
    event.Add(last, &Listener::Hear);
    event.Remove(victim, &Listener::LeaveAndDestroy);  // was never added
    EXPECT_THROW(event.Add(Ref<Listener>().Get(), &Listener::Hear), NullRefError);

    event(1);
    EXPECT_EQ(first->heard, 2) << "a handler that was added twice is called twice";
    EXPECT_EQ(restless->heard, 0) << "a handler that was added meanwhile is called next time";
    EXPECT_EQ(victim->heard, 0) << "a handler that was removed meanwhile is not called";
    EXPECT_EQ(last->heard, 1);

    event.Remove(first, &Listener::Hear);
    last->object->Destroy();
    event(0);
    world.Frame();
    int more = 0;
    {
        Subscription subscription = event.Listen([&](int amount) { more += amount; });
        event(10);
    }
    event(100);
    EXPECT_EQ(first->heard, 112);
    EXPECT_EQ(restless->heard, 110);
    EXPECT_EQ(more, 10);
}

TEST_F(SceneTest, AFailingHandlerIsLoggedWithItsObjectAndTheOthersAreCalled) {
    class Deaf : public Behaviour {
    public:
        void Hear(int) { throw std::runtime_error("no ears"); }
    };
    Log::Quiet(true);
    Event<int> event;
    auto* deaf = Object::Create("Deaf")->Add<Deaf>();
    auto* other = Object::Create("L")->Add<Listener>();
    event.Add(deaf, &Deaf::Hear);
    event.Add(other, &Listener::Hear);
    event(1);
    EXPECT_TRUE(Log::Has("handler of \"Deaf\" failed: no ears"));
    EXPECT_EQ(other->heard, 1);
}

TEST_F(SceneTest, ARegistryCanChangeWhileItIsIterated) {
    Registry<Listener> registry;
    std::vector<Ref<Listener>> all;
    for (int i = 0; i < 4; ++i) {
        all.push_back(Object::Create(std::to_string(i))->Add<Listener>());
        registry.Add(all.back());
        registry.Add(all.back());
    }
    std::string met;
    for (Listener* listener : registry.All()) {
        met += listener->object->name;
        if (met == "0") {
            registry.Remove(all[0]);
            registry.Remove(all[2]);
            registry.Add(Object::Create("4")->Add<Listener>());
        }
    }
    EXPECT_EQ(met, "013");
    all[1]->object->Destroy();
    world.Frame();
    EXPECT_EQ(registry.Count(), 2u);
    EXPECT_EQ(registry.First(), all[3]);
}

TEST_F(SceneTest, PositionsFollowTheParentAndStayWhenTheParentChanges) {
    Object* parent = Object::Create("P");
    Object* child = Object::Create("C", parent);
    parent->Position({10, 0, 0});
    parent->EulerAngles({0, 0, 90});
    parent->LocalScale({2, 2, 2});
    child->LocalPosition({1, 0, 0});
    EXPECT_LT(glm::distance(child->Position(), vec3(10, 2, 0)), 1e-4f);
    child->Parent(nullptr);
    EXPECT_LT(glm::distance(child->LocalPosition(), vec3(10, 2, 0)), 1e-4f);
    EXPECT_NEAR(child->EulerAngles().z, 90, 1e-3f);

    parent->LocalScale({0, 0, 0});  // a closed panel
    child->Parent(parent);
    child->Position({5, 5, 5});
    EXPECT_FALSE(std::isnan(child->LocalPosition().x));
    parent->LocalScale(vec3(1e-5f));  // a panel that starts to open
    child->Position({5, 5, 5});
    EXPECT_LT(glm::distance(child->Position(), vec3(5, 5, 5)), 1e-4f);
    EXPECT_THROW(parent->Parent(child), std::logic_error);

    // Angles must be read back as they were set, as for cameras and for figures on the ground.
    Object* figure = Object::Create("Figure", Object::Create("Ground"));
    for (const vec3 angles :
         {vec3(90, 0, 0), vec3(90, 45, 0), vec3(89.9f, 45, 0), vec3(0, 270, 0), vec3(30, 200, 10), vec3(350, 0, 45)}) {
        figure->EulerAngles(angles);
        EXPECT_LT(glm::distance(figure->EulerAngles(), angles), 0.01f) << angles.x << " " << angles.y;
    }
}

TEST_F(SceneTest, LooksAlongADirection) {
    const struct {
        vec3 direction, up, angles;
    } cases[] = {
        {{1, 0, 0}, {0, 1, 0}, {0, 90, 0}},  {{-2, 0, -2}, {0, 1, 0}, {0, 225, 0}},
        {{0, 0, 1}, {1, 0, 0}, {0, 0, 270}},  // as arrows lie on the ground
        {{0, -1, 0}, {0, 1, 0}, {90, 0, 0}}, {{0, 0, 0}, {0, 1, 0}, {0, 0, 0}},
    };
    for (const auto& one : cases) {
        const vec3 angles = ToEulerAngles(LookAlong(one.direction, one.up));
        EXPECT_LT(glm::distance(angles, one.angles), 0.01f) << angles.x << " " << angles.y << " " << angles.z;
    }
}

TEST_F(SceneTest, SlerpMovesOnAnArcAroundTheOrigin) {
    EXPECT_LT(glm::distance(Slerp({2, 0, 0}, {0, 0, 4}, 0.5f), vec3(1, 0, 1) * 3.0f / std::sqrt(2.0f)), 1e-4f);
    EXPECT_EQ(Slerp({1, 500, 1}, {1, 500, 1}, 0.5f), vec3(1, 500, 1));
    EXPECT_LT(glm::distance(Slerp({0, 500, 0}, {90, 500, 0}, 7), vec3(90, 500, 0)), 1e-3f);
}

TEST_F(SceneTest, FindsByNamePathTagAndTypeAmongTheActive) {
    Object* panel = Object::Create("Panel", Object::Create("Root"));
    Object* button = Object::Create("Button", panel);
    button->tag = "Tap";
    EXPECT_EQ(Scene::Find("Panel/Button"), button);
    EXPECT_EQ(Scene::Find("Root")->Child("Panel/Button"), button);
    EXPECT_EQ(Scene::FindTagged("Tap"), button);
    auto* listener = button->Add<Listener>();
    EXPECT_EQ(panel->GetBelow<Listener>(), listener);
    EXPECT_EQ(Scene::First<Listener>(), listener);
    panel->Active(false);
    EXPECT_EQ(Scene::Find("Button"), nullptr);
    EXPECT_EQ(Scene::FindTagged("Tap"), nullptr);
    EXPECT_EQ(Scene::First<Listener>(), nullptr);
    EXPECT_EQ(Scene::First<Listener>(Inactive::Include), listener);
    EXPECT_EQ(panel->GetBelow<Listener>(), nullptr);
    EXPECT_EQ(panel->GetBelow<Listener>(Inactive::Include), listener);
    EXPECT_EQ(button->GetAbove<Listener>(), listener);
}
