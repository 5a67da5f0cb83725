#pragma once

#include <memory>
#include <set>
#include <string>
#include <vector>

#include "core/Singleton.h"
#include "records/CharacterDetail.h"
#include "records/ClassAndSkill.h"

class BattleCamera;
class BattleLattice;
class CategoryUpgrades;
class DepthSorting;
class EnemyController;
class GameTime;
class GroupSpriteController;
class PlayerController;
class SummonerController;
class Type;
enum class EnemySpawnMode;
struct BattlePoint;
struct EnemySpawn;
struct Pinch;
struct UpgradeSettings;

/// One battle. Loads the stage and runs the battle frame by frame. Units, enemies, spells and the interface use this
/// class for everything that concerns the battlefield. Larger tasks, such as the camera and the depth sorting, have
/// classes of their own. Events tell the interface what happens in the battle.
///
/// The static functions can also be called while there is no battle. They then behave as if the battlefield were empty.
class GameController : public Singleton<GameController> {
public:
    /// The states, in their order. Fade: the stage is loaded and fades in. Prepare: the player chooses the units for
    /// this battle. Ready: units can be placed while the summoner waits. Start: the fight is running. End: the battle
    /// is won or lost. Closed: the scene is about to be unloaded.
    NESTED_ENUM(State, Fade, Prepare, Ready, Start, End, Closed)
    /// What the next touch on the battlefield does. UseSummonerSkill: uses a skill of the summoner. SummonUnit: summons
    /// a unit. Reposition: sends a unit to another place. Normal: none of these.
    NESTED_ENUM(TapState, Normal, UseSummonerSkill, SummonUnit, Reposition)
    using Points = std::vector<BattlePoint*>;
    using EnemySpawns = std::vector<std::shared_ptr<EnemySpawn>>;
    using OnStartDel = Event<GameController*>;
    using OnDestroyDel = Event<GameController*>;
    using OnSubmitStarScores = Event<>;

    inline static Ref<GameController> gameController;

    // ---- life cycle
    /// Creates the stage object and reads the stage's data. Called by the MainController when it loads the battle
    /// scene.
    void Init();
    inline static OnStartDel OnStart;
    /// Builds the stage. Called when everything has been loaded.
    static void Setup();
    /// Fires when the stage has been built. The interface then shows what comes before the fight, such as the choice of
    /// units.
    inline static Event<> onSetUp;
    /// Starts the fight. Called when the player presses the start button. If the battle runs without an interface, the
    /// fight starts by itself when the stage has been built.
    static void StartGame();
    /// Pauses the battle, for example while a panel is open. With `pauseAudio`, also pauses all sounds except the
    /// music.
    static void PauseGame(bool pauseAudio);
    static void UnpauseGame(bool resumeAudio);
    /// Stops the game's time, and nothing else. PauseGame also pauses the sound and changes GameIsPaused.
    static void Pause();
    /// Resumes the game's time, and nothing else.
    void Unpause() const;
    /// Writes the result to the file of the save slot. Once this has succeeded, further calls in the same battle do
    /// nothing.
    static void SaveResult();
    /// Closes the battle and starts the same stage again.
    static void Restart();
    /// Closes the battle and returns to the menu.
    static void Quit();
    /// Whether the player has left the latest battle before its end. The menu sets this to false when it shows the
    /// levels. The value has no effect at present.
    inline static bool LevelIsClosed = false;
    /// Reports the result so that the interface can show it. Called when the characters have finished cheering, or when
    /// the summoner has died. An endless battle always counts as won.
    static void ReportResult(bool isWon);
    /// Whether the result of the battle has been reported, so that the interface shows it.
    static bool IsShowingResult();
    /// Fires when the result must be shown: true for a victory.
    inline static Event<bool> onResult;
    /// Fires when the battle is destroyed. Listeners release what must not outlive the battle.
    OnDestroyDel OnDestroyEventHandler;

    // ---- state
    static State GameState();
    static void GameState(State state);
    inline static Event<State> onStateChanged;
    static bool AfterState(State state) { return GameState() > state; }
    static bool AfterEqualState(State state) { return IsActive() && GameState() >= state; }
    /// Whether the battle is won, lost or closed.
    static bool HasEnded() { return AfterEqualState(State::End); }
    /// Whether the battle has reached the state Ready, in which the player places units before the fight. Also true in
    /// all later states.
    static bool MoreThanReady() { return AfterEqualState(State::Ready); }
    static bool IsActive() { return gameController; }
    static bool GameLoaded();
    static bool GameStarted() { return IsActive() && GameState() == State::Start; }
    static bool GameIsPaused();
    /// Returns the clock of the fight, or null before the fight has begun.
    static ::GameTime* GameTime();
    /// The speed at which time passes while the battle is not paused; 1 is normal.
    float assignedTimeScale = 1;

