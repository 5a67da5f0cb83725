#include <gtest/gtest.h>

#include "engine/Engine.h"
#include "engine/World.h"
#include "engine/time/Sequences.h"

// Sequences of several owners, stopped from inside and outside, at any moment.

namespace {
std::vector<std::string> diary;
using Diary = std::vector<std::string>;
void Note(std::string line) { diary.push_back(std::move(line)); }

static_assert(StaysValidDuringWaits<int, std::string, Ref<Object>>);
static_assert(!StaysValidDuringWaits<const std::string&> && !StaysValidDuringWaits<Object*> &&
              !StaysValidDuringWaits<std::string_view>);

/// Has sequences of many kinds, which record their steps.
class Actor : public Behaviour {
public:
    Flag busy;
    Ref<Actor> other;
    SequenceHandle cast;

    Sequence Act() {
        Hold hold(this, &Actor::busy);
        Note("act");
        co_await Seconds(1);
        Note("acted");
    }
    Sequence ActTwice() {
        co_await Act();
        Note("again");
        co_await Act();
        Note("done");
    }
    Sequence StopsItselfDeepDown() {
        Note("before");
        TakeOrder();
        Note("after");
        co_await Seconds(0.1f);
        Note("never");
    }
    void TakeOrder() { Obey(); }
    void Obey() {
        StopAll();
        Start(Survivor());
    }
    Sequence Survivor() {
        co_await Seconds(0.5f);
        Note("survivor");
    }
    Sequence WaitsForOther() {
        cast = other->Start(other->Act());
        co_await cast;
        Note("other is done");
    }
    Sequence Restarts(int left) {
        Hold hold(this, &Actor::busy);
        co_await Seconds(0.1f);
        if (left == 0) {
            co_await Seconds(10);
        } else {
            Stop(&Actor::Restarts);
            Start(Restarts(left - 1));
        }
        co_await Seconds(0.1f);
        Note("never");
    }
    Sequence SwitchesItsObjectOff() {
        object->Active(false);
        Note("off");
        co_await NextFrame();
        Note("never");
    }
    Sequence Fails() {
        co_await NextFrame();
        throw std::runtime_error("broken");
    }
    Sequence WaitsForFailure() {
        co_await Fails();
        Note("goes on");
    }
    Sequence EndsAtOnce() {
        Note("at once");
        co_return;
    }
    Sequence StopsWhileAwaited() {
        Stop(&Actor::StopsWhileAwaited);
        co_return;
    }
    Sequence Awaits(bool stopped) {
        if (stopped)
            co_await StopsWhileAwaited();
        else
            co_await EndsAtOnce();
        Note("same frame");
    }
    Sequence AwaitsOther() {
        co_await other->Start(other->StopsWhileAwaited());
        Note("never");
    }
    Sequence AsksUntil() {
        co_await Until([this] {
            StopAll();
            return true;
        });
        Note("never");
    }
    Answering<std::string> Ask(std::string question, float seconds) {
        if (question.empty()) throw std::runtime_error("nothing was asked");
        if (seconds > 0) co_await Seconds(seconds);
        co_return question + " Yes, with pleasure.";
    }
    Sequence Asks(std::string question, float seconds) {
        const std::string answer = co_await Ask(question, seconds);
        Note(answer);
        const std::string another = co_await Ask("Again?", seconds);
        if (another == "Again? Yes, with pleasure.") Note("again");
    }
    Sequence EndsOfFrame() {
        for (int i = 0; i < 30; ++i) co_await EndOfFrame();
        Note("thirty");
    }
};

static_assert(CanHaveSequences<Actor>() && !CanHaveSequences<std::string>());

class SequencesTest : public testing::Test {
protected:
    World world;
    Actor* a = Object::Create("A")->Add<Actor>();
    Actor* b = Object::Create("B")->Add<Actor>();
    void SetUp() override {
        diary.clear();
        Log::Quiet(true);
        a->other = b;
        b->other = a;
    }
};
}  // namespace

