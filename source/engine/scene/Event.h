#pragma once

#include <algorithm>
#include <cstring>
#include <functional>
#include <memory>
#include <vector>

#include "engine/scene/Ref.h"

void ReportFailedHandler(const Referable* owner, const char* reason);

/// Removes a handler from its event when the Subscription is destroyed. If the Subscription is a local variable of a
/// coroutine, this happens when the coroutine ends.
class [[nodiscard]] Subscription {
public:
    Subscription() = default;
    explicit Subscription(std::shared_ptr<bool> listening) : listening_(std::move(listening)) {}
    Subscription(Subscription&&) = default;
    Subscription& operator=(Subscription&& other) {
        Unsubscribe();
        listening_ = std::move(other.listening_);
        return *this;
    }
    ~Subscription() { Unsubscribe(); }
    void Unsubscribe() {
        if (listening_) *listening_ = false;
        listening_.reset();
    }

private:
    std::shared_ptr<bool> listening_;
};

/// While an object of this class exists, `Event::Add` does not add a handler that the event already has. Create such an
/// object before you call `OnCreated` of a behaviour again, because the handlers that were added the first time may
/// still be there.
struct SkipDuplicateHandlers {
    SkipDuplicateHandlers() { ++activeCount; }
    ~SkipDuplicateHandlers() { --activeCount; }
    SkipDuplicateHandlers(const SkipDuplicateHandlers&) = delete;
    SkipDuplicateHandlers& operator=(const SkipDuplicateHandlers&) = delete;
    static inline int activeCount = 0;
};

/// An event that any number of handlers can listen to. `onDeath(unit)` raises the event: it calls all handlers, in the
/// order in which they were added. Handlers whose object has been deleted are not called.
///
/// Handlers may be added and removed while the event is being raised. Removed ones are not called any more, and new
/// ones are first called when the event is raised again.
///
/// A handler that was added twice is called twice, and `Remove` removes only one of the two. Removing a handler that
/// was never added does nothing.
template <class... Args>
class Event {
public:
    /// Adds a handler that is a member function of an object: `button->onButtonClick.Add(this, &Panel::OnClick)`.
    template <class T, class U>
    void Add(T* target, void (U::*operation)(Args...)) {
        if (!target) throw NullRefError();
        AddHandler(Handler::Of(static_cast<U*>(target), operation));
    }
    template <class T, class U>
    void Remove(T* target, void (U::*operation)(Args...)) {
        RemoveHandler(Handler::Of(static_cast<U*>(target), operation));
    }
    /// Adds a handler that is a free or static function.
    void Add(void (*operation)(Args...)) { AddHandler(Handler::Of(operation)); }
    void Remove(void (*operation)(Args...)) { RemoveHandler(Handler::Of(operation)); }
    /// Adds a handler that stays until the returned Subscription is destroyed.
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
        EraseRemoved();
    }

    void operator()(Args... args) {
        ++raiseDepth_;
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
        --raiseDepth_;
        EraseRemoved();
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
                void (U::*callback)(Args...);
                std::memcpy(&callback, self.operation, sizeof(callback));
                (static_cast<U*>(self.target)->*callback)(args...);
            };
            return handler;
        }
        static Handler Of(void (*operation)(Args...)) {
            Handler handler;
            std::memcpy(handler.operation, &operation, sizeof(operation));
            handler.call = [](const Handler& self, Args... args) {
                void (*callback)(Args...);
                std::memcpy(&callback, self.operation, sizeof(callback));
                callback(args...);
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
    void AddHandler(const Handler& newHandler) {
        if (SkipDuplicateHandlers::activeCount == 0 || Find(newHandler) == handlers_.end()) Append(newHandler);
    }
    /// Adds a handler. Before `handlers_` needs more memory, erases the handlers whose object has been deleted or
    /// whose Subscription has ended. Otherwise the list of an event that is hardly ever raised would grow without end.
    void Append(Handler handler) {
        if (handlers_.size() == handlers_.capacity()) EraseRemoved();
        handlers_.push_back(std::move(handler));
    }
    void RemoveHandler(const Handler& handler) {
        auto found = Find(handler);
        if (found == handlers_.end()) return;
        *found = Handler();
        EraseRemoved();
    }
    void EraseRemoved() {
        if (raiseDepth_ == 0) std::erase_if(handlers_, [](const Handler& handler) { return !handler.Listens(); });
    }

    std::vector<Handler> handlers_;
    int raiseDepth_ = 0;
};
