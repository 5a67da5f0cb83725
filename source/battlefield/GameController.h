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

/// One battle, and its front desk: whatever units, enemies, spells and the interface want of the battlefield, they ask
/// here. It loads the stage and runs the battle frame by frame. What needs more than a line to answer lies with the
/// parts below, which own their state and go with the battle. It tells what happens; who shows that, or has the player
/// touch it, listens. Without anybody who does the fight begins by itself.
///
/// Everything static may also be asked while there is no battle: then there is nothing on the field.
class GameController : public Singleton<GameController> {
public:
    /// In their order. Fade: the stage loads and fades in; Prepare: the deck is chosen; Ready: units can be placed, the
    /// summoner waits; Start: the fight; End: won or lost; Closed: the scene is about to go.
    NESTED_ENUM(State, Fade, Prepare, Ready, Start, End, Closed)
    /// What the next touch on the field means.
    NESTED_ENUM(TapState, Normal, UseSummonerSkill, SummonUnit, Reposition)
    using Points = std::vector<BattlePoint*>;
    using EnemySpawns = std::vector<std::shared_ptr<EnemySpawn>>;
    using OnStartDel = Event<GameController*>;
    using OnDestroyDel = Event<GameController*>;
    using OnSubmitStarScores = Event<>;

    inline static Ref<GameController> gameController;

    // ---- the life of a battle, in its order
    /// Called by the root as soon as this is attached: makes the Stage and reads what the level says.
    void Init();
    inline static OnStartDel OnStart;
    /// Everything has been loaded: builds the stage.
    static void Setup();
    /// It stands. Whoever leads the player into the fight begins now.
    inline static Event<> onSetUp;
    /// The start button.
    static void StartGame();
    static void PauseGame(bool pauseAudio);
    static void UnpauseGame(bool pauseAudio);
    /// Time alone stands still, and runs again.
    static void Pause();
    void Unpause() const;
    /// Writes the slot once for each battle: when its result shows, or else when it is left, in whatever way.
    static void SaveResult();
    /// Closes the battle and begins the same stage anew.
    static void Restart();
    /// Closes the battle and returns to the menu.
    static void Quit();
    /// The last battle was left before its end, and the map has not opened since.
    inline static bool LevelIsClosed = false;
    /// All have cheered or mourned: the result can be shown. An endless battle always counts as won.
    static void TellResult(bool isWon);
    /// From then on; the battle has ended some moments before.
    static bool ShowsResult();
    inline static Event<bool> onResult;
    /// The battle goes. Whoever must not outlive it tidies up now; the stage's objects are gone already.
    OnDestroyDel OnDestroyEventHandler;

    // ---- where it stands
    static State GameState();
    static void GameState(State state);
    inline static Event<State> onStateChanged;
    static bool AfterState(State state) { return GameState() > state; }
    static bool AfterEqualState(State state) { return IsActive() && GameState() >= state; }
    /// Won or lost.
    static bool HasEnded() { return AfterEqualState(State::End); }
    /// Ready, or later.
    static bool MoreThanReady() { return AfterEqualState(State::Ready); }
    static bool IsActive() { return gameController; }
    static bool GameLoaded();
    static bool GameStarted() { return IsActive() && GameState() == State::Start; }
    static bool GameIsPaused();
    /// None until the fight has begun.
    static ::GameTime* GameTime();
    /// The time scale of the fight when it is not paused.
    float assignedTimeScale = 1;

    // ---- the stage
    /// The deck, where the player has no choice; else empty.
    static const std::vector<PlayerClassType>& FixedDeck();
    /// Parent of all that goes with the stage.
    static Object* StageGo();
    /// The ground in units. It lies around the origin.
    float TerrainWidth() const { return _terrainWidth; }
    float TerrainHeight() const { return _terrainHeight; }
    float TopLeftX() const { return -TerrainWidth() / 2; }
    float TopLeftZ() const { return TerrainHeight() / 2; }
    /// Before the stage loads: has copies of a template made ready, out of sight.
    static void AddAsset(const std::string& path, const std::string& name, int amount = 1);
    /// The same for every member of an enumeration: `AddAsset(10, "Item/", TypeOf<ItemType>())`.
    static void AddAsset(int amount, const std::string& path, const Type& kinds);
    /// Groups that were held back and that one of these triggers lets fade in.
    static EnemySpawns GetFadedOutES(const std::set<std::string>& triggers);

