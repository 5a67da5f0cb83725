#include "core/MainController.h"

#include <algorithm>

#include "core/Helper.h"
#include "core/UiMenuController.h"
#include "engine/draw/Camera.h"
#include "records/AilmentDetail.h"
#include "records/AnimEventData.h"
#include "records/GameData.h"
#include "records/SceneInfoData.h"
#include "records/UnitData.h"

DESCRIBED_BEHAVIOUR(MainController);

namespace {
constexpr float SCENE_FADE_SECONDS = 0.3f;
constexpr float STAGE_HALF_HEIGHT = 96;             // in units
constexpr float SECONDS_BEFORE_PROGRESS_CHECK = 1;  // in which the scene controller starts

bool IsLoadingPanelOpen() { return UiMenuController::PanelIsOpen(MenuPanel::Type::Loading); }
}  // namespace

MainController::MainController() = default;
MainController::~MainController() = default;

/// Loads the records that the whole game shares.
void MainController::OnCreated() {
    mainController = this;
    _unitData = ::UnitData::Load();
    _animEventData = ::AnimEventData::Load();                       // the scripted events of the story's stages
    _animEventData_ch = ::AnimEventData::Load("AnimEventData_ch");  // the scripted events of the challenges
    _gameData = ::GameData::Load();
    Time::TargetFrameRate(60);
    Time::Scale(1);
    ReadSoundSwitches();
}

void MainController::OnStarted() {
    UiMenuController::CloseAllPanels();
    Start(ShowSplash());
}

// ---- scene flow

void MainController::SwitchScene(const std::string& name, bool startNow) {
    if (!mainController) return;
    mainController->nextSceneName = name;
    if (startNow) mainController->StartReloadSequence(State::Unload, 1);
}

/// Sets the stage to play next, and starts to load it.
void MainController::NextStageName(const std::string& name) {
    if (!mainController) return;
    mainController->nextStageName = name;
    mainController->StartReloadSequence(State::Reload, 0);
}

void MainController::ReloadScene() {
    if (mainController) mainController->CurrentState(State::Reload);
}

void MainController::SetLoadingProgress(float progress) {
    if (mainController) mainController->loadingProgress = std::clamp(progress, 0.0f, 1.0f);
}

void MainController::UpdateCamOrthoSize(float halfHeight) {
    if (Camera* camera = Camera::Main()) camera->orthographicSize = halfHeight;
}

/// Takes the next step of a switch to another scene. The steps are Reload or Unload, Cleanup, Load, Yield and
/// LoadingScreen. While a scene runs, the state is None.
void MainController::OnFrame() {
    switch (_currentState) {
        case State::Cleanup:
            return CurrentState(State::Load);
        case State::Load:
            return Load();
        case State::LoadingScreen:
            return LoadingScreen();
        case State::Reload:
            return Reload();
        case State::Unload:
            return Unload();
        case State::WaitStartup:  // not used
            return Startup();
        case State::None:
        case State::Run:    // not used
        case State::Yield:  // the new scene is starting
            return;
    }
}

void MainController::Startup() {
    SwitchScene("Menu");
    CurrentState(State::Cleanup);
    for (const std::string& manager : managers) object->Add(manager);
}

/// Creates the controller of the next scene, a MenuController or a GameController. After a second, the state changes to
/// LoadingScreen, in which every frame checks whether the controller has loaded everything.
void MainController::Load() {
    loadingProgress = 0;
    sceneController = object->Add(nextSceneName + "Controller");
    if (sceneController) sceneController->Call("Init");
    currentSceneName = nextSceneName;
    CurrentState(State::Yield);
    const auto startProgressChecks = [this] {
        if (CurrentState() == State::Yield) CurrentState(State::LoadingScreen);
    };
    CallLater(startProgressChecks, SECONDS_BEFORE_PROGRESS_CHECK);
}

void MainController::LoadingScreen() {
    if (loadingProgress >= 1) Start(RevealScene());
}

/// Shows the new scene, which is completely loaded now.
Sequence MainController::RevealScene() {
    CurrentState(State::None);
    // The first scene after the start of the game opens without a loading panel.
    if (!IsLoadingPanelOpen()) {
        loadingProgress = 0;
        co_return;
    }

    const bool isBattle = nextSceneName == "Game";
    if (isBattle) {
        co_await NextFrame();
        while (!sceneController) co_await NextFrame();
        sceneController->Call("Setup");  // builds the stage
        co_await NextFrame();
    }

    // Close the loading panel behind a black screen.
    UiMenuController::BlackScreenLoadFadeIn();
    co_await Seconds(0.5f);
    UiMenuController::CloseLoadingPanel();
    co_await Seconds(SCENE_FADE_SECONDS);

    // A battle fades in on its own.
    if (!isBattle) UiMenuController::BlackScreenLoadFadeOut();
    loadingProgress = 0;
}

