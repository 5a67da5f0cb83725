#include "things/ObstacleController.h"

#include <algorithm>

#include "battlefield/FingerHit.h"
#include "battlefield/GameController.h"
#include "battlefield/PathPointController.h"
#include "battlefield/SliderController.h"
#include "battlefield/Standstill.h"
#include "core/AddMaths.h"
#include "core/Helper.Choice.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "engine/draw/Animator.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(ObstacleController);

namespace {
/// The distance and the shift from one row of places to the next.
constexpr float COLUMN = 5.2f, SLANT = 1.3f;
constexpr float HALF_A_MARK = 3;  // half the distance between two marks along the obstacle
/// How far a formation in front of the obstacle can reach behind it.
constexpr float FORMATION_ENDS = 15;
constexpr float LIES_BROKEN = 0.2f, FADES_FOR = 1;
}  // namespace

void ObstacleController::OnCreated() {
    object->name = assetName + "_" + std::to_string(obstacles.Count());
    obstacles.Add(this);
    for (const Ref<Object>& mark : surroundMarks) oriSurroundMarks.push_back(Helper::yZeroed(mark->LocalPosition()));
    healthBarSlider->object->LocalPosition(healthBarSlider->object->LocalPosition() + pivotOffset);
    healthBarSlider->onSlided.Add(healthBarSlider.Get(), &SliderController::HideIfFullOrEmpty);
    healthBarSlider->ResetForegroundLength();
    Helper::SetActive(Animator(), false);
    Enabled(false);
}

// ---- placement by the stage

void ObstacleController::Spawn(const ObstacleSpawn& record) {
    ObstacleController* obstacle = Helper::FirstFree(obstacles, &ObstacleController::assetName, record.assetName);
    if (!obstacle) return;
    obstacle->Enabled(true);
    obstacle->AssignedSpawn(record);
}

void ObstacleController::OnEnabled() {
    Helper::SetActive(Animator(), true);
    Animator()->Alpha(1);
    Animator()->PlayDefault();
    healthBarSlider->ChangeSliderAlpha(1);
    healthBarSlider->ResetForegroundLength();
    Health(initialHealth);
    GameController::AddCharacter(object);
}

void ObstacleController::AssignedSpawn(const ObstacleSpawn& record) {
    _assignedSpawn = record;
    obstacleTriggerSets = TriggerCounter(record.name, record.triggerSetsAND);
    object->Position(record.position);
    const float width = std::abs(Animator()->Scale().x);
    Helper::setScaleX(Animator(), record.faceLeft ? -width : width);
    for (std::size_t i = 0; i < surroundMarks.size(); ++i) {
        const vec3 place = oriSurroundMarks[i];
        surroundMarks[i]->LocalPosition({record.faceLeft ? place.x : -place.x, 0, place.z});
    }
    GenerateBattlePoints();

    const PathPointController* before = PathPointController::GetPathPointByName(record.trigger);
    if (before) _playerSideIs1 = Helper::DirectionXZ(record.position, before->object->Position()).x < 0;
}

/// Creates four places around each mark: on either side one at the front, and one behind it that is slightly shifted.
void ObstacleController::GenerateBattlePoints() {
    battlePoints.clear();
    const float slant = _assignedSpawn->faceLeft ? SLANT : -SLANT;
    for (const Ref<Object>& mark : surroundMarks)
        for (const bool isBack : {false, true})
            for (const bool isSide1 : {true, false}) {
                const vec3 away(isBack ? 2 * COLUMN : COLUMN, 0, isBack ? -slant : 0);
                const vec3 place = mark->Position() + (isSide1 ? -away : away);
                battlePoints.push_back({std::make_unique<BattlePoint>(place), isSide1, isBack});
            }
}

void ObstacleController::OnDisabled() {
    StopAll();
    Tween::CancelAll(object);
    Helper::SetActive(Animator(), false);
    healthBarSlider->EnableForegroundAndBackground(false);
    healthBarSlider->EnableSlider(false);
    if (SummonerController::ActiveObstacle() == this) SummonerController::ActiveObstacle(nullptr);
    occupiedSummonerBattlePoints.clear();
    GameController::RemoveCharacter(object);
    battlePoints.clear();
    _isActivated = false;
    if (const auto record = std::exchange(_assignedSpawn, std::nullopt))
        GameController::AddDeadEnemySpawnRegistry(record->name);
}

// ---- obstacles in the summoner's way

void ObstacleController::CheckTrigger(const std::string& triggerName) {
    if (SummonerController::ActiveObstacle()) return;
    for (ObstacleController* obstacle : obstacles.All())
        if (obstacle->Enabled() && obstacle->_assignedSpawn && obstacle->_assignedSpawn->trigger == triggerName)
            return SummonerController::ActiveObstacle(obstacle);
}

