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
constexpr float AFTER_LOADING = 0.5f;

/// Returns for example "Level 3:Story:Hard", or an empty text if there is no stage.
std::string Category() {
    if (!SceneInfoController::IsLoaded()) return "";
    return fmt::format("{}:{}:{}", SceneInfoController::CurrentSceneName(), ToText(MainController::Mode()),
                       ToText(MainController::Difficulty()));
}

/// Returns the classes of all followers and ghosts: "Knight,Archer,Archer".
std::string Formation() {
    std::vector<PlayerClassType> classes;
    for (const auto* units : {&PlayerController::enabledFollowers, &PlayerController::ghostFollowers})
        for (const PlayerController* unit : units->All()) classes.push_back(unit->classType);
    std::ranges::sort(classes);
    std::string names;
    for (const PlayerClassType one : classes) names += (names.empty() ? "" : ",") + ToText(one);
    return names;
}

std::string NearestPathPoint() {
    const SummonerController* summoner = SummonerController::summoner;
    const auto* point = summoner ? PathPointController::GetNearestPathPoint(summoner->object->Position()) : nullptr;
    return point && point->GetPathPointDetail() ? point->GetPathPointDetail()->name : "";
}
}  // namespace

void AnalyticsObserver::SendPlayButtonEvent() {
    if (Instance() && SceneInfoController::IsLoaded()) _instance->Start(_instance->SendPlay());
}

Sequence AnalyticsObserver::SendPlay() {
    co_await Seconds(AFTER_LOADING);
    gameAnalyticController->NewEvent(Category() + ":Play");
}

void AnalyticsObserver::SendGameEndEvent(GameResult result) {
    if (Instance()) _instance->SendGameEnd(result);
}

void AnalyticsObserver::SendGameEnd(GameResult result) {
    const std::string ended = Category() + ":" + ToText(result);
    const GameTime* time = GameController::GameTime();
    gameAnalyticController->NewEvent(ended + " count");
    gameAnalyticController->NewEvent(ended + ":Formation:" + Formation());
    gameAnalyticController->NewEvent(ended + ":LevelEndedTime", time ? time->Total() : 0);
    gameAnalyticController->NewEvent(ended + ":NearestPathPoint:" + NearestPathPoint());

    const EndlessModeHandler* endless = EndlessModeHandler::Instance();
    if (!SceneInfoController::isEndless() || !endless) return;
    gameAnalyticController->NewEvent(ended + ":Waves:" + std::to_string(endless->WaveCount()));
    gameAnalyticController->NewEvent(ended + ":Scores:" + std::to_string(endless->TotalScore()));
}

void AnalyticsObserver::SendGAError(ErrorType errorType, const std::string& message) {
    if (Instance()) _instance->gameAnalyticController->NewEventError(errorType, message);
}