    // ---- fighting
    /// What is left of a hit after the target's defence.
    static int ModifiedAttack(CharacterDetail& targetDetail, int amount, CombatType combatType);
    /// How likely a hit is.
    static float AccuracyFilter(AttackType callerAttackType, CharacterDetail& callerDetail,
                                CharacterDetail& targetDetail);
    /// One of a group has fallen: if it was the last, the group counts as defeated.
    static void AddDeadEnemySpawnRegistry(const std::string& spawnName);
    static const std::vector<std::string>& deadEnemySpawnRegistry();

    // ---- what the player has bought
    static const UpgradeSettings& WarriorUpgrades();
    static const UpgradeSettings& RangedUpgrades();
    static const UpgradeSettings& MagicUpgrades();
    static const UpgradeSettings& StealthUpgrades();
    static const UpgradeSettings& SkillUpgrades_A();
    static const UpgradeSettings& SkillUpgrades_B();
    static const UpgradeSettings& SkillUpgrades_C();
    static int MaxUpgradeLevelCH();

    // ---- the stars of this battle, 3 at most
    static int StarScores();
    static void IncrementStarScores(int amount);
    /// The battle is won: the slot learns of it.
    static void SubmitStarScores();
    inline static OnSubmitStarScores onSubmitStarScores;
    /// Notes when the stars of the stage were counted.
    static void AddStarScoresOrder(const std::string& order);

    // ---- names of sounds
    static std::string AudioMaker(const std::vector<std::string>& parts);
    static std::string AudioMaker_Battle(const std::string& className, bool isRangedAttack, bool isCritical);
    static std::string AudioMaker_Skill(const std::string& className, const std::string& skillName);
    static std::string AudioMaker_Effect(const std::string& effectName);
    static std::string AudioMaker_Death(const std::string& className);

    // ---- what the player is about to do (Intent.h)
    static TapState CurrentTapState();
    /// NO_CLASS if nobody.
    static PlayerClassType ClassToSummon();
    static void CancelSummon();

    // ---- whom the player looks at: one of ours, an enemy, or nobody (GameController.Selection.cpp)
    static PlayerController* HitObj_Player();
    static void SelectHitObj_Player(PlayerController* player);
    static EnemyController* HitObj_Enemy();
    static void HitObj_Enemy(EnemyController* enemy);
    static void NullifiedHitObj_Player();
    static void NullfiedHitObj_Enemy();
    static void DeselectCurrentPlayer();
    static void ClosePlayerStateUis();
    inline static Event<EnemyController*> onEnemySelected;
    inline static Event<PlayerController*> onPlayerSelected;
    /// Nothing more is to be told of anybody.
    inline static Event<> onNobodySelected;

    // ---- all hold their breath
    /// A card is being revealed.
    static bool HoldsBreath();
    static void HoldsBreath(bool holds);
    /// Characters hold still and cannot be tapped: a unit is being levelled up, or a card is being revealed.
    static bool SkipCharAction();

    // ---- the camera (BattleCamera.h)
    static BattleCamera& TheCamera();
    static void ReturnToSummoner();
    static vec3 CameraFocusPos(vec3 focusPos);
    /// Glides there; answers the tween's id.
    static int CameraFocusTo(vec3 focusPos, float seconds = 1, TweenOptions options = {}, float stay = 0);
    static bool CamIsFocusingTo();
    static bool IsCameraFocused(vec3 position, vec2 margin);
    static bool AllowCameraMove();
    static void AllowCameraMove(bool allow);
    static bool AllowCameraScroll();
    static void AllowCameraScroll(bool allow);
    static float minZoomPerc();
    static float maxZoomPerc();

    // ---- who is drawn in front of whom (DepthSorting.h)
    static void AddCharacter(Object* character);
    static void RemoveCharacter(Object* character);
    static void AddToMovingSprites(GroupSpriteController* group);
    static void RemoveFromMovingSprite(GroupSpriteController* group);
    static bool ForceAlignCharacter();
    static void ForceAlignCharacter(bool force);

