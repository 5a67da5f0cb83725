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
constexpr float RUNE_DEGREES_A_SECOND = 20;
/// After this time without a state and without a running sequence, she is assumed to be stuck.
constexpr float LOST_AFTER_SECONDS = 5;
constexpr float UNDER_EVERYTHING = -5;
}  // namespace

// ---- life cycle

void SummonerController::OnCreated() {
    PlayerController::OnCreated();
    summoner = this;
    SaveDataController::onSaving.Add(this, &SummonerController::OnSaving);
    const auto find = [this](Ref<AnimatedSprite>& sprite, const char* name) {
        const Object* child = sprite ? nullptr : object->Child(name);
        if (child) sprite = child->Get<AnimatedSprite>();
    };
    find(summonCard, "Summon Card");
    find(summonEffect, "Summon Effect Sprite");
    find(summonGround, "Summon Ground Sprite");
    find(trail, "Hit Effect");
    if (const Object* hints = object->Child("Summon Slot Sprites"))
        for (AnimatedSprite* hint : hints->AllBelow<AnimatedSprite>(Inactive::Include))
            summonSlotSprites.push_back(hint);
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
    for (AnimatedSprite* hint : summonSlotSprites) Helper::SetActive(hint, false);
    for (AnimatedSprite* show : {summonCard.Get(), summonEffect.Get(), summonGround.Get()})
        Helper::SetActive(show, false);
    HideShields();
    ShowGlowAndRune(false, false);
}

void SummonerController::Setup() {
    PlayerController::Setup();
    EndStay();
    CurrentState(State::WalkWithSummoner);
}

