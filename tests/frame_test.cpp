#include <gtest/gtest.h>

#include <string>

#include "ContentFolder.h"
#include "engine/Engine.h"
#include "engine/World.h"
#include "engine/data/ClassTable.h"
#include "engine/device/Device.h"
#include "engine/draw/Animator.h"
#include "engine/draw/Screen.h"
#include "engine/input/Collider.h"
#include "engine/input/Input.h"

// The steps of a frame, their order, and that the result is the same every time.

namespace {
std::string callLog;
void LogCall(const std::string& text) { callLog += text + " "; }

/// Records its calls, each with the name of its object.
class CallLogger : public Behaviour {
public:
    void OnStarted() override { LogCall("start" + object->name); }
    void OnFrame() override { LogCall("frame" + object->name); }
    void OnDestroyed() override { LogCall("gone" + object->name); }
    void DelayedCall() { LogCall("call" + object->name); }
    Sequence Wait() {
        co_await NextFrame();
        LogCall("sequence" + object->name);
    }
    Sequence WaitForEndOfFrame() {
        co_await EndOfFrame();
        LogCall("end" + object->name);
    }
    DESCRIBE(CallLogger, (), DelayedCall)
};
DESCRIBED_BEHAVIOUR(CallLogger);

CallLogger* AddLogger(const char* name) { return Object::Create(name)->Add<CallLogger>(); }
}  // namespace

// `World::Frame` describes the steps.
TEST(FrameTest, TheStepsHaveAFixedOrder) {
    // A collection with one clip, whose second picture fires an event.
    ContentFolder folder;
    folder.Write("Collections/Flag.json", R"({"name": "Flag", "scale": 1, "pages": ["Flag.png"],
        "frames": [{"name": "0", "page": 0, "x": 0, "y": 0, "w": 1, "h": 1, "ox": 0, "oy": 0}],
        "clips": [{"name": "Wave", "rate": 10, "loop": false, "frames": [0, 0],
                   "events": [{"frame": 1, "text": "up"}]}]})");
    World world({.contentFolder = folder.path});

    CallLogger* oldLogger = AddLogger("");  // has no name, so its calls are "frame", "sequence" and so on
    auto* flag = oldLogger->object->Add<AnimatedSprite>();
    flag->CollectionName("Flag");
    auto* box = oldLogger->object->Add<BoxCollider>();
    Object* other = Object::Create("Other");
    other->Position({9, 0, 0});
    other->Add<BoxCollider>();
    world.Frame();

    const Subscription subscriptions[] = {
        Input::onFingerDown.Listen([](const Finger&) { LogCall("touch"); }),
        flag->onFrameEvent.Listen([](AnimatedSprite*, const Clip*, int) { LogCall("clip"); }),
        box->onContact.Listen([](Collider*) { LogCall("contact"); }),
        Screen::onDraw.Listen([] { LogCall("drawing"); }),
    };

    // Prepare something for each step of the next frame.
    oldLogger->Start(oldLogger->WaitForEndOfFrame());
    oldLogger->Start(oldLogger->Wait());
    Tween::Value(nullptr, 0, 1, 1, [](float) { LogCall("tween"); });
    flag->Play("Wave");
    other->Position({0, 0, 0});    // touches the box of the old logger
    oldLogger->object->Destroy();  // takes effect at the end of the frame
    Input::Press({9, 9});
    Device::RunOnMainThread([] { LogCall("message"); });
    callLog.clear();
    AddLogger("New");

    world.Frame(0.1f);
    EXPECT_EQ(callLog, "message touch startNew frame frameNew tween sequence clip contact drawing end gone ");
}

TEST(FrameTest, WithinAStepOlderBehavioursCallsAndSequencesComeFirst) {
    World world;
    CallLogger* loggers[] = {AddLogger("1"), AddLogger("2"), AddLogger("3")};
    // Switching behaviours off and on again does not change their order.
    for (int i : {2, 0, 1}) loggers[i]->Enabled(false);
    for (int i : {2, 0, 1}) loggers[i]->Enabled(true);
    callLog.clear();
    world.Frame();
    EXPECT_EQ(callLog, "start1 start2 start3 frame1 frame2 frame3 ");

    // Delayed calls and sequences run in the order in which they were started, whatever the age of their behaviours.
    loggers[1]->CallLater(&CallLogger::DelayedCall, 0);
    loggers[0]->CallLater([] { LogCall("later"); }, 0);
    loggers[0]->CallLater(&CallLogger::DelayedCall, 0);
    for (int i : {1, 2, 0}) loggers[i]->Start(loggers[i]->Wait());
    for (int i : {2, 0}) loggers[i]->object->Destroy();
    callLog.clear();
    world.Frame();
    EXPECT_EQ(callLog, "frame1 frame2 frame3 call2 later call1 sequence2 sequence3 sequence1 gone1 gone3 ");
}

