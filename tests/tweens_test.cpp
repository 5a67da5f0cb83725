/*
 * Moves time forward by chosen amounts and checks what tweens have written by then: their values,
 * the order of their callbacks, and when they pause or end. `world.Frame` runs a single frame and
 * `world.Run` a span of time, so the expected values follow from simple proportions. The fixture
 * offers one object and `setValue`, which stores the output of a tween in `value`. Callbacks and
 * waits leave their traces in the global `eventLog`, which SetUp empties before each test.
 */
#include <gtest/gtest.h>

#include "engine/Engine.h"
#include "engine/World.h"

namespace {
std::vector<std::string> eventLog;
using EventLog = std::vector<std::string>;

/// Adds "waited" to `eventLog` at the end of a wait.
class Waiter : public Behaviour {
public:
    // Does nothing by itself: the returned Sequence has to be passed to Start of the behaviour.
    Sequence Wait(float seconds) {
        co_await Seconds(seconds);
        eventLog.push_back("waited");
    }
};

class TweensTest : public testing::Test {
protected:
    // Must stay the first member. Members are initialised in the order of their declaration, and
    // the next one already creates an object in this world.
    World world;
    Object* object = Object::Create("Thing");
    float value = -1;
    std::function<void(float)> setValue = [this](float newValue) { value = newValue; };
    void SetUp() override { eventLog.clear(); }
};
}  // namespace

TEST_F(TweensTest, ATweenEndsExactlyAndCompletesBeforeAnEquallyLongWaitEnds) {
    auto* waiter = object->Add<Waiter>();
    // Uneven frames pass 0.3 seconds somewhere within a frame. Frames of 0.1 reach it almost
    // exactly, where rounding could put the two ends into different frames.
    for (const std::vector<float>& frameDurations :
         std::vector<std::vector<float>>{{0.016f, 0.017f, 0.05f}, {0.1f}, {0.033f, 0.001f}}) {
        eventLog.clear();
        constexpr float SECONDS = 0.3f, END_VALUE = 0.1f;
        // Started before the tween, so the tween cannot come first merely because it was started
        // first.
        waiter->Start(waiter->Wait(SECONDS));
        // Declared ahead of the callback, which captures it by reference. It gets its value only
        // when Tween::Value returns.
        int id = 0;
        TweenOptions options;
        options.ease = TweenType::easeInQuint;
        options.then = [&] {
            // Compares with == on purpose: by the time of the callback the exact end value must be
            // written, and neither the id nor the object may count as tweening any more.
            const bool hasEnded = value == END_VALUE && !Tween::IsTweening(id) && !Tween::IsTweening(object);
            eventLog.push_back(hasEnded ? "completed" : "completed too early");
        };
        id = Tween::Value(object, 0.7f, END_VALUE, SECONDS, setValue, options);
        // Ends after both events. The limit of 500 frames keeps the test from hanging if one of
        // them never comes.
        for (std::size_t i = 0; eventLog.size() < 2 && i < 500; ++i) {
            world.Frame(frameDurations[i % frameDurations.size()]);
            ASSERT_NE(eventLog, EventLog{"waited"}) << "the wait ended before the tween";
        }
        EXPECT_EQ(eventLog, (EventLog{"completed", "waited"}));
    }
}

TEST_F(TweensTest, ADelayedTweenReadsItsStartValueAfterTheDelay) {
    TweenOptions options;
    options.delay = 0.5f;
    Tween::MoveLocalX(object, 10, 1, options);
    world.Run(0.4f);
    EXPECT_EQ(object->LocalPosition().x, 0);
    object->LocalPosition({6, 3, 0});
    // One second has passed in all, of which 0.5 was the delay. The tween is halfway from 6 to 10,
    // at 8. Had it read its start value at once, it would be at 5.
    world.Run(0.6f);
    EXPECT_NEAR(object->LocalPosition().x, 8, 0.1f) << "the tween must be halfway from 6 to 10";
    EXPECT_EQ(object->LocalPosition().y, 3);
    world.Run(0.6f);
    EXPECT_EQ(object->LocalPosition().x, 10);
}

