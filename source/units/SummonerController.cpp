#include "units/SummonerController.h"

#include <algorithm>

#include "battlefield/EndPointController.h"
#include "battlefield/GameController.h"
#include "battlefield/Intent.h"
#include "battlefield/RangeLineController.h"
#include "core/Helper.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "persistence/SaveDataController.h"
#include "things/ObstacleController.h"

DESCRIBED_BEHAVIOUR(SummonerController);

namespace {
constexpr float LEVEL_UP_WHEEL_DEGREES_PER_SECOND = 20;
/// After this time in the state None without a running sequence, the summoner is assumed to be stuck.
constexpr float STUCK_AFTER_SECONDS = 5;
constexpr float MOVE_RANGE_LOCAL_Y = -5;  // below all other sprites
}  // namespace

// ---- life cycle

void SummonerController::OnCreated() {
    PlayerController::OnCreated();
    summoner = this;
    SaveDataController::onSaving.Add(this, &SummonerController::OnSaving);
    const auto findIfMissing = [this](Ref<AnimatedSprite>& sprite, const char* name) {
        const Object* child = sprite ? nullptr : object->Child(name);
        if (child) sprite = child->Get<AnimatedSprite>();
    };
    findIfMissing(summonCard, "Summon Card");
    findIfMissing(summonEffect, "Summon Effect Sprite");
    findIfMissing(summonGround, "Summon Ground Sprite");
    findIfMissing(swapTrail, "Hit Effect");
    if (const Object* slotHints = object->Child("Summon Slot Sprites"))
        for (AnimatedSprite* slotHint : slotHints->AllBelow<AnimatedSprite>(Inactive::Include))
            summonSlotSprites.push_back(slotHint);
    if (const Object* wheel = summonWheel ? summonWheel->Child("Sprite") : nullptr) {
        _summonWheelSprite = wheel->Get<AnimatedSprite>();
        _summonWheelSprite->Alpha(0);
    }
    for (AnimatedSprite* shield : Shields())
        if (shield) shield->onCompleted.Add(this, &SummonerController::OnShieldCompleted);
}

void SummonerController::OnStarted() {
    PlayerController::OnStarted();
    if (summonWheel) {
        Helper::reposY(summonWheel, 0);
        CalculateSummonSlotPositions();
    }
    for (AnimatedSprite* slotHint : summonSlotSprites) Helper::SetActive(slotHint, false);
    for (AnimatedSprite* effect : {summonCard.Get(), summonEffect.Get(), summonGround.Get()})
        Helper::SetActive(effect, false);
    HideShields();
    ShowGlowAndRune(false, /*isAnimated=*/false);
}

void SummonerController::Setup() {
    PlayerController::Setup();
    EndStay();
    CurrentState(State::WalkWithSummoner);
}

/// Places the summoner at the start of her path. Does nothing while the battle is still loading.
void SummonerController::OnEnabled() {
    if (!GameController::GameLoaded()) return;
    PlayerController::OnEnabled();
    Helper::SetActive(spellCastRange, false);
    SetUpMoveRangeRing();
    if (const auto start = StartPoint()) object->Position(start->position);
    CanMove(false);
    CurrentState(State::None);
    SetFacingScale(1);
    GameController::AddCharacter(object);
}

void SummonerController::Disable() {
    Setup();
    Enabled(false);
}

/// Does not call the base class, which would reset the summoner for another life. She has only one.
void SummonerController::OnDisabled() {
    CancelCalls();
    if (moveRange) {
        Tween::CancelAll(moveRange->object);
        moveRange->Alpha(0);
        moveRange->Scale(vec3(0));
        Helper::SetActive(moveRange, false);
    }
    Helper::SetActive(upgradableSign, false);
    GameController::RemoveCharacter(object);
    DeselectCurrentSkill();
}

/// Sets the drawing order of the summoner's sprites.
void SummonerController::CheckSpritesSortingOrder() {
    PlayerController::CheckSpritesSortingOrder();
    Helper::SetInheritSortingOrder(summonCard, 3);
    for (::Sprite* spriteInFront : {shieldFront.Get(), shieldFront_right.Get(), summonEffect.Get()})
        Helper::SetInheritSortingOrder(spriteInFront, 1);
    Helper::SetInheritSortingOrder(upgradableSign, 1);
    for (::Sprite* spriteBehind : {shieldBack.Get(), shieldBack_right.Get()})
        Helper::SetInheritSortingOrder(spriteBehind, -1);
    Helper::SetInitialSortingOrder(levelUpWheelGlow, 36);
    Helper::SetInitialSortingOrder(levelUpWheelRune, 35);
    for (AnimatedSprite* slotHint : summonSlotSprites) Helper::SetInitialSortingOrder(slotHint, 34);
    Helper::SetInitialSortingOrder(_summonWheelSprite, 33);
    Helper::SetInitialSortingOrder(summonGround, 32);
    Helper::SetInitialSortingOrder(moveRange, 29);
    if (moveRange) Helper::reposLocalY(moveRange->object, MOVE_RANGE_LOCAL_Y);
}