void MainController::Reload() {
    if (sceneController) sceneController->Destroy();
    sceneController = nullptr;
    CurrentState(State::Cleanup);
}

void MainController::Unload() {
    Reload();
    currentSceneName.clear();
}

/// Starts a scene switch. First stops a switch that is still running, because it would load the next scene or close the
/// loading panel too early.
void MainController::StartReloadSequence(State stateAfterwards, float extraWaitSeconds) {
    Stop(&MainController::ReloadSequence);
    Stop(&MainController::RevealScene);
    Start(ReloadSequence(stateAfterwards, extraWaitSeconds));
}

/// Opens the loading panel behind a black screen. Then sets the state Reload or Unload, in which `OnFrame` destroys the
/// old scene and loads the next one. `extraWaitSeconds` delays this, so that the loading panel is shown for longer.
Sequence MainController::ReloadSequence(State stateAfterwards, float extraWaitSeconds) {
    CurrentState(State::None);
    UiMenuController::BlackScreenLoadFadeIn(SCENE_FADE_SECONDS, UiMenuController::IN_FRONT_OF_ALL);
    co_await Seconds(0.35f);  // until the screen is black

    UpdateCamOrthoSize(STAGE_HALF_HEIGHT);  // ends the zoom of the last battle
    UiMenuController::CloseAllPanels();
    onSceneCloses();
    UiMenuController::OpenLoadingPanel(nextStageName);
    co_await Seconds(0.5f);  // a short pause in black

    UiMenuController::BlackScreenLoadFadeOut();
    co_await Seconds(SCENE_FADE_SECONDS + extraWaitSeconds);

    CurrentState(stateAfterwards);
}

// ---- accessors. Without a MainController they return its default values

std::string MainController::NextStageName() { return mainController ? mainController->nextStageName : ""; }
std::string MainController::CurrentScene() { return mainController ? mainController->currentSceneName : ""; }

SceneInfoData::Mode MainController::Mode() {
    return mainController ? mainController->_gameMode : SceneInfoData::Mode::Story;
}
void MainController::Mode(SceneInfoData::Mode mode) {
    if (mainController) mainController->_gameMode = mode;
}
SceneInfoData::Difficulty MainController::Difficulty() {
    return mainController ? mainController->_gameDifficulty : SceneInfoData::Difficulty::Easy;
}
void MainController::Difficulty(SceneInfoData::Difficulty difficulty) {
    if (mainController) mainController->_gameDifficulty = difficulty;
}

::GameData* MainController::GameData() { return mainController ? mainController->_gameData.get() : nullptr; }
::UnitData* MainController::UnitData() { return mainController ? mainController->_unitData.get() : nullptr; }
::AnimEventData* MainController::AnimEventData() {
    return mainController ? mainController->_animEventData.get() : nullptr;
}
::AnimEventData* MainController::AnimEventData_ch() {
    return mainController ? mainController->_animEventData_ch.get() : nullptr;
}

Object* MainController::Camera2dAnchor() { return mainController ? mainController->cam2dAnchor.Get() : nullptr; }
bool MainController::CanTapRepos() { return mainController && mainController->_canTapRepos; }
bool MainController::CheckStarScoresOrder() { return !mainController || mainController->checkStarScoresOrder; }
void MainController::CheckStarScoresOrder(bool shouldCheck) {
    if (mainController) mainController->checkStarScoresOrder = shouldCheck;
}
bool MainController::ShowMainRanges() { return !mainController || mainController->showMainRanges; }
void MainController::ShowMainRanges(bool shouldShow) {
    if (mainController) mainController->showMainRanges = shouldShow;
}
std::string MainController::GetMaterial(const std::string& name) {
    return mainController && Helper::Contains(mainController->materials, name) ? name : "";
}
std::string MainController::CurrentLoadObj() { return mainController ? mainController->_currentLoadObj : ""; }
void MainController::CurrentLoadObj(const std::string& name) {
    if (mainController) mainController->_currentLoadObj = name;
}
bool MainController::JustStarted() { return mainController && mainController->_justStarted; }
void MainController::JustStarted(bool hasOpenedMenu) {
    if (mainController) mainController->_justStarted = hasOpenedMenu;
}
bool MainController::GameIsSaved() { return mainController && mainController->_gameIsSaved; }
void MainController::GameIsSaved(bool isSaved) {
    if (mainController) mainController->_gameIsSaved = isSaved;
}