TEST_F(TweensTest, TheFirstValueIsWrittenInTheFrameInWhichTheTweenStarts) {
    class Fader : public Behaviour {
    public:
        std::function<void(float)> setValue;
        Sequence Fade() {
            // Makes the tween start in the middle of a frame, while sequences are being continued.
            // Its start value of 5 must still be written before that frame ends.
            co_await NextFrame();
            Tween::Value(object, 5, 6, 1, setValue);
        }
    };
    auto* fader = object->Add<Fader>();
    fader->setValue = setValue;
    fader->Start(fader->Fade());
    world.Frame();
    EXPECT_EQ(value, 5);
}

TEST_F(TweensTest, TweensOfTheSamePropertyRunSideBySide) {
    TweenOptions delayedOptions;
    delayedOptions.delay = 0.2f;
    int completedCount = 0;
    delayedOptions.then = [&] { ++completedCount; };
    TweenOptions immediateOptions;
    immediateOptions.then = delayedOptions.then;
    Tween::MoveLocalX(object, 10, 0.4f, immediateOptions);
    const int cancelledTween = Tween::MoveLocalX(object, 1000, 0.5f);
    // Runs from 0.2 to 0.6 seconds and thus overlaps the first tween until 0.4. It ends last, so x
    // finally is 0.
    Tween::MoveLocalX(object, 0, 0.4f, delayedOptions);  // starts while the first tween is still running
    // Cancels by id and must leave the other tweens of the same property alone. At 0.19 seconds
    // this one would have pulled x far beyond 5.
    Tween::Cancel(cancelledTween);
    world.Run(0.19f);
    EXPECT_NEAR(object->LocalPosition().x, 5, 0.3f);
    world.Run(0.5f);
    EXPECT_EQ(object->LocalPosition().x, 0);
    EXPECT_EQ(completedCount, 2);
}

TEST_F(TweensTest, ACurveMayLeaveTheRangeOfItsTween) {
    TweenOptions curveOptions;
    curveOptions.ease = TweenType::animationCurve;
    // Each key has a time, a value and two slopes. The value 0 stands for the start of the tween, 1 for its end.
    curveOptions.curve = std::make_shared<Curve>(Curve{{{0, 0, 0, 0}, {0.5f, -1, 0, 0}, {1, 2, 0, 0}}});
    // The result is 10 + (20 - 10) * curve, so -1 gives 0 and 2 gives 30. It must not be clamped
    // to the range from 10 to 20.
    Tween::Value(object, 10, 20, 1, setValue, curveOptions);
    for (int i = 0; i < 5; ++i) world.Frame(0.1f);
    EXPECT_NEAR(value, 0, 0.1f) << "the curve has the value -1 in the middle";
    for (int i = 0; i < 6; ++i) world.Frame(0.1f);
    EXPECT_EQ(value, 30) << "the curve ends with the value 2";
}

TEST_F(TweensTest, AnErrorInADelayedCallIsLoggedWithItsObjectAndEndsNoTween) {
    Log::Quiet(true);
    object->Add<Waiter>()->CallLater([] { throw std::runtime_error("too late"); }, 0);
    // With a duration of 0 the first frame writes the end value. The exception from the call in
    // the same frame must not prevent this.
    Tween::Value(object, 0, 1, 0, setValue);
    world.Frame();
    EXPECT_TRUE(Log::Has("\"Thing\" failed: too late"));
    EXPECT_EQ(value, 1);
}

TEST_F(TweensTest, ACallbackMayCancelAndStartTweens) {
    TweenOptions firstOptions;
    firstOptions.then = [this] {
        // Both tweens end in the same frame, so this has to stop the second one before it
        // completes. It must also come before the new tween, which it would otherwise cancel as
        // well.
        Tween::CancelAll(object);
        Tween::Value(object, 5, 6, 0.1f, setValue);
    };
    TweenOptions secondOptions;
    secondOptions.then = [] { eventLog.push_back("completed"); };
    Tween::Value(object, 0, 1, 0.2f, setValue, firstOptions);
    Tween::Value(object, 0, 1, 0.2f, setValue, secondOptions);
    world.Run(1);
    EXPECT_TRUE(eventLog.empty()) << "the second tween was not cancelled";
    EXPECT_EQ(value, 6);
}

