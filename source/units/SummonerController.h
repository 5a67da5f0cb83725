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
/// her own. The battle is won when she reaches the end of the path, and lost when she falls.
///
/// There is one summoner in a battle, so nearly all functions are static. Without a battle they do nothing, or return
/// 0, false or null.
class SummonerController final : public PlayerController {
public:
    using PathPoints = std::vector<std::shared_ptr<PathPoint>>;
    using StayCondition = PathPoint::StayInBattleCondition;
    using Slots = std::vector<std::unique_ptr<SummonSlot>>;

    inline static Ref<SummonerController> summoner;
    static SummonerController* Get() { return summoner; }

    // ---- values from the template
    float _battlePointRange = 0;  // radius of the lattice of battle points; 0: her vision radius
    float enterIdleTime = 1.5f;   // for so many seconds after she has stopped, ranged units ignore distant enemies
    float exitIdleTime = 1;       // seconds without an enemy before she walks on
    float moveRangeRadius = 0, moveRangeExtra = 0;  // where units can be sent, and the tolerance for touches
    Ref<::Sprite> moveRange, spellCastRange;
    Ref<::Sprite> upgradableSign;
    Ref<AnimatedSprite> shieldFront, shieldBack, shieldFront_right, shieldBack_right;
    Ref<Object> summonWheel;
    std::vector<SummonWheelSettings> summonWheelSettings;  // the first entry with useSetting applies
    Ref<Object> levelUpWheel;
    Ref<::Sprite> levelUpWheelGlow, levelUpWheelRune;
    Ref<AnimatedSprite> summonCard, summonEffect, summonGround;

    // ---- set-up, in this order
    static void AssignPathPoints(const PathPoints& points);
    static void SetOriginalHealth(int health);
    static void SetOriginalMana(int mana);
    static void AllowMove();
    static float battlePointRange();

    // ---- path (SummonerController.Path.cpp)
    static std::shared_ptr<PathPoint> StartPoint();
    /// Returns the path point to which the summoner is walking.
    static std::shared_ptr<PathPoint> CurPathPoint();
    static int CurPathPointIndex();
    static std::shared_ptr<PathPoint> GetEncounterPointNext() { return CurPathPoint(); }
    static std::shared_ptr<PathPoint> GetEncounterPointPrev();
    /// Fires when the summoner walks on after a fight. Until she stops again, the player cannot send units to places.
    inline static Event<> onWalkResumed;
    /// Whether nothing holds the summoner up. False while she teleports, gains a level or revives ghosts.
    static bool CanMoveForced();

    // ---- how long she stays to fight (SummonerController.Path.cpp)
    /// Makes the summoner stay and fight until this condition is met.
    static void StayInBattle(const StayCondition& condition);
    /// Called when a trigger has fired or an enemy group has been defeated. Lets the summoner walk on if the condition
    /// for her stay is now met.
    static void CheckCanStayInBattle(StayCondition::Mode mode, const std::string& trigger = {});
    /// Whether the summoner has to stay, because the condition that was passed to StayInBattle is not met yet.
    static bool canStayInBattle();

    // ---- fights
    static bool IsEngaged();
    static bool CanEngage() { return canStayInBattle() || EnemyIsNear_Vision(); }
    /// Above 0 while the summoner walks, and for `enterIdleTime` seconds after she has stopped. Meanwhile ranged units
    /// ignore distant enemies.
    static float EnterIdleTimer();
    /// Whether an enemy that can be attacked is within the radius around the summoner. Traps and towers do not come to
    /// her. With `trapsAndTowersMustBeCloser` they only count if units can reach them.
    static bool EnemyIsNear(float radius, bool trapsAndTowersMustBeCloser);
    static bool EnemyIsNear_Move() { return EnemyIsNear(MoveRangeRadius(), /*trapsAndTowersMustBeCloser=*/false); }
    static bool EnemyIsNear_Vision();
    static ObstacleController* ActiveObstacle();
    static void ActiveObstacle(ObstacleController* obstacle);
    static bool TargetIsAtObstacleDirection(vec3 position);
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
    /// The opacity of the ring that shows where units can go: during a fight, and while a unit is selected and waits
    /// for orders.
    static constexpr float MOVE_RANGE_ALPHA = 0.2f, MOVE_RANGE_ALPHA_FOR_ORDERS = 0.7f;
    static void ShowMoveRange(float alpha);
    static void ShowMoveRange(float alpha, float scale);
    static void FlashMoveRange();