TEST(FrameTest, AllClocksFollowTheWorld) {
    World world({.startDateTime = {2026, 12, 31, 23, 59, 59, 950}});
    world.Frame(7);
    EXPECT_FLOAT_EQ(Time::Now(), 0.1f) << "a frame never counts as longer than 0.1 s";
    EXPECT_EQ(Time::Calendar(), (DateTime{2027, 1, 1, 0, 0, 0, 50}));

    Time::Scale(0);  // pauses the game
    world.Frames(5);
    EXPECT_FLOAT_EQ(Time::Now(), 0.1f);
    EXPECT_FLOAT_EQ(Time::RealNow(), 0.1f + 5.0f / 60);
    EXPECT_EQ(Time::Delta(), 0);
    EXPECT_EQ(Time::Frame(), 6u);
}

namespace {
/// Walks around and hits the brawlers that it touches, which makes them angry. An angry one disappears, and a new
/// brawler takes its place.
class Brawler : public Behaviour {
public:
    float strength = 1, anger = 0;
    int strikes = 0;
    Ref<Brawler> rival;
    Registry<Brawler> touchedBrawlers;
    DESCRIBE(Brawler, (), strength, anger, strikes, rival, touchedBrawlers)

    void OnCreated() override {
        object->Position({Chance::Between(-20, 20), 0, Chance::Between(-20, 20)});
        auto* box = object->Add<BoxCollider>();
        box->size = vec3(6);
        box->onContact.Add(this, &Brawler::OnContact);
        box->onContactEnded.Add(this, &Brawler::OnContactEnded);
        Start(Fight());
    }
    void OnFrame() override {
        const vec3 direction = rival ? rival->object->Position() - object->Position() : vec3(1, 0, 0.3f);
        object->Position(object->Position() + direction * (Time::Delta() * strength));
    }
    void OnContact(Collider* other) { touchedBrawlers.Add(other->object->Get<Brawler>()); }
    void OnContactEnded(Collider* other) { touchedBrawlers.Remove(other->object->Get<Brawler>()); }
    Sequence Fight() {
        while (anger < 5) {
            co_await Seconds(Chance::Between(0.1f, 0.7f));
            for (Brawler* other : touchedBrawlers.All()) {
                rival = other;
                other->anger += strength / static_cast<float>(++strikes);
                Tween::Value(object, strength, Chance::Between(0.5f, 2), 0.3f,
                             [this](float newStrength) { strength = newStrength; },
                             {.ease = TweenType::easeOutElastic});
            }
        }
        Object::Create("Brawler")->Add<Brawler>();
        object->Destroy();
    }
};
DESCRIBED_BEHAVIOUR(Brawler);

/// Lets 20 brawlers fight for 2000 frames of different length. Returns the positions and all members of those who are
/// left, as text.
std::string RunBrawl(int seed) {
    World world;
    Chance::Seed(seed);
    for (int i = 0; i < 20; ++i) Object::Create("Brawler")->Add<Brawler>();
    for (int i = 0; i < 2000; ++i) world.Frame(0.01f + 0.001f * static_cast<float>(i % 17));
    std::string state;
    for (const Brawler* brawler : Scene::All<Brawler>()) {
        const vec3 position = brawler->object->Position();
        state += fmt::format("{} {} ", position.x, position.z);
        for (const Member& member : brawler->Table()->members)
            state += *ClassTable::MemberAsText(*brawler, member.name) + " ";
    }
    return state;
}
}  // namespace

TEST(FrameTest, TheSameSeedLeadsToExactlyTheSameState) {
    const std::string firstState = RunBrawl(7);
    EXPECT_GT(firstState.size(), 500u) << "there must be enough to compare";
    EXPECT_EQ(RunBrawl(7), firstState);
    EXPECT_NE(RunBrawl(8), firstState) << "another seed must lead to another state";
}