void SummonerController::OnEnabled() {
    if (!GameController::GameLoaded()) return;
    PlayerController::OnEnabled();
    Helper::SetActive(spellCastRange, false);
    PrepareMoveRange();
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

/// Does not call the base class, which would reset her life. She has only one.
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

void SummonerController::CheckSpritesSortingOrder() {
    PlayerController::CheckSpritesSortingOrder();
    Helper::SetInheritSortingOrder(summonCard, 3);
    for (::Sprite* over : {shieldFront.Get(), shieldFront_right.Get(), summonEffect.Get()})
        Helper::SetInheritSortingOrder(over, 1);
    Helper::SetInheritSortingOrder(upgradableSign, 1);
    for (::Sprite* behind : {shieldBack.Get(), shieldBack_right.Get()}) Helper::SetInheritSortingOrder(behind, -1);
    Helper::SetInitialSortingOrder(levelUpWheelGlow, 36);
    Helper::SetInitialSortingOrder(levelUpWheelRune, 35);
    for (AnimatedSprite* hint : summonSlotSprites) Helper::SetInitialSortingOrder(hint, 34);
    Helper::SetInitialSortingOrder(_summonWheelSprite, 33);
    Helper::SetInitialSortingOrder(summonGround, 32);
    Helper::SetInitialSortingOrder(moveRange, 29);
    if (moveRange) Helper::reposLocalY(moveRange->object, UNDER_EVERYTHING);
}

// ---- in every frame

void SummonerController::OnFrame() {
    Animate();
    if (GameController::GameIsPaused() || GameController::HasEnded() || GameController::SkipCharAction()) return;

    if (!IsWalkingWithSummoner()) _enterIdleTimer = std::max(_enterIdleTimer - Time::Delta(), 0.0f);
    CheckStayTime();
    if (const auto step = StepsOf(CurrentState()).step) (this->*step)();
    KeepHintsOnSlots();
    CheckHandlingEnemies();
    CheckSkillStatus();
    CheckStatusAilment();
    CheckHealth();
    CheckIsMoving();
    MatchWalkClipToSpeed();
    if (GameController::GameStarted() && IsWalkingWithSummoner() && moveToPointGo) Face(moveToPointGo->Position());
    TurnRune();
    MeetObstacle();
    FollowSkillRange();
}

void SummonerController::Animate() {
    if (GameController::AfterState(GameController::State::Start)) return;
    if (!figure || _isSummoning || isRevivingGhostUnit) return;
    const auto play = [this](std::string_view clip, std::string_view otherwise) {
        Helper::PlayOnce(figure, figure->HasClip(clip) ? clip : otherwise);
    };
    const bool canGo = CanMove() && CanMoveWithAilment();
    if (!canGo && figure->IsPlaying(STR_SUMMON)) return;  // she is showing a unit's new level, maybe during a fight
    switch (CurrentState()) {
        case State::None:
            if (IsBattling() && !life.engaging) play(battleIdleAnim, STR_IDLE);
            break;
        case State::WalkWithSummoner:
            if (GameController::SkipCharAction()) {
                if (figure->IsPlaying("Walk")) figure->Stop();
                break;
            }
            ShowSteadily(canGo ? "Walk" : STR_IDLE);
            break;
        default:
            if (life.isSwordPlaying) break;
            canGo ? play(battleWalkAnim, "Walk") : play(battleIdleAnim, STR_IDLE);
            break;
    }
}

void SummonerController::TurnRune() {
    if (!upgradableSign || !levelUpWheel || !Helper::IsActive(upgradableSign)) return;
    const float degrees = levelUpWheel->LocalEulerAngles().y + RUNE_DEGREES_A_SECOND * Time::Delta();
    levelUpWheel->LocalEulerAngles({0, degrees, 0});
}

/// When she has reached the place where she fights an obstacle, the obstacle occupies the places that it covers.
void SummonerController::MeetObstacle() {
    if (!_activeObstacle || _activeObstacle->IsActivated()) return;
    const BattlePoint* hers = GameController::GetBattlePoint(0);
    if (hers && Helper::yZeroed(hers->globalPos) == Helper::yZeroed(object->Position()))
        _activeObstacle->OccupySummonerBattlePoints();
}

void SummonerController::FollowSkillRange() {
    const Skill* skill = GetSkillByType(CurrentActiveSkill());
    if (skill && skill->spellCastRadius > 0)
        RangeLine()->DrawEllipse(skill->spellCastRadius);
    else
        RangeLine()->CloseLine();
}

// ---- states

const SummonerController::StateSteps& SummonerController::StepsOf(State state) {
    using Me = SummonerController;
    static const StateSteps STEPS[] = {
        {&Me::BeginNone, &Me::State_None},  // None
        {&Me::BeginWalk, &Me::RunWalk},     // WalkWithSummoner
        {&Me::BeginIdle, &Me::RunIdle},     // Idle
    };
    static const StateSteps NOTHING;
    const auto index = static_cast<std::size_t>(state);
    return index < std::size(STEPS) ? STEPS[index] : NOTHING;
}

void SummonerController::CurrentState(State state) {
    if (life.state == state) return;
    stateTimer = 0;
    life.state = state;
    if (const auto begin = StepsOf(state).begin) (this->*begin)();
}

/// A sequence is running that will set the next state.
void SummonerController::BeginNone() { PivotUnit(nullptr); }

void SummonerController::State_None() {
    if (IsBattling()) {
        CheckExitIdle();
        GhostControl();
        PointAtWaitingCaptains();
        return;
    }
    stateTimer += Time::Delta();
    const bool isBusy = life.isSwordPlaying || _isSummoning || life.isLevelUp;
    if (stateTimer < LOST_AFTER_SECONDS || isBusy || !ghostFollowers.Empty() || !FollowersAreWalkingWithSummoner())
        return;
    Log::Error(
        "Rare bug occured, not supposed to stay NONE for more than 5 seconds when not battling or doing other "
        "Coroutines");
    CurrentState(State::WalkWithSummoner);
}

/// She has stopped, and the characters take places around her.
void SummonerController::BeginIdle() {
    PivotUnit(nullptr);
    summonerIsEngaged = true;
    GameController::CalculateBattlePoints_Global();
    SurroundPoints(GameController::GetSurroundBattlePoints_Summoner());
    CurBattlePoint(GameController::GetBattlePoint(0));
    StopBattleSequence();
    EndPointController::OnJor(false);
    if (GameController::ClassToSummon() != NO_CLASS) CanSummon(true);
}

void SummonerController::RunIdle() {
    revivedGhostUnit = false;
    CheckExitIdle();
    if (CurrentState() != State::Idle) return;

    StopBattleSequence();
    if (!CurTarget()) CurTarget(moveToPointGo);
    CrowdControl();
    PointAtWaitingCaptains();
    FindEnemyToHandle();

    if (const EnemyController* enemy = GetNearestEnemy(HandledEnemies())) {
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

void SummonerController::FindEnemyToHandle() {
    if (!HaveSpaceToAttack()) return;
    EnemyController* enemy = GetNearestEnemy(EnemyController::GetActiveEnemies(object->Position(), visionRadius));
    if (!enemy) enemy = FindEnemyAlgorithm_Sub();
    if (enemy && enemy->IsAttackable()) AddToHandlingEnemies(enemy);
}

void SummonerController::BeginWalk() {
    summonerIsEngaged = false;
    ClearSurroundPoints();
    LeaveTowers();
    _enterIdleTimer = enterIdleTime;
    EndPointController::OnJor(true);
    DisableArrowPointers();
    onSetOff();
    if (GameController::ClassToSummon() != NO_CLASS) CanSummon(true);
}

/// Makes followers stop fighting towers when she walks on, except those that can attack while they walk.
void SummonerController::LeaveTowers() {
    for (PlayerController* follower : enabledFollowers.All()) {
        const EnemyController* enemy = follower->CurEnemy();
        if (!follower->IsBattling() || !enemy || !enemy->IsTowering() || follower->MobileAttack()) continue;
        follower->CurTarget(nullptr);
        follower->ClearHandlingEnemies();
    }
}

void SummonerController::RunWalk() {
    Walk();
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
    ShowMoveRange(RANGE_ALPHA, MoveRangeRadius() / moveRangeRadius);
}

/// Makes her walk on when there has been no enemy for a while.
void SummonerController::CheckExitIdle() {
    const bool isNear = EnemyIsNear_Vision();
    if (isNear) exitIdleTimer = exitIdleTime;
    if (isNear || canStayInBattle()) return;
    exitIdleTimer -= Time::Delta();
    if (exitIdleTimer > 0) return CurrentState(State::Idle);

    exitIdleTimer = 0;
    StopBattleSequence();
    if (!life.isSwordPlaying) Start(SwordPlay(keepWeaponAnim, State::WalkWithSummoner));
    ShowMoveRange(0, 0);
}
