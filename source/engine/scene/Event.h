#pragma once

#include <algorithm>
#include <cstring>
#include <functional>
#include <memory>
#include <vector>

#include "engine/scene/Ref.h"

void ReportFailedHandler(const Referable* owner, const char* reason);

/// Keeps a handler in an event for as long as it lives; inside a sequence that is until the sequence ends.
class [[nodiscard]] Subscription {
public:
    Subscription() = default;
    explicit Subscription(std::shared_ptr<bool> listening) : listening_(std::move(listening)) {}
    Subscription(Subscription&&) = default;
    Subscription& operator=(Subscription&& other) {
        Leave();
        listening_ = std::move(other.listening_);
        return *this;
    }
    ~Subscription() { Leave(); }
    void Leave() {
        if (listening_) *listening_ = false;
        listening_.reset();
    }

private:
    std::shared_ptr<bool> listening_;
};

/// While a pool repeats the creation steps of a returned object, a handler that its last life has left in an event is
/// not added once more.
struct LivesAgain {
    LivesAgain() { ++now; }
    ~LivesAgain() { --now; }
    LivesAgain(const LivesAgain&) = delete;
    LivesAgain& operator=(const LivesAgain&) = delete;
    static inline int now = 0;
};

/// Something that many may want to hear of. Handlers are called in the order they joined.
/// Whoever leaves, or whose object goes, while the event is raised is not called any more; whoever joins waits for
/// the next time. The same handler may join twice; leaving takes one away; leaving without having joined is harmless.
template <class... Args>
class Event {
public:
    /// `button->onButtonClick.Add(this, &Panel::OnClick)`
    template <class T, class U>
    void Add(T* target, void (U::*operation)(Args...)) {
        if (!target) throw NoneError();
        Join(Handler::Of(static_cast<U*>(target), operation));
    }
    template <class T, class U>
    void Remove(T* target, void (U::*operation)(Args...)) {
        Leave(Handler::Of(static_cast<U*>(target), operation));
    }
    /// An operation that belongs to no object.
    void Add(void (*operation)(Args...)) { Join(Handler::Of(operation)); }
    void Remove(void (*operation)(Args...)) { Leave(Handler::Of(operation)); }
    /// Listens for as long as the answer is kept.
    Subscription Listen(std::function<void(Args...)> handler) {
        auto listening = std::make_shared<bool>(true);
        Append(Handler::Of(std::move(handler), listening));
        return Subscription(std::move(listening));
    }

    bool HasHandlers() const {
        return std::any_of(handlers_.begin(), handlers_.end(),
                           [](const Handler& handler) { return handler.Listens(); });
    }
    void Clear() {
        for (Handler& handler : handlers_) handler = Handler();
        Tidy();
    }

    void operator()(Args... args) {
        ++raising_;
        const std::size_t count = handlers_.size();
        for (std::size_t i = 0; i < count; ++i) {
            if (!handlers_[i].Listens()) continue;
            const Handler handler = handlers_[i];
            try {
                handler.call(handler, args...);
            } catch (const std::exception& error) {
                ReportFailedHandler(handler.owner, error.what());
            }
        }
        --raising_;
        Tidy();
    }

private:
    struct Handler {
        void (*call)(const Handler&, Args...) = nullptr;
        Ref<Referable> owner;
        void* target = nullptr;
        alignas(void*) unsigned char operation[2 * sizeof(void*)] = {};
        std::shared_ptr<bool> listening;
        std::shared_ptr<std::function<void(Args...)>> function;

        template <class U>
        static Handler Of(U* target, void (U::*operation)(Args...)) {
            static_assert(sizeof(operation) <= sizeof(Handler::operation));
            Handler handler;
            handler.owner = Ref<U>(target);
            handler.target = target;
            std::memcpy(handler.operation, &operation, sizeof(operation));
            handler.call = [](const Handler& self, Args... args) {
                void (U::*back)(Args...);
                std::memcpy(&back, self.operation, sizeof(back));
                (static_cast<U*>(self.target)->*back)(args...);
            };
            return handler;
        }
        static Handler Of(void (*operation)(Args...)) {
            Handler handler;
            std::memcpy(handler.operation, &operation, sizeof(operation));
            handler.call = [](const Handler& self, Args... args) {
                void (*back)(Args...);
                std::memcpy(&back, self.operation, sizeof(back));
                back(args...);
            };
            return handler;
        }
        static Handler Of(std::function<void(Args...)> function, std::shared_ptr<bool> listening) {
            Handler handler;
            handler.listening = std::move(listening);
            handler.function = std::make_shared<std::function<void(Args...)>>(std::move(function));
            handler.call = [](const Handler& self, Args... args) { (*self.function)(args...); };
            return handler;
        }
        bool Listens() const { return call && (!target || owner) && (!listening || *listening); }
        bool SameAs(const Handler& other) const {
            return target == other.target && call == other.call && !function &&
                   std::memcmp(operation, other.operation, sizeof(operation)) == 0;
        }
    };

    auto Find(const Handler& wanted) {
        return std::find_if(handlers_.begin(), handlers_.end(),
                            [&](const Handler& handler) { return handler.Listens() && handler.SameAs(wanted); });
    }
    void Join(const Handler& joining) {
        if (LivesAgain::now == 0 || Find(joining) == handlers_.end()) Append(joining);
    }
    /// What nobody raises for a long time would else keep all who have ever listened.
    void Append(Handler handler) {
        if (handlers_.size() == handlers_.capacity()) Tidy();
        handlers_.push_back(std::move(handler));
    }
    void Leave(const Handler& leaving) {
        auto found = Find(leaving);
        if (found == handlers_.end()) return;
        *found = Handler();
        Tidy();
    }
    void Tidy() {
        if (raising_ == 0) std::erase_if(handlers_, [](const Handler& handler) { return !handler.Listens(); });
    }

    std::vector<Handler> handlers_;
    int raising_ = 0;
};
