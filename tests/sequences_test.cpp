/*
 * Checks when sequences run, wait, fail and end, by letting coroutines append words to one shared
 * log and comparing that log with the expected order. A test starts a sequence on an actor, moves
 * the world forward by frames or seconds, and then looks at the log, the `isBusy` flag or the
 * number of sequences left. The fixture builds a world with two actors that know each other and
 * empties the log before a test. Whatever is logged before the world is advanced was logged inside
 * `Start`.
 */
#include <gtest/gtest.h>

#include "engine/Engine.h"
#include "engine/World.h"
#include "engine/time/Sequences.h"

// A sequence is a coroutine that runs on a behaviour. These tests wait in sequences, and stop them from inside and
// outside.

namespace {
// Global, because free lambdas write to it as well as the methods of `Actor`. It outlives a single
// test, so the fixture has to clear it.
std::vector<std::string> stepLog;
using StepLog = std::vector<std::string>;
void LogStep(std::string step) { stepLog.push_back(std::move(step)); }

// A coroutine's parameters must still be usable after a wait, when the caller's variables may be
// gone. Values and `Ref` pass this check; a reference, a raw pointer or a `string_view` may point
// to something that was destroyed meanwhile.
static_assert(StaysValidDuringWaits<int, std::string, Ref<Object>>);
static_assert(!StaysValidDuringWaits<const std::string&> && !StaysValidDuringWaits<Object*> &&
              !StaysValidDuringWaits<std::string_view>);

/// Has sequences of many kinds, which record their steps in `stepLog`.
class Actor : public Behaviour {
public:
    Flag isBusy;
    Ref<Actor> awaitedActor;
    SequenceHandle awaitedSequence;

    // `hold` lives in the coroutine's own frame, so `isBusy` stays set across the wait. It is
    // cleared when that frame is destroyed, at the normal end as well as when the sequence is
    // stopped half way.
    Sequence Act() {
        Hold hold(this, &Actor::isBusy);
        LogStep("act");
        co_await Seconds(1);
        LogStep("acted");
    }
    Sequence ActTwice() {
        co_await Act();
        LogStep("again");
        co_await Act();
        LogStep("done");
    }
    // The nested call stops this sequence while its body is still executing. The body therefore
    // runs on, logs "after" and ends at its next `co_await`.
    Sequence StopItselfInNestedCall() {
        LogStep("before");
        ReplaceSequencesIndirectly();
        LogStep("after");
        co_await Seconds(0.1f);
        LogStep("never");
    }
    void ReplaceSequencesIndirectly() { ReplaceSequences(); }
    void ReplaceSequences() {
        // Must come before `Start`; the other way round, it would also end the sequence that was
        // just started.
        StopAll();
        Start(WaitHalfSecond());
    }
    Sequence WaitHalfSecond() {
        co_await Seconds(0.5f);
        LogStep("waited");
    }
    // `Act` is started on the other actor, not awaited directly, so it belongs to that actor:
    // `StopAll` there ends it, while `StopAll` here leaves it running.
    Sequence AwaitOtherActor() {
        awaitedSequence = awaitedActor->Start(awaitedActor->Act());
        co_await awaitedSequence;
        LogStep("other is done");
    }
    // With `restartsLeft` 1, the first run waits 0.1 seconds and starts a second run with 0, which
    // then stays in its ten-second wait. For a moment both runs hold `isBusy`, because the new one
    // takes its hold before the old one reaches its last `co_await` and lets go.
    Sequence RestartItself(int restartsLeft) {
        Hold hold(this, &Actor::isBusy);
        co_await Seconds(0.1f);
        if (restartsLeft == 0) {
            co_await Seconds(10);
        } else {
            // Stops by function, so it has to precede `Start`, or it would end the replacement
            // too.
            Stop(&Actor::RestartItself);
            Start(RestartItself(restartsLeft - 1));
        }
        co_await Seconds(0.1f);
        LogStep("never");
    }
    Sequence DeactivateOwnObject() {
        object->Active(false);
        LogStep("off");
        co_await NextFrame();
        LogStep("never");
    }
    Sequence ThrowInNextFrame() {
        co_await NextFrame();
        throw std::runtime_error("broken");
    }
    // An awaited `Sequence` that fails counts as ended for its waiter, which goes on. Only a
    // waiter that needs a value fails as well, as `AskTwice` shows.
    Sequence AwaitFailingSequence() {
        co_await ThrowInNextFrame();
        LogStep("goes on");
    }
    Sequence EndAtOnce() {
        LogStep("at once");
        co_return;
    }
    // Ends in its first step like `EndAtOnce`, but as a stopped sequence, so whoever awaits it
    // must end instead of going on.
    Sequence StopItself() {
        Stop(&Actor::StopItself);
        co_return;
    }
    Sequence AwaitOwnSequence(bool isStoppedAtOnce) {
        if (isStoppedAtOnce)
            co_await StopItself();
        else
            co_await EndAtOnce();
        LogStep("same frame");
    }
    // The awaited sequence is already stopped when `Start` returns its handle, so the wait begins
    // on something that is over and must still end this sequence.
    Sequence AwaitOtherThatStops() {
        co_await awaitedActor->Start(awaitedActor->StopItself());
        LogStep("never");
    }
    // The condition stops the very sequence it is evaluated for and then returns true. The stop
    // has to win over the fulfilled condition.
    Sequence StopInCondition() {
        co_await Until([this] {
            StopAll();
            return true;
        });
        LogStep("never");
    }
    // There are three ways through: an empty question throws before any wait, zero seconds answers
    // without waiting, and a positive time answers after it. `question` is taken by value, because
    // it is used again after the wait.
    Answering<std::string> Ask(std::string question, float seconds) {
        if (question.empty()) throw std::runtime_error("nothing was asked");
        if (seconds > 0) co_await Seconds(seconds);
        co_return question + " Yes, with pleasure.";
    }
    Sequence AskTwice(std::string question, float seconds) {
        const std::string answer = co_await Ask(question, seconds);
        LogStep(answer);
        const std::string secondAnswer = co_await Ask("Again?", seconds);
        if (secondAnswer == "Again? Yes, with pleasure.") LogStep("again");
    }
    Sequence AwaitThirtyFrameEnds() {
        for (int i = 0; i < 30; ++i) co_await EndOfFrame();
        LogStep("thirty");
    }
};

static_assert(CanHaveSequences<Actor>() && !CanHaveSequences<std::string>());

class SequencesTest : public testing::Test {
protected:
    World world;
    // Members are initialised in the order of their declaration, so `world` has to stand above the
    // objects that are created in it.
    Actor* actor = Object::Create("A")->Add<Actor>();
    Actor* otherActor = Object::Create("B")->Add<Actor>();
    void SetUp() override {
        stepLog.clear();
        Log::Quiet(true);
        actor->awaitedActor = otherActor;
        otherActor->awaitedActor = actor;
    }
};
}  // namespace