// ---- in every frame

void SummonerController::OnFrame() {
    PlayStateClip();
    if (GameController::GameIsPaused() || GameController::HasEnded() || GameController::SkipCharAction()) return;

    if (!IsWalkingWithSummoner()) _enterIdleTimer = std::max(_enterIdleTimer - Time::Delta(), 0.0f);
    UpdateStayTimer();
    if (const auto updateState = FunctionsOf(CurrentState()).update) (this->*updateState)();
    MoveHintsWithSlots();
    CheckHandlingEnemies();
    CheckSkillStatus();
    CheckStatusAilment();
    CheckHealth();
    CheckIsMoving();
    MatchWalkClipToSpeed();
    if (GameController::GameStarted() && IsWalkingWithSummoner() && moveToPointGo) Face(moveToPointGo->Position());
    RotateLevelUpWheel();
    ActivateObstacleOnArrival();
    UpdateSkillRangeLine();
}

/// Plays the clip that fits the summoner's state.
void SummonerController::PlayStateClip() {
    if (GameController::AfterState(GameController::State::Start)) return;  // the battle is over
    if (!figure || _isSummoning || isRevivingGhostUnit) return;
    const auto playClip = [this](std::string_view clip, std::string_view fallback) {
        Helper::PlayOnce(figure, figure->HasClip(clip) ? clip : fallback);
    };
    const bool canWalk = CanMove() && CanMoveWithAilment();
    if (!canWalk && figure->IsPlaying(STR_SUMMON)) return;  // she is showing a unit's new level, maybe during a fight
    switch (CurrentState()) {
        case State::None:
            if (IsBattling() && !life.engaging) playClip(battleIdleAnim, STR_IDLE);
            break;
        case State::WalkWithSummoner:
            if (GameController::SkipCharAction()) {
                if (figure->IsPlaying("Walk")) figure->Stop();
                break;
            }
            PlayClipWithoutFlicker(canWalk ? "Walk" : STR_IDLE);
            break;
        default:
            if (life.isSwordPlaying) break;
            canWalk ? playClip(battleWalkAnim, "Walk") : playClip(battleIdleAnim, STR_IDLE);
            break;
    }
}

void SummonerController::RotateLevelUpWheel() {
    if (!upgradableSign || !levelUpWheel || !Helper::IsActive(upgradableSign)) return;
    const float degrees = levelUpWheel->LocalEulerAngles().y + LEVEL_UP_WHEEL_DEGREES_PER_SECOND * Time::Delta();
    levelUpWheel->LocalEulerAngles({0, degrees, 0});
}

/// Activates the obstacle when the summoner has reached the place where she fights it. From then on, units can attack
/// the obstacle, and no character can stand at the places that it covers.
void SummonerController::ActivateObstacleOnArrival() {
    if (!_activeObstacle || _activeObstacle->IsActivated()) return;
    const BattlePoint* summonersPoint = GameController::GetBattlePoint(0);
    if (summonersPoint && Helper::yZeroed(summonersPoint->globalPos) == Helper::yZeroed(object->Position()))
        _activeObstacle->OccupySummonerBattlePoints();
}

/// Shows how far the summoner can cast the selected skill.
void SummonerController::UpdateSkillRangeLine() {
    const Skill* skill = GetSkillByType(CurrentActiveSkill());
    if (skill && skill->spellCastRadius > 0)
        RangeLine()->DrawEllipse(skill->spellCastRadius);
    else
        RangeLine()->CloseLine();
}

// ---- states

/// Returns the functions of a state, which run when the state begins and in each frame.
const SummonerController::StateFunctions& SummonerController::FunctionsOf(State state) {
    using Me = SummonerController;
    static const StateFunctions STATE_FUNCTIONS[] = {
        {&Me::BeginNone, &Me::State_None},  // None
        {&Me::BeginWalk, &Me::UpdateWalk},  // WalkWithSummoner
        {&Me::BeginIdle, &Me::UpdateIdle},  // Idle
    };
    static const StateFunctions NO_FUNCTIONS;
    const auto index = static_cast<std::size_t>(state);
    return index < std::size(STATE_FUNCTIONS) ? STATE_FUNCTIONS[index] : NO_FUNCTIONS;
}

void SummonerController::CurrentState(State state) {
    if (life.state == state) return;
    stateTimer = 0;
    life.state = state;
    if (const auto beginState = FunctionsOf(state).onBegin) (this->*beginState)();
}

/// A sequence is running that will set the next state.
void SummonerController::BeginNone() { PivotUnit(nullptr); }

