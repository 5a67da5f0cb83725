#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "engine/Engine.h"

class WorldStaff;
enum class EnemyClassType;
enum class GameDifficulty;
enum class GameMode;
enum class PlayerClassType;
enum class StatusAilment;
struct AilmentDetail;
struct AnimEventData;
struct EnemyCollection;
struct GameData;
struct Quest;
struct UnitCollection;
struct UnitData;

/// A picture that is shown while the game starts.
struct Splash {
    std::string Name;
    std::string splashImage;  // resource path of a PNG or JPEG
    float displayTime = 1;    // it stays twice as long
    DESCRIBE(Splash, (), Name, splashImage, displayTime)
};

/// The root of the running game. It loads the global records, switches between the two logical scenes "Menu" and
/// "Game" behind the loading screen, and plays every sound and all music under the player's two switches.
class MainController : public Behaviour {
public:
    /// None is the idle state while a scene runs; Run and WaitStartup are never entered.
    NESTED_ENUM(State, None, Cleanup, Load, LoadingScreen, Run, Reload, Unload, WaitStartup, Yield)

    inline static Ref<MainController> mainController;

    // ---- scene flow
    /// Remembers the next scene; with `unloadScene` the switch begins at once.
    static void SwitchScene(const std::string& name, bool unloadScene = false);
    static std::string NextStageName();
    /// Builds this stage next: the switch begins at once.
    static void NextStageName(const std::string& name);
    /// The scene that runs; empty between two scenes.
    static std::string CurrentScene();
    /// Makes the scene's controller anew at once. Behind no loading picture a battle is not built again.
    static void ReloadScene();
    /// How far the scene has loaded, from 0 to 1.
    static void SetLoadingProgress(float amount);
    State CurrentState() const { return _currentState; }
    void CurrentState(State state) { _currentState = state; }
    static void UpdateCamOrthoSize(float size);
    /// The battle's pause button and its back key.
    static void PauseGame() { onPauseWanted(); }

    // ---- what others do about it
    /// The splash stands still for a while: time to load what the title screen needs.
    inline static Event<> onSplashShown;
    /// The loading picture comes: whatever is open closes.
    inline static Event<> onSceneCloses;
    inline static Event<> onPauseWanted;

    // ---- what kind of game is played
    static GameMode Mode();
    static void Mode(GameMode mode);
    static GameDifficulty Difficulty();
    static void Difficulty(GameDifficulty difficulty);

    // ---- the global records; none if they could not be read
    static ::GameData* GameData();
    static ::UnitData* UnitData();
    static ::AnimEventData* AnimEventData();
    static ::AnimEventData* AnimEventData_ch();

    // ---- what the records say; none if they say nothing (MainController.Records.cpp)
    using Tier = std::vector<PlayerClassType>;
    static const UnitCollection* GetUnitCollection(PlayerClassType classType);
    static const EnemyCollection* GetEnemyCollection(EnemyClassType classType);
    static const Quest* GetQuest(const std::string& id);
    /// The classes that are as strong as this one, and the number of their tier, from 0.
    static const Tier* GetTier(PlayerClassType unitClass, int& index);
    static const AilmentDetail* GetAilmentDetailByType(StatusAilment ailmentType);
    static void SetAilmentDetailByType(const AilmentDetail& newDetail);

    // ---- what the battle asks for
    static Object* Camera2dAnchor();
    /// The staff of whatever belongs to nobody.
    static ::WorldStaff* WorldStaff();
    static bool CanTapRepos();
    static bool CheckStarScoresOrder();
    static void CheckStarScoresOrder(bool check);
    static bool ShowMainRanges();
    static void ShowMainRanges(bool show);
    static std::string GetMaterial(const std::string& name);
    static std::string CurrentLoadObj();
    static void CurrentLoadObj(const std::string& name);
    /// The first menu of this run has opened.
    static bool JustStarted();
    static void JustStarted(bool started);
    /// The active slot already holds the result of the last battle.
    static bool GameIsSaved();
    static void GameIsSaved(bool saved);

    // ---- sound and music
    /// Silent while effects are switched off or hushed. Below 0 the delay is what is left out of its beginning.
    static void PlayAudio_SoundEffect(const std::string& audioName, float delay = 0, float volume = 1);
    static void PlayAudio_SoundEffect_UI(const std::string& audioName) { PlayAudio_SoundEffect(audioName); }
    static void GenericTapSFX(int index);
    /// What plays fades out first.
    static void PlayAudio_Music(const std::string& audioName, float fadeOut = 0);
    static void StopAudio_Music(float fadeOut);
    static bool CanPlayMusic();
    static void CanPlayMusic(bool canPlay);
    static bool CanPlaySoundEffect();
    static void CanPlaySoundEffect(bool canPlay);
    /// Until it is taken back; whatever the player has chosen.
    static void HushEffects(bool isHushed);
    /// Goes on with the current piece where it was switched off.
    void PlayMusic();
    void StopMusic();
    /// Lowers the music to a fraction of its volume, and brings it back.
    static void VolumeCrossFadeTo(float perc);
    static void VolumeCrossFadeBack();
    /// A switch as it is stored: 0 is on. A missing one is stored with the value.
    bool GetPrefs_Bool(const std::string& key, int value);

    const Splash* GetSplash() const;

    MainController();
    ~MainController() override;
    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;

private:
    // MainController.cpp: one for each state that has something to do
    void Startup();
    void Load();
    void LoadingScreen();
    void Reload();
    void Unload();
    Sequence LoadingScreenSequence();
    void BeginReload(State target, float extraWait);
    Sequence ReloadSequence(State target, float extraWait);
    // MainController.Splash.cpp
    Sequence ShowSplash();
    static void SendAway();
    // MainController.Sound.cpp
    void ReadSoundSwitches();
    Sequence PlayLater(std::string audioName, float delay, float volume);

    // authored in the scene
    /// Classes that join the root when the splash has gone, in their order: each relies on those before it.
    std::vector<std::string> managers;
    std::vector<Splash> splashes;
    std::vector<AilmentDetail> ailmentDetails;
    Ref<Object> cam2dAnchor;
    std::vector<std::string> materials;
    Ref<Object> _worldStaff;
    bool _canTapRepos = false;
    bool checkStarScoresOrder = true;
    bool showMainRanges = true;

    State _currentState = State::None;
    float loadingProgress = 0;
    std::string currentSceneName, nextSceneName, nextStageName;
    std::string _currentLoadObj;
    Ref<Behaviour> sceneController;
    std::shared_ptr<::UnitData> _unitData;
    std::shared_ptr<::AnimEventData> _animEventData, _animEventData_ch;
    std::shared_ptr<::GameData> _gameData;
    GameMode _gameMode{};
    GameDifficulty _gameDifficulty{};
    bool _justStarted = false;
    bool _gameIsSaved = false;

    bool _canPlayMusic = true;
    bool _canPlaySoundEffect = true;
    bool effectsAreHushed = false;
    std::string currentMusic;
    float lastMusicStopTime = 0;

    DESCRIBE(MainController, (), managers, splashes, ailmentDetails, cam2dAnchor, materials, _worldStaff, _canTapRepos,
             checkStarScoresOrder, showMainRanges, _currentState, loadingProgress, currentSceneName, nextSceneName,
             nextStageName, _gameMode, _gameDifficulty, _justStarted, _gameIsSaved, _canPlayMusic, _canPlaySoundEffect,
             currentMusic, lastMusicStopTime)
};