    // ---- the stage
    /// Returns the unit classes for this battle if the player cannot choose them, because the stage allows only a few.
    /// Otherwise returns an empty list.
    static const std::vector<PlayerClassType>& FixedDeck();
    /// The parent of all objects that are destroyed with the stage.
    static Object* StageGo();
    /// Returns the width of the ground in units. The centre of the ground is the origin.
    float TerrainWidth() const { return _terrainWidth; }
    float TerrainHeight() const { return _terrainHeight; }
    float TopLeftX() const { return -TerrainWidth() / 2; }
    float TopLeftZ() const { return TerrainHeight() / 2; }
    /// Registers `copyCount` copies of the template `name` in `folder`. They are created out of sight when the stage
    /// loads. Calls after the loading has begun have no effect.
    static void AddAsset(const std::string& folder, const std::string& name, int copyCount = 1);
    /// Lets the stage create objects in advance, out of sight, while it loads: `copyCount` copies of one template for
    /// each value of an enumeration. For example, `AddAsset(10, "Item/", TypeOf<ItemType>())` creates ten copies for
    /// each type of item.
    static void AddAsset(int copyCount, const std::string& folder, const Type& enumeration);
    /// Some enemy groups only appear after certain events. Returns the groups that may appear when the events named in
    /// `triggers` have happened, even if the groups have already appeared. "ES" stands for enemy spawns.
    static EnemySpawns GetFadedOutES(const std::set<std::string>& triggers);

    // ---- fighting
    /// Returns the damage that is left when the target's defence has reduced it.
    static int ModifiedAttack(CharacterDetail& targetDetail, int attack, CombatType combatType);
    /// Returns the chance that an attack hits, from 0 to 1.
    static float AccuracyFilter(AttackType attackType, CharacterDetail& attackerDetail, CharacterDetail& targetDetail);
    /// Records the group `spawnName` as defeated if none of its enemies is alive. Called when an enemy dies, and when
    /// an obstacle or a trap breaks.
    static void AddDeadEnemySpawnRegistry(const std::string& spawnName);
    static const std::vector<std::string>& deadEnemySpawnRegistry();

    // ---- bought upgrades
    static const UpgradeSettings& WarriorUpgrades();
    static const UpgradeSettings& RangedUpgrades();
    static const UpgradeSettings& MagicUpgrades();
    static const UpgradeSettings& StealthUpgrades();
    /// Returns the bought upgrades of Regen, the summoner's healing skill.
    static const UpgradeSettings& SkillUpgrades_A();
    /// Returns the bought upgrades of the summoner's skill Starfall.
    static const UpgradeSettings& SkillUpgrades_B();
    /// Returns the bought upgrades of the summoner's skill Trap.
    static const UpgradeSettings& SkillUpgrades_C();
    static int MaxUpgradeLevelCH();

    // ---- stars of this battle, 3 at most
    static int StarScores();
    static void IncrementStarScores(int amount);
    /// Records in the save slot that the battle is won, and how many stars the player has earned. Does not write the
    /// slot's file yet.
    static void SubmitStarScores();
    inline static OnSubmitStarScores onSubmitStarScores;
    /// For developers: adds a line to the log of the player's stars. The line consists of `label` and the number of
    /// stars that the save slot has for this stage.
    static void AddStarScoresOrder(const std::string& label);

    // ---- names of sounds
    static std::string AudioMaker(const std::vector<std::string>& parts);
    static std::string AudioMaker_Battle(const std::string& className, bool isRangedAttack, bool isCritical);
    static std::string AudioMaker_Skill(const std::string& className, const std::string& skillName);
    static std::string AudioMaker_Effect(const std::string& effectName);
    static std::string AudioMaker_Death(const std::string& className);

    // ---- the player's intent (Intent.h)
    static TapState CurrentTapState();
    /// The class that the player is about to summon, or NO_CLASS.
    static PlayerClassType ClassToSummon();
    static void CancelSummon();

