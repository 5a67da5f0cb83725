#include <algorithm>

#include "battlefield/GameController.h"
#include "core/Helper.h"
#include "core/Instant.h"
#include "core/MainController.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "units/SummonerController.h"

// What the summoner does for the characters around her: she spreads out units that stand close together, finds places
// for ghosts and revives them, points at enemies that wait out of sight, and shows her shields.

namespace {
using Players = std::vector<PlayerController*>;

constexpr int FRAMES_BETWEEN_SPREAD_CHECKS = 5, FRAMES_BETWEEN_GHOST_CHECKS = 60, FRAMES_BETWEEN_ARROW_CHECKS = 5;
constexpr float SPREAD_PAUSE_SECONDS = 5;
constexpr float CROWD_RADIUS = 20, GHOST_CROWD_RADIUS = 12;
constexpr int MAX_GHOST_POINTS_TO_TRY = 30;
constexpr float REVIVAL_CLIP_SHARE = 0.8f;  // the part of the summoner's clip after which the ghosts revive
constexpr vec3 ARROW_OFFSET_FROM_SUMMONER{0, 0, 20};
constexpr float ARROW_FADE_SECONDS = 0.5f;

Players FollowersAndGhosts() {
    Players all = PlayerController::enabledFollowers.List();
    for (PlayerController* ghost : PlayerController::ghostFollowers.All()) all.push_back(ghost);
    return all;
}

/// Returns the unit's place in the fight. If it has none, returns the free place nearest to the unit, or null.
BattlePoint* OwnOrNearestPoint(const PlayerController* unit) {
    if (BattlePoint* point = unit->CurBattlePoint()) return point;
    return GameController::GetNearestBattlePoint(unit->object->Position(), SummonerController::MoveRangeRadius());
}

/// Counts the units whose places in the fight are within the radius around this point. For a unit without a place, the
/// free place nearest to the unit counts. Leaves out `exceptUnit`.
int CountUnitsNear(const BattlePoint* point, const Players& units, float radius,
                   const PlayerController* exceptUnit = nullptr) {
    return static_cast<int>(std::ranges::count_if(units, [&](const PlayerController* unit) {
        const BattlePoint* placeOfUnit = unit == exceptUnit ? nullptr : OwnOrNearestPoint(unit);
        if (!placeOfUnit) return false;
        if (placeOfUnit == point) return true;  // no need to calculate the distance
        return PlayerController::TargetIsInRange(placeOfUnit->globalPos, point->globalPos, radius);
    }));
}
/// Counts the other units whose places are within the radius around this unit's place.
int CountUnitsNear(const PlayerController* unit, const Players& units, float radius) {
    const BattlePoint* placeOfUnit = OwnOrNearestPoint(unit);
    return placeOfUnit ? CountUnitsNear(placeOfUnit, units, radius, unit) : 0;
}
}  // namespace

// ---- spreading units that stand close together

PlayerController* SummonerController::PivotUnit() { return summoner ? summoner->_pivotUnit.Get() : nullptr; }

/// Sets the pivot unit, around which other units spread out while no enemy is near. Null means that there is none.
void SummonerController::PivotUnit(PlayerController* unit) {
    if (!summoner) return;
    summoner->_pivotUnit = unit;
    if (unit) return;
    summoner->standByPoints.clear();  // the places around the former pivot unit

    // A pause begins. Units can spread out again when it is over.
    summoner->closeCheckTimer = 0;
}

/// Called in each frame while the summoner has stopped to fight. The stage can make her stay although no enemy is near.
/// Then units that stand close together spread out around one of them, the pivot unit.
void SummonerController::CrowdControl() {
    const bool summonerMustStay = canStayInBattle();
    if (!summonerMustStay || _currentBoss || !Instant::FrameCountReached(FRAMES_BETWEEN_SPREAD_CHECKS)) return;

    const bool enemyIsNear = EnemyIsNear_Move();
    if (enemyIsNear) return PivotUnit(nullptr);  // the units no longer spread out
    const Players units = FollowersAndGhosts();
    if (units.size() < 2) return;

    // After the units have spread out, there is a pause of about five seconds. The timer counts only one of five
    // frames, so it needs to reach only a fifth of the pause.
    closeCheckTimer += Time::Delta();
    const bool isPause = closeCheckTimer < SPREAD_PAUSE_SECONDS / FRAMES_BETWEEN_SPREAD_CHECKS;
    if (isPause) return;

    if (!_pivotUnit) {
        const bool isCrowded = ChoosePivot(units);
        if (!isCrowded) return;
    }
    SpreadUnits(units);
    closeCheckTimer = 0;  // the next pause begins
}

