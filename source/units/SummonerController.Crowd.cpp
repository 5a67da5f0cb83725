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
constexpr float SECONDS_BETWEEN_SPREADS = 1;  // counted only in the frames with a check
constexpr float CROWD_RADIUS = 20, GHOST_CROWD_RADIUS = 12;
constexpr int MAX_GHOST_POINTS_TO_TRY = 30;
constexpr float REVIVAL_CLIP_SHARE = 0.8f;  // when the ghosts revive; 1: at the end of her clip
constexpr vec3 ARROW_OFFSET_FROM_SUMMONER{0, 0, 20};
constexpr float ARROW_FADE_SECONDS = 0.5f;

Players FollowersAndGhosts() {
    Players all = PlayerController::enabledFollowers.List();
    for (PlayerController* ghost : PlayerController::ghostFollowers.All()) all.push_back(ghost);
    return all;
}

/// Returns the unit's place, or the nearest one if it has none.
BattlePoint* OwnOrNearestPoint(const PlayerController* unit) {
    if (BattlePoint* point = unit->CurBattlePoint()) return point;
    return GameController::GetNearestBattlePoint(unit->object->Position(), SummonerController::MoveRangeRadius());
}

/// Counts the units whose place is this point or lies within the radius around it.
int NearUnitAmt(const BattlePoint* point, const Players& units, float radius,
                const PlayerController* exceptUnit = nullptr) {
    return static_cast<int>(std::ranges::count_if(units, [&](const PlayerController* unit) {
        const BattlePoint* unitsPoint = unit == exceptUnit ? nullptr : OwnOrNearestPoint(unit);
        return unitsPoint && (unitsPoint == point ||
                              PlayerController::TargetIsInRange(unitsPoint->globalPos, point->globalPos, radius));
    }));
}
int NearUnitAmt(const PlayerController* unit, const Players& units, float radius) {
    const BattlePoint* unitsPoint = OwnOrNearestPoint(unit);
    return unitsPoint ? NearUnitAmt(unitsPoint, units, radius, unit) : 0;
}
}  // namespace

// ---- spreading units that stand close together

PlayerController* SummonerController::PivotUnit() { return summoner ? summoner->_pivotUnit.Get() : nullptr; }

void SummonerController::PivotUnit(PlayerController* unit) {
    if (!summoner) return;
    summoner->_pivotUnit = unit;
    if (unit) return;
    summoner->standByPoints.clear();
    summoner->closeCheckTimer = 0;
}

/// Spreads out units that stand close together, while no enemy is near.
void SummonerController::CrowdControl() {
    if (_currentBoss || !canStayInBattle() || !Instant::FrameCountReached(FRAMES_BETWEEN_SPREAD_CHECKS)) return;
    if (EnemyIsNear_Move()) return PivotUnit(nullptr);
    const Players units = FollowersAndGhosts();
    if (units.size() < 2) return;
    closeCheckTimer += Time::Delta();
    if (closeCheckTimer < SECONDS_BETWEEN_SPREADS) return;

    if (!_pivotUnit && !ChoosePivot(units)) return;
    SpreadUnits(units);
    closeCheckTimer = 0;
}

/// Chooses the unit with the most neighbours as the pivot, around which the others take places. Returns false if there
/// is no crowd.
bool SummonerController::ChoosePivot(const Players& units) {
    Players crowdedUnits;
    for (PlayerController* unit : units)
        if (unit->IsIdle() && NearUnitAmt(unit, units, CROWD_RADIUS) > 0) crowdedUnits.push_back(unit);
    if (crowdedUnits.size() < 2) return false;

    const auto neighbourCount = [&crowdedUnits](const PlayerController* unit) {
        return NearUnitAmt(unit, crowdedUnits, CROWD_RADIUS);
    };
    PlayerController* pivot = *std::ranges::max_element(crowdedUnits, {}, neighbourCount);
    if (neighbourCount(pivot) == 0) return true;
    PivotUnit(pivot);
    pivot->CurBattlePoint(OwnOrNearestPoint(pivot));
    const Points pointsAroundPivot =
        GameController::GetSurroundBattlePointsPlus(pivot->CurBattlePoint(), MoveRangeRadius());
    standByPoints.assign(pointsAroundPivot.begin(), pointsAroundPivot.end());
    return true;
}

/// Sends units that stand close to others to free places around the pivot unit.
void SummonerController::SpreadUnits(const Players& units) {
    Points freePoints;
    for (BattlePoint* point : standByPoints)
        if (point && !point->occupier) freePoints.push_back(point);
    for (PlayerController* unit : units) {
        if (unit == _pivotUnit || !unit->IsIdle() || unit->GetQueue() ||
            Helper::Contains(standByPoints, unit->CurBattlePoint()) || NearUnitAmt(unit, units, CROWD_RADIUS) == 0)
            continue;
        BattlePoint* freePoint = GameController::GetNearestBattlePoint(unit->object->Position(), freePoints);
        if (!freePoint) return;
        unit->CurBattlePoint(freePoint);
        Helper::RemoveOnce(freePoints, freePoint);
    }
}

// ---- ghosts