    // ---- selection: a unit, an enemy or nothing (GameController.Selection.cpp)
    /// Returns the unit that the player has selected with a tap, or null.
    static PlayerController* HitObj_Player();
    /// Selects a unit. Null deselects the present one.
    static void SelectHitObj_Player(PlayerController* unit);
    static EnemyController* HitObj_Enemy();
    static void HitObj_Enemy(EnemyController* enemy);
    /// Deselects the unit, if one is selected.
    static void NullifiedHitObj_Player();
    /// Deselects the enemy.
    static void NullfiedHitObj_Enemy();
    /// Deselects the selected unit. The unit no longer waits for an order of the player. While a new unit card is shown
    /// to the player, the unit stays selected.
    static void DeselectCurrentPlayer();
    /// After this call, no unit waits for an order of the player. The selection does not change. Does nothing while all
    /// characters stand still, for example because a new unit card is shown.
    static void ClosePlayerStateUis();
    inline static Event<EnemyController*> onEnemySelected;
    inline static Event<PlayerController*> onPlayerSelected;
    /// Fires when the selection has been cleared.
    inline static Event<> onNobodySelected;

    // ---- characters that hold still
    /// Whether a new unit card is being shown to the player. All characters stand still during that time.
    static bool IsRevealingCard();
    static void IsRevealingCard(bool isRevealing);
    /// Whether all characters must stand still and ignore taps. This is so while the chosen unit gains a level, and
    /// while a new unit card is shown to the player.
    static bool SkipCharAction();

    // ---- the camera (BattleCamera.h)
    static BattleCamera& TheCamera();
    static void ReturnToSummoner();
    static vec3 CameraFocusPos(vec3 focusPos);
    /// Moves the camera smoothly to a position and keeps it there for `staySeconds`. Returns the id of this
    /// movement's tween.
    static int CameraFocusTo(vec3 focusPos, float seconds = 1, TweenOptions options = {}, float staySeconds = 0);
    static bool CamIsFocusingTo();
    static bool IsCameraFocused(vec3 position, vec2 margin);
    static bool AllowCameraMove();
    static void AllowCameraMove(bool isAllowed);
    static bool AllowCameraScroll();
    static void AllowCameraScroll(bool isAllowed);
    static float minZoomPerc();
    static float maxZoomPerc();

    // ---- depth sorting (DepthSorting.h)
    static void AddCharacter(Object* character);
    static void RemoveCharacter(Object* character);
    static void AddToMovingSprites(GroupSpriteController* group);
    static void RemoveFromMovingSprite(GroupSpriteController* group);
    /// Whether the figures will be sorted by depth in the next frame.
    static bool ForceAlignCharacter();
    /// Requests that the figures are sorted by depth in the next frame (true), or takes the request back (false).
    static void ForceAlignCharacter(bool sortInNextFrame);
    /// Whether there is a fight, or figures are still drawn beside their real positions after one.
    static bool IsCrowded();

    // ---- battle points, where characters stand in a fight (details in BattleLattice.h)
    /// Multiplies the distances between battle points, the positions where characters stand in a fight.
    static constexpr float BATTLE_POINT_SCALE = 1.3f;
    /// The distance between two battle points of the same row, in units.
    static constexpr float bPDist_hor = 10.4f * BATTLE_POINT_SCALE;
    /// The distance between two rows of battle points, in units.
    static constexpr float bPDist_ver = 2.6f * BATTLE_POINT_SCALE;
    static Points BattlePoints();
    static void CalculateBattlePoints_Global();
    static BattlePoint* GetBattlePoint(int index);
    static BattlePoint* GetBattlePoint(vec3 globalPos);
    static BattlePoint* GetNearestBattlePoint(vec3 callerPos, const Points& points);
    static BattlePoint* GetNearestBattlePoint(vec3 callerPos, float maxSummonerDistance,
                                              const Points& excludedPoints = {});
    static BattlePoint* GetNearestBattlePoint(vec3 callerPos, float maxSummonerDistance, int requiredSideX,
                                              int requiredSideZ, BattlePoint* alsoAllowedPoint);
    static BattlePoint* GetNearestSuitableBattlePoint(vec3 callerPos, float maxSummonerDistance, vec3 pivot,
                                                      float maxPivotDistance, int requiredSideX, int requiredSideZ,
                                                      BattlePoint* alsoAllowedPoint);
    static BattlePoint* GetNearestBattlePoint_CheckObstacle(vec3 callerPos, float maxObstacleDistance,
                                                            float maxSummonerDistance);
    static Points GetSurroundBattlePoints(vec3 centre, float radius);
    static Points GetSurroundBattlePoints(const BattlePoint* centrePoint);
    static Points GetSurroundBattlePoints_Hex(const BattlePoint* centrePoint, int rowsAbove);
    static Points GetSurroundBattlePoints_Novak(const BattlePoint* centrePoint);
    /// Returns the four battle points around the summoner: upper left, upper right, lower left, lower right. An entry
    /// is null if there is no such point.
    static Points GetSurroundBattlePoints_Summoner();
    static Points GetSurroundBattlePointsPlus(const BattlePoint* centrePoint, float maxSummonerDistance);
    /// Creates four battle points, which are places for fighters, around a character that stands far from the summoner.
    /// Their positions are relative to the character. The caller owns the points.
    static std::vector<std::unique_ptr<BattlePoint>> GetLocalSurroundBattlePoints();

