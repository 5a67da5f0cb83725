#pragma once

#include <coroutine>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <source_location>
#include <string_view>
#include <type_traits>
#include <utility>

#include "engine/scene/Ref.h"

class Behaviour;
class SequencePromise;

/// Of what does nothing by itself: whoever forgets that is told when the game is built.
#define AWAITED [[nodiscard("nothing happens without co_await, or Start for a sequence")]]
#define NAMED [[nodiscard("without a name it falls at once")]]

/// A started sequence. Wait for it with `co_await`, ask after it, stop it; it may be long gone.
class Running {
public:
    Running() = default;
    bool Runs() const;
    void Stop();

    bool await_ready() const;
    void await_suspend(std::coroutine_handle<> waiter) const;
    void await_resume() const {}

private:
    friend class Sequences;
    std::uint32_t slot_ = 0;
    std::uint32_t generation_ = 0;
    bool stopped_ = false;  // in its first step, before anybody could wait for it
};

/// An operation that takes its time: it may wait between its steps.
///
///     Sequence Door::Open() {
///         Hold open(this, &Door::isOpening);
///         co_await Seconds(0.5f);
///         ...
///     }
///
/// `Start(Open())` runs it on this behaviour, `door->Start(door->Open())` on another, a plain `co_await Open()` on
/// the behaviour of the sequence that waits. It ends when the object that it runs on is deactivated or destroyed, when
/// the object that has the operation is destroyed, or when it is stopped. Parameters are values or `Ref`s.
///
/// In a `co_await` expression g++ 12 destroys some values twice, and the heap is damaged without a word. So there a
/// lambda captures only `this`, numbers and `Ref`s, and neither braces nor `?:` between texts or records may stand.
/// Nor may it stand in the condition of an `if` or `while`. Name such a value in the line before:
///
///     const std::string clip = critical ? "Critical" : attack;
///     co_await figure->PlayToEvent(clip);
///
/// The tests read every source for lines that break this.
class AWAITED Sequence {
public:
    class promise_type;

    explicit Sequence(SequencePromise& promise, std::coroutine_handle<> frame) : promise_(&promise), frame_(frame) {}
    Sequence(Sequence&& other) noexcept : promise_(other.promise_), frame_(std::exchange(other.frame_, {})) {}
    Sequence& operator=(Sequence&&) = delete;
    ~Sequence() {
        if (frame_) frame_.destroy();
    }

    /// "Sequence Door::Open(float)"
    const char* Operation() const;

    // `co_await Open()`
    bool await_ready();
    void await_suspend(std::coroutine_handle<> waiter) const { running_.await_suspend(waiter); }
    void await_resume() const {}

private:
    friend class Sequences;
    SequencePromise* promise_;
    std::coroutine_handle<> frame_;
    Running running_;
};

/// A sequence that answers a value to the one that waits for it.
///
///     Answering<bool> Door::AskToEnter() {
///         co_await Seconds(1);
///         co_return isOpen;
///     }
///     ...
///     const bool mayEnter = co_await door->AskToEnter();
///     if (mayEnter) Enter();
///
/// One that fails has no answer: the failure goes on to the one that waits.
template <class T>
class AWAITED Answering {
    static_assert(!std::is_pointer_v<T> && !std::is_reference_v<T>, "a sequence answers a value or a Ref");

public:
    class promise_type;

    const char* Operation() const { return sequence_.Operation(); }

    bool await_ready() { return sequence_.await_ready(); }
    void await_suspend(std::coroutine_handle<> waiter) const { sequence_.await_suspend(waiter); }
    T await_resume() const {
        if (!*value_) throw std::runtime_error("the sequence that was waited for has ended without an answer");
        return std::move(**value_);
    }

private:
    // Both ends keep it, since either may go first.
    using Value = std::shared_ptr<std::optional<T>>;
    Answering(Sequence sequence, Value value) : sequence_(std::move(sequence)), value_(std::move(value)) {}
    Sequence sequence_;
    Value value_;
};

/// Which sequences are meant: those of one operation, `Stop(&Door::Open)`.
class SequenceName {
public:
    template <class Kind, class T, class... P>
    SequenceName(Kind (T::*operation)(P...))
        : of_([operation](Referable* owner) -> const char* {
              // Nothing of a sequence runs before somebody starts it, but it knows its name.
              T* it = dynamic_cast<T*>(owner);
              return it ? (it->*operation)(std::remove_cvref_t<P>()...).Operation() : nullptr;
          }) {}

    /// None if this cannot have the operation.
    const char* Of(Referable* owner) const { return of_(owner); }

private:
    std::function<const char*(Referable*)> of_;
};

/// The waits. None of them is over in the frame in which it began, but for the end of that very frame. For g++ 12 it is
/// their making, not their kind, that must not be thrown away.
struct Wait {
    enum class For : std::uint8_t { Time, RealTime, Frame, EndOfFrame, Condition };
    For what;
    double seconds = 0;
    bool (*holds)(const void*) = nullptr;
    const void* condition = nullptr;

