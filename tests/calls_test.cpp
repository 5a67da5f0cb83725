/*
 * Checks how operations can be called by name, called later and shown as text. The Bell behaviour
 * writes a text into lastCall from most of its operations, and the tests compare that text to
 * learn which overload ran and how its argument was converted. Calls go to one behaviour, to an
 * object, or to an object with its children; delayed calls and the second half of a coroutine run
 * only when the test advances its World by a frame. Every test therefore creates a World before
 * its first object.
 */
#include <gtest/gtest.h>

#include "engine/Engine.h"
#include "engine/World.h"

namespace {
/// Has operations (functions that can be called by name) with each type of parameter, and remembers the latest call.
class Bell : public Behaviour {
public:
    NESTED_ENUM(Tone, Low, High)
    struct Chime {
        std::string name;
        std::vector<int> beats;
        DESCRIBE(Chime, (), name, beats)
    };
    std::vector<Chime> chimes{{"noon", {1, 2}}};
    // Shared by all bells and not reset by a new World, so 4 must be read before Forget sets it to
    // 0.
    inline static int count = 4;
    std::string lastCall;

    void Ring() { lastCall = "ring"; }
    void Ring(int times) { lastCall = "ring " + std::to_string(times); }
    void Loud(float volume) { lastCall = "loud " + std::to_string(volume); }
    void Mute(bool mute) { lastCall = mute ? "mute" : "unmute"; }
    void Tune(Tone tone) { lastCall = tone == Tone::High ? "high" : "low"; }
    void Say(const std::string& text) { lastCall = "say " + text; }
    void Move(vec3 position) { lastCall = "move " + std::to_string(position.x); }
    // A null target is a valid argument with a text of its own, unlike an argument that cannot be
    // converted, which leaves lastCall unchanged.
    void Follow(Bell* target) { lastCall = target ? "follow " + target->object->name : "follow none"; }
    // Takes the rope by value because the coroutine goes on after its caller has returned; a
    // reference could point to an argument that is gone by the next frame.
    Sequence Swing(Ref<Object> rope) {
        lastCall = "swing";
        co_await NextFrame();
        lastCall = "swung " + rope->name;
    }
    static void Forget() { count = 0; }
    int Beats() const { return 3; }

    // Both overloads of Ring share one name, so each needs its signature here to be told apart.
    DESCRIBE(Bell, (), chimes, count, lastCall, (void())Ring, (void(int))Ring, Loud, Mute, Tune, Say, Move, Follow,
             Swing, Forget, Beats)
};
DESCRIBED_BEHAVIOUR(Bell);
}  // namespace

TEST(CallsTest, AnOperationTakesEveryArgumentThatCanBeConverted) {
    Log::Quiet(true);
    World world;
    Object* tower = Object::Create("Tower");
    auto* bell = tower->Add<Bell>();
    // "often" is no number, so Ring falls back to its overload without a parameter. "Middle" is
    // refused because Tune has no such overload. Follow accepts the Bell itself, its object or the
    // object's name.
    const struct {
        const char* operation;
        Argument argument;
        const char* expectedCall;  // empty if the argument does not fit, or if there is no such operation
    } cases[] = {
        {"Ring", {}, "ring"},
        {"Ring", 5, "ring 5"},
        {"Ring", "5", "ring 5"},
        {"Ring", 2.0f, "ring 2"},
        {"Ring", "often", "ring"},  // calls the overload without a parameter
        {"Loud", 1, "loud 1.000000"},
        {"Mute", 1, "mute"},
        {"Mute", "false", "unmute"},
        {"Tune", Bell::Tone::High, "high"},
        {"Tune", "High", "high"},
        {"Tune", "Middle", ""},
        {"Say", 7, "say 7"},
        {"Say", {}, ""},
        {"Move", vec3(2, 0, 0), "move 2.000000"},
        {"Move", "2 0 0", "move 2.000000"},
        {"Follow", tower, "follow Tower"},
        {"Follow", bell, "follow Tower"},
        {"Follow", "Tower", "follow Tower"},
        {"Follow", static_cast<Object*>(nullptr), "follow none"},
        {"Rung", {}, ""},
    };
    for (const auto& testCase : cases) {
        // A refused call writes nothing, so without this the text of the previous case would
        // remain.
        bell->lastCall = "";
        const bool shouldSucceed = *testCase.expectedCall != 0;
        EXPECT_EQ(bell->Call(testCase.operation, testCase.argument), shouldSucceed) << testCase.operation;
        EXPECT_EQ(bell->lastCall, testCase.expectedCall) << testCase.operation;
    }

    // The coroutine runs at once up to its co_await, hence "swing" before any frame; the next
    // frame brings the rest.
    tower->Call("Swing", tower);
    EXPECT_EQ(bell->lastCall, "swing");
    world.Frame();
    EXPECT_EQ(bell->lastCall, "swung Tower");
}