    // ---- battle points for later: free ones in range (spare/GameController.cpp)
    static Points GetInRangeBattlePoints(vec3 callerPos, float radius);
    /// Returns a free battle point that is at most `radius` units away from `centre`, or null. Chooses at random from
    /// the four such points that are nearest to `callerPos`.
    static BattlePoint* GetRandomBattlePoint(vec3 callerPos, vec3 centre, float radius);
    static BattlePoint* GetNearestBattlePoint(vec3 callerPos, vec3 centre, float radius);
    static BattlePoint* GetNearestBattlePoint(vec3 callerPos, vec3 centre, float radius, vec3 excludedCentre,
                                              float excludedRadius);
    /// Returns the battle points that form two rings around `centrePoint`, whether they are free or not.
    static Points GetSurroundBattlePoints_HexRad2(const BattlePoint* centrePoint);

    GameController();
    ~GameController() override;
    void OnEnabled() override { assignedTimeScale = 1; }
    void OnStarted() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    // GameController.Loading.cpp
    void RegisterAssets();
    /// Checks whether the player can take all units that the stage allows into the battle. If so, there is nothing
    /// to choose, and the function stores these units in `minAllowedUnits`.
    void CheckAllowedUnits();
    void ReleaseOldTextures();
    Sequence AsyncLoadResource();
    // GameController.Setup.cpp
    void GameSetup();
    void SetupSummoner();
    void SpawnPathPoints();
    void SpawnEnemies();
    /// Returns the enemy groups of this mode that are on the battlefield from the start. The groups that appear later
    /// are not returned, but stored in `fadedOutES`.
    EnemySpawns GetFilteredES(EnemySpawnMode mode);
    void SpawnStageObjects();
    void PlacePreSummonedUnits();
    void SetupTerrain();
    // GameController.Closing.cpp
    static void CloseBattle(void (GameController::*leaveBattle)());
    Sequence RestartOrQuit(void (GameController::*leaveBattle)(), bool deckIsClosing);
    void Restart_p();
    void Quit_p();
    static void ReleaseTextures();

    void OnPinch(const Pinch& pinch);
    Sequence SpreadFiguresEachFrame();

    // Access to the parts. Without a battle these functions return an empty part.
    static CategoryUpgrades& TheUpgrades();
    static DepthSorting& TheSorting();
    static BattleLattice& TheLattice();
    std::unique_ptr<BattleLattice> lattice;
    std::unique_ptr<DepthSorting> depthSorting;
    std::unique_ptr<BattleCamera> camera;
    std::unique_ptr<CategoryUpgrades> upgrades;
    std::unique_ptr<::GameTime> _gameTime;

    State _state = State::Fade;
    bool gamePaused = false;
    bool isStageBuilt = false, isShowingResult = false;

    Ref<Object> stageGo;
    Ref<SummonerController> summoner;
    float _terrainWidth = 0, _terrainHeight = 0;
    bool gameLoaded = false;
    std::vector<PlayerClassType> minAllowedUnits;  // the units for this battle, if the player cannot choose them
    EnemySpawns fadedOutES;                        // the enemy groups that fade in when their triggers fire

    bool isRevealingCard = false;
    Ref<Object> selectedObject;  // the selected unit or enemy
    int _starScores = 0;
    std::vector<std::string> starScoresOrder;
    std::vector<std::string> _deadEnemySpawnRegistry;
    inline static bool isRestarting = false;  // the player starts the same stage again

    DESCRIBE(GameController, (CachedTransformObject), _state, gamePaused, gameLoaded, _terrainWidth, _terrainHeight,
             _starScores, starScoresOrder, CurrentTapState, ClassToSummon, IncrementStarScores, SubmitStarScores, Init,
             Setup, StartGame, Restart, Quit)
};
