#include "battlefield/AnalyticsObserver.h"

#include <algorithm>

#include "battlefield/EndlessModeHandler.h"
#include "battlefield/GameController.h"
#include "battlefield/GameTime.h"
#include "battlefield/PathPointController.h"
#include "battlefield/SceneInfoController.h"
#include "core/MainController.h"
#include "records/PathPoint.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(AnalyticsObserver);

namespace {
constexpr float PLAY_EVENT_DELAY_SECONDS = 0.5f;

/// Returns the beginning of all event names, such as "Level 3:Story:Hard". Without a stage it is empty.
std::string StageEventPrefix() {
    if (!SceneInfoController::IsLoaded()) return "";
    return fmt::format("{}:{}:{}", SceneInfoController::CurrentSceneName(), ToText(MainController::Mode()),
                       ToText(MainController::Difficulty()));
}

/// Returns the classes of all units in the battle, such as "Knight,Archer,Archer". Includes ghosts, the fallen units.
std::string FollowerClassNames() {
    std::vector<PlayerClassType> classes;
    for (const auto* units : {&PlayerController::enabledFollowers, &PlayerController::ghostFollowers})
        for (const PlayerController* unit : units->All()) classes.push_back(unit->classType);
    std::ranges::sort(classes);
    std::string names;
    for (const PlayerClassType classType : classes) names += (names.empty() ? "" : ",") + ToText(classType);
    return names;
}

std::string NearestPathPointName() {
    const SummonerController* summoner = SummonerController::summoner;
    const auto* nearestPoint =
        summoner ? PathPointController::GetNearestPathPoint(summoner->object->Position()) : nullptr;
    return nearestPoint && nearestPoint->GetPathPointDetail() ? nearestPoint->GetPathPointDetail()->name : "";
}
}  // namespace

void AnalyticsObserver::SendPlayButtonEvent() {
    if (Instance() && SceneInfoController::IsLoaded()) _instance->Start(_instance->SendPlayEventWhenLoaded());
}

Sequence AnalyticsObserver::SendPlayEventWhenLoaded() {
    co_await Seconds(PLAY_EVENT_DELAY_SECONDS);
    gameAnalyticController->NewEvent(StageEventPrefix() + ":Play");
}

void AnalyticsObserver::SendGameEndEvent(GameResult result) {
    if (Instance()) _instance->SendGameEndEvents(result);
}

/// Reports the result of the battle, the player's units, the duration and how far the summoner came. After an endless
/// battle also reports the last wave, counted from 0, and the score.
void AnalyticsObserver::SendGameEndEvents(GameResult result) {
    const std::string eventPrefix = StageEventPrefix() + ":" + ToText(result);
    const GameTime* gameTime = GameController::GameTime();
    gameAnalyticController->NewEvent(eventPrefix + " count");
    gameAnalyticController->NewEvent(eventPrefix + ":Formation:" + FollowerClassNames());
    gameAnalyticController->NewEvent(eventPrefix + ":LevelEndedTime", gameTime ? gameTime->Total() : 0);
    gameAnalyticController->NewEvent(eventPrefix + ":NearestPathPoint:" + NearestPathPointName());

    const EndlessModeHandler* endless = EndlessModeHandler::Instance();
    if (!SceneInfoController::isEndless() || !endless) return;
    gameAnalyticController->NewEvent(eventPrefix + ":Waves:" + std::to_string(endless->WaveCount()));
    gameAnalyticController->NewEvent(eventPrefix + ":Scores:" + std::to_string(endless->TotalScore()));
}

void AnalyticsObserver::SendGAError(ErrorType errorType, const std::string& message) {
    if (Instance()) _instance->gameAnalyticController->NewEventError(errorType, message);
}
