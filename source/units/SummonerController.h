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

/// The hero of a battle. She walks along the stage's path, stops where a fight begins, and goes on when it is over.
/// Units walk in the slots of a wheel round her; she calls them, pays for them, and has skills of her own. When she
/// reaches the end the battle is won, when she falls it is lost.
///
/// There is one in a battle, so nearly everything is static: without a battle there is nothing to do or to find.
class SummonerController final : public PlayerController {
public:
    using PathPoints = std::vector<std::shared_ptr<PathPoint>>;
    using StayCondition = PathPoint::StayInBattleCondition;
    using Slots = std::vector<std::unique_ptr<SummonSlot>>;

    inline static Ref<SummonerController> summoner;
    static SummonerController* Get() { return summoner; }

    // ---- what the template says
    float _battlePointRange = 0;                    // how far places to stand reach; 0: as far as she sees
    float enterIdleTime = 1.5f;                     // she walks, but archers do not choose those far away yet
    float exitIdleTime = 1;                         // without an enemy before she goes on
    float moveRangeRadius = 0, moveRangeExtra = 0;  // where units can be sent; the rest is for fingers that slip
    Ref<::Sprite> moveRange, spellCastRange;
    Ref<::Sprite> upgradableSign;
    Ref<AnimatedSprite> shieldFront, shieldBack, shieldFront_right, shieldBack_right;
    Ref<Object> summonWheel;
    std::vector<SummonWheelSettings> summonWheelSettings;  // the first that is to be used
    Ref<Object> levelUpWheel;
    Ref<::Sprite> levelUpWheelGlow, levelUpWheelRune;
    Ref<AnimatedSprite> summonCard, summonEffect, summonGround;

    // ---- set-up, in this order
    static void AssignPathPoints(const PathPoints& points);
    static void SetOriginalHealth(int health);
    static void SetOriginalMana(int mana);
    static void AllowMove();
    static float battlePointRange();

    // ---- her way (SummonerController.Path.cpp)
    static std::shared_ptr<PathPoint> StartPoint();
    /// Where she goes now.
    static std::shared_ptr<PathPoint> CurPathPoint();
    static int CurPathPointIndex();
    static std::shared_ptr<PathPoint> GetEncounterPointNext() { return CurPathPoint(); }
    static std::shared_ptr<PathPoint> GetEncounterPointPrev();
    /// She goes on, and units cannot be sent any more.
    inline static Event<> onSetOff;
    /// False while she is busy with something that she does standing.
    static bool CanMoveForced();

    // ---- how long she stays to fight (SummonerController.Path.cpp)
    static void StayInBattle(const StayCondition& condition);
    /// Something has happened that may let her go: a trigger, or the end of a group.
    static void CheckCanStayInBattle(StayCondition::Mode mode, const std::string& trigger = {});
    static bool canStayInBattle();

    // ---- fights
    static bool IsEngaged();
    static bool CanEngage() { return canStayInBattle() || EnemyIsNear_Vision(); }
    /// Above 0 just after she has begun to walk.
    static float EnterIdleTimer();
    static bool EnemyIsNear(float mainRadius, bool checkTrapAndTower);
    static bool EnemyIsNear_Move() { return EnemyIsNear(MoveRangeRadius(), false); }
    static bool EnemyIsNear_Vision();
    static ObstacleController* ActiveObstacle();
    static void ActiveObstacle(ObstacleController* obstacle);
    static bool TargetIsAtObstacleDirection(vec3 position);
    static EnemyController* CurrentBoss();
    static void CurrentBoss(EnemyController* boss);
    /// One who strikes her: a shield flashes on that side.
    static void DamageShield(const Object* attacker);

    // ---- ranges round her, ellipses on the ground (SummonerController.Ranges.cpp)
    static constexpr float maxViewRange = 150;
    static float MoveRangeRadius();
    static float MoveRangeExtra();
    static bool InMoveRange(vec3 position, float multiplier = 1);
    static bool InMoveRangeExtra(vec3 position);
    static bool InVisionRange(vec3 position, float multiplier = 1);
    static bool InMaxViewRange(vec3 position);
    /// The camera shows her.
    static bool IsCameraFocused();
    /// Of the ring that shows where units can go: in a fight, and while one of them waits for orders.
    static constexpr float RANGE_ALPHA = 0.2f, RANGE_ALPHA_FOR_ORDERS = 0.7f;
    static void ShowMoveRange(float alpha);
    static void ShowMoveRange(float alpha, float scale);
    static void FlashMoveRange();

