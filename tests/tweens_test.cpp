#include <gtest/gtest.h>

#include "engine/Engine.h"
#include "engine/World.h"

namespace {
std::vector<std::string> diary;
using Diary = std::vector<std::string>;

class Waiter : public Behaviour {
public:
    Sequence Wait(float seconds) {
        co_await Seconds(seconds);
        diary.push_back("waited");
    }
};

class TweensTest : public testing::Test {
protected:
    World world;
    Object* object = Object::Create("Thing");
    float value = -1;
    std::function<void(float)> write = [this](float to) { value = to; };
    void SetUp() override { diary.clear(); }
};
}  // namespace

TEST_F(TweensTest, ATweenEndsExactlyAndCompletesBeforeAnEquallyLongWaitEnds) {
    auto* waiter = object->Add<Waiter>();
    for (const std::vector<float>& frames :
         std::vector<std::vector<float>>{{0.016f, 0.017f, 0.05f}, {0.1f}, {0.033f, 0.001f}}) {
        diary.clear();
        waiter->Start(waiter->Wait(0.3f));
        int id = 0;
        TweenOptions options;
        options.ease = TweenType::easeInQuint;
        options.then = [&] {
            diary.push_back(value == 0.1f && !Tween::IsTweening(id) && !Tween::IsTweening(object) ? "landed" : "wrong");
        };
        id = Tween::Value(object, 0.7f, 0.1f, 0.3f, write, options);
        for (std::size_t i = 0; diary.size() < 2 && i < 500; ++i) {
            world.Frame(frames[i % frames.size()]);
            ASSERT_NE(diary, Diary{"waited"}) << "the wait was over before the tween had landed";
        }
        EXPECT_EQ(diary, (Diary{"landed", "waited"}));
    }
}

TEST_F(TweensTest, ADelayedTweenReadsItsStartValueAfterTheDelay) {
    TweenOptions options;
    options.delay = 0.5f;
    Tween::MoveLocalX(object, 10, 1, options);
    world.Run(0.4f);
    EXPECT_EQ(object->LocalPosition().x, 0);
    object->LocalPosition({6, 3, 0});
    world.Run(0.6f);
    EXPECT_NEAR(object->LocalPosition().x, 8, 0.1f);
    EXPECT_EQ(object->LocalPosition().y, 3);
    world.Run(0.6f);
    EXPECT_EQ(object->LocalPosition().x, 10);
}

TEST_F(TweensTest, TheFirstValueIsWrittenInTheFrameInWhichTheTweenStarts) {
    class Fader : public Behaviour {
    public:
        std::function<void(float)> write;
        Sequence Fade() {
            co_await NextFrame();
            Tween::Value(object, 5, 6, 1, write);
        }
    };
    auto* fader = object->Add<Fader>();
    fader->write = write;
    fader->Start(fader->Fade());
    world.Frame();
    EXPECT_EQ(value, 5);
}

TEST_F(TweensTest, TweensOfTheSamePropertyRunSideBySide) {
    TweenOptions second;
    second.delay = 0.2f;
    int landed = 0;
    second.then = [&] { ++landed; };
    TweenOptions first;
    first.then = second.then;
    Tween::MoveLocalX(object, 10, 0.4f, first);
    const int cancelled = Tween::MoveLocalX(object, 1000, 0.5f);
    Tween::MoveLocalX(object, 0, 0.4f, second);
    Tween::Cancel(cancelled);
    world.Run(0.19f);
    EXPECT_NEAR(object->LocalPosition().x, 5, 0.3f);
    world.Run(0.5f);
    EXPECT_EQ(object->LocalPosition().x, 0);
    EXPECT_EQ(landed, 2);
}

TEST_F(TweensTest, ACurveMayLeaveTheRangeOfItsTween) {
    TweenOptions shake;
    shake.ease = TweenType::animationCurve;
    shake.curve = std::make_shared<Curve>(Curve{{{0, 0, 0, 0}, {0.5f, -1, 0, 0}, {1, 2, 0, 0}}});
    Tween::Value(object, 10, 20, 1, write, shake);
    for (int i = 0; i < 5; ++i) world.Frame(0.1f);
    EXPECT_NEAR(value, 0, 0.1f);
    for (int i = 0; i < 6; ++i) world.Frame(0.1f);
    EXPECT_EQ(value, 30) << "the curve decides where the tween ends";
}

TEST_F(TweensTest, AnErrorEndsOneTweenAndIsLoggedWithItsObject) {
    Log::Quiet(true);
    object->Add<Waiter>()->CallLater([] { throw std::runtime_error("too late"); }, 0);
    Tween::Value(object, 0, 1, 0, write);
    world.Frame();
    EXPECT_TRUE(Log::Has("\"Thing\" failed: too late"));
    EXPECT_EQ(value, 1);
}

TEST_F(TweensTest, ACallbackMayCancelAndStartTweens) {
    TweenOptions first;
    first.then = [this] {
        Tween::CancelAll(object);
        Tween::Value(object, 5, 6, 0.1f, write);
    };
    TweenOptions second;
    second.then = [] { diary.push_back("cancelled all the same"); };
    Tween::Value(object, 0, 1, 0.2f, write, first);
    Tween::Value(object, 0, 1, 0.2f, write, second);
    world.Run(1);
    EXPECT_TRUE(diary.empty());
    EXPECT_EQ(value, 6);
}

