#include "battlefield/GameController.h"

#include "battlefield/BattleCamera.h"
#include "battlefield/BattleLattice.h"
#include "battlefield/CategoryUpgrades.h"
#include "battlefield/DepthSorting.h"
#include "battlefield/EndPointController.h"
#include "battlefield/EndlessModeHandler.h"
#include "battlefield/FigureSpacing.h"
#include "battlefield/GameTime.h"
#include "battlefield/Intent.h"
#include "battlefield/MapPanController.h"
#include "battlefield/PathPointController.h"
#include "battlefield/SceneInfoController.h"
#include "core/MainController.h"
#include "engine/draw/Drawable.h"
#include "engine/input/Input.h"
#include "engine/sound/Sound.h"
#include "services/AchievementManager.h"
#include "units/PlayerController.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(GameController);

namespace {
constexpr int BATTLE_FRAME_RATE = 60;
/// The size of the ground is given in design pixels. Four of them are one unit.
constexpr float UNITS_PER_TERRAIN_PIXEL = 0.25f;
}  // namespace

GameController::GameController() = default;
GameController::~GameController() = default;

// ---- life cycle

/// Creates the parts of the battle and the stage object, and reads the stage's data.
void GameController::Init() {
    gameController = this;
    camera = std::make_unique<BattleCamera>();
    depthSorting = std::make_unique<DepthSorting>();
    lattice = std::make_unique<BattleLattice>();
    upgrades = std::make_unique<CategoryUpgrades>();
    Drawable::SortingLayers({"Battlefield", Character::IN_GAME_UI, "Foreground"});  // from back to front

    stageGo = Object::Create("Stage", MainController::Camera2dAnchor());
    stageGo->Add<SceneInfoController>();
    stageGo->Add<MapPanController>();
    const auto terrainSize = SceneInfoController::GetTerrainSize();
    _terrainWidth = terrainSize.width * UNITS_PER_TERRAIN_PIXEL;
    _terrainHeight = terrainSize.height * UNITS_PER_TERRAIN_PIXEL;

    MainController::SetLoadingProgress(0);
    Time::TargetFrameRate(BATTLE_FRAME_RATE);
    // The stage was not found, so there is nothing to play.
    if (!SceneInfoController::IsLoaded()) MainController::SwitchScene("Menu", /*startNow=*/true);
}

/// Starts to load the objects of the stage.
void GameController::OnStarted() {
    OnStart(this);  // an event: the interface then adds its behaviours to the stage
    if (!SceneInfoController::IsLoaded()) return;
    RegisterAssets();
    Start(AsyncLoadResource());
    Start(SpreadFiguresEachFrame());  // draws overlapping figures apart

    AllowCameraScroll(false);  // forbids zooming for now, despite the name
    Input::onPinch.Add(this, &GameController::OnPinch);
}

/// Updates the clock, the camera, the path points and the depth sorting.
void GameController::OnFrame() {
    if (!isStageBuilt || _state == State::Closed) return;
    const bool isFightRunning = _state == State::Start;
    if (isFightRunning) {
        if (!_gameTime) _gameTime = std::make_unique<::GameTime>();
        _gameTime->Total(_gameTime->Total() + Time::Delta());
        if (!MapPanController::MapIsPanning()) camera->Follow();
    }

    const bool isStageFadingIn = _state == State::Fade;
    if (isStageFadingIn) {
        depthSorting->InitAndGroupSprites();  // sorts all figures
    } else {
        SummonerController::SetupSummonSlotsTapBoxes();                  // moves the touch areas around the summoner
        PathPointController::CheckImpact(summoner->object->Position());  // checks whether she has reached a path point
    }

    const bool isSortingDue = Time::Frame() % depthSorting->FramesBetweenPasses() == 0;
    if (isSortingDue || depthSorting->isPassRequested) depthSorting->AutoAlignCharacters20();  // sorts by depth
}

/// Draws overlapping figures apart in every frame. A sequence does this after all characters have moved. Otherwise a
/// character that arrives in a crowd would be drawn in the wrong place for one frame.
Sequence GameController::SpreadFiguresEachFrame() {
    for (;; co_await NextFrame())
        // Not during a pause: no figure moves then, so those that step aside would seem to have arrived.
        if (isStageBuilt && _state != State::Closed && Time::Delta() > 0)
            depthSorting->isCrowded = FigureSpacing::SpreadFigures();
}

void GameController::OnPinch(const Pinch& pinch) { camera->OnPinch(pinch); }

