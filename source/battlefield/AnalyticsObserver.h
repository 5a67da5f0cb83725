#pragma once

#include <memory>
#include <string>

#include "core/Singleton.h"

ENUM(ErrorType, NONE, ERROR)

class IGameAnalyticController {
public:
    virtual ~IGameAnalyticController() = default;
    virtual void NewEvent(const std::string& title) = 0;
    virtual void NewEvent(const std::string& title, float value) = 0;
    virtual void NewEventError(ErrorType errorType, const std::string& message) = 0;
};

/// Discards all analytics events, so that no data leaves the device.
class DummyGameAnalyticController : public IGameAnalyticController {
public:
    void NewEvent(const std::string&) override {}
    void NewEvent(const std::string&, float) override {}
    void NewEventError(ErrorType, const std::string&) override {}
};

/// Reports how battles begin and end, with events such as "Level 3:Story:Hard:Win count". The static functions do
/// nothing if the scene contains no object with this component.
class AnalyticsObserver : public Singleton<AnalyticsObserver> {
public:
    NESTED_ENUM(GameResult, Lost, Retry, Win, Quit)

    std::unique_ptr<IGameAnalyticController> gameAnalyticController = std::make_unique<DummyGameAnalyticController>();

    /// Reports that the player has started a stage.
    static void SendPlayButtonEvent();
    static void SendGameEndEvent(GameResult result);
    static void SendRestartButtonEvent() { SendGameEndEvent(GameResult::Retry); }
    static void SendGAError(ErrorType errorType, const std::string& message);

private:
    Sequence SendPlayEventWhenLoaded();
    void SendGameEndEvents(GameResult result);
    DESCRIBE(AnalyticsObserver, (CachedTransformObject))
};