TEST_F(TweensTest, GoOnWhileTheObjectIsInactiveAndEndWhenItIsDestroyed) {
    object->Active(false);
    Tween::MoveLocalY(object, 4, 0.1f);
    world.Run(0.2f);
    EXPECT_EQ(object->LocalPosition().y, 4);
    Tween::Value(object, 0, 1, 1, write);
    TweenOptions free;
    free.then = [] { diary.push_back("free"); };
    Tween::Value(
        nullptr, 0, 1, 0.5f, [](float) {}, free);
    object->Destroy();
    world.Frame();
    const float last = value;
    world.Run(1);
    EXPECT_EQ(value, last);
    EXPECT_EQ(diary, Diary{"free"});
}

TEST_F(TweensTest, ATweenEndsWithItsBehaviourAndAWholeTreeCanBeCancelled) {
    auto* fader = object->Add<Waiter>();
    Tween::Value(fader, 0, 1, 1, write);
    fader->Destroy();
    world.Frame();
    const float last = value;
    world.Run(0.5f);
    EXPECT_EQ(value, last) << "the object still exists, but the tween must end with its behaviour";

    Object* below = Object::Create("Below", Object::Create("Between", object));
    Object* beside = Object::Create("Beside");
    for (Object* one : {object, below, beside}) Tween::MoveLocalX(one, 1, 1);
    Tween::CancelAllBelow(object);
    EXPECT_FALSE(Tween::IsTweening(object) || Tween::IsTweening(below));
    EXPECT_TRUE(Tween::IsTweening(beside));
}

TEST_F(TweensTest, PauseWithTheGameUnlessTheyUseRealTimeAndCanBePausedByObject) {
    TweenOptions real;
    real.useEstimatedTime = true;
    Tween::MoveLocalX(object, 1, 0.5f);
    Tween::MoveLocalY(object, 1, 0.5f, real);
    Time::Scale(0);
    world.Run(1);
    EXPECT_EQ(object->LocalPosition(), vec3(0, 1, 0));
    Time::Scale(1);
    Tween::Pause(object);
    world.Run(1);
    EXPECT_EQ(object->LocalPosition().x, 0);
    Tween::Resume(object);
    world.Run(0.25f);
    EXPECT_NEAR(object->LocalPosition().x, 0.5f, 0.05f);
}

TEST_F(TweensTest, TurnsTheShortestWayToAnglesInTheWorld) {
    Object::Create("Parent")->EulerAngles({0, 180, 0});
    object->Parent(Scene::Find("Parent"));
    object->EulerAngles({90, 350, 0});
    Tween::Turn(object, {90, 30, 0}, 1);
    for (int i = 0; i < 5; ++i) world.Frame(0.1f);
    const vec3 ahead = object->Rotation() * vec3(0, 1, 0);
    EXPECT_NEAR(glm::degrees(std::atan2(ahead.x, ahead.z)), 10, 1);
    for (int i = 0; i < 6; ++i) world.Frame(0.1f);
    EXPECT_LT(glm::distance(object->Rotation() * vec3(0, 1, 0), ToRotation({90, 30, 0}) * vec3(0, 1, 0)), 1e-4f);
}

TEST_F(TweensTest, TurnsTheShortestWayAboutItsOwnAxisExceptForFullTurns) {
    const auto halfWay = [this](float from, float to) {
        object->LocalEulerAngles({0, 0, from});
        Tween::TurnZ(object, to, 1);
        for (int i = 0; i < 5; ++i) world.Frame(0.1f);
        const float angle = object->LocalEulerAngles().z;
        world.Run(0.6f);
        return angle;
    };
    EXPECT_NEAR(halfWay(-60, 20), 340, 1);
    EXPECT_NEAR(halfWay(35, -15), 10, 1);
    EXPECT_NEAR(halfWay(0, 360), 180, 1);
    EXPECT_NEAR(halfWay(0, -360), 180, 1);
}

TEST_F(TweensTest, PingPongGoesBackAndForth) {
    TweenOptions options;
    options.loopType = TweenType::pingPong;
    Tween::Value(object, 0, 10, 1, write, options);
    world.Frame(0.1f);
    for (int tenth = 2; tenth <= 35; ++tenth) {
        world.Frame(0.1f);
        const int turn = tenth % 20;
        EXPECT_NEAR(value, turn <= 10 ? turn : 20 - turn, 0.01f) << tenth;
    }
}

TEST_F(TweensTest, EveryEaseStartsAtZeroAndEndsAtOne) {
    for (int type = 1; type <= static_cast<int>(TweenType::easeInOutElastic); ++type) {
        EXPECT_NEAR(Ease(static_cast<TweenType>(type), 0), 0, 1e-3f) << type;
        EXPECT_NEAR(Ease(static_cast<TweenType>(type), 1), 1, 1e-3f) << type;
    }
}

TEST(CurveTest, GoesThroughItsKeysWithTheirSlopes) {
    const Curve curve{{{0, -1, 0, 0}, {2, 1, 0, 3}, {3, 4, 3, 0}}};
    EXPECT_FLOAT_EQ(curve.At(-5), -1);
    EXPECT_FLOAT_EQ(curve.At(1), 0) << "level at both keys, so halfway in the middle";
    EXPECT_FLOAT_EQ(curve.At(2), 1);
    EXPECT_FLOAT_EQ(curve.At(2.25f), 1.75f) << "a straight piece";
    EXPECT_FLOAT_EQ(curve.At(9), 4);
    EXPECT_FLOAT_EQ(Curve().At(1), 0);
}