ObstacleController* ObstacleController::GetObstacle(const std::string& spawnName) {
    for (ObstacleController* obstacle : obstacles.All())
        if (obstacle->Enabled() && obstacle->_assignedSpawn && obstacle->_assignedSpawn->name == spawnName)
            return obstacle;
    return nullptr;
}
ObstacleController* ObstacleController::Under(vec3 finger) {
    return FindTouched<ObstacleController>(obstacles.All(), [finger](ObstacleController* it) {
        return it->Enabled() ? FingerHit(it->object, {it->Animator()}, finger) : FingerHit();
    });
}
vec3 ObstacleController::InFront(vec3 place) {
    for (const ObstacleController* obstacle : obstacles.All()) {
        if (!obstacle->AssignedSpawn() || obstacle->Health() <= 0) continue;
        const float toPlayer = obstacle->PlayerIsSide1() ? -1.0f : 1.0f;
        for (const Object* mark : obstacle->surroundMarks) {
            const vec3 away = place - mark->Position();
            const float before = away.x * toPlayer;
            if (std::abs(away.z) > HALF_A_MARK || before >= COLUMN || before < -FORMATION_ENDS) continue;
            place.x = mark->Position().x + COLUMN * toPlayer;
            break;
        }
    }
    return place;
}
void ObstacleController::AssignObstacleOrder(int order) {
    for (ObstacleController* obstacle : obstacles.All())
        if (obstacle->Enabled() && obstacle->Animator()) obstacle->Animator()->SortingOrder(order);
}

void ObstacleController::OccupySummonerBattlePoints() {
    if (_isActivated) return;
    for (const Ref<Object>& mark : surroundMarks)
        for (BattlePoint* point : GameController::GetSurroundBattlePoints(mark->Position(), occupyRadius))
            occupiedSummonerBattlePoints.emplace_back().Occupy(point, object);
    _isActivated = !occupiedSummonerBattlePoints.empty();
}

// ---- standing places

bool ObstacleController::IsObstacle(const Object* it) const {
    return it == object || std::ranges::any_of(surroundMarks, [it](const Ref<Object>& mark) { return mark == it; });
}

Object* ObstacleController::NearestSurroundMark(vec3 callerPos) const {
    const auto distance = [callerPos](const Ref<Object>& mark) { return glm::distance(mark->Position(), callerPos); };
    const auto nearest = std::ranges::min_element(surroundMarks, {}, distance);
    return nearest == surroundMarks.end() ? object : nearest->Get();
}

BattlePoint* ObstacleController::GetNearestBattlePoint(vec3 callerPos, bool isPlayerUnit, Row row) {
    const bool isSide1 = isPlayerUnit == _playerSideIs1;
    for (const bool isBack : {false, true}) {
        if (row == (isBack ? Row::Front : Row::Back)) continue;
        GameController::Points free;
        for (const Place& place : battlePoints)
            if (place.isSide1 == isSide1 && place.isBack == isBack && !place.point->occupier)
                free.push_back(place.point.get());
        const auto distance = [callerPos](const BattlePoint* point) {
            return AddMaths::GroundDistance(point->globalPos, callerPos);
        };
        if (!free.empty()) return *std::ranges::min_element(free, {}, distance);
    }
    return nullptr;
}

bool ObstacleController::HasSuchBattlePoint(const BattlePoint* point, bool isPlayerUnit) const {
    return point && std::ranges::any_of(battlePoints, [&](const Place& place) {
               return place.point.get() == point && place.isSide1 == (isPlayerUnit == _playerSideIs1);
           });
}

// ---- health

void ObstacleController::Health(int health) {
    if (health == _health) return;
    _health = std::clamp(health, 0, initialHealth);
    if (_health == 0 && !isDestroyed) Start(Break());
    healthBarSlider->UpdateSlider(_health, initialHealth);
}

void ObstacleController::DecrementHealth(int amount) {
    Health(_health - amount);
    if (amount > 0) Stalemate::ReportProgress();
    if (amount > 0 && _health > 0) Animator()->Play("Hit");
    CheckTriggerSets(TriggerSet::Type::Before_Team_Die, amount);
    CheckTriggerSets(TriggerSet::Type::Engaged, 0);
    CheckTriggerSets(TriggerSet::Type::OnHit, 0);
}

void ObstacleController::CheckTriggerSets(TriggerSet::Type type, int damage) {
    obstacleTriggerSets.CountEvent(type, [&](const TriggerSet&) {
        if (type == TriggerSet::Type::Before_Team_Die) return initialHealth > 2 * (_health - damage);
        return type != TriggerSet::Type::After_X_Die || _health < 1;
    });
}

Sequence ObstacleController::Break() {
    Hold breaking(this, &ObstacleController::isDestroyed);
    CheckTriggerSets(TriggerSet::Type::After_X_Die, 0);
    MainController::PlayAudio_SoundEffect("SFX_Obstacle_Broken");
    Animator()->Play("obstacle_broken");
    co_await Seconds(LIES_BROKEN);
    Tween::Value(this, 1.0f, 0.0f, FADES_FOR, [this](float alpha) { Animator()->Alpha(alpha); });
    co_await Seconds(FADES_FOR);
    Enabled(false);
}
