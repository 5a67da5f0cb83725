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

/// A picture that is shown when the game starts.
struct Splash {
    std::string Name;
    std::string splashImage;  // resource path of a PNG or JPEG
    float displayTime = 1;    // in seconds; the picture is shown for twice this time
    DESCRIBE(Splash, (), Name, splashImage, displayTime)
};

/// The root of the running game. It loads the data that the menus and the battles share, switches between the scenes
/// "Menu" and "Game" behind the loading panel, and plays all sounds and music that the player has not switched off.
class MainController : public Behaviour {
public:
    /// The steps of a change to another scene: Reload or Unload, Cleanup, Load, Yield, LoadingScreen. While a scene
    /// runs, the state is None. Run and WaitStartup are not used.
    NESTED_ENUM(State, None, Cleanup, Load, LoadingScreen, Run, Reload, Unload, WaitStartup, Yield)

    inline static Ref<MainController> mainController;

    // ---- scene flow
    /// Sets the scene to load next: "Menu", or "Game" for a battle. If `startNow` is true, loads the scene at once. To
    /// start a battle, leave `startNow` false, and then call `NextStageName`, which sets the level and loads the scene.
    static void SwitchScene(const std::string& name, bool startNow = false);
    /// Returns the name of the level that the player is playing. In the menu, returns the level that he played last.
    static std::string NextStageName();
    /// Sets the level to play next, and starts to load it at once.
    static void NextStageName(const std::string& name);
    /// Returns the name of the current scene, "Menu" or "Game". It may be empty while the game switches between the
    /// two.
    static std::string CurrentScene();
    /// Starts the current scene again, without the loading panel. Not used yet, and not suited for battles: their
    /// characters and objects would not be created again.
    static void ReloadScene();
    /// Sets how much of the scene has been loaded, from 0 to 1.
    static void SetLoadingProgress(float progress);
    State CurrentState() const { return _currentState; }
    void CurrentState(State state) { _currentState = state; }
    /// Sets half the height of what the main camera shows, in world units.
    static void UpdateCamOrthoSize(float halfHeight);
    /// Asks the battle to pause. Called by the pause button and by the back key.
    static void PauseGame() { onPauseWanted(); }

    // ---- events
    /// Fires while the splash, the picture at the start of the game, is shown. Listeners load what the title screen
    /// needs.
    inline static Event<> onSplashShown;
    /// Fires just before the loading panel opens for another scene. Listeners close their open panels.
    inline static Event<> onSceneCloses;
    inline static Event<> onPauseWanted;

    // ---- game mode
    static GameMode Mode();
    static void Mode(GameMode mode);
    static GameDifficulty Difficulty();
    static void Difficulty(GameDifficulty difficulty);

    // ---- the global records; null if they could not be read
    static ::GameData* GameData();
    static ::UnitData* UnitData();
    static ::AnimEventData* AnimEventData();     // the scripted scenes in the levels of the story
    static ::AnimEventData* AnimEventData_ch();  // the scripted scenes in challenges (levels with special rules)

    // ---- entries of the records; null if there is none (MainController.Records.cpp)
    using Tier = std::vector<PlayerClassType>;
    static const UnitCollection* GetUnitCollection(PlayerClassType classType);
    static const EnemyCollection* GetEnemyCollection(EnemyClassType classType);
    static const Quest* GetQuest(const std::string& id);
    /// Returns all units that are in the same tier as `unitClass`, or null if there is no such tier. A tier is a row on
    /// the screen where the player chooses his units for a battle. Writes the index of the row to `tierIndex`.
    static const Tier* GetTier(PlayerClassType unitClass, int& tierIndex);
    static const AilmentDetail* GetAilmentDetailByType(StatusAilment ailmentType);
    static void SetAilmentDetailByType(const AilmentDetail& newDetail);

