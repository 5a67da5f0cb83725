#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "records/PathPoint.h"
#include "records/SummonWheelSettings.h"
#include "units/PlayerController.h"

struct SaveSlot;

/// The hero of a battle. She walks along the stage's path, stops where a fight begins, and goes on when the fight is
/// over. Units walk in the slots of a wheel around her. She summons them, pays for them with mana, and has skills of
/// her own. The battle is won when she reaches the end of the path, and lost when she falls. In an endless battle she
/// does not walk, and fights until she falls.
///
/// There is one summoner in a battle, so nearly all functions are static. Without a battle they do nothing, or return
/// an empty value such as 0, false or null. Only `Level` then returns 1.
class SummonerController final : public PlayerController {
public:
    using PathPoints = std::vector<std::shared_ptr<PathPoint>>;
    using StayCondition = PathPoint::StayInBattleCondition;
    using Slots = std::vector<std::unique_ptr<SummonSlot>>;

    inline static Ref<SummonerController> summoner;
    static SummonerController* Get() { return summoner; }

    // ---- values from the template
    /// The largest distance, in world units, between the summoner and the other fighters in her fight. If the value is
    /// 0, `visionRadius` is used instead.
    float _battlePointRange = 0;
    /// When the summoner has stopped walking because a fight begins, ranged units ignore distant enemies for this many
    /// seconds.
    float enterIdleTime = 1.5f;
    /// The summoner walks on when she has seen no enemy for this many seconds.
    float exitIdleTime = 1;
    /// How far from the summoner the player can send units, in world units.
    float moveRangeRadius = 0;
    /// When the player sends a unit, he may point up to this many world units outside `moveRangeRadius`. The unit then
    /// goes to the nearest place inside that radius.
    float moveRangeExtra = 0;
    Ref<::Sprite> moveRange, spellCastRange;
    Ref<::Sprite> upgradableSign;
    Ref<AnimatedSprite> shieldFront, shieldBack, shieldFront_right, shieldBack_right;
    Ref<Object> summonWheel;
    /// Sizes and positions of the wheel, the circle of unit slots around the summoner. The first entry with
    /// `useSetting` is used.
    std::vector<SummonWheelSettings> summonWheelSettings;
    Ref<Object> levelUpWheel;
    Ref<::Sprite> levelUpWheelGlow, levelUpWheelRune;
    Ref<AnimatedSprite> summonCard, summonEffect, summonGround;

    // ---- set-up, in this order
    static void AssignPathPoints(const PathPoints& points);
    static void SetOriginalHealth(int health);
    static void SetOriginalMana(int mana);
    /// Lets the summoner start to walk.
    static void AllowMove();
    /// Returns the largest distance from the summoner at which units and enemies can stand in a fight, in world units.
    static float battlePointRange();

    // ---- path (SummonerController.Path.cpp)
    /// Returns the path point where the summoner starts, or null if there is no path.
    static std::shared_ptr<PathPoint> StartPoint();
    /// Returns the path point to which the summoner is walking.
    static std::shared_ptr<PathPoint> CurPathPoint();
    static int CurPathPointIndex();
    static std::shared_ptr<PathPoint> GetEncounterPointNext() { return CurPathPoint(); }
    static std::shared_ptr<PathPoint> GetEncounterPointPrev();
    /// Fires each time when the summoner starts to walk, for example after a fight.
    inline static Event<> onWalkResumed;
    /// Whether the summoner is free to walk. False while she teleports, gains a level or revives fallen units.
    static bool CanMoveForced();

    // ---- how long she stays to fight (SummonerController.Path.cpp)
    /// Makes the summoner stay and fight until this condition is met.
    static void StayInBattle(const StayCondition& condition);
    /// Lets the summoner walk on if all that she has been waiting for has happened. Called with ByTrigger when
    /// `trigger`, a named event of the stage, has fired. Called with ByEnemySpawns when a group of enemies has been
    /// defeated.
    static void CheckCanStayInBattle(StayCondition::Mode mode, const std::string& trigger = {});
    /// Despite its name, tells whether the summoner must stay and fight. She must stay until the condition that was
    /// passed to StayInBattle is met.
    static bool canStayInBattle();

