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

/// These marks make the compiler warn about a forgotten `co_await` or a missing variable:
/// - AWAITED is for sequences and waits. They do nothing without `co_await` or `Start`.
/// - NAMED is for objects that must be stored in a variable. Otherwise they are destroyed at once.
///
/// A marked class is only checked where a function returns it. For an expression such as `Seconds(1)`, g++ needs the
/// mark on the constructor.
#define AWAITED [[nodiscard("nothing happens without co_await, or Start for a sequence")]]
#define NAMED [[nodiscard("without a name it is destroyed at once")]]

/// Refers to a started sequence, which is a coroutine. The handle can be awaited with `co_await`, tells whether the
/// sequence still runs, and can stop the sequence. When a sequence is stopped, all sequences that await it are stopped,
/// too. The handle may still be used after the sequence has ended.
class SequenceHandle {
public:
    SequenceHandle() = default;
    bool IsRunning() const;
    void Stop();

    bool await_ready() const;
    void await_suspend(std::coroutine_handle<> waiter) const;
    void await_resume() const {}

private:
    friend class Sequences;
    std::uint32_t slot_ = 0;
    std::uint32_t generation_ = 0;
    /// True if the sequence was stopped before its first wait. A later stop does not change this value. If it is true,
    /// a sequence that awaits this handle is stopped, too.
    bool stopped_ = false;
};

/// A coroutine: an operation that can wait between its steps.
///
///     Sequence Door::Open() {
///         Hold opening(this, &Door::isOpening);  // `isOpening` is true until the sequence ends
///         co_await Seconds(0.5f);
///         ...
///     }
///
/// Each sequence runs on a behaviour. `Start(Open())` runs `Open` on this behaviour, and `door->Start(door->Open())` on
/// the door. `co_await Open()` runs `Open` on the same behaviour as the sequence that contains this line.
///
/// `Open` ends early if it is stopped, if the door is destroyed, or if the object on which `Open` runs is
/// deactivated or destroyed. The parameters of a sequence must be values or `Ref`s.
///
/// In a `co_await` expression g++ 12 destroys some values twice, which corrupts the memory without any message.
/// Therefore these rules apply:
/// - A lambda in the expression captures only `this`, numbers and `Ref`s.
/// - The expression contains no braces, and no `?:` between strings or structs.
/// - The expression does not stand in the condition of an `if` or `while`.
///
/// Store other values in a variable first:
///
///     const std::string clip = critical ? "Critical" : attack;
///     co_await figure->PlayToEvent(clip);
///
/// A test searches all sources for lines that break these rules.
class AWAITED Sequence {
public:
    class promise_type;

    explicit Sequence(SequencePromise& promise, std::coroutine_handle<> coroutine)
        : promise_(&promise), coroutine_(coroutine) {}
    Sequence(Sequence&& other) noexcept : promise_(other.promise_), coroutine_(std::exchange(other.coroutine_, {})) {}
    Sequence& operator=(Sequence&&) = delete;
    ~Sequence() {
        if (coroutine_) coroutine_.destroy();
    }

    /// Returns the signature of the function that created this sequence, such as "Sequence Door::Open(float)".
    const char* Operation() const;

    // Called by `co_await Open()`.
    bool await_ready();
    void await_suspend(std::coroutine_handle<> waiter) const { handle_.await_suspend(waiter); }
    void await_resume() const {}

private:
    friend class Sequences;
    SequencePromise* promise_;
    std::coroutine_handle<> coroutine_;
    SequenceHandle handle_;
};

/// A sequence that returns a value to the sequence that awaits it.
///
///     Answering<bool> Door::AskToEnter() {
///         co_await Seconds(1);
///         co_return isOpen;
///     }
///     ...
///     const bool mayEnter = co_await door->AskToEnter();
///     if (mayEnter) Enter();
///
/// If the sequence ends without a value, because of an error, `co_await` throws.
template <class T>
class AWAITED Answering {
    static_assert(!std::is_pointer_v<T> && !std::is_reference_v<T>, "a sequence returns a value or a Ref");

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
    // Shared with the promise, because either may be destroyed first.
    using Value = std::shared_ptr<std::optional<T>>;
    Answering(Sequence sequence, Value value) : sequence_(std::move(sequence)), value_(std::move(value)) {}
    Sequence sequence_;
    Value value_;
};