/// Returns whether there is a crowd: at least two waiting units that stand close to others. Also chooses the pivot
/// unit, around which the crowd will spread out. If there is a crowd but no pivot unit, the units stay where they are.
bool SummonerController::ChoosePivot(const Players& units) {
    // The crowd consists of waiting units. The other unit near each of them may be busy.
    Players crowd;
    for (PlayerController* unit : units)
        if (unit->IsIdle() && CountUnitsNear(unit, units, CROWD_RADIUS) > 0) crowd.push_back(unit);
    if (crowd.size() < 2) return false;

    // The pivot unit is the one that has the most others of the crowd near it.
    const auto neighbourCount = [&crowd](const PlayerController* unit) {
        return CountUnitsNear(unit, crowd, CROWD_RADIUS);
    };
    PlayerController* pivot = *std::ranges::max_element(crowd, {}, neighbourCount);

    // Example without a pivot unit: two waiting units are far from each other, and each stands beside a busy unit.
    const bool hasWaitingNeighbours = neighbourCount(pivot) > 0;
    if (!hasWaitingNeighbours) return true;

    PivotUnit(pivot);
    pivot->CurBattlePoint(OwnOrNearestPoint(pivot));  // the pivot unit stays where it is
    const Points pointsAroundPivot =
        GameController::GetSurroundBattlePointsPlus(pivot->CurBattlePoint(), MoveRangeRadius());
    standByPoints.assign(pointsAroundPivot.begin(), pointsAroundPivot.end());
    return true;
}

/// Sends waiting units that stand close to others to free places around the pivot unit.
void SummonerController::SpreadUnits(const Players& units) {
    Points freePoints;
    for (BattlePoint* point : standByPoints)  // the places around the pivot unit
        if (point && !point->occupier) freePoints.push_back(point);

    for (PlayerController* unit : units) {
        const bool isWaiting = unit->IsIdle() && !unit->GetQueue();  // GetQueue: its next move order
        const bool hasItsPlace = unit == _pivotUnit || Helper::Contains(standByPoints, unit->CurBattlePoint());
        if (!isWaiting || hasItsPlace || CountUnitsNear(unit, units, CROWD_RADIUS) == 0) continue;

        BattlePoint* freePoint = GameController::GetNearestBattlePoint(unit->object->Position(), freePoints);
        if (!freePoint) return;
        unit->CurBattlePoint(freePoint);  // the unit walks there
        Helper::RemoveOnce(freePoints, freePoint);
    }
}

// ---- ghosts

/// Called in each frame while the summoner attacks. Ghosts are fallen units that stay with her. Sends ghosts that stand
/// close to other units to less crowded places.
void SummonerController::GhostControl() {
    if (ghostFollowers.Empty() || !Instant::FrameCountReached(FRAMES_BETWEEN_GHOST_CHECKS)) return;
    const Players allUnits = FollowersAndGhosts();
    Points takenPoints;  // where other ghosts are going now
    for (PlayerController* ghost : ghostFollowers.All()) {
        if (!ghost->IsIdle()) continue;
        const bool isAlone = CountUnitsNear(ghost, allUnits, GHOST_CROWD_RADIUS) == 0;
        if (isAlone) continue;

        // Looks at the free places, the nearest first, and remembers the one with the fewest units near it. Stops at a
        // place without any.
        Points triedPoints = takenPoints;
        BattlePoint* bestPoint = nullptr;
        int fewestUnits = 0;
        for (int i = 0; i < MAX_GHOST_POINTS_TO_TRY; ++i) {
            BattlePoint* point = GameController::GetNearestBattlePoint(ghost->object->Position(), MoveRangeRadius(),
                                                                       /*excludedPoints=*/triedPoints);
            if (!point) break;
            triedPoints.push_back(point);

            const int unitCount = CountUnitsNear(point, allUnits, GHOST_CROWD_RADIUS);
            const bool isBetter = !bestPoint || unitCount < fewestUnits;
            if (!isBetter) continue;
            bestPoint = point;
            fewestUnits = unitCount;
            if (fewestUnits == 0) break;
        }
        if (!bestPoint) continue;

        ghost->life.ghostMovePoint = bestPoint->globalPos;  // the ghost walks there
        takenPoints.push_back(bestPoint);
    }
}

/// Plays the summoner's casting clip and revives all ghosts. Then she walks on.
Sequence SummonerController::ReviveGhostUnits() {
    Hold reviving(this, isRevivingGhostUnit);  // isRevivingGhostUnit is true until this sequence ends
    CurrentState(State::UseSkill);
    // Makes her walk on at the end of this sequence, even if the sequence is stopped early.
    struct WalkOnAtEnd {
        ~WalkOnAtEnd() {
            if (summoner && summoner->CurrentState() == State::UseSkill)
                summoner->CurrentState(State::WalkWithSummoner);
        }
    } walkOnAtEnd;
    Helper::PlayOnce(figure, STR_SUMMON);
    const float clipSeconds = Helper::ClipLength(figure, STR_SUMMON);
    co_await Seconds(clipSeconds * REVIVAL_CLIP_SHARE);  // the ghosts revive shortly before the clip ends

    MainController::PlayAudio_SoundEffect("SFX_Unit_Revive");
    for (PlayerController* ghost : ghostFollowers.All()) ghost->Revive(/*playSound=*/false);
    co_await Seconds(clipSeconds * (1 - REVIVAL_CLIP_SHARE));
}

// ---- arrows to captains whose groups wait out of sight