    bool await_ready() const { return false; }
    void await_suspend(std::coroutine_handle<> waiter) const;
    void await_resume() const {}
};
/// Seconds of game time; zero or less lasts until the next frame.
struct Seconds : Wait {
    AWAITED explicit Seconds(float seconds) : Wait{For::Time, seconds} {}
};
/// Seconds that go on while the game's time stands still.
struct RealSeconds : Wait {
    AWAITED explicit RealSeconds(float seconds) : Wait{For::RealTime, seconds} {}
};
struct NextFrame : Wait {
    AWAITED NextFrame() : Wait{For::Frame} {}
};
struct EndOfFrame : Wait {
    AWAITED EndOfFrame() : Wait{For::EndOfFrame} {}
};
/// `co_await Until([this] { return loaded; })`: asked once a frame.
template <class Condition>
struct Until : Wait {
    static_assert(std::is_trivially_destructible_v<Condition>, "capture only this, numbers and Refs");
    AWAITED explicit Until(Condition condition) : Wait{For::Condition}, condition_(condition) {
        holds = [](const void* it) -> bool { return (*static_cast<const Condition*>(it))(); };
    }
    void await_suspend(std::coroutine_handle<> waiter) {
        condition = &condition_;
        Wait::await_suspend(waiter);
    }

private:
    Condition condition_;
};

class SequencePromise {
public:
    SequencePromise() = default;
    /// The object that has the operation: the sequence ends with it.
    template <class T, class... Args>
    explicit SequencePromise(T& self, Args&&...) {
        using Self = std::remove_cvref_t<T>;  // g++ hands the object over as a reference type
        if constexpr (std::is_base_of_v<Referable, Self>)
            owner = Ref<Referable>(const_cast<Self*>(&self));
        else
            static_assert(!std::is_reference_v<T> || std::is_empty_v<Self>,
                          "a lambda gets parameters, since what it captures is gone after the first wait");
    }

    std::suspend_always initial_suspend() const noexcept { return {}; }
    std::suspend_always final_suspend() const noexcept { return {}; }
    void unhandled_exception();

    const char* operation = "";
    Ref<Referable> owner;
    std::uint32_t slot = 0;  // where the runner keeps it
};

class Sequence::promise_type : public SequencePromise {
public:
    using SequencePromise::SequencePromise;
    Sequence get_return_object(std::source_location here = std::source_location::current()) {
        operation = here.function_name();
        return Sequence(*this, std::coroutine_handle<promise_type>::from_promise(*this));
    }
    void return_void() const {}
};

template <class T>
class Answering<T>::promise_type : public SequencePromise {
public:
    using SequencePromise::SequencePromise;
    Answering get_return_object(std::source_location here = std::source_location::current()) {
        operation = here.function_name();
        return Answering(Sequence(*this, std::coroutine_handle<promise_type>::from_promise(*this)), value_);
    }
    void return_value(T value) { *value_ = std::move(value); }

private:
    Value value_ = std::make_shared<std::optional<T>>();
};

inline const char* Sequence::Operation() const { return promise_->operation; }

// What only points to something would not outlive the first wait.
template <class... Parameters>
concept KeepsOverAWait = ((!std::is_reference_v<Parameters> && !std::is_pointer_v<Parameters> &&
                           !std::is_same_v<std::remove_cv_t<Parameters>, std::string_view>)&&...);

// A sequence must be able to end with what has it. A lambda is not complete yet when this is asked.
template <class T>
constexpr bool MayHaveSequences() {
    if constexpr (requires { sizeof(T); })
        return std::is_base_of_v<Referable, T>;
    else
        return true;
}

// The first is the object that has the operation, if it has one.
template <class Self, class... Parameters>
constexpr bool MayBeASequence() {
    static_assert(KeepsOverAWait<Self> || (std::is_reference_v<Self> && MayHaveSequences<std::remove_cvref_t<Self>>()),
                  "a sequence takes values and Refs, no references and no pointers");
    static_assert(KeepsOverAWait<Parameters...>, "a sequence takes values and Refs, no references and no pointers");
    return true;
}
template <class Self, class... Parameters>
struct std::coroutine_traits<Sequence, Self, Parameters...> {
    static_assert(MayBeASequence<Self, Parameters...>());
    using promise_type = Sequence::promise_type;
};
template <class T, class Self, class... Parameters>
struct std::coroutine_traits<Answering<T>, Self, Parameters...> {
    static_assert(MayBeASequence<Self, Parameters...>());
    using promise_type = typename Answering<T>::promise_type;
};

/// A yes or no that a sequence may hold up while it runs.
class Flag {
public:
    Flag(bool up = false) : up_(up) {}
    Flag(const Flag& other) : up_(other.up_) {}
    Flag& operator=(const Flag& other) { return *this = other.up_; }
    Flag& operator=(bool up) {
        up_ = up;
        ++sets_;
        return *this;
    }
    operator bool() const { return up_; }

private:
    friend class Hold;
    bool up_;
    std::uint32_t sets_ = 0;
};

/// Raises a flag until the sequence that made this ends or is stopped. If somebody has set the flag since, as the
/// sequence's own successor does when it restarts itself, it stays as they want it.
class Hold {
public:
    template <class T, class U>
    NAMED Hold(T* object, Flag U::*flag)
        : object_(Ref<U>(static_cast<U*>(object))), flag_(&(static_cast<U*>(object)->*flag)) {
        Raise();
    }
    /// For a flag in a record of the object: `Hold hurting(this, life.isHurting);`
    NAMED Hold(Referable* object, Flag& flag) : object_(object), flag_(&flag) { Raise(); }
    /// For a flag that lives as long as the program.
    NAMED explicit Hold(Flag& flag) : flag_(&flag), forever_(true) { Raise(); }
    Hold(const Hold&) = delete;
    Hold& operator=(const Hold&) = delete;
    ~Hold() {
        if ((forever_ || object_) && flag_->sets_ == set_) *flag_ = false;
    }

private:
    void Raise() {
        *flag_ = true;
        set_ = flag_->sets_;
    }
    Ref<Referable> object_;
    Flag* flag_;
    std::uint32_t set_ = 0;
    bool forever_ = false;
};

#undef AWAITED
#undef NAMED