/// Identifies a member function that is a sequence, so that its running sequences can be found. `Stop(&Door::Open)`
/// creates a SequenceName from `&Door::Open`.
class SequenceName {
public:
    template <class Result, class T, class... P>
    SequenceName(Result (T::*operation)(P...))
        : findSignature_([operation](Referable* owner) -> const char* {
              // Only creates the sequence, to read its name. None of its code runs.
              T* object = dynamic_cast<T*>(owner);
              return object ? (object->*operation)(std::remove_cvref_t<P>()...).Operation() : nullptr;
          }) {}

    /// Returns the signature of the member function, such as "Sequence Door::Open(float)". Returns null if `owner` has
    /// no such function.
    const char* SignatureFor(Referable* owner) const { return findSignature_(owner); }

private:
    std::function<const char*(Referable*)> findSignature_;
};

/// The base of all waits. A wait lasts at least until the next frame, unless it waits for the end of the current frame.
struct Wait {
    enum class For : std::uint8_t { Time, RealTime, Frame, EndOfFrame, Condition };
    For waitsFor;
    double seconds = 0;
    bool (*isConditionMet)(const void*) = nullptr;
    const void* condition = nullptr;

    bool await_ready() const { return false; }
    void await_suspend(std::coroutine_handle<> waiter) const;
    void await_resume() const {}
};
/// Waits for a number of seconds of game time: `co_await Seconds(0.5f)`. With 0 it waits until the next frame.
struct Seconds : Wait {
    AWAITED explicit Seconds(float seconds) : Wait{For::Time, seconds} {}
};
/// Waits for a number of seconds that also pass while the game is paused.
struct RealSeconds : Wait {
    AWAITED explicit RealSeconds(float seconds) : Wait{For::RealTime, seconds} {}
};
struct NextFrame : Wait {
    AWAITED NextFrame() : Wait{For::Frame} {}
};
struct EndOfFrame : Wait {
    AWAITED EndOfFrame() : Wait{For::EndOfFrame} {}
};
/// Waits until a condition is true: `co_await Until([this] { return isLoaded; })`. Checks the condition once per frame.
template <class Condition>
struct Until : Wait {
    static_assert(std::is_trivially_destructible_v<Condition>, "capture only this, numbers and Refs");
    AWAITED explicit Until(Condition condition) : Wait{For::Condition}, condition_(condition) {
        isConditionMet = [](const void* condition) -> bool { return (*static_cast<const Condition*>(condition))(); };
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
    /// The compiler calls this constructor when a sequence is created. `self` is the object whose member function is
    /// called, such as the door in `door->Open()`. The sequence ends when this object is destroyed.
    template <class T, class... Args>
    explicit SequencePromise(T& self, Args&&...) {
        using Self = std::remove_cvref_t<T>;  // the class of the object; g++ passes a reference to this class as T
        if constexpr (std::is_base_of_v<Referable, Self>)
            owner = Ref<Referable>(const_cast<Self*>(&self));
        else
            static_assert(!std::is_reference_v<T> || std::is_empty_v<Self>,
                          "a lambda must take parameters, because its captures are gone after the first wait");
    }

    std::suspend_always initial_suspend() const noexcept { return {}; }
    std::suspend_always final_suspend() const noexcept { return {}; }
    void unhandled_exception();

    const char* signature = "";
    Ref<Referable> owner;
    std::uint32_t slot = 0;  // index into the list of running sequences
};

class Sequence::promise_type : public SequencePromise {
public:
    using SequencePromise::SequencePromise;
    Sequence get_return_object(std::source_location here = std::source_location::current()) {
        signature = here.function_name();
        return Sequence(*this, std::coroutine_handle<promise_type>::from_promise(*this));
    }
    void return_void() const {}
};

template <class T>
class Answering<T>::promise_type : public SequencePromise {
public:
    using SequencePromise::SequencePromise;
    Answering get_return_object(std::source_location here = std::source_location::current()) {
        signature = here.function_name();
        return Answering(Sequence(*this, std::coroutine_handle<promise_type>::from_promise(*this)), value_);
    }
    void return_value(T value) { *value_ = std::move(value); }

private:
    Value value_ = std::make_shared<std::optional<T>>();
};

inline const char* Sequence::Operation() const { return promise_->signature; }

// Whether values of these types remain valid during a wait. References, pointers and string views may not.
template <class... Parameters>
concept StaysValidDuringWaits = ((!std::is_reference_v<Parameters> && !std::is_pointer_v<Parameters> &&
                                  !std::is_same_v<std::remove_cv_t<Parameters>, std::string_view>)&&...);

// Whether a class may have sequences. It must be Referable, so that its sequences end with the object. Lambdas are
// allowed, too: their type is still incomplete here.
template <class T>
constexpr bool CanHaveSequences() {
    if constexpr (requires { sizeof(T); })
        return std::is_base_of_v<Referable, T>;
    else
        return true;
}

// `Self` is the object that has the operation. For a free function it is the first parameter.
template <class Self, class... Parameters>
constexpr bool HasValidParameters() {
    static_assert(
        StaysValidDuringWaits<Self> || (std::is_reference_v<Self> && CanHaveSequences<std::remove_cvref_t<Self>>()),
        "a sequence takes values and Refs, no references and no pointers");
    static_assert(StaysValidDuringWaits<Parameters...>,
                  "a sequence takes values and Refs, no references and no pointers");
    return true;
}
template <class Self, class... Parameters>
struct std::coroutine_traits<Sequence, Self, Parameters...> {
    static_assert(HasValidParameters<Self, Parameters...>());
    using promise_type = Sequence::promise_type;
};
template <class T, class Self, class... Parameters>
struct std::coroutine_traits<Answering<T>, Self, Parameters...> {
    static_assert(HasValidParameters<Self, Parameters...>());
    using promise_type = typename Answering<T>::promise_type;
};

/// A bool that can be true exactly as long as a sequence runs. For this, the sequence has a local variable of the class
/// `Hold`, which sets the flag to true, and back to false when the sequence ends.
class Flag {
public:
    Flag(bool isSet = false) : isSet_(isSet) {}
    Flag(const Flag& other) : isSet_(other.isSet_) {}
    Flag& operator=(const Flag& other) { return *this = other.isSet_; }
    Flag& operator=(bool isSet) {
        isSet_ = isSet;
        ++changeCount_;
        return *this;
    }
    operator bool() const { return isSet_; }

private:
    friend class Hold;
    bool isSet_;
    std::uint32_t changeCount_ = 0;
};

/// Sets a flag to true, and back to false when the Hold is destroyed. If the Hold is a local variable of a sequence,
/// the flag stays true until the sequence ends or is stopped. If other code sets the flag in the meantime, the Hold
/// leaves it as it is.
class Hold {
public:
    template <class T, class U>
    NAMED Hold(T* object, Flag U::*flag)
        : object_(Ref<U>(static_cast<U*>(object))), flag_(&(static_cast<U*>(object)->*flag)) {
        SetFlag();
    }
    /// Sets `flag` to true until the Hold is destroyed. The flag must be a part of `object`. Use this constructor if
    /// the flag is inside a struct: `Hold hurting(this, life.isHurting);`
    NAMED Hold(Referable* object, Flag& flag) : object_(object), flag_(&flag) { SetFlag(); }
    /// Sets `flag` to true until the Hold is destroyed. Only for a flag that is never deleted, such as a static
    /// variable.
    NAMED explicit Hold(Flag& flag) : flag_(&flag), isFlagPermanent_(true) { SetFlag(); }
    Hold(const Hold&) = delete;
    Hold& operator=(const Hold&) = delete;
    ~Hold() {
        if ((isFlagPermanent_ || object_) && flag_->changeCount_ == changeCountWhenSet_) *flag_ = false;
    }

private:
    void SetFlag() {
        *flag_ = true;
        changeCountWhenSet_ = flag_->changeCount_;
    }
    Ref<Referable> object_;
    Flag* flag_;
    std::uint32_t changeCountWhenSet_ = 0;
    bool isFlagPermanent_ = false;
};

#undef AWAITED
#undef NAMED