TEST_F(SequencesTest, ASequenceRunsToItsFirstWaitAtOnce) {
    actor->Start(actor->Act());
    EXPECT_EQ(stepLog, StepLog{"act"});
    EXPECT_TRUE(actor->isBusy);
    // Ten frames of 0.1 seconds add up to the one second that `Act` waits.
    world.Frames(10, 0.1f);
    EXPECT_EQ(stepLog, (StepLog{"act", "acted"}));
    EXPECT_FALSE(actor->isBusy);

    for (float seconds : {0.0f, -1.0f}) {
        stepLog.clear();
        const auto waitAndLog = [](float waitSeconds) -> Sequence {
            co_await Seconds(waitSeconds);
            LogStep("waited");
        };
        actor->Start(waitAndLog(seconds));
        EXPECT_TRUE(stepLog.empty());
        world.Frame();
        EXPECT_EQ(stepLog, StepLog{"waited"}) << "zero or less lasts until the next frame";
    }
}

TEST_F(SequencesTest, NoWaitEndsInTheFrameInWhichItStarted) {
    class Waiter : public Behaviour {
    public:
        void OnStarted() override {
            Start([]() -> Sequence {
                co_await Seconds(0);
                LogStep("time");
                co_await Until([] { return true; });
                LogStep("condition");
            }());
            Start([]() -> Sequence {
                co_await NextFrame();
                LogStep("frame");
            }());
            CallLater([] { LogStep("call"); }, 0);
        }
    };
    actor->object->Add<Waiter>();
    world.Frame();  // runs OnStarted
    EXPECT_TRUE(stepLog.empty());
    world.Frame();
    // "call" comes first although it was requested last, so the order within a frame depends on
    // the kind of wait, not on the order of the requests.
    EXPECT_EQ(stepLog, (StepLog{"call", "time", "frame"}));
    world.Frame();
    // This wait began in the second frame, after "time". Its condition is true from the start, yet
    // it ends only in the third frame.
    EXPECT_EQ(stepLog.back(), "condition");
}

TEST_F(SequencesTest, ASequenceThatStopsItselfRunsToItsNextWaitAndWhatItStartsThenGoesOn) {
    actor->Start(actor->StopItselfInNestedCall());
    EXPECT_EQ(stepLog, (StepLog{"before", "after"}));
    world.Run(1);
    EXPECT_EQ(stepLog, (StepLog{"before", "after", "waited"}));
    EXPECT_EQ(Sequences::Count(), 0u);
}