    // ---- mana, experience and levels (SummonerController.Levels.cpp)
    static int Mana();
    static void Mana(int mana);
    /// Returns the mana that the summoner has received in this battle, including what she has spent.
    static int TotalMana();
    inline static Event<int> onManaChanged;
    /// How a change of the summoner's mana or level affects what the player can buy. More: the player may be able to
    /// buy more, so the spell book may open by itself. Less: the player can buy less, so the spell book may close by
    /// itself. LessForNow: the player can buy less, but the spell book stays open.
    NESTED_ENUM(Means, More, Less, LessForNow)
    inline static Event<Means> onBuyingPowerChanged;
    static void IncrementMana(int amount);
    static void DecrementMana(int amount, bool mayCloseSpellBook = true);
    static int EXP();
    static void EXP(int points);
    inline static Event<> onExpChanged;
    static int Level();
    static void Level(int level);
    static bool CanUpgrade();
    static bool IsLevellingUp();
    /// Buys the summoner's next level. Her first levels also add a slot to the wheel.
    static void LevelUp_Summoner();
    static void ShowUpgradableSign(bool isShown, bool isAnimated);
    static void ShowGlowAndRune(bool isShown, bool isAnimated);

    // ---- the wheel and its slots (SummonerController.Wheel.cpp)
    /// A member function that runs when the wheel has opened.
    using WheelCallback = void (SummonerController::*)();
    static const Slots& GetSummonSlots();
    static bool HaveSlotsToSummon();
    static void AddNewSummonSlot(int amount);
    /// Calculates the touch areas of the slots.
    static void SetupSummonSlotsTapBoxes();
    /// Turns the wheel so that the first slot is behind the summoner.
    static void RotateSummonWheel();
    /// Opens the wheel with this opacity, or closes it if `alpha` is 0.
    static void ShowSummonWheel(float alpha, WheelCallback onOpened = nullptr);
    static void ShowSummonUnitComps(bool isShown);
    static bool SummonWheelIsOpen();
    static int SummonWheelSO();
    /// Opens the wheel to show where a unit can be summoned, or closes it.
    static void CanSummon(bool openWheel);
    /// Whether the wheel shows the slots to which the selected unit can move.
    static bool CanReposition();
    /// Opens the wheel to show these slots, or closes it.
    static void CanReposition(bool openWheel);
    void ShowSummonableSlot();
    void ShowReposPoints();

    // ---- summons (SummonerController.Summoning.cpp)
    static void SummonUnit(PlayerController* unit);
    static bool IsSummoning();
    /// Moves a unit to another slot with an effect. If that slot is taken, the two units change places.
    static void ReposUnit(PlayerController* unit, SummonSlot* slot);
    /// Plays the summoner's casting clip, and the summoning effects at a unit that gains a level.
    void ShowLevelUpEffects(vec3 position, int sortingOrder);
    void HideSummonEffects();
    /// Returns the categories of the units summoned so far, in the order of their first summon.
    static const std::vector<UnitCategory>& SummonedCategory();
    static void AddSummonedCategory(UnitCategory category);

    // ---- her own skills (SummonerController.Skills.cpp)
    /// Returns null if the summoner does not have this skill.
    static Skill* GetSkillByType(Skill::Type type);
    /// Whether the skill is ready and the summoner has enough mana for it.
    static bool CanUseSkill(Skill::Type type);
    static Skill::Type CurrentActiveSkill();
    /// Selects a skill if it can be used. Selecting the same skill again deselects it.
    static void CurrentActiveSkill(Skill::Type type);
    static bool IsSelectingTargetForSkill();
    /// Starts to aim the selected skill at this point. UnsetActiveSkill stops that.
    static void SetupActiveSkill(vec3 hitPoint);
    static void UnsetActiveSkill();
    /// Uses the selected skill at this position, then deselects it.
    static void SetTargetForSkill(vec3 position);
    static void DeselectCurrentSkill();
    inline static Event<Skill::Type> onSkillUsed;