TEST_F(SequencesTest, RunsTheFirstStepAtOnce) {
    a->Start(a->Act());
    EXPECT_EQ(diary, Diary{"act"});
    EXPECT_TRUE(a->busy);
    world.Frames(10, 0.1f);
    EXPECT_EQ(diary, (Diary{"act", "acted"}));
    EXPECT_FALSE(a->busy);

    for (float seconds : {0.0f, -1.0f}) {
        diary.clear();
        const auto waits = [](float wait) -> Sequence {
            co_await Seconds(wait);
            Note("waited");
        };
        a->Start(waits(seconds));
        EXPECT_TRUE(diary.empty());
        world.Frame();
        EXPECT_EQ(diary, Diary{"waited"}) << "zero or less lasts until the next frame";
    }
}

TEST_F(SequencesTest, NoWaitEndsInTheFrameInWhichItStarted) {
    class Waiter : public Behaviour {
    public:
        void OnStarted() override {
            Start([]() -> Sequence {
                co_await Seconds(0);
                Note("time");
                co_await Until([] { return true; });
                Note("condition");
            }());
            Start([]() -> Sequence {
                co_await NextFrame();
                Note("frame");
            }());
            CallLater([] { Note("call"); }, 0);
        }
    };
    a->object->Add<Waiter>();
    world.Frame();
    EXPECT_TRUE(diary.empty());
    world.Frame();
    EXPECT_EQ(diary, (Diary{"call", "time", "frame"}));
    world.Frame();
    EXPECT_EQ(diary.back(), "condition");
}

TEST_F(SequencesTest, ASequenceThatStopsItselfRunsToItsNextWaitAndWhatItStartsThenGoesOn) {
    a->Start(a->StopsItselfDeepDown());
    EXPECT_EQ(diary, (Diary{"before", "after"}));
    world.Run(1);
    EXPECT_EQ(diary, (Diary{"before", "after", "survivor"}));
    EXPECT_EQ(Sequences::Count(), 0u);
}

TEST_F(SequencesTest, StoppingAnAwaitedSequenceEndsItsWaiterButNotTheReverse) {
    a->Start(a->WaitsForOther());
    b->StopAll();
    world.Run(2);
    EXPECT_EQ(diary, Diary{"act"});
    EXPECT_EQ(Sequences::Count(), 0u);

    diary.clear();
    a->Start(a->WaitsForOther());
    a->StopAll();
    world.Run(2);
    EXPECT_EQ(diary, (Diary{"act", "acted"}));

    diary.clear();
    a->Start(a->Awaits(true));
    a->Start(a->AwaitsOther());
    world.Run(1);
    EXPECT_EQ(diary, Diary{}) << "the awaited sequence was stopped in its first step";
    EXPECT_EQ(Sequences::Count(), 0u);
}

TEST_F(SequencesTest, ASequenceCanRestartItselfWhileItsFlagStaysSet) {
    a->Start(a->Restarts(1));
    world.Run(0.15f);
    EXPECT_TRUE(a->busy) << "the new sequence must hold the flag";
    EXPECT_EQ(Sequences::Count(), 1u);
    a->StopAll();
    EXPECT_FALSE(a->busy);
    EXPECT_TRUE(diary.empty());
}

TEST_F(SequencesTest, EndsWithTheObjectThatRunsItAndWithTheObjectOfItsOperation) {
    b->Start(a->Act());
    a->object->Destroy();
    world.Run(2);
    EXPECT_EQ(diary, Diary{"act"});

    diary.clear();
    b->Start(b->SwitchesItsObjectOff());
    EXPECT_EQ(diary, Diary{"off"});
    b->object->Active(true);
    world.Run(1);
    EXPECT_EQ(diary, Diary{"off"});

    b->object->Active(false);
    b->Start(b->Act());
    EXPECT_EQ(diary, Diary{"off"}) << "starting on an inactive object does nothing";
}

TEST_F(SequencesTest, StoppingAffectsOneBehaviourAndOneOperation) {
    auto* second = a->object->Add<Actor>();
    a->Start(a->Act());
    a->Start(a->Act());
    a->Start(a->Survivor());
    second->Start(second->Act());
    a->Start(b->Act());
    a->Stop(&Actor::Act);
    EXPECT_TRUE(!a->IsRunning(&Actor::Act) && a->IsRunning(&Actor::Survivor) && second->IsRunning(&Actor::Act));
    a->StopAll();
    EXPECT_TRUE(!a->IsRunning(&Actor::Survivor) && second->IsRunning(&Actor::Act));
}