/// Called in each frame while a sequence is running that will set the summoner's next state. If there is no such
/// sequence for some seconds, she is stuck, and this function makes her walk on.
void SummonerController::State_None() {
    if (IsBattling()) {
        WalkOnIfNoEnemyIsNear();
        GhostControl();
        PointAtWaitingCaptains();
        return;
    }
    stateTimer += Time::Delta();
    const bool isBusy = life.isSwordPlaying || _isSummoning || life.isLevelUp;
    if (stateTimer < STUCK_AFTER_SECONDS || isBusy || !ghostFollowers.Empty() || !FollowersAreWalkingWithSummoner())
        return;
    Log::Error(
        "Rare bug occured, not supposed to stay NONE for more than 5 seconds when not battling or doing other "
        "Coroutines");
    CurrentState(State::WalkWithSummoner);
}

/// The summoner has stopped to fight, and the characters take places around her.
void SummonerController::BeginIdle() {
    PivotUnit(nullptr);
    summonerIsEngaged = true;
    GameController::CalculateBattlePoints_Global();
    SurroundPoints(GameController::GetSurroundBattlePoints_Summoner());
    CurBattlePoint(GameController::GetBattlePoint(0));  // the place in the middle
    StopBattleSequence();
    EndPointController::OnJor(/*summonerWalks=*/false);
    if (GameController::ClassToSummon() != NO_CLASS)
        CanSummon(/*openWheel=*/true);  // the player is holding a unit's card
}

/// Called in each frame while the summoner has stopped to fight. She attacks enemies in her range, then the obstacle in
/// her way.
void SummonerController::UpdateIdle() {
    revivedGhostUnit = false;
    WalkOnIfNoEnemyIsNear();
    if (CurrentState() != State::Idle) return;

    StopBattleSequence();
    if (!CurTarget()) CurTarget(moveToPointGo);
    CrowdControl();
    PointAtWaitingCaptains();
    TakeOnNearestEnemy();

    if (const EnemyController* enemy = GetNearestEnemy(HandlingEnemyList())) {
        CurTarget(enemy->object);
        if (EnemyIsInRange(enemy, ActiveAttackRadius()) && CanBattle()) {
            CurrentState(State::None);
            return StartBattleSequence();
        }
    }
    State_Any_Wander();
    // Only while she stays. Otherwise she would start the same attack again every other frame.
    if (CanEngage() && _activeObstacle && _activeObstacle->HasToBeBroken()) StartBattleObstacleSequence();
}

void SummonerController::TakeOnNearestEnemy() {
    if (!HaveSpaceToAttack()) return;
    EnemyController* enemy = GetNearestEnemy(EnemyController::GetActiveEnemies(object->Position(), visionRadius));
    if (!enemy) enemy = FindEnemyAlgorithm_Sub();
    if (enemy && enemy->IsAttackable()) AddToHandlingEnemies(enemy);
}

/// The summoner walks on after a fight.
void SummonerController::BeginWalk() {
    summonerIsEngaged = false;
    ClearSurroundPoints();
    StopFightingTowers();
    _enterIdleTimer = enterIdleTime;
    EndPointController::OnJor(/*summonerWalks=*/true);
    DisableArrowPointers();
    onWalkResumed();
    if (GameController::ClassToSummon() != NO_CLASS)
        CanSummon(/*openWheel=*/true);  // the player is holding a unit's card
}

/// Makes followers stop fighting towers when the summoner walks on, except those that can attack while they walk.
void SummonerController::StopFightingTowers() {
    for (PlayerController* follower : enabledFollowers.All()) {
        const EnemyController* enemy = follower->CurEnemy();
        if (!follower->IsBattling() || !enemy || !enemy->IsTowering() || follower->MobileAttack()) continue;
        follower->CurTarget(nullptr);
        follower->ClearHandlingEnemies();
    }
}

/// Called in each frame while the summoner walks. She stops to revive ghosts, and to fight when enemies are near.
void SummonerController::UpdateWalk() {
    WalkToPathPoint();
    if (!revivedGhostUnit && !ghostFollowers.Empty() && !_isSummoning && !isRevivingGhostUnit) {
        revivedGhostUnit = true;
        StopBattleSequence();
        Start(ReviveGhostUnits());
        return;
    }
    if (!canStayInBattle()) CurBattlePoint(nullptr);
    if (!CanEngage()) return;

    CanMove(false);
    if (!life.isSwordPlaying) Start(SwordPlay(raiseWeaponAnim, State::Idle));
    ShowMoveRange(MOVE_RANGE_ALPHA, MoveRangeRadius() / moveRangeRadius);
}

/// Called in each frame of a fight. Makes the summoner walk on when there has been no enemy for a while.
void SummonerController::WalkOnIfNoEnemyIsNear() {
    const bool enemyIsNear = EnemyIsNear_Vision();
    if (enemyIsNear) exitIdleTimer = exitIdleTime;
    if (enemyIsNear || canStayInBattle()) return;
    exitIdleTimer -= Time::Delta();
    if (exitIdleTimer > 0) return CurrentState(State::Idle);

    exitIdleTimer = 0;
    StopBattleSequence();
    if (!life.isSwordPlaying) Start(SwordPlay(lowerWeaponAnim, State::WalkWithSummoner));
    ShowMoveRange(0, 0);
}