TEST_F(SequencesTest, StoppingAnAwaitedSequenceEndsItsWaiterButNotTheReverse) {
    actor->Start(actor->AwaitOtherActor());
    // Ends `Act` in its wait, so neither "acted" nor "other is done" may appear.
    otherActor->StopAll();
    world.Run(2);
    EXPECT_EQ(stepLog, StepLog{"act"});
    EXPECT_EQ(Sequences::Count(), 0u);

    stepLog.clear();
    actor->Start(actor->AwaitOtherActor());
    actor->StopAll();
    world.Run(2);
    EXPECT_EQ(stepLog, (StepLog{"act", "acted"}));

    stepLog.clear();
    actor->Start(actor->AwaitOwnSequence(/*isStoppedAtOnce=*/true));
    actor->Start(actor->AwaitOtherThatStops());
    world.Run(1);
    EXPECT_EQ(stepLog, StepLog{}) << "the awaited sequence was stopped in its first step";
    EXPECT_EQ(Sequences::Count(), 0u);
}

TEST_F(SequencesTest, ASequenceCanRestartItselfWhileItsFlagStaysSet) {
    actor->Start(actor->RestartItself(1));
    // The restart happens after about 0.1 seconds and the new run waits until about 0.2, so at
    // 0.15 only the new run is left.
    world.Run(0.15f);
    EXPECT_TRUE(actor->isBusy) << "the end of the old sequence must not clear the flag of the new one";
    EXPECT_EQ(Sequences::Count(), 1u);
    actor->StopAll();
    EXPECT_FALSE(actor->isBusy);
    EXPECT_TRUE(stepLog.empty());
}

TEST_F(SequencesTest, ASequenceEndsWithTheObjectThatRunsItAndWithTheOwnerOfItsFunction) {
    otherActor->Start(actor->Act());  // runs on one actor, but is a function of the other
    // After its wait, `Act` would still use `actor` through `this`. The sequence must therefore
    // end here, although the actor that runs it lives on.
    actor->object->Destroy();
    world.Run(2);
    EXPECT_EQ(stepLog, StepLog{"act"});

    stepLog.clear();
    otherActor->Start(otherActor->DeactivateOwnObject());
    EXPECT_EQ(stepLog, StepLog{"off"});
    otherActor->object->Active(true);
    world.Run(1);
    EXPECT_EQ(stepLog, StepLog{"off"}) << "a sequence that has ended must not go on when its object is active again";

    otherActor->object->Active(false);
    // Not even the first step runs, or "act" would be in the log.
    otherActor->Start(otherActor->Act());
    EXPECT_EQ(stepLog, StepLog{"off"}) << "starting on an inactive object does nothing";
}

TEST_F(SequencesTest, StopEndsOnlyTheSequencesOfOneFunctionOnOneBehaviour) {
    // Sits on the same object as `actor`, which shows that stopping is limited to a behaviour, not
    // to an object.
    auto* secondBehaviour = actor->object->Add<Actor>();
    actor->Start(actor->Act());
    actor->Start(actor->Act());
    actor->Start(actor->WaitHalfSecond());
    secondBehaviour->Start(secondBehaviour->Act());
    // Runs on `actor` but is a function of `otherActor`. `Stop` ends it too, because it goes by
    // the behaviour that runs the sequence.
    actor->Start(otherActor->Act());
    actor->Stop(&Actor::Act);
    EXPECT_TRUE(!actor->IsRunning(&Actor::Act) && actor->IsRunning(&Actor::WaitHalfSecond) &&
                secondBehaviour->IsRunning(&Actor::Act));
    actor->StopAll();
    EXPECT_TRUE(!actor->IsRunning(&Actor::WaitHalfSecond) && secondBehaviour->IsRunning(&Actor::Act));
}

TEST_F(SequencesTest, ASequenceGoesOnWhileItsBehaviourIsDisabled) {
    // Disabling differs from deactivating the object, which ends sequences.
    actor->Enabled(false);
    actor->Start(actor->Act());
    world.Run(1.1f);
    EXPECT_EQ(stepLog, (StepLog{"act", "acted"}));
}

TEST_F(SequencesTest, AwaitingAnEndedSequenceGoesOnAtOnce) {
    actor->Start(actor->AwaitOwnSequence(/*isStoppedAtOnce=*/false));
    EXPECT_EQ(stepLog, (StepLog{"at once", "same frame"}));
    actor->Start(actor->ActTwice());
    world.Run(2.1f);
    EXPECT_EQ(stepLog, (StepLog{"at once", "same frame", "act", "acted", "again", "act", "acted", "done"}));
}

