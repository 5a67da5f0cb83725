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
constexpr float MOVE_RANGE_LOCAL_Y = -5;
}  // namespace

// ---- life cycle

/// Finds the summoner's sprites. The template can assign some of them. The others are found by their names.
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
    findIfMissing(swapTrail, "Hit Effect");  // shows hits, and the trail between two units that change places
    if (const Object* slotMarks = object->Child("Summon Slot Sprites"))
        for (AnimatedSprite* slotMark : slotMarks->AllBelow<AnimatedSprite>(Inactive::Include))
            summonSlotSprites.push_back(slotMark);
    if (const Object* wheel = summonWheel ? summonWheel->Child("Sprite") : nullptr) {
        _summonWheelSprite = wheel->Get<AnimatedSprite>();
        _summonWheelSprite->Alpha(0);
    }
    for (AnimatedSprite* shield : Shields())
        if (shield) shield->onCompleted.Add(this, &SummonerController::OnShieldCompleted);
}

/// Places the slots on the wheel, and hides all sprites that are only shown for a moment.
void SummonerController::OnStarted() {
    PlayerController::OnStarted();
    if (summonWheel) {
        Helper::reposY(summonWheel, 0);  // on the ground
        CalculateSummonSlotPositions();
    }
    for (AnimatedSprite* slotMark : summonSlotSprites) Helper::SetActive(slotMark, false);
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
    CurrentState(State::None);  // until AllowMove lets her walk
    SetFacingScale(1);          // to the right
    GameController::AddCharacter(object);
}

void SummonerController::Disable() {
    Setup();
    Enabled(false);
}

/// Hides what is shown around the summoner. Does not call the base class, which resets units for their next summon.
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

/// Sets the drawing order of the summoner's sprites. Sprites with a higher order are drawn over those with a lower one.
void SummonerController::CheckSpritesSortingOrder() {
    PlayerController::CheckSpritesSortingOrder();
    // These orders are relative to the summoner's figure.
    Helper::SetInheritSortingOrder(summonCard, 3);
    for (::Sprite* spriteInFront : {shieldFront.Get(), shieldFront_right.Get(), summonEffect.Get()})
        Helper::SetInheritSortingOrder(spriteInFront, 1);
    Helper::SetInheritSortingOrder(upgradableSign, 1);
    for (::Sprite* spriteBehind : {shieldBack.Get(), shieldBack_right.Get()})
        Helper::SetInheritSortingOrder(spriteBehind, -1);
    // Sprites on the ground have fixed orders, which are lower than those of all figures.
    Helper::SetInitialSortingOrder(levelUpWheelGlow, 36);
    Helper::SetInitialSortingOrder(levelUpWheelRune, 35);
    for (AnimatedSprite* slotMark : summonSlotSprites) Helper::SetInitialSortingOrder(slotMark, 34);
    Helper::SetInitialSortingOrder(_summonWheelSprite, 33);
    Helper::SetInitialSortingOrder(summonGround, 32);
    Helper::SetInitialSortingOrder(moveRange, 29);
    // The ring lies low, so that other sprites with the same order are drawn over the ring.
    if (moveRange) Helper::reposLocalY(moveRange->object, MOVE_RANGE_LOCAL_Y);
}

// ---- in every frame

/// Called in each frame. Lets the summoner act according to her state, and updates her skills and timers.
void SummonerController::OnFrame() {
    PlayStateClip();
    if (GameController::GameIsPaused() || GameController::HasEnded()) return;
    if (GameController::SkipCharAction()) return;  // all characters stand still, for example during a level-up

    // This timer runs only while the summoner does not walk. Before the timer ends, ranged units ignore distant
    // enemies.
    const bool hasStopped = !IsWalkingWithSummoner();
    if (hasStopped) _enterIdleTimer = std::max(_enterIdleTimer - Time::Delta(), 0.0f);
    UpdateStayTimer();
    if (const auto updateState = FunctionsOf(CurrentState()).update) (this->*updateState)();
    MoveMarksWithSlots();    // each unit has a slot beside her; the marks on the slots move with her
    CheckHandlingEnemies();  // forgets the enemies that she cannot fight any more
    CheckSkillStatus();
    CheckStatusAilment();
    CheckHealth();
    CheckIsMoving();
    MatchWalkClipToSpeed();
    if (GameController::GameStarted() && IsWalkingWithSummoner() && moveToPointGo) Face(moveToPointGo->Position());
    RotateLevelUpWheel();
    ActivateObstacleOnArrival();  // units can attack the obstacle in her way as soon as she has reached it
    UpdateSkillRangeLine();       // shows how far she can cast the selected skill
}