    // ---- fights
    /// Whether the summoner has stopped walking in order to fight.
    static bool IsEngaged();
    /// Whether the summoner has a reason to stop and fight.
    static bool CanEngage() { return canStayInBattle() || EnemyIsNear_Vision(); }
    /// Returns the seconds for which ranged units still ignore distant enemies. This time only begins to run out when
    /// the summoner has stopped walking.
    static float EnterIdleTimer();
    /// Whether an enemy that can be attacked is at most `radius` world units away from the summoner. Traps and towers
    /// do not come to her. With `trapsAndTowersMustBeCloser`, they only count if her units can walk to them.
    static bool EnemyIsNear(float radius, bool trapsAndTowersMustBeCloser);
    static bool EnemyIsNear_Move() { return EnemyIsNear(MoveRangeRadius(), /*trapsAndTowersMustBeCloser=*/false); }
    static bool EnemyIsNear_Vision();
    /// Returns the obstacle that blocks the summoner's way, or null.
    static ObstacleController* ActiveObstacle();
    static void ActiveObstacle(ObstacleController* obstacle);
    /// Whether the position is on the enemies' side of the obstacle that blocks the summoner's way. False if there is
    /// no such obstacle.
    static bool TargetIsAtObstacleDirection(vec3 position);
    /// Returns the boss that the summoner is fighting, or null.
    static EnemyController* CurrentBoss();
    static void CurrentBoss(EnemyController* boss);
    /// Flashes a shield on the side from which the summoner is attacked.
    static void DamageShield(const Object* attacker);

    // ---- ranges around her, ellipses on the ground (SummonerController.Ranges.cpp)
    static constexpr float maxViewRange = 150;
    static float MoveRangeRadius();
    static float MoveRangeExtra();
    static bool InMoveRange(vec3 position, float multiplier = 1);
    static bool InMoveRangeExtra(vec3 position);
    static bool InVisionRange(vec3 position, float multiplier = 1);
    static bool InMaxViewRange(vec3 position);
    /// Whether the camera shows the summoner.
    static bool IsCameraFocused();
    /// The usual opacity of the ring on the ground that shows where the player can send units.
    static constexpr float MOVE_RANGE_ALPHA = 0.2f;
    /// The opacity of the ring around the summoner while a selected unit waits for orders. The ring shows where the
    /// player can send it.
    static constexpr float MOVE_RANGE_ALPHA_FOR_ORDERS = 0.7f;
    /// Changes the opacity of the ring on the ground that shows where the player can send units.
    static void ShowMoveRange(float alpha);
    /// Changes the opacity and the size of the ring on the ground that shows where the player can send units. A `scale`
    /// of 1 is its normal size.
    static void ShowMoveRange(float alpha, float scale);
    /// Makes the ring around the summoner flash, because the player has tried to send a unit out of it. The ring
    /// flashes until ShowMoveRange is called.
    static void FlashMoveRange();

    // ---- mana, experience and levels (SummonerController.Levels.cpp)
    static int Mana();
    static void Mana(int mana);
    /// Returns all mana that the summoner has received in this battle, even if she has spent it.
    static int TotalMana();
    inline static Event<int> onManaChanged;
    /// Whether the player can buy more or less than before. LessForNow means less, because he has bought a level for a
    /// unit. The panel with the unit cards then stays open during the level-up.
    NESTED_ENUM(Means, More, Less, LessForNow)
    /// Fires when the summoner has received or spent mana, and when she has gained a level.
    inline static Event<Means> onBuyingPowerChanged;
    static void IncrementMana(int amount);
    /// Subtracts mana that the player has spent. With `mayCloseSpellBook`, the panel with the unit cards closes if the
    /// player can no longer afford any card.
    static void DecrementMana(int amount, bool mayCloseSpellBook = true);
    static int EXP();
    static void EXP(int points);
    inline static Event<> onExpChanged;
    static int Level();
    static void Level(int level);
    static bool CanUpgrade();
    static bool IsLevellingUp();
    /// Buys the summoner's next level. Each of her first levels also adds a slot, a place for one more unit beside her.
    static void LevelUp_Summoner();
    /// Shows or hides the sign that the summoner can gain a level.
    static void ShowUpgradableSign(bool isShown, bool isAnimated);
    /// Shows or hides the light on the wheel, the circle of unit slots around the summoner.
    static void ShowGlowAndRune(bool isShown, bool isAnimated);

    // ---- the wheel and its slots (SummonerController.Wheel.cpp)
    /// A member function of the summoner that runs when the wheel, the circle of slots around her, has opened.
    using WheelCallback = void (SummonerController::*)();
    static const Slots& GetSummonSlots();
    static bool HaveSlotsToSummon();
    static void AddNewSummonSlot(int amount);
    /// Updates the areas of the screen in which a touch selects a slot, one of the unit places around the summoner.
    /// Called in each frame, because the slots move with her.
    static void SetupSummonSlotsTapBoxes();
    /// Turns the circle of unit slots around the summoner, so that the first slot is behind her while she walks.
    static void RotateSummonWheel();
    /// Opens the wheel, the circle of unit slots around the summoner, with this opacity. Then calls `onOpened`. If
    /// `alpha` is 0, closes the wheel instead.
    static void ShowSummonWheel(float alpha, WheelCallback onOpened = nullptr);
    /// Opens or closes the wheel, the circle of unit slots around the summoner, and switches its light on or off.
    static void ShowSummonUnitComps(bool isShown);
    static bool SummonWheelIsOpen();
    /// Returns the sorting order with which the circle of unit slots around the summoner is drawn.
    static int SummonWheelSO();
    /// Opens or closes the wheel, the circle of unit slots around the summoner. Outside of fights, the open wheel marks
    /// the slots into which the player can summon a unit.
    static void ShowWheelForSummon(bool isShown);
    /// Whether the slots to which the selected unit can move are marked around the summoner.
    static bool CanReposition();
    /// Opens or closes the wheel, the circle of unit slots around the summoner. The open wheel marks the slots to which
    /// the selected unit can move.
    static void CanReposition(bool openWheel);
    /// Marks the free slots, into which a unit can be summoned.
    void ShowSummonableSlot();
    /// Marks the slots to which the selected unit can move: all except its own.
    void ShowReposPoints();