    // ---- mana, experience and levels (SummonerController.Levels.cpp)
    static int Mana();
    static void Mana(int mana);
    /// All that she has had in this battle.
    static int TotalMana();
    inline static Event<int> onManaChanged;
    /// What she can pay, and whom she has room for. More: a closed book is worth a look. LessForNow: there will be more
    /// to buy in a moment.
    NESTED_ENUM(Means, More, Less, LessForNow)
    inline static Event<Means> onMeansChanged;
    static void IncrementMana(int amount);
    static void DecrementMana(int amount, bool autoCloseSpellBook = true);
    static int EXP();
    static void EXP(int points);
    inline static Event<> onExpChanged;
    static int Level();
    static void Level(int level);
    static bool CanUpgrade();
    static bool IsLevellingUp();
    /// Buys the next level, which brings a slot.
    static void LevelUp_Summoner();
    static void ShowUpgradableSign(bool isShow, bool isTween);
    static void ShowGlowAndRune(bool isShow, bool isTween);

    // ---- the wheel and its slots (SummonerController.Wheel.cpp)
    /// Run when the wheel has opened.
    using WheelShow = void (SummonerController::*)();
    static const Slots& GetSummonSlots();
    static bool HaveSlotsToSummon();
    static void AddNewSummonSlot(int amount);
    /// What a finger can touch of them.
    static void SetupSummonSlotsTapBoxes();
    /// The first slot trails behind her.
    static void RotateSummonWheel();
    /// Alpha 0 closes it.
    static void ShowSummonWheel(float alpha, WheelShow then = nullptr);
    static void ShowSummonUnitComps(bool isShow);
    static bool SummonWheelIsOpen();
    static int SummonWheelSO();
    /// Opens the wheel for a summon, or closes it.
    static void CanSummon(bool canSummon);
    /// Shows where the chosen unit could go.
    static bool CanReposition();
    static void CanReposition(bool canReposition);
    void ShowSummonableSlot();
    void ShowReposPoints();

    // ---- summons (SummonerController.Summoning.cpp)
    static void SummonUnit(PlayerController* unit);
    static bool IsSummoning();
    /// To another slot; who stands there comes to its own.
    static void ReposUnit(PlayerController* unit, SummonSlot* slot);
    /// What she shows on the ground for somebody, while he gains a level.
    void ShowSummonEffects(vec3 position, int sortingOrder);
    void HideSummonEffects();
    /// Kinds of units that were summoned, in their order.
    static const std::vector<UnitCategory>& SummonedCategory();
    static void AddSummonedCategory(UnitCategory category);

    // ---- her own skills (SummonerController.Skills.cpp)
    /// None if she has no such skill.
    static Skill* GetSkillByType(Skill::Type type);
    /// It is ready, and there is enough mana for it.
    static bool CanUseSkill(Skill::Type type);
    static Skill::Type CurrentActiveSkill();
    /// Chooses one that is ready and that she can pay. The same again drops it.
    static void CurrentActiveSkill(Skill::Type type);
    static bool IsSelectingTargetForSkill();
    static void SetupActiveSkill(vec3 hitPoint);
    static void UnsetActiveSkill();
    static void SetTargetForSkill(vec3 position);
    static void DeselectCurrentSkill();
    inline static Event<Skill::Type> onSkillUsed;

    // ---- care for her followers (SummonerController.Crowd.cpp)
    /// The one from whom the others keep away while all wait.
    static PlayerController* PivotUnit();
    static void PivotUnit(PlayerController* unit);

    // ---- the end (SummonerController.End.cpp)
    /// For developers.
    static void InstantWin();

    // ---- steps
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
    struct StateSteps {
        void (SummonerController::*begin)() = nullptr;
        void (SummonerController::*step)() = nullptr;
    };
    static const StateSteps& StepsOf(State state);
    void BeginNone();
    void BeginIdle();
    void BeginWalk();
    void State_None();
    void RunIdle();
    void RunWalk();
    void Animate();
    void TurnRune();
    void MeetObstacle();
    void FollowSkillRange();

    // ---- her way
    std::shared_ptr<PathPoint> PointAt(int index) const;
    void Walk();
    static bool SkipMove();
    void ChangeEncounterPoint();
    void GoTo(int index);
    void TeleportToPoint(const std::string& name);
    Sequence Teleport(std::string name, float delay);