/// Called in each frame. Plays the clip (animation) that fits the summoner's state: she walks, stands or is ready to
/// fight. Does nothing while she plays a clip that must not be interrupted, such as an attack.
void SummonerController::PlayStateClip() {
    const bool isBattleOver = GameController::AfterState(GameController::State::Start);
    const bool isCasting = _isSummoning || isRevivingGhostUnit;
    if (isBattleOver || !figure || isCasting) return;

    // She also casts when a unit gains a level. If she stands, this clip must end first.
    const bool canWalk = CanMove() && CanMoveWithAilment();
    const bool mustFinishCasting = !canWalk && figure->IsPlaying(STR_SUMMON);
    if (mustFinishCasting) return;

    const auto playClip = [this](std::string_view clip, std::string_view clipIfMissing) {
        Helper::PlayOnce(figure, figure->HasClip(clip) ? clip : clipIfMissing);
    };
    switch (CurrentState()) {
        case State::None: {
            // She is busy, for example with a fight.
            const bool isAttackClipRunning = life.engaging;
            const bool waitsForNextAttack = IsBattling() && !isAttackClipRunning;
            if (waitsForNextAttack) playClip(battleIdleAnim, STR_IDLE);
            break;
        }
        case State::WalkWithSummoner: {
            // She walks, or waits until she can walk on.
            const bool mustFreeze = GameController::SkipCharAction();  // for example while a unit gains a level
            if (!mustFreeze)
                PlayClipWithoutFlicker(canWalk ? "Walk" : STR_IDLE);
            else if (figure->IsPlaying("Walk"))
                figure->Stop();
            break;
        }
        default: {
            // She is ready to fight.
            const bool isDrawingWeapon = life.isSwordPlaying;  // or putting it away
            if (isDrawingWeapon) break;
            if (canWalk)
                playClip(battleWalkAnim, "Walk");
            else
                playClip(battleIdleAnim, STR_IDLE);
            break;
        }
    }
}

/// Turns the rune on the wheel while the sign for the summoner's next level is visible above her.
void SummonerController::RotateLevelUpWheel() {
    if (!upgradableSign || !levelUpWheel || !Helper::IsActive(upgradableSign)) return;
    const float degrees = levelUpWheel->LocalEulerAngles().y + LEVEL_UP_WHEEL_DEGREES_PER_SECOND * Time::Delta();
    levelUpWheel->LocalEulerAngles({0, degrees, 0});
}

/// Activates the obstacle in the summoner's way when she has stopped to fight near it. From then on, units can attack
/// the obstacle, and no character can stand at the places that it covers.
void SummonerController::ActivateObstacleOnArrival() {
    if (!_activeObstacle || _activeObstacle->IsActivated()) return;
    const BattlePoint* summonersPoint = GameController::GetBattlePoint(0);
    if (summonersPoint && Helper::yZeroed(summonersPoint->globalPos) == Helper::yZeroed(object->Position()))
        _activeObstacle->OccupySummonerBattlePoints();
}

/// Called in each frame. Shows how far the summoner can cast the selected skill, as an ellipse around her.
void SummonerController::UpdateSkillRangeLine() {
    const Skill* skill = GetSkillByType(CurrentActiveSkill());
    if (skill && skill->spellCastRadius > 0)
        RangeLine()->DrawEllipse(skill->spellCastRadius);
    else
        RangeLine()->CloseLine();
}

// ---- states