/// Called in each frame of a fight. The arrows show the player where enemy groups wait out of sight. Each arrow points
/// from the summoner to the captain of a group.
void SummonerController::PointAtWaitingCaptains() {
    if (!Instant::FrameCountReached(FRAMES_BETWEEN_ARROW_CHECKS) || EnemyController::enabledEnemies.Empty()) return;
    for (EnemyController* captain : EnemyController::GetWaitingCaptains()) ArrowPointAtTarget(captain);
    CheckArrowPointers();
}

/// Creates the arrows that point from the summoner to waiting enemies. They are invisible until they are needed.
void SummonerController::CreateArrowPointers() {
    Object* wheelSet = object->Child("Summoning Wheel Set");
    for (ArrowPointer& arrow : _arrowPointers) {
        arrow.pointer = Object::Create("Arrow Pointer", wheelSet);
        Object* spriteObject = Object::Create("Sprite", arrow.pointer);
        arrow.pointer->LocalPosition(vec3(0));
        spriteObject->LocalPosition(ARROW_OFFSET_FROM_SUMMONER);
        arrow.sprite = spriteObject->Add<AnimatedSprite>();
        arrow.sprite->CollectionName(_summonWheelSprite->CollectionName());  // the wheel's art contains the arrow
        arrow.sprite->Play("enemy_arrow_pointer");
        arrow.sprite->Alpha(0);
    }
}

/// Shows an arrow that points from the summoner to a group of enemies that waits out of sight. `captain` leads this
/// group. Does nothing if there is already an arrow to it, or if all arrows are in use.
void SummonerController::ArrowPointAtTarget(EnemyController* captain) {
    if (!_arrowPointers.front().pointer) CreateArrowPointers();
    const bool hasArrow = Helper::FindByMember(_arrowPointers, &ArrowPointer::target, captain);
    if (hasArrow) return;
    ArrowPointer* arrow = Helper::FindByMember(_arrowPointers, &ArrowPointer::target, /*memberValue=*/nullptr);
    if (!arrow) return;
    arrow->target = captain;
    // Turn it towards the place where the captain's group waits.
    arrow->pointer->Rotation(
        LookAlong(Helper::DirectionXZ(object->Position(), captain->AssignedEnemySpawn()->assignedSpawnPos)));
    FadeArrow(*arrow, /*from=*/0, /*to=*/1);
}

void SummonerController::FadeArrow(const ArrowPointer& arrow, float from, float to) {
    AnimatedSprite* sprite = arrow.sprite;
    Tween::CancelAll(sprite->object);
    Tween::Value(sprite->object, from, to, ARROW_FADE_SECONDS, [sprite](float alpha) { sprite->Alpha(alpha); });
}

/// Hides the arrows to captains that the player can see now, that no longer wait, or that are dead.
void SummonerController::CheckArrowPointers() {
    for (ArrowPointer& arrow : _arrowPointers) {
        const EnemyController* captain = arrow.target;
        if (!captain) continue;  // this arrow is not in use
        const bool isWaiting = captain->CurrentState() == EnemyController::State::WaitThenFindTarget;
        // An enemy without health is dying, even if it is not marked as dead yet.
        const bool isAlive = !captain->IsDead() && captain->enemyDetail.health > 0;
        const bool isVisible = GameController::IsCameraFocused(captain->object->Position(), /*margin=*/vec2(0));
        if (isWaiting && isAlive && !isVisible) continue;
        arrow.target = nullptr;
        FadeArrow(arrow, arrow.sprite->Alpha(), /*to=*/0);
    }
}

/// Hides all arrows at once, because the summoner walks on.
void SummonerController::DisableArrowPointers() {
    for (ArrowPointer& arrow : _arrowPointers) {
        arrow.target = nullptr;
        if (!arrow.sprite) continue;
        Tween::CancelAll(arrow.sprite->object);
        arrow.sprite->Alpha(0);
    }
}

// ---- shields

std::array<AnimatedSprite*, 4> SummonerController::Shields() const {
    return {shieldFront, shieldFront_right, shieldBack, shieldBack_right};
}

/// Flashes a shield on the side from which the summoner is attacked.
void SummonerController::DamageShield(const Object* attacker) {
    if (!summoner || summoner->IsDead() || !attacker) return;
    MainController::PlayAudio_SoundEffect("SFX_Summoner_Shield");
    const vec3 summonerPosition = summoner->object->Position(), attackerPosition = attacker->Position();
    const bool isAttackerInFront = attackerPosition.z < summonerPosition.z,
               isAttackerOnRight = attackerPosition.x >= summonerPosition.x;
    // The order of Shields(): front left, front right, back left, back right.
    AnimatedSprite* shield = summoner->Shields()[(isAttackerInFront ? 0 : 2) + (isAttackerOnRight ? 1 : 0)];
    Helper::SetActive(shield, true);
    if (shield) shield->Play(isAttackerInFront ? "Shield Front" : "Shield Back");
}

void SummonerController::OnShieldCompleted(AnimatedSprite* shield, const Clip*) { Helper::SetActive(shield, false); }

void SummonerController::HideShields() {
    for (AnimatedSprite* shield : Shields()) Helper::SetActive(shield, false);
}
