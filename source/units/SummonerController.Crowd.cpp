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

constexpr int SPREAD_FRAMES = 5, GHOST_FRAMES = 60, POINTER_FRAMES = 5;
constexpr float SPREAD_SECONDS = 1;  // only every SPREAD_FRAMES-th frame counts
constexpr float CROWD_RADIUS = 20, GHOST_CROWD_RADIUS = 12;
constexpr int GHOST_TRIES = 30;
constexpr float REVIVES_AFTER = 0.8f;  // share of her clip
constexpr vec3 ARROW_AT{0, 0, 20};
constexpr float ARROW_FADE_SECONDS = 0.5f;

Players LivingAndGhosts() {
    Players all = PlayerController::enabledFollowers.List();
    for (PlayerController* ghost : PlayerController::ghostFollowers.All()) all.push_back(ghost);
    return all;
}

/// Returns the unit's place, or the nearest one if it has none.
BattlePoint* OwnPoint(const PlayerController* unit) {
    if (BattlePoint* point = unit->CurBattlePoint()) return point;
    return GameController::GetNearestBattlePoint(unit->object->Position(), SummonerController::MoveRangeRadius());
}

/// Counts the units whose place is this point or lies within the radius around it.
int NearUnitAmt(const BattlePoint* point, const Players& units, float radius,
                const PlayerController* except = nullptr) {
    return static_cast<int>(std::ranges::count_if(units, [&](const PlayerController* unit) {
        const BattlePoint* its = unit == except ? nullptr : OwnPoint(unit);
        return its && (its == point || PlayerController::TargetIsInRange(its->globalPos, point->globalPos, radius));
    }));
}
int NearUnitAmt(const PlayerController* unit, const Players& units, float radius) {
    const BattlePoint* its = OwnPoint(unit);
    return its ? NearUnitAmt(its, units, radius, unit) : 0;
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

void SummonerController::CrowdControl() {
    if (_currentBoss || !canStayInBattle() || !Instant::FrameCountReached(SPREAD_FRAMES)) return;
    if (EnemyIsNear_Move()) return PivotUnit(nullptr);
    const Players crowd = LivingAndGhosts();
    if (crowd.size() < 2) return;
    closeCheckTimer += Time::Delta();
    if (closeCheckTimer < SPREAD_SECONDS) return;

    if (!_pivotUnit && !ChoosePivot(crowd)) return;
    Spread(crowd);
    closeCheckTimer = 0;
}

/// Chooses the unit with the most neighbours as the pivot, around which the others take places. Returns false if there
/// is no crowd.
bool SummonerController::ChoosePivot(const Players& crowd) {
    Players crowded;
    for (PlayerController* unit : crowd)
        if (unit->IsIdle() && NearUnitAmt(unit, crowd, CROWD_RADIUS) > 0) crowded.push_back(unit);
    if (crowded.size() < 2) return false;

    const auto neighbours = [&crowded](const PlayerController* unit) {
        return NearUnitAmt(unit, crowded, CROWD_RADIUS);
    };
    PlayerController* pivot = *std::ranges::max_element(crowded, {}, neighbours);
    if (neighbours(pivot) == 0) return true;
    PivotUnit(pivot);
    pivot->CurBattlePoint(OwnPoint(pivot));
    const Points around = GameController::GetSurroundBattlePointsPlus(pivot->CurBattlePoint(), MoveRangeRadius());
    standByPoints.assign(around.begin(), around.end());
    return true;
}

void SummonerController::Spread(const Players& crowd) {
    Points free;
    for (BattlePoint* point : standByPoints)
        if (point && !point->occupier) free.push_back(point);
    for (PlayerController* unit : crowd) {
        if (unit == _pivotUnit || !unit->IsIdle() || unit->GetQueue() ||
            Helper::Contains(standByPoints, unit->CurBattlePoint()) || NearUnitAmt(unit, crowd, CROWD_RADIUS) == 0)
            continue;
        BattlePoint* place = GameController::GetNearestBattlePoint(unit->object->Position(), free);
        if (!place) return;
        unit->CurBattlePoint(place);
        Helper::RemoveOnce(free, place);
    }
}

// ---- ghosts

/// Sends each ghost to a place with as few neighbours as possible.
void SummonerController::GhostControl() {
    if (ghostFollowers.Empty() || !Instant::FrameCountReached(GHOST_FRAMES)) return;
    const Players all = LivingAndGhosts();
    Points taken;
    for (PlayerController* ghost : ghostFollowers.All()) {
        if (!ghost->IsIdle() || NearUnitAmt(ghost, all, GHOST_CROWD_RADIUS) == 0) continue;
        Points tried = taken;
        BattlePoint* best = nullptr;
        int fewest = 0;
        for (int i = 0; i < GHOST_TRIES && (!best || fewest > 0); ++i) {
            BattlePoint* place =
                GameController::GetNearestBattlePoint(ghost->object->Position(), MoveRangeRadius(), tried);
            if (!place) break;
            tried.push_back(place);
            const int neighbours = NearUnitAmt(place, all, GHOST_CROWD_RADIUS);
            if (best && neighbours >= fewest) continue;
            best = place;
            fewest = neighbours;
        }
        if (!best) continue;
        ghost->life.ghostMovePoint = best->globalPos;
        taken.push_back(best);
    }
}

Sequence SummonerController::ReviveGhostUnits() {
    Hold reviving(this, isRevivingGhostUnit);
    CurrentState(State::UseSkill);
    // A stun may stop this sequence, and nothing else would make her walk again.
    struct WalksOn {
        ~WalksOn() {
            if (summoner && summoner->CurrentState() == State::UseSkill)
                summoner->CurrentState(State::WalkWithSummoner);
        }
    } walksOn;
    Helper::PlayOnce(figure, STR_SUMMON);
    const float length = Helper::ClipLength(figure, STR_SUMMON);
    co_await Seconds(length * REVIVES_AFTER);

    MainController::PlayAudio_SoundEffect("SFX_Unit_Revive");
    for (PlayerController* ghost : ghostFollowers.All()) ghost->Revive(false);
    co_await Seconds(length * (1 - REVIVES_AFTER));
}

// ---- arrows to captains whose groups wait out of sight

void SummonerController::PointAtWaitingCaptains() {
    if (!Instant::FrameCountReached(POINTER_FRAMES) || EnemyController::enabledEnemies.Empty()) return;
    for (EnemyController* captain : EnemyController::GetWaitingCaptains()) ArrowPointAtTarget(captain);
    CheckArrowPointers();
}

void SummonerController::MakeArrowPointers() {
    Object* set = object->Child("Summoning Wheel Set");
    for (ArrowPointer& arrow : _arrowPointers) {
        arrow.pointer = Object::Create("Arrow Pointer", set);
        Object* picture = Object::Create("Sprite", arrow.pointer);
        arrow.pointer->LocalPosition(vec3(0));
        picture->LocalPosition(ARROW_AT);
        arrow.sprite = picture->Add<AnimatedSprite>();
        arrow.sprite->CollectionName(_summonWheelSprite->CollectionName());
        arrow.sprite->Play("enemy_arrow_pointer");
        arrow.sprite->Alpha(0);
    }
}

void SummonerController::ArrowPointAtTarget(EnemyController* enemy) {
    if (!_arrowPointers.front().pointer) MakeArrowPointers();
    if (Helper::FindByMember(_arrowPointers, &ArrowPointer::target, enemy)) return;
    ArrowPointer* arrow = Helper::FindByMember(_arrowPointers, &ArrowPointer::target, nullptr);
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

void SummonerController::DamageShield(const Object* attacker) {
    if (!summoner || summoner->IsDead() || !attacker) return;
    MainController::PlayAudio_SoundEffect("SFX_Summoner_Shield");
    const vec3 hers = summoner->object->Position(), its = attacker->Position();
    const bool isInFront = its.z < hers.z, isRight = its.x >= hers.x;
    AnimatedSprite* shield = summoner->Shields()[(isInFront ? 0 : 2) + (isRight ? 1 : 0)];
    Helper::SetActive(shield, true);
    if (shield) shield->Play(isInFront ? "Shield Front" : "Shield Back");
}

void SummonerController::OnShieldCompleted(AnimatedSprite* shield, const Clip*) { Helper::SetActive(shield, false); }

void SummonerController::HideShields() {
    for (AnimatedSprite* shield : Shields()) Helper::SetActive(shield, false);
}