/// Returns the two functions of a state: the first runs when the state begins, the second in each frame. States that
/// are not in the table have none.
const SummonerController::StateFunctions& SummonerController::FunctionsOf(State state) {
    using Me = SummonerController;
    static const StateFunctions STATE_FUNCTIONS[] = {
        // In the order of State.
        {&Me::BeginNone, &Me::State_None},    // None: a sequence is running, such as an attack
        {&Me::BeginWalk, &Me::UpdateWalk},    // WalkWithSummoner: she walks on
        {&Me::BeginFight, &Me::UpdateFight},  // Idle: she has stopped to fight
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

/// Called when the summoner becomes busy, for example with an attack. Until now, waiting units may have spread out
/// around one of them, the pivot unit. Now there is no pivot unit any more.
void SummonerController::BeginNone() { PivotUnit(nullptr); }

/// Called in each frame while the summoner is busy, for example with an attack. Makes her walk on if she is stuck.
void SummonerController::State_None() {
    if (IsBattling()) {
        WalkOnIfNoEnemyIsNear();
        GhostControl();  // moves fallen units away from others
        PointAtWaitingCaptains();
        return;
    }

    stateTimer += Time::Delta();
    const bool isBusy = life.isSwordPlaying || _isSummoning || life.isLevelUp;
    const bool waitsForUnits = !ghostFollowers.Empty() || !FollowersAreWalkingWithSummoner();
    if (stateTimer < STUCK_AFTER_SECONDS || isBusy || waitsForUnits) return;
    Log::Error(
        "Rare bug occured, not supposed to stay NONE for more than 5 seconds when not battling or doing other "
        "Coroutines");
    CurrentState(State::WalkWithSummoner);
}

/// Called when the summoner has stopped to fight. Prepares the places where the fighters will stand.
void SummonerController::BeginFight() {
    PivotUnit(nullptr);  // no units have to spread out yet
    summonerIsEngaged = true;

    // Battle points are places for fighters. They now lie around the point where she has stopped.
    GameController::CalculateBattlePoints_Global();
    SurroundPoints(GameController::GetSurroundBattlePoints_Summoner());  // from there enemies can attack her
    CurBattlePoint(GameController::GetBattlePoint(0));                   // her own place, in the middle
    StopBattleSequence();
    EndPointController::OnJor(/*summonerWalks=*/false);  // hides the mark at the end of her path

    // While the player chooses where to summon a unit, a wheel around the summoner is shown. During her walk, the wheel
    // marks the free places. In a fight, the unit can appear anywhere near her, so the wheel is now shown without
    // marks.
    const bool isPlayerSummoning = GameController::ClassToSummon() != NO_CLASS;
    if (isPlayerSummoning) ShowWheelForSummon(/*isShown=*/true);
}

/// Called in each frame while the summoner has stopped to fight, but attacks nobody yet. Lets her attack the nearest
/// enemy if she can reach it. Otherwise she attacks the obstacle in her way, if there is one.
void SummonerController::UpdateFight() {
    revivedGhostUnit = false;  // on her next walk she can revive fallen units again
    WalkOnIfNoEnemyIsNear();
    const bool hasStoppedFighting = CurrentState() != State::Idle;
    if (hasStoppedFighting) return;

    StopBattleSequence();                        // her last attack may still be running
    if (!CurTarget()) CurTarget(moveToPointGo);  // the next point of her path

    CrowdControl();            // spreads out units that stand too close together
    PointAtWaitingCaptains();  // shows arrows that point to enemy groups out of sight

    TakeOnNearestEnemy();  // adds an enemy to HandlingEnemyList, the enemies that she fights
    if (const EnemyController* enemy = GetNearestEnemy(HandlingEnemyList())) {
        CurTarget(enemy->object);
        const bool canAttack = EnemyIsInRange(enemy, ActiveAttackRadius()) && CanBattle();
        if (canAttack) {
            CurrentState(State::None);
            return StartBattleSequence();
        }
    }
    State_Any_Wander();  // while she waits, she turns around now and then

    const bool mustStayHere = CanEngage();  // an enemy is in sight, or the stage does not let her walk on yet
    if (mustStayHere && _activeObstacle && _activeObstacle->HasToBeBroken()) StartBattleObstacleSequence();
}

/// Adds the nearest enemy that the summoner sees, or else the nearest tower, to the enemies that she fights. Does
/// nothing if she already fights as many as she can.
void SummonerController::TakeOnNearestEnemy() {
    if (!HaveSpaceToAttack()) return;
    EnemyController* enemy = GetNearestEnemy(EnemyController::GetActiveEnemies(object->Position(), visionRadius));
    if (!enemy) enemy = FindEnemyAlgorithm_Sub();
    if (enemy && enemy->IsAttackable()) AddToHandlingEnemies(enemy);
}

/// Called when the summoner starts to walk, for example after a fight.
void SummonerController::BeginWalk() {
    summonerIsEngaged = false;
    ClearSurroundPoints();
    StopFightingTowers();
    _enterIdleTimer = enterIdleTime;                    // until it ends, ranged units ignore distant enemies
    EndPointController::OnJor(/*summonerWalks=*/true);  // "on her journey": shows the mark at the end of her path
    DisableArrowPointers();
    onWalkResumed();
    const bool playerHoldsCard = GameController::ClassToSummon() != NO_CLASS;
    if (playerHoldsCard) ShowWheelForSummon(true);  // now the wheel also marks the free slots
}

/// Makes followers stop fighting towers when the summoner walks on, except those that can attack while they walk.
void SummonerController::StopFightingTowers() {
    for (PlayerController* follower : enabledFollowers.All()) {
        const EnemyController* enemy = follower->CurEnemy();
        const bool fightsTower = follower->IsBattling() && enemy && enemy->IsTowering();
        if (!fightsTower || follower->MobileAttack()) continue;
        follower->CurTarget(nullptr);
        follower->ClearHandlingEnemies();
    }
}

/// Called in each frame while the summoner walks. She stops to revive ghosts, and to fight when enemies are near.
void SummonerController::UpdateWalk() {
    WalkToPathPoint();
    // She revives ghosts (fallen units) only once between two fights.
    const bool hasGhostsToRevive = !revivedGhostUnit && !ghostFollowers.Empty();
    if (hasGhostsToRevive && !_isSummoning && !isRevivingGhostUnit) {
        revivedGhostUnit = true;
        StopBattleSequence();
        Start(ReviveGhostUnits());
        return;
    }
    const bool stageMakesHerStay = canStayInBattle();
    if (!stageMakesHerStay) CurBattlePoint(nullptr);  // gives up her place in the last fight
    const bool hasReasonToFight = CanEngage();
    if (!hasReasonToFight) return;

    CanMove(false);
    // She draws her weapon. Then the state Idle begins, in which she fights.
    if (!life.isSwordPlaying) Start(SwordPlay(raiseWeaponAnim, /*nextState=*/State::Idle));
    // A stage can let the player send units further than usual in a fight. Then the ring is larger.
    const float ringScale = MoveRangeRadius() / moveRangeRadius;
    ShowMoveRange(MOVE_RANGE_ALPHA, ringScale);
}

/// Called in each frame of a fight. Makes the summoner walk on when there has been no enemy for a while.
void SummonerController::WalkOnIfNoEnemyIsNear() {
    const bool enemyIsNear = EnemyIsNear_Vision();
    if (enemyIsNear) exitIdleTimer = exitIdleTime;
    const bool stageMakesHerStay = canStayInBattle();
    if (enemyIsNear || stageMakesHerStay) return;

    exitIdleTimer -= Time::Delta();
    const bool isStillWaiting = exitIdleTimer > 0;
    if (isStillWaiting) return CurrentState(State::Idle);  // she stands there, and no longer attacks

    // She has waited long enough: she puts her weapon away and walks on.
    exitIdleTimer = 0;
    StopBattleSequence();
    if (!life.isSwordPlaying) Start(SwordPlay(lowerWeaponAnim, State::WalkWithSummoner));
    ShowMoveRange(/*alpha=*/0, /*scale=*/0);
}