/// Starts the fight: the summoner begins to walk, or in an endless stage to wait for the enemies.
void GameController::StartGame() {
    ReturnToSummoner();  // the player may have moved the camera
    GameState(State::Start);
    if (SceneInfoController::isEndless())
        // She stays at the start of her path and fights there.
        SummonerController::StayInBattle(SummonerController::StartPoint()->stayInBattleCond);
    UnpauseGame(/*resumeAudio=*/true);  // in case something has paused the battle
    // From now on, the mark at the end of the summoner's path disappears when she stops.
    EndPointController::OnJor(/*summonerWalks=*/true);
}

void GameController::ReportResult(bool isWon) {
    if (GameState() == State::Closed) return;  // the player has left without waiting for the result
    if (gameController) gameController->isShowingResult = true;
    onResult(isWon || SceneInfoController::isEndless());
}
bool GameController::IsShowingResult() { return gameController && gameController->isShowingResult; }

// ---- state

GameController::State GameController::GameState() { return gameController ? gameController->_state : State::Fade; }

/// Changes the state of the battle. Ready means that the player can place units before the fight. The fight itself is
/// called Start.
void GameController::GameState(State state) {
    if (!gameController || state == gameController->_state) return;
    gameController->_state = state;
    MainController::MuteEffects(state == State::Closed);  // nothing is heard of the fight while the battle closes
    switch (state) {
        case State::Ready:
            AllowCameraScroll(true);  // the player can now zoom
            // Shows the score of an endless battle. Its waves begin with the fight.
            if (EndlessModeHandler* endless = EndlessModeHandler::Instance()) endless->Enabled(true);
            break;
        case State::Start:
            AchievementManager::Instance()->StartSession();  // some achievements count within one battle
            break;
        case State::End:
            ReturnToSummoner();  // so that the player sees her cheer or fall
            [[fallthrough]];
        case State::Closed:
            Intent::Current({});       // cancels what the player was about to do
            NullifiedHitObj_Player();  // deselects the unit
            NullfiedHitObj_Enemy();    // deselects the enemy
            AchievementManager::Instance()->EndSession();
            if (EndlessModeHandler* endless = EndlessModeHandler::Instance()) endless->Enabled(false);
            break;
        default:
            break;
    }
    onStateChanged(state);
}

bool GameController::GameLoaded() { return gameController && gameController->gameLoaded; }
bool GameController::GameIsPaused() { return gameController && gameController->gamePaused; }
::GameTime* GameController::GameTime() { return gameController ? gameController->_gameTime.get() : nullptr; }
Object* GameController::StageGo() { return gameController ? gameController->stageGo.Get() : nullptr; }

/// Pauses the battle. With `pauseAudio`, all sounds except the music are paused, too.
void GameController::PauseGame(bool pauseAudio) {
    // Closing the battle takes time, so time must not stand still.
    if (!gameController || GameState() == State::Closed) return;
    gameController->gamePaused = true;
    Pause();  // stops the game's time
    if (!pauseAudio) return;
    Sound::PauseAll();
    if (MainController::CanPlayMusic()) Sound::ResumeMusic();
}

/// Resumes the battle, and the sound if `resumeAudio` is true. If music is switched off, it stays paused.
void GameController::UnpauseGame(bool resumeAudio) {
    if (!gameController) return;
    gameController->gamePaused = false;
    gameController->Unpause();
    if (!resumeAudio) return;
    Sound::ResumeAll();
    if (!MainController::CanPlayMusic()) Sound::PauseMusic();
}

void GameController::Pause() { Time::Scale(0); }
void GameController::Unpause() const { Time::Scale(assignedTimeScale); }

// ---- the player's intent

/// Returns what the next touch on the battlefield does. This follows from the player's intent.
GameController::TapState GameController::CurrentTapState() {
    static constexpr TapState TAP_STATE_OF_INTENT[] = {
        TapState::Normal,            // Nothing
        TapState::Normal,            // Order
        TapState::Reposition,        // Move
        TapState::SummonUnit,        // Summon
        TapState::Normal,            // LevelUp
        TapState::UseSummonerSkill,  // Aim
    };
    return TAP_STATE_OF_INTENT[static_cast<int>(Intent::Current().kind)];
}

PlayerClassType GameController::ClassToSummon() { return Intent::Current().classType; }
void GameController::CancelSummon() {
    if (ClassToSummon() != NO_CLASS) Intent::CancelAction();
}

// ---- characters that hold still

bool GameController::IsRevealingCard() { return gameController && gameController->isRevealingCard; }
void GameController::IsRevealingCard(bool isRevealing) {
    if (gameController) gameController->isRevealingCard = isRevealing;
}
bool GameController::SkipCharAction() { return PlayerController::FollowersAreLevellingUp() || IsRevealingCard(); }