TEST(CallsTest, ACallReachesAllBehavioursOfAnActiveObject) {
    World world;
    Object* tower = Object::Create("Tower");
    Object* hidden = Object::Create("Hidden", tower);
    hidden->Active(false);
    // This is also the order of the marks: two bells on the tower, one on its active child, one on
    // its inactive child.
    Bell* bells[] = {tower->Add<Bell>(), tower->Add<Bell>(), Object::Create("Loft", tower)->Add<Bell>(),
                     hidden->Add<Bell>()};
    // Returns a mark for each bell: "x" if the bell has been called since the marks were last taken, otherwise "-".
    const auto takeCallMarks = [&] {
        std::string marks;
        for (Bell* bell : bells) marks += std::exchange(bell->lastCall, "").empty() ? '-' : 'x';
        return marks;
    };
    bells[1]->Enabled(false);  // disabled behaviours can still be called
    tower->Call("Ring");
    EXPECT_EQ(takeCallMarks(), "xx--");
    tower->CallBelow("Ring");
    EXPECT_EQ(takeCallMarks(), "xxx-");
    // Neither call may leave a mark: the first object is inactive, and no bell has an operation
    // "Sing".
    hidden->Call("Ring");
    tower->Call("Sing");
    EXPECT_EQ(takeCallMarks(), "----");
}

TEST(CallsTest, LateAndRepeatedCallsGoOnUntilTheyAreCancelled) {
    World world;
    auto* bell = Object::Create("Tower")->Add<Bell>();
    // The pointer's type picks the Ring without a parameter. The same pointer later tells
    // CancelCalls which calls to end.
    void (Bell::*const ring)() = &Bell::Ring;
    std::string firstLetters;
    // Runs frames of 0.1 seconds. Returns the first letter of the call in each frame, or "-" if there was none.
    const auto recordCalls = [&](int frameCount) {
        for (firstLetters.clear(); frameCount > 0; --frameCount) {
            // Stays if nothing is called in this frame. If several calls share a frame, only the
            // last one is recorded.
            bell->lastCall = "-";
            world.Frame(0.1f);
            firstLetters += bell->lastCall[0];
        }
        return firstLetters;
    };
    bell->CallRepeatedly(ring, /*firstDelay=*/0, /*interval=*/0.3f);
    bell->CallLater(&Bell::Mute, 0.5f, /*mute=*/true);
    bell->Enabled(false);
    bell->StopAll();
    Tween::CancelAll(bell->object);
    // The ring comes in frame 1 and then every 0.3 seconds, in frames 4 and 7; the mute comes
    // after 0.5 seconds, in frame 5.
    EXPECT_EQ(recordCalls(8), "r--rm-r-") << "disabling, StopAll and CancelAll must not end the calls";
    bell->CallLater(&Bell::Mute, 0.2f, /*mute=*/true);
    bell->CancelCalls(ring);
    EXPECT_EQ(recordCalls(3), "-m-");
    bell->CallLater([bell] { bell->Ring(); }, /*delay=*/0);
    // Without an argument this ends calls of every kind, also that of a lambda, which has no
    // member function to name.
    bell->CancelCalls();
    EXPECT_EQ(recordCalls(1), "-");

    Time::Scale(0);
    bell->CallLater(&Bell::Swing, RealSeconds(0.1f), Ref<Object>(bell->object));
    bell->CallLater(&Bell::Mute, 0.1f, /*mute=*/true);
    // The first "s" is from "swing", the second from "swung Tower" one frame later.
    EXPECT_EQ(recordCalls(2), "ss") << "Swing runs in real time; Mute waits for game time, which stands still";
    bell->CallLater([] { ADD_FAILURE() << "the behaviour has been destroyed"; }, RealSeconds(0.2f));
    bell->Destroy();
    // Runs 0.9 seconds, well past the 0.2 after which the lambda would report a failure.
    world.Frames(9, 0.1f);
}

TEST(CallsTest, AnUnknownOperationOfABehaviourIsLogged) {
    Log::Quiet(true);
    World world;
    Object* tower = Object::Create("Tower");
    auto* bell = tower->Add<Bell>();
    tower->Call("Snore");
    EXPECT_FALSE(Log::Has("Snore")) << "a call to a whole object need not find an operation";
    bell->Call("Snore");
    EXPECT_TRUE(Log::Has("Bell of \"Tower\" has no operation \"Snore\""));
}

TEST(CallsTest, EverythingDescribedCanBeShown) {
    World world;
    auto* bell = Object::Create("Tower")->Add<Bell>();
    EXPECT_EQ(ClassTable::MemberAsText(*bell, "count"), "4");
    EXPECT_EQ(ClassTable::MemberAsText(*bell, "Beats"), "3");
    // Bell does not list this member itself; it comes from Behaviour.
    EXPECT_EQ(ClassTable::MemberAsText(*bell, "enabled"), "true");
    EXPECT_EQ(ClassTable::MemberAsText(*bell, "chimes.size"), "1");
    EXPECT_EQ(ClassTable::MemberAsText(*bell, "chimes.0.name"), "noon");
    EXPECT_EQ(ClassTable::MemberAsText(*bell, "chimes.0.beats"), "1, 2");
    // There is only one chime, so index 1 gives no value rather than an empty text.
    EXPECT_EQ(ClassTable::MemberAsText(*bell, "chimes.1.name"), std::nullopt);
    EXPECT_EQ(ClassTable::MemberAsText(*bell, "Ring"), std::nullopt) << "Ring returns nothing";
    bell->Call("Forget");
    EXPECT_EQ(Bell::count, 0);
}