TEST_F(SequencesTest, GoesOnWhileItsBehaviourIsDisabled) {
    a->Enabled(false);
    a->Start(a->Act());
    world.Run(1.1f);
    EXPECT_EQ(diary, (Diary{"act", "acted"}));
}

TEST_F(SequencesTest, AwaitingAnEndedSequenceGoesOnAtOnce) {
    a->Start(a->Awaits(false));
    EXPECT_EQ(diary, (Diary{"at once", "same frame"}));
    a->Start(a->ActTwice());
    world.Run(2.1f);
    EXPECT_EQ(diary, (Diary{"at once", "same frame", "act", "acted", "again", "act", "acted", "done"}));
}

TEST_F(SequencesTest, ASequenceCanReturnAValue) {
    for (const float seconds : {0.0f, 0.1f}) {
        diary.clear();
        a->Start(a->Asks("Shall we?", seconds));
        world.Run(0.3f);
        EXPECT_EQ(diary, (Diary{"Shall we? Yes, with pleasure.", "again"}));
    }
    diary.clear();
    a->Start(a->Asks("", 0));
    EXPECT_TRUE(Log::Has("Ask of \"A\" failed: nothing was asked"));
    EXPECT_TRUE(Log::Has("Asks of \"A\" failed: the sequence that was waited for has ended without an answer"));
    a->Start(a->Asks("Shall we?", 0.1f));
    a->Stop(&Actor::Asks);
    world.Run(0.3f);
    a->Start(a->Asks("Shall we?", 0.1f));
    a->Stop(&Actor::Ask);
    world.Run(0.3f);
    EXPECT_TRUE(diary.empty()) << "both sequences can be stopped";
    EXPECT_EQ(Sequences::Count(), 0u);
}

TEST_F(SequencesTest, AnErrorEndsTheSequenceIsLoggedAndTheGameGoesOn) {
    a->Start(a->WaitsForFailure());
    world.Frames(2);
    EXPECT_EQ(diary, Diary{"goes on"});
    EXPECT_TRUE(Log::Has("Fails of \"A\" failed: broken"));

    a->Start([]() -> Sequence {
        co_await Until([]() -> bool { throw std::runtime_error("unanswerable"); });
        Note("never");
    }());
    world.Frames(3);
    EXPECT_EQ(diary, Diary{"goes on"});
    EXPECT_TRUE(Log::Has("of \"A\" failed: unanswerable"));
}

TEST_F(SequencesTest, AConditionMayStopTheSequenceThatWaitsForIt) {
    a->Start(a->AsksUntil());
    world.Frames(3);
    EXPECT_TRUE(diary.empty());
    EXPECT_EQ(Sequences::Count(), 0u);
}

TEST_F(SequencesTest, ThirtyEndsOfFrameTakeThirtyFrames) {
    a->Start(a->EndsOfFrame());
    world.Frames(29);
    EXPECT_TRUE(diary.empty());
    world.Frame();
    EXPECT_EQ(diary, Diary{"thirty"});

    // This also holds for a sequence that goes on in the same step, because an older one has ended.
    diary.clear();
    const SequenceHandle older = a->Start([]() -> Sequence { co_await EndOfFrame(); }());
    a->Start([](SequenceHandle older) -> Sequence {
        co_await older;
        Note("first");
        co_await EndOfFrame();
        Note("second");
    }(older));
    world.Frame();
    EXPECT_EQ(diary, Diary{"first"});
    world.Frame();
    EXPECT_EQ(diary, (Diary{"first", "second"}));
}

TEST_F(SequencesTest, APauseStopsSecondsButNotRealSeconds) {
    const auto waits = []() -> Sequence {
        co_await RealSeconds(0.5f);
        Note("real");
        co_await Seconds(0.1f);
        Note("game");
    };
    Time::Scale(0);
    a->Start(waits());
    world.Run(2);
    EXPECT_EQ(diary, Diary{"real"});
    Time::Scale(1);
    world.Run(0.2f);
    EXPECT_EQ(diary, (Diary{"real", "game"}));
}