    // ---- summons (SummonerController.Summoning.cpp)
    /// Plays the summoner's casting clip and makes the unit appear. Does not subtract the unit's price.
    static void SummonUnit(PlayerController* unit);
    static bool IsSummoning();
    /// Moves a unit to another slot, which is a place beside the summoner, and shows a trail of light from the old
    /// place to the new one. If another unit has this slot, the two units change places.
    static void ReposUnit(PlayerController* unit, SummonSlot* slot);
    /// Plays the summoner's casting clip, and a light at the position of a unit that gains a level. `sortingOrder` is
    /// the order in which the light is drawn.
    void ShowLevelUpEffects(vec3 position, int sortingOrder);
    void HideSummonEffects();
    /// Returns the categories of all units that have been summoned in this battle, in the order of their first summon.
    static const std::vector<UnitCategory>& SummonedCategory();
    static void AddSummonedCategory(UnitCategory category);

    // ---- her own skills (SummonerController.Skills.cpp)
    /// Returns the summoner's skill of this type, or null if she does not have it.
    static Skill* GetSkillByType(Skill::Type type);
    /// Whether the skill is ready and the summoner has enough mana for it.
    static bool CanUseSkill(Skill::Type type);
    /// Returns the skill that the player has selected, or None.
    static Skill::Type CurrentActiveSkill();
    /// Selects a skill if it can be used. Selecting the same skill again deselects it.
    static void CurrentActiveSkill(Skill::Type type);
    /// Whether the player has selected a skill and not used it yet.
    static bool IsSelectingTargetForSkill();
    /// Shows the marks with which the player aims the selected skill, for example a circle on the ground.
    static void SetupActiveSkill(vec3 hitPoint);
    /// Hides the marks with which the player aims. The skill stays selected.
    static void UnsetActiveSkill();
    /// Uses the selected skill at this position at once, then deselects it.
    static void SetTargetForSkill(vec3 position);
    static void DeselectCurrentSkill();
    inline static Event<Skill::Type> onSkillUsed;

    // ---- spreading and reviving followers (SummonerController.Crowd.cpp)
    /// Returns the unit around which other units spread out while no enemy is near, or null.
    static PlayerController* PivotUnit();
    /// Sets the unit around which other units spread out while no enemy is near. With null, they no longer spread out.
    static void PivotUnit(PlayerController* unit);

    // ---- the end (SummonerController.End.cpp)
    /// Wins the battle at once. For developers.
    static void InstantWin();

    // ---- life cycle
    void Disable();
    using PlayerController::CurrentState;
    void CurrentState(State state) override;
    void CheckHealth() override;
    void Setup() override;
    void CheckSpritesSortingOrder() override;
    void OnCreated() override;
    void OnStarted() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    // ---- states
    struct StateFunctions {
        void (SummonerController::*onBegin)() = nullptr;
        void (SummonerController::*update)() = nullptr;
    };
    static const StateFunctions& FunctionsOf(State state);
    void BeginNone();
    void BeginFight();
    void BeginWalk();
    void State_None();
    void UpdateFight();
    void UpdateWalk();
    void PlayStateClip();
    void RotateLevelUpWheel();
    void ActivateObstacleOnArrival();
    void UpdateSkillRangeLine();

    // ---- path
    std::shared_ptr<PathPoint> PathPointAt(int index) const;
    void WalkToPathPoint();
    static bool SkipMove();
    void ChangeEncounterPoint();
    void HeadForPathPoint(int index);
    void TeleportToPoint(const std::string& name);
    Sequence Teleport(std::string name, float delay);

    // ---- fights
    void WalkOnIfNoEnemyIsNear();
    void TakeOnNearestEnemy();
    void StopFightingTowers();
    void EndStay();
    void UpdateStayTimer();
    void EndStayIfSpawnsAreDefeated();
    void EndStayIfTriggersHaveFired(const std::string& trigger);
    void SetUpMoveRangeRing();
    void FadeMoveRangeRing(float from, float to, TweenOptions options = {});
    std::array<AnimatedSprite*, 4> Shields() const;
    void OnShieldCompleted(AnimatedSprite* shield, const Clip* clip);
    void HideShields();