TEST_F(TweensTest, GoOnWhileTheObjectIsInactiveAndEndWhenItIsDestroyed) {
    // Being inactive does not stop a tween, unlike being destroyed.
    object->Active(false);
    Tween::MoveLocalY(object, 4, 0.1f);
    world.Run(0.2f);
    EXPECT_EQ(object->LocalPosition().y, 4);

    Tween::Value(object, 0, 1, 1, setValue);
    TweenOptions ownerlessOptions;
    ownerlessOptions.then = [] { eventLog.push_back("ownerless tween completed"); };
    // Without an owner the tween does not depend on the object, so it must complete although
    // "Thing" is destroyed.
    Tween::Value(
        /*owner=*/nullptr, 0, 1, 0.5f, [](float) {}, ownerlessOptions);
    object->Destroy();
    world.Frame();
    // Read after a frame has followed Destroy. From here on the value must stand still, although
    // the tween had most of its second left.
    const float lastValue = value;
    world.Run(1);
    EXPECT_EQ(value, lastValue);
    EXPECT_EQ(eventLog, EventLog{"ownerless tween completed"});
}

TEST_F(TweensTest, ATweenEndsWithItsBehaviourAndAWholeTreeCanBeCancelled) {
    auto* behaviour = object->Add<Waiter>();
    // The owner is the behaviour, not its object, and decides when the tween ends.
    Tween::Value(behaviour, 0, 1, 1, setValue);
    behaviour->Destroy();
    world.Frame();
    const float lastValue = value;
    world.Run(0.5f);
    EXPECT_EQ(value, lastValue) << "the object still exists, but the tween must end with its behaviour";

    // Two levels below `object`, so cancelling only the direct children would not be enough.
    Object* grandchild = Object::Create("Below", Object::Create("Between", object));
    Object* unrelated = Object::Create("Beside");
    for (Object* movedObject : {object, grandchild, unrelated}) Tween::MoveLocalX(movedObject, 1, 1);
    Tween::CancelAllBelow(object);
    EXPECT_FALSE(Tween::IsTweening(object) || Tween::IsTweening(grandchild));
    EXPECT_TRUE(Tween::IsTweening(unrelated));
}

TEST_F(TweensTest, PauseWithTheGameUnlessTheyUseRealTimeAndCanBePausedByObject) {
    TweenOptions realTimeOptions;
    realTimeOptions.isRealTime = true;
    Tween::MoveLocalX(object, 1, 0.5f);
    Tween::MoveLocalY(object, 1, 0.5f, realTimeOptions);
    Time::Scale(0);  // pauses the game
    world.Run(1);
    // The x tween stood still at a time scale of 0, while the y tween went by real time and
    // reached 1.
    EXPECT_EQ(object->LocalPosition(), vec3(0, 1, 0));

    Time::Scale(1);
    Tween::Pause(object);
    world.Run(1);
    EXPECT_EQ(object->LocalPosition().x, 0);
    Tween::Resume(object);
    // Goes on from where it was paused: 0.25 of 0.5 seconds gives x = 0.5. The paused second does
    // not count.
    world.Run(0.25f);
    EXPECT_NEAR(object->LocalPosition().x, 0.5f, 0.05f);
}

TEST_F(TweensTest, TurnsTheShortestWayToAnglesInTheWorld) {
    // A parent turned by 180 degrees makes local and world angles differ, so mixing them up would
    // show in the result.
    Object::Create("Parent")->EulerAngles({0, 180, 0});
    object->Parent(Scene::Find("Parent"));
    object->EulerAngles({90, 350, 0});
    // From 350 to 30 the short way is 40 degrees forward through 0, not 320 degrees back.
    Tween::Turn(object, {90, 30, 0}, 1);
    for (int i = 0; i < 5; ++i) world.Frame(0.1f);
    // The object is tilted by 90 degrees. So its upper side looks in the direction to which it has turned.
    const vec3 upDirection = object->Rotation() * vec3(0, 1, 0);
    const float yaw = glm::degrees(std::atan2(upDirection.x, upDirection.z));
    EXPECT_NEAR(yaw, 10, 1) << "10 degrees are halfway from 350 to 30";
    for (int i = 0; i < 6; ++i) world.Frame(0.1f);
    // Compares directions instead of angles, because at a tilt of 90 degrees different Euler
    // angles describe the same rotation.
    EXPECT_LT(glm::distance(object->Rotation() * vec3(0, 1, 0), ToRotation({90, 30, 0}) * vec3(0, 1, 0)), 1e-4f);
}