TEST_F(SequencesTest, ASequenceCanReturnAValue) {
    for (const float seconds : {0.0f, 0.1f}) {
        stepLog.clear();
        actor->Start(actor->AskTwice("Shall we?", seconds));
        // Two answers at 0.1 seconds each take about 0.2 seconds, so 0.3 leaves some room.
        world.Run(0.3f);
        EXPECT_EQ(stepLog, (StepLog{"Shall we? Yes, with pleasure.", "again"}));
    }

    stepLog.clear();
    // `Ask` throws in its first step, so both errors are logged inside `Start`, before a frame has
    // run.
    actor->Start(actor->AskTwice("", 0));
    EXPECT_TRUE(Log::Has("Ask of \"A\" failed: nothing was asked"));
    EXPECT_TRUE(Log::Has("AskTwice of \"A\" failed: the sequence that was waited for has ended without an answer"));

    // Stop the asking sequence, then the answering one.
    actor->Start(actor->AskTwice("Shall we?", 0.1f));
    actor->Stop(&Actor::AskTwice);
    world.Run(0.3f);
    actor->Start(actor->AskTwice("Shall we?", 0.1f));
    actor->Stop(&Actor::Ask);
    world.Run(0.3f);
    EXPECT_TRUE(stepLog.empty()) << "in both cases, AskTwice must end";
    EXPECT_EQ(Sequences::Count(), 0u);
}

TEST_F(SequencesTest, AnErrorIsLoggedAndEndsOnlyItsOwnSequence) {
    actor->Start(actor->AwaitFailingSequence());
    world.Frames(2);
    EXPECT_EQ(stepLog, StepLog{"goes on"});
    EXPECT_TRUE(Log::Has("ThrowInNextFrame of \"A\" failed: broken"));

    actor->Start([]() -> Sequence {
        co_await Until([]() -> bool { throw std::runtime_error("unanswerable"); });
        LogStep("never");
    }());
    world.Frames(3);
    EXPECT_EQ(stepLog, StepLog{"goes on"});
    // The text before "of" is left out, because this sequence comes from a lambda and not from a
    // named method.
    EXPECT_TRUE(Log::Has("of \"A\" failed: unanswerable"));
}

TEST_F(SequencesTest, AConditionMayStopTheSequenceThatWaitsForIt) {
    actor->Start(actor->StopInCondition());
    world.Frames(3);
    EXPECT_TRUE(stepLog.empty());
    EXPECT_EQ(Sequences::Count(), 0u);
}

TEST_F(SequencesTest, ThirtyEndsOfFrameTakeThirtyFrames) {
    actor->Start(actor->AwaitThirtyFrameEnds());
    // Thirty waits need thirty frame ends, so after 29 frames the sequence is still in its last
    // wait.
    world.Frames(29);
    EXPECT_TRUE(stepLog.empty());
    world.Frame();
    EXPECT_EQ(stepLog, StepLog{"thirty"});

    // If a sequence goes on at the end of a frame, because an older one has ended there, its own wait for the end of a
    // frame lasts until the next frame.
    stepLog.clear();
    const SequenceHandle olderSequence = actor->Start([]() -> Sequence { co_await EndOfFrame(); }());
    // The handle is a parameter, not a capture: a coroutine keeps copies of its parameters, but
    // captures stay in the lambda object, which is destroyed at the end of this statement.
    actor->Start([](SequenceHandle olderSequence) -> Sequence {
        co_await olderSequence;
        LogStep("first");
        co_await EndOfFrame();
        LogStep("second");
    }(olderSequence));
    world.Frame();
    EXPECT_EQ(stepLog, StepLog{"first"});
    world.Frame();
    EXPECT_EQ(stepLog, (StepLog{"first", "second"}));
}

TEST_F(SequencesTest, APauseStopsSecondsButNotRealSeconds) {
    const auto logBothWaits = []() -> Sequence {
        co_await RealSeconds(0.5f);
        LogStep("real");
        co_await Seconds(0.1f);
        LogStep("game");
    };
    // With game time standing still, the wait of 0.5 real seconds ends within the two seconds
    // below, while the following wait of 0.1 game seconds makes no progress until the scale is 1
    // again.
    Time::Scale(0);
    actor->Start(logBothWaits());
    world.Run(2);
    EXPECT_EQ(stepLog, StepLog{"real"});
    Time::Scale(1);
    world.Run(0.2f);
    EXPECT_EQ(stepLog, (StepLog{"real", "game"}));
}