    // ---- spreading and reviving followers (SummonerController.Crowd.cpp)
    /// While no enemy is near, waiting units spread out around one of them. Returns this unit, or null.
    static PlayerController* PivotUnit();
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
    void BeginIdle();
    void BeginWalk();
    void State_None();
    void UpdateIdle();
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
    void ShowSummonSlotsSprites(bool isShown, bool forChosenUnit, bool isAnimated, const std::string& clip);
    void MoveHintsWithSlots();
    Sequence Summon(Ref<PlayerController> unit);
    std::pair<float, float> PlaySummonEffects(vec3 position);
    static float ShowAndPlay(AnimatedSprite* sprite, const std::string& clip);
    Sequence Repos(Ref<PlayerController> unit, Ref<SummonSlot> slot);
    static float ShowLightBall(AnimatedSprite* hint, vec3 position, const PlayerController* unit);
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
    void ArrowPointAtTarget(EnemyController* enemy);
    static void FadeArrow(const ArrowPointer& arrow, float from, float to);
    void CheckArrowPointers();
    void DisableArrowPointers();

    // ---- the end
    Sequence GameEnds();
    void SubmitUncountedWin();
    void OnSaving(SaveSlot&, bool) { SubmitUncountedWin(); }
    Sequence Defeated();

    PathPoints encounterPoints;
    int encounterPointIndex = 0;
    float modSpeed = 0;  // added to her speed since the last path point
    Flag isTeleporting;

    std::optional<StayCondition> stayCondition;  // until this is met, she stays to fight; empty: she may walk on
    float stayInBattleTimer = 0;
    std::vector<std::string> stayInBattleTriggers;  // the triggers of `stayCondition` that have fired

    bool summonerIsEngaged = false;
    float _enterIdleTimer = 0, exitIdleTimer = 0;
    float stateTimer = 0;
    bool revivedGhostUnit = false;  // ghosts have been revived since she last stopped
    Flag isRevivingGhostUnit;
    Ref<ObstacleController> _activeObstacle;
    Ref<EnemyController> _currentBoss;

    int _mana = 0, _totalMana = 0, _exp = 0;

    Slots summonSlots;
    std::vector<Ref<AnimatedSprite>> summonSlotSprites;
    Ref<AnimatedSprite> _summonWheelSprite;
    vec3 summonWheelSize{1};
    float summonWheelTargetAlpha = 0;
    bool canDisplayReposPoints = false;  // the wheel shows where the selected unit can move
    Flag _isSummoning, isReposingUnits;
    Ref<AnimatedSprite> swapTrail;  // the effect between two slots when units change places
    SequenceHandle summoning;
    Ref<PlayerController> unitBeingSummoned;  // the unit that is being summoned; its mana has been paid
    std::vector<UnitCategory> _summonedCategory;
    vec3 oriMoveRangeScale{0};
    int moveRangeAlphaTween = Tween::NONE, moveRangeScaleTween = Tween::NONE;

    Ref<PlayerController> _pivotUnit;
    std::vector<Ref<BattlePoint>> standByPoints;  // places around the pivot unit
    float closeCheckTimer = 0;
    std::array<ArrowPointer, 6> _arrowPointers;
    SequenceHandle winSequence;
    bool winIsUncounted = false;  // the battle is won, but its stars have not been submitted yet
    bool isDefeated = false;

    DESCRIBE(SummonerController, (PlayerController), _battlePointRange, enterIdleTime, exitIdleTime, moveRangeRadius,
             moveRangeExtra, moveRange, spellCastRange, upgradableSign, shieldFront, shieldBack, shieldFront_right,
             shieldBack_right, summonWheel, summonWheelSettings, levelUpWheel, levelUpWheelGlow, levelUpWheelRune,
             summonCard, summonEffect, summonGround, encounterPointIndex, summonerIsEngaged, _mana, _totalMana, _exp,
             Disable)
};