TEST_F(TweensTest, TurnsTheShortestWayAboutItsOwnAxisExceptForFullTurns) {
    const auto angleHalfway = [this](float startAngle, float endAngle) {
        object->LocalEulerAngles({0, 0, startAngle});
        Tween::TurnZ(object, endAngle, 1);
        for (int i = 0; i < 5; ++i) world.Frame(0.1f);
        const float angle = object->LocalEulerAngles().z;
        // Lets the tween finish, so that it does not disturb the next call of this lambda.
        world.Run(0.6f);
        return angle;
    };
    // Halfway from -60 to 20 is -20, which reads as 340.
    EXPECT_NEAR(angleHalfway(-60, 20), 340, 1);
    EXPECT_NEAR(angleHalfway(35, -15), 10, 1);
    // By the shortest way 0 to 360 would be no turn at all. A full turn must be kept, in both
    // directions.
    EXPECT_NEAR(angleHalfway(0, 360), 180, 1);
    EXPECT_NEAR(angleHalfway(0, -360), 180, 1);
}

TEST_F(TweensTest, PingPongGoesBackAndForth) {
    TweenOptions options;
    options.loopType = TweenType::pingPong;
    Tween::Value(object, 0, 10, 1, setValue, options);
    // Brings the number of frames to 1, so that `tenth` equals the number of frames in each round
    // of the loop.
    world.Frame(0.1f);
    for (int tenth = 2; tenth <= 35; ++tenth) {
        world.Frame(0.1f);
        // A round trip takes 20 tenths. After 13 the phase is 13 and the value 20 - 13 = 7; after
        // 25 the phase is 5 and so is the value.
        const int phase = tenth % 20;  // 0 to 10: on the way to 10; 10 to 20: on the way back
        EXPECT_NEAR(value, phase <= 10 ? phase : 20 - phase, 0.01f) << "after " << tenth << " tenths of a second";
    }
}

TEST_F(TweensTest, EveryEaseStartsAtZeroAndEndsAtOne) {
    // Relies on the eases being numbered without gaps from `linear` to `easeInOutElastic`. An ease
    // outside this range is not tested.
    constexpr int FIRST = static_cast<int>(TweenType::linear), LAST = static_cast<int>(TweenType::easeInOutElastic);
    for (int i = FIRST; i <= LAST; ++i) {
        const auto ease = static_cast<TweenType>(i);
        EXPECT_NEAR(Ease(ease, 0), 0, 1e-3f) << ToText(ease);
        EXPECT_NEAR(Ease(ease, 1), 1, 1e-3f) << ToText(ease);
    }
}

TEST(CurveTest, GoesThroughItsKeysWithTheirSlopes) {
    // Each key has a time, a value, and the slopes before and after it.
    const Curve curve{{{0, -1, 0, 0}, {2, 1, 0, 3}, {3, 4, 3, 0}}};
    // Outside its keys the curve keeps the value of the nearest one: -1 before the first key and 4
    // after the last.
    EXPECT_FLOAT_EQ(curve.At(-5), -1);
    EXPECT_FLOAT_EQ(curve.At(1), 0) << "both slopes are 0, so the middle must be halfway from -1 to 1";
    EXPECT_FLOAT_EQ(curve.At(2), 1);
    // From (2, 1) to (3, 4) the line rises by 3, the same as both slopes, so a quarter of the way
    // gives 1 + 0.25 * 3 = 1.75.
    EXPECT_FLOAT_EQ(curve.At(2.25f), 1.75f) << "the slopes are those of a straight line";
    EXPECT_FLOAT_EQ(curve.At(9), 4);
    EXPECT_FLOAT_EQ(Curve().At(1), 0) << "a curve without keys";
}