    // ---- the wheel
    const SummonWheelSettings& ActiveWheelSettings() const;
    void CalculateSummonSlotPositions();
    void FadeSummonWheel(float alpha, WheelCallback onOpened);
    void ShowSummonSlotsSprites(bool isShown, bool forSelectedUnit, bool isAnimated, const std::string& clip);
    void MoveMarksWithSlots();
    Sequence Summon(Ref<PlayerController> unit);
    std::pair<float, float> PlaySummonEffects(vec3 position);
    static float ShowAndPlay(AnimatedSprite* sprite, const std::string& clip);
    Sequence Repos(Ref<PlayerController> unit, Ref<SummonSlot> slot);
    static float ShowLightBall(AnimatedSprite* slotMark, vec3 position, const PlayerController* unit);
    Sequence PlayLevelUp();

    // ---- skills
    void CheckSkillStatus();

    // ---- followers
    void CrowdControl();
    bool ChoosePivot(const std::vector<PlayerController*>& units);
    void SpreadUnits(const std::vector<PlayerController*>& units);
    void GhostControl();
    Sequence ReviveGhostUnits();
    struct ArrowPointer {
        Ref<Object> pointer;
        Ref<AnimatedSprite> sprite;
        Ref<EnemyController> target;
    };
    void PointAtWaitingCaptains();
    void CreateArrowPointers();
    void ArrowPointAtTarget(EnemyController* captain);
    static void FadeArrow(const ArrowPointer& arrow, float from, float to);
    void CheckArrowPointers();
    void DisableArrowPointers();

    // ---- the end
    Sequence GameEnds();
    void StoreStarsOfWin();
    void OnSaving(SaveSlot&, bool) { StoreStarsOfWin(); }
    Sequence Defeated();

    PathPoints encounterPoints;
    int encounterPointIndex = 0;
    float modSpeed = 0;  // added to the summoner's speed, in world units per second; path points can change it
    Flag isTeleporting;

    /// The summoner stays and fights until this condition is met. Empty if she may walk on.
    std::optional<StayCondition> stayCondition;
    float stayInBattleTimer = 0;
    /// The summoner can wait for triggers, which are named events of the stage. This list contains those of them that
    /// have already fired.
    std::vector<std::string> stayInBattleTriggers;

    bool summonerIsEngaged = false;
    float _enterIdleTimer = 0, exitIdleTimer = 0;
    float stateTimer = 0;
    /// Whether the summoner has revived fallen units since the last fight. She does so only once between two fights.
    bool revivedGhostUnit = false;
    Flag isRevivingGhostUnit;
    Ref<ObstacleController> _activeObstacle;
    Ref<EnemyController> _currentBoss;

    int _mana = 0, _totalMana = 0, _exp = 0;

    Slots summonSlots;
    std::vector<Ref<AnimatedSprite>> summonSlotSprites;
    Ref<AnimatedSprite> _summonWheelSprite;
    vec3 summonWheelSize{1};
    float summonWheelTargetAlpha = 0;
    /// Whether marks around the summoner show the player to which slots the selected unit can move.
    bool canDisplayReposPoints = false;
    Flag _isSummoning, isReposingUnits;
    Ref<AnimatedSprite> swapTrail;  // the effect between two slots when units change places
    SequenceHandle summoning;
    Ref<PlayerController> unitBeingSummoned;  // the unit that has been paid for, but is not visible yet; or null
    std::vector<UnitCategory> _summonedCategory;
    vec3 oriMoveRangeScale{0};
    int moveRangeAlphaTween = Tween::NONE, moveRangeScaleTween = Tween::NONE;

    Ref<PlayerController> _pivotUnit;
    /// Places around one of the units, `_pivotUnit`. While no enemy is near, other units that stand too close together
    /// spread out over these places.
    std::vector<Ref<BattlePoint>> standByPoints;
    float closeCheckTimer = 0;
    std::array<ArrowPointer, 6> _arrowPointers;
    SequenceHandle winSequence;
    bool hasUnstoredStars = false;  // the player has won, but the stars that he earned are not stored yet
    bool isDefeated = false;

    DESCRIBE(SummonerController, (PlayerController), _battlePointRange, enterIdleTime, exitIdleTime, moveRangeRadius,
             moveRangeExtra, moveRange, spellCastRange, upgradableSign, shieldFront, shieldBack, shieldFront_right,
             shieldBack_right, summonWheel, summonWheelSettings, levelUpWheel, levelUpWheelGlow, levelUpWheelRune,
             summonCard, summonEffect, summonGround, encounterPointIndex, summonerIsEngaged, _mana, _totalMana, _exp,
             Disable)
};
