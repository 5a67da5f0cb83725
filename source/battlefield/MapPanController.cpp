#include "battlefield/MapPanController.h"

#include "battlefield/GameController.h"
#include "battlefield/PathPointController.h"
#include "battlefield/SceneInfoController.h"
#include "core/Helper.h"
#include "engine/input/Input.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(MapPanController);

namespace {
/// Returns how long the camera moves to the point of this step. Simple pans use the same time for all steps.
float PanSeconds(const MapPan& pan, const MapPan::Pan& step) {
    if (pan.isAdvanced) return step.time;
    return pan.time > 0 ? pan.time : 1;
}

/// Whether a pan would disturb the player, who is fighting or touching the screen.
bool PlayerIsBusy() { return SummonerController::EnemyIsNear_Vision() || Input::PointerHeld(); }
}  // namespace

bool MapPanController::MapIsPanning() { return mapPanControl && mapPanControl->_mapIsPanning; }
float MapPanController::MapPanTime() { return mapPanControl ? mapPanControl->_mapPanTime : 0; }

/// Starts the camera movement that belongs to this trigger, if there is one.
void MapPanController::CheckForMapPan(const std::string& triggerName) {
    if (!mapPanControl) return;
    const MapPan* pan =
        Helper::FindByMember(SceneInfoController::ActiveSceneInfo().mapPans, &MapPan::trigger, triggerName);
    if (!pan) return;
    mapPanControl->Stop(&MapPanController::MapPanning);  // an earlier movement that has not ended yet
    mapPanControl->activeMapPan.reset();
    mapPanControl->Start(mapPanControl->MapPanning(*pan));
}

/// Moves the camera from point to point, and stays at each of them for a while. If the player is busy, waits first.
Sequence MapPanController::MapPanning(MapPan pan) {
    if (PlayerIsBusy()) {
        co_await Until([] { return !PlayerIsBusy(); });
        if (!GameController::GameStarted()) co_return;  // there is no fight now
    }
    Hold panning(this, &MapPanController::_mapIsPanning);  // true until this sequence ends
    activeMapPan = pan;
    _mapPanTime = 0;
    for (const MapPan::Pan& step : pan.pans) _mapPanTime += PanSeconds(pan, step) + step.stayTime;

    for (const MapPan::Pan& step : pan.pans) {
        const float panSeconds = PanSeconds(pan, step);
        GameController::CameraFocusTo(step.point, panSeconds);
        co_await Seconds(panSeconds + step.stayTime);
    }
    StopMapPan();  // starts the tutorial step that follows, if there is one
}

void MapPanController::StopMapPan() {
    if (!activeMapPan || GameController::GameState() == GameController::State::Closed) return;
    const Tut0Type tutorial = std::exchange(activeMapPan, std::nullopt)->tutorial0;
    Stop(&MapPanController::MapPanning);
    if (tutorial != Tut0Type::None) PathPointController::onExplanationRequested(tutorial);
}