    // ---- for the battle
    static Object* Camera2dAnchor();
    /// Returns the object that casts a spell when no character does, for example the spell of a trap.
    static ::WorldStaff* WorldStaff();
    /// Whether the player can move his units even while the Summoner, his main character, stands still.
    static bool CanTapRepos();
    static bool CheckStarScoresOrder();
    static void CheckStarScoresOrder(bool shouldCheck);
    static bool ShowMainRanges();
    static void ShowMainRanges(bool shouldShow);
    static std::string GetMaterial(const std::string& name);
    static std::string CurrentLoadObj();
    static void CurrentLoadObj(const std::string& name);
    /// Whether the title screen has opened since the start of the program. The name suggests the opposite.
    static bool JustStarted();
    static void JustStarted(bool hasOpenedMenu);
    /// Whether the result of the battle that has just ended is already saved. If not, the menu saves it. Returns false
    /// again when the map has opened.
    static bool GameIsSaved();
    static void GameIsSaved(bool isSaved);

    // ---- sound and music
    /// Plays a sound effect, unless effects are switched off or muted. A negative delay skips that much of the sound's
    /// beginning.
    static void PlayAudio_SoundEffect(const std::string& audioName, float delaySeconds = 0, float volume = 1);
    static void PlayAudio_SoundEffect_UI(const std::string& audioName) { PlayAudio_SoundEffect(audioName); }
    /// Plays the sound of a tap: 0 for the usual one, 1 for a higher one.
    static void GenericTapSFX(int soundIndex);
    /// Fades out the current piece of music, then plays this one. Does nothing if this one is playing already.
    static void PlayAudio_Music(const std::string& audioName, float previousFadeOutSeconds = 0);
    /// Fades out the current piece of music for good. To continue it later, use `StopMusic` instead.
    static void StopAudio_Music(float fadeOutSeconds);
    static bool CanPlayMusic();
    static void CanPlayMusic(bool canPlay);
    static bool CanPlaySoundEffect();
    static void CanPlaySoundEffect(bool canPlay);
    /// Switches new sound effects off (true) or on again (false). The player's own setting for sound does not change.
    static void MuteEffects(bool shouldMute);
    /// Continues the current piece of music where `StopMusic` stopped it.
    void PlayMusic();
    /// Stops the current piece of music and remembers its position, so that `PlayMusic` can continue it.
    void StopMusic();
    /// Fades the music to this fraction of its full volume, for example 0.3.
    static void VolumeCrossFadeTo(float volume);
    /// Fades the music back to its full volume.
    static void VolumeCrossFadeBack();
    /// Returns whether a setting of the player is on. Settings are stored as numbers: 0 means on, and 1 means off. If
    /// the setting does not exist yet, it is stored with the number `defaultValue`.
    bool GetPrefs_Bool(const std::string& key, int defaultValue);

    const Splash* GetSplash() const;

    MainController();
    ~MainController() override;
    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;

private:
    // MainController.cpp: one function for each state in which `OnFrame` does something
    void Startup();
    void Load();
    void LoadingScreen();
    void Reload();
    void Unload();
    Sequence RevealScene();
    /// Opens the loading panel, then replaces the old scene by the next one. `stateAfterwards` is Reload, or Unload to
    /// clear `currentSceneName` as well. `extraWaitSeconds` keeps the panel open for longer.
    void StartReloadSequence(State stateAfterwards, float extraWaitSeconds);
    Sequence ReloadSequence(State stateAfterwards, float extraWaitSeconds);
    // MainController.Splash.cpp
    Sequence ShowSplash();
    static void QuitSecondCopy();
    // MainController.Sound.cpp
    void ReadSoundSwitches();
    Sequence PlayLater(std::string audioName, float delaySeconds, float volume);

    // authored in the scene
    /// Names of the manager classes. After the splash, one manager of each class is added to this object. Their order
    /// counts: each manager may use those before it.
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
    bool areEffectsMuted = false;
    std::string currentMusic;
    float lastMusicStopTime = 0;

    DESCRIBE(MainController, (), managers, splashes, ailmentDetails, cam2dAnchor, materials, _worldStaff, _canTapRepos,
             checkStarScoresOrder, showMainRanges, _currentState, loadingProgress, currentSceneName, nextSceneName,
             nextStageName, _gameMode, _gameDifficulty, _justStarted, _gameIsSaved, _canPlayMusic, _canPlaySoundEffect,
             currentMusic, lastMusicStopTime)
};