    // ---- standing places (BattleLattice.h, which tells more)
    static constexpr float bPDist_hor = 10.4f * 1.3f;
    static constexpr float bPDist_ver = 2.6f * 1.3f;
    static Points BattlePoints();
    static void CalculateBattlePoints_Global();
    static BattlePoint* GetBattlePoint(int index);
    static BattlePoint* GetBattlePoint(vec3 globalPos);
    static BattlePoint* GetNearestBattlePoint(vec3 callerPos, const Points& points);
    static BattlePoint* GetNearestBattlePoint(vec3 callerPos, float radiusFromMidPoint, const Points& forbidden = {});
    static BattlePoint* GetNearestBattlePoint(vec3 callerPos, float radiusFromMidPoint, int dirRight, int dirUp,
                                              BattlePoint* include);
    static BattlePoint* GetNearestSuitableBattlePoint(vec3 callerPos, float radiusFromMidPoint, vec3 pivot,
                                                      float radiusFromPivot, int dirRight, int dirUp,
                                                      BattlePoint* include);
    static BattlePoint* GetNearestBattlePoint_CheckObstacle(vec3 callerPos, float callerRadius,
                                                            float radiusFromMidPoint);
    static Points GetSurroundBattlePoints(vec3 midPos, float radius);
    static Points GetSurroundBattlePoints(const BattlePoint* midPoint);
    static Points GetSurroundBattlePoints_Hex(const BattlePoint* midPoint, int height);
    static Points GetSurroundBattlePoints_Novak(const BattlePoint* midPoint);
    /// Four, in their order; none where there is no place.
    static Points GetSurroundBattlePoints_Summoner();
    static Points GetSurroundBattlePointsPlus(const BattlePoint* midPoint, float radius);
    /// Four new places for a character to have round itself. They are its own.
    static std::vector<std::unique_ptr<BattlePoint>> GetLocalSurroundBattlePoints();

    // ---- standing places for later: free ones in range (spare/GameController.cpp)
    static Points GetInRangeBattlePoints(vec3 callerPos, float radius);
    /// One of the four that are nearest to the caller.
    static BattlePoint* GetRandomBattlePoint(vec3 callerPos, vec3 midPoint, float radius);
    static BattlePoint* GetNearestBattlePoint(vec3 callerPos, vec3 midPoint, float radius);
    static BattlePoint* GetNearestBattlePoint(vec3 callerPos, vec3 midPoint, float radius, vec3 awayFromPos,
                                              float awayFromRadius);
    /// Two rings, free or not.
    static Points GetSurroundBattlePoints_HexRad2(const BattlePoint* midPoint);

    GameController();
    ~GameController() override;
    void OnEnabled() override { assignedTimeScale = 1; }
    void OnStarted() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    // GameController.Loading.cpp
    void RegisterAssets();
    void CheckAllowedUnits();
    void ReleaseOldTextures();
    Sequence AsyncLoadResource();
    // GameController.Setup.cpp
    void GameSetup();
    void SetupSummoner();
    void SpawnPathPoints();
    void SpawnEnemies();
    EnemySpawns GetFilteredES(EnemySpawnMode mode);
    void SpawnStageObjects();
    void SummonAhead();
    void SetupTerrain();
    // GameController.Closing.cpp
    static void CloseBattle(void (GameController::*next)());
    Sequence RestartOrQuit(void (GameController::*next)(), bool deckIsOpen);
    void Restart_p();
    void Quit_p();
    static void ReleasePictures();

    void OnPinch(const Pinch& pinch);
    Sequence MakeRoom();

    // The parts. Without a battle there is nothing in them.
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
    bool isSetUp = false, showsResult = false;

    Ref<Object> stageGo;
    Ref<SummonerController> summoner;
    float _terrainWidth = 0, _terrainHeight = 0;
    bool gameLoaded = false;
    std::vector<PlayerClassType> minAllowedUnits;  // the deck; empty if the player can choose
    EnemySpawns fadedOutES;

    bool holdsBreath = false;
    Ref<Object> hitObj;
    int _starScores = 0;
    std::vector<std::string> starScoresOrder;
    std::vector<std::string> _deadEnemySpawnRegistry;
    inline static bool isRestarting = false;  // the next battle is the same

    DESCRIBE(GameController, (CachedTransformObject), _state, gamePaused, gameLoaded, _terrainWidth, _terrainHeight,
             _starScores, starScoresOrder, CurrentTapState, ClassToSummon, IncrementStarScores, SubmitStarScores, Init,
             Setup, StartGame, Restart, Quit)
};