    // ---- fights
    void CheckExitIdle();
    void FindEnemyToHandle();
    void LeaveTowers();
    void EndStay();
    void CheckStayTime();
    void CheckStaySpawns();
    void CheckStayTrigger(const std::string& trigger);
    void PrepareMoveRange();
    void FadeMoveRange(float from, float to, TweenOptions options = {});
    std::array<AnimatedSprite*, 4> Shields() const;
    void OnShieldCompleted(AnimatedSprite* shield, const Clip* clip);
    void HideShields();

    // ---- the wheel
    const SummonWheelSettings& ActiveWheelSettings() const;
    void CalculateSummonSlotPositions();
    void FadeSummonWheel(float alpha, WheelShow then);
    void ShowSummonSlotsSprites(bool isShow, bool forChosenUnit, bool fade, const std::string& clip);
    void KeepHintsOnSlots();
    Sequence Summon(Ref<PlayerController> unit);
    std::pair<float, float> PlaySummonEffects(vec3 position);
    static float ShowClip(AnimatedSprite* sprite, const std::string& clip);
    Sequence Repos(Ref<PlayerController> unit, Ref<SummonSlot> slot);
    static float ShowLightBall(AnimatedSprite* hint, vec3 position, const PlayerController* unit);
    Sequence LevelUpShow();

    // ---- skills
    void CheckSkillStatus();

    // ---- followers
    void CrowdControl();
    bool ChoosePivot(const std::vector<PlayerController*>& crowd);
    void Spread(const std::vector<PlayerController*>& crowd);
    void GhostControl();
    Sequence ReviveGhostUnits();
    struct ArrowPointer {
        Ref<Object> pointer;
        Ref<AnimatedSprite> sprite;
        Ref<EnemyController> target;
    };
    void PointAtWaitingCaptains();
    void MakeArrowPointers();
    void ArrowPointAtTarget(EnemyController* enemy);
    static void FadeArrow(const ArrowPointer& arrow, float from, float to);
    void CheckArrowPointers();
    void DisableArrowPointers();

    // ---- the end
    Sequence GameEnds();
    void CountWin();
    void OnSaving(SaveSlot&, bool) { CountWin(); }
    Sequence Defeated();

    PathPoints encounterPoints;
    int encounterPointIndex = 0;
    float modSpeed = 0;  // from the last path point
    Flag isTeleporting;

    std::optional<StayCondition> stay;  // none: she may go on
    float stayInBattleTimer = 0;
    std::vector<std::string> stayInBattleTriggers;  // that have fired

    bool summonerIsEngaged = false;
    float _enterIdleTimer = 0, exitIdleTimer = 0;
    float stateTimer = 0;
    bool revivedGhostUnit = false;  // on this part of the way
    Flag isRevivingGhostUnit;
    Ref<ObstacleController> _activeObstacle;
    Ref<EnemyController> _currentBoss;

    int _mana = 0, _totalMana = 0, _exp = 0;

    Slots summonSlots;
    std::vector<Ref<AnimatedSprite>> summonSlotSprites;
    Ref<AnimatedSprite> _summonWheelSprite;
    vec3 summonWheelSize{1};
    float summonWheelTargetAlpha = 0;
    bool canDisplayReposPoints = false;  // the wheel is open for that
    Flag _isSummoning, isReposingUnits;
    Ref<AnimatedSprite> trail;  // from slot to slot
    Running summoning;
    Ref<PlayerController> unitToArrive;  // its summon has been paid
    std::vector<UnitCategory> _summonedCategory;
    vec3 oriMoveRangeScale{0};
    int moveRangeAlphaTween = Tween::NONE, moveRangeScaleTween = Tween::NONE;

    Ref<PlayerController> _pivotUnit;
    std::vector<Ref<BattlePoint>> standByPoints;  // round the pivot
    float closeCheckTimer = 0;
    std::array<ArrowPointer, 6> _arrowPointers;
    Running victory;
    bool winIsToCount = false, isDefeated = false;

    DESCRIBE(SummonerController, (PlayerController), _battlePointRange, enterIdleTime, exitIdleTime, moveRangeRadius,
             moveRangeExtra, moveRange, spellCastRange, upgradableSign, shieldFront, shieldBack, shieldFront_right,
             shieldBack_right, summonWheel, summonWheelSettings, levelUpWheel, levelUpWheelGlow, levelUpWheelRune,
             summonCard, summonEffect, summonGround, encounterPointIndex, summonerIsEngaged, _mana, _totalMana, _exp,
             Disable)
};