/// Sends each ghost to a place with as few neighbours as possible.
void SummonerController::GhostControl() {
    if (ghostFollowers.Empty() || !Instant::FrameCountReached(FRAMES_BETWEEN_GHOST_CHECKS)) return;
    const Players allUnits = FollowersAndGhosts();
    Points takenPoints;
    for (PlayerController* ghost : ghostFollowers.All()) {
        if (!ghost->IsIdle() || NearUnitAmt(ghost, allUnits, GHOST_CROWD_RADIUS) == 0) continue;
        Points triedPoints = takenPoints;
        BattlePoint* bestPoint = nullptr;
        int fewestNeighbours = 0;
        for (int i = 0; i < MAX_GHOST_POINTS_TO_TRY && (!bestPoint || fewestNeighbours > 0); ++i) {
            BattlePoint* point =
                GameController::GetNearestBattlePoint(ghost->object->Position(), MoveRangeRadius(), triedPoints);
            if (!point) break;
            triedPoints.push_back(point);
            const int neighbourCount = NearUnitAmt(point, allUnits, GHOST_CROWD_RADIUS);
            if (bestPoint && neighbourCount >= fewestNeighbours) continue;
            bestPoint = point;
            fewestNeighbours = neighbourCount;
        }
        if (!bestPoint) continue;
        ghost->life.ghostMovePoint = bestPoint->globalPos;
        takenPoints.push_back(bestPoint);
    }
}

/// Plays the summoner's casting clip and revives all ghosts. Then she walks on.
Sequence SummonerController::ReviveGhostUnits() {
    Hold reviving(this, isRevivingGhostUnit);
    CurrentState(State::UseSkill);
    // A stun may stop this sequence, and nothing else would make her walk again.
    struct WalkOnAtEnd {
        ~WalkOnAtEnd() {
            if (summoner && summoner->CurrentState() == State::UseSkill)
                summoner->CurrentState(State::WalkWithSummoner);
        }
    } walkOnAtEnd;
    Helper::PlayOnce(figure, STR_SUMMON);
    const float clipSeconds = Helper::ClipLength(figure, STR_SUMMON);
    co_await Seconds(clipSeconds * REVIVAL_CLIP_SHARE);

    MainController::PlayAudio_SoundEffect("SFX_Unit_Revive");
    for (PlayerController* ghost : ghostFollowers.All()) ghost->Revive(/*playSound=*/false);
    co_await Seconds(clipSeconds * (1 - REVIVAL_CLIP_SHARE));
}

// ---- arrows to captains whose groups wait out of sight

void SummonerController::PointAtWaitingCaptains() {
    if (!Instant::FrameCountReached(FRAMES_BETWEEN_ARROW_CHECKS) || EnemyController::enabledEnemies.Empty()) return;
    for (EnemyController* captain : EnemyController::GetWaitingCaptains()) ArrowPointAtTarget(captain);
    CheckArrowPointers();
}

void SummonerController::CreateArrowPointers() {
    Object* wheelSet = object->Child("Summoning Wheel Set");
    for (ArrowPointer& arrow : _arrowPointers) {
        arrow.pointer = Object::Create("Arrow Pointer", wheelSet);
        Object* spriteObject = Object::Create("Sprite", arrow.pointer);
        arrow.pointer->LocalPosition(vec3(0));
        spriteObject->LocalPosition(ARROW_OFFSET_FROM_SUMMONER);
        arrow.sprite = spriteObject->Add<AnimatedSprite>();
        arrow.sprite->CollectionName(_summonWheelSprite->CollectionName());
        arrow.sprite->Play("enemy_arrow_pointer");
        arrow.sprite->Alpha(0);
    }
}

/// Shows an arrow that points from the summoner to this captain. Does nothing if there is already one, or if all arrows
/// are in use.
void SummonerController::ArrowPointAtTarget(EnemyController* enemy) {
    if (!_arrowPointers.front().pointer) CreateArrowPointers();
    if (Helper::FindByMember(_arrowPointers, &ArrowPointer::target, enemy)) return;
    ArrowPointer* arrow = Helper::FindByMember(_arrowPointers, &ArrowPointer::target, /*memberValue=*/nullptr);
    if (!arrow) return;
    arrow->target = enemy;
    arrow->pointer->Rotation(
        LookAlong(Helper::DirectionXZ(object->Position(), enemy->AssignedEnemySpawn()->assignedSpawnPos)));
    FadeArrow(*arrow, 0, 1);
}

void SummonerController::FadeArrow(const ArrowPointer& arrow, float from, float to) {
    AnimatedSprite* sprite = arrow.sprite;
    Tween::CancelAll(sprite->object);
    Tween::Value(sprite->object, from, to, ARROW_FADE_SECONDS, [sprite](float alpha) { sprite->Alpha(alpha); });
}

/// Hides the arrows to captains that have become visible, have begun to attack, or are dead.
void SummonerController::CheckArrowPointers() {
    for (ArrowPointer& arrow : _arrowPointers) {
        const EnemyController* enemy = arrow.target;
        if (!enemy ||
            (enemy->CurrentState() == EnemyController::State::WaitThenFindTarget && !enemy->IsDead() &&
             enemy->enemyDetail.health > 0 && !GameController::IsCameraFocused(enemy->object->Position(), vec2(0))))
            continue;
        arrow.target = nullptr;
        FadeArrow(arrow, arrow.sprite->Alpha(), 0);
    }
}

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
    AnimatedSprite* shield = summoner->Shields()[(isAttackerInFront ? 0 : 2) + (isAttackerOnRight ? 1 : 0)];
    Helper::SetActive(shield, true);
    if (shield) shield->Play(isAttackerInFront ? "Shield Front" : "Shield Back");
}

void SummonerController::OnShieldCompleted(AnimatedSprite* shield, const Clip*) { Helper::SetActive(shield, false); }

void SummonerController::HideShields() {
    for (AnimatedSprite* shield : Shields()) Helper::SetActive(shield, false);
}
