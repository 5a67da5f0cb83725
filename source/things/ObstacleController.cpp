#include "things/ObstacleController.h"

#include <algorithm>

#include "battlefield/FingerHit.h"
#include "battlefield/GameController.h"
#include "battlefield/PathPointController.h"
#include "battlefield/SliderController.h"
#include "battlefield/Stalemate.h"
#include "core/AddMaths.h"
#include "core/Helper.Choice.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "engine/draw/Animator.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(ObstacleController);

namespace {
/// How far apart the rows of battle points are, and how far the back row is shifted along the obstacle.
constexpr float ROW_SPACING = 5.2f, BACK_ROW_SHIFT = 1.3f;
constexpr float HALF_MARK_SPACING = 3;  // half the distance between two marks along the obstacle
/// MoveInFrontOfObstacles ignores positions that are more than this many world units behind an obstacle.
constexpr float MAX_DEPTH_BEHIND_OBSTACLE = 15;
constexpr float BROKEN_SECONDS = 0.2f, OBSTACLE_FADE_SECONDS = 1;
}  // namespace

/// Sets up the obstacle and its health bar. The obstacle then waits until the stage places it.
void ObstacleController::OnCreated() {
    object->name = assetName + "_" + std::to_string(obstacles.Count());
    obstacles.Add(this);
    // The marks are points along the obstacle. AssignedSpawn mirrors them if the obstacle faces right.
    for (const Ref<Object>& mark : surroundMarks) oriSurroundMarks.push_back(Helper::yZeroed(mark->LocalPosition()));
    // The template can move the health bar by `pivotOffset`.
    healthBarSlider->object->LocalPosition(healthBarSlider->object->LocalPosition() + pivotOffset);
    healthBarSlider->onSlided.Add(healthBarSlider.Get(), &SliderController::HideIfFullOrEmpty);
    healthBarSlider->ResetForegroundLength();  // fills the bar and hides it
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

/// Shows an unbroken obstacle with full health.
void ObstacleController::OnEnabled() {
    Helper::SetActive(Animator(), true);
    Animator()->Alpha(1);
    Animator()->PlayDefault();
    healthBarSlider->ChangeSliderAlpha(1);
    healthBarSlider->ResetForegroundLength();  // fills the bar and hides it
    Health(initialHealth);
    GameController::AddCharacter(object);  // sorts it by depth among the characters
}

/// Places and turns the obstacle as the record says, and creates the places where characters stand to fight at it.
void ObstacleController::AssignedSpawn(const ObstacleSpawn& record) {
    _assignedSpawn = record;
    // Counts the hits on the obstacle, for example, and fires the events of the stage that wait for them.
    obstacleTriggerSets = TriggerCounter(record.name, record.triggerSetsAND);
    object->Position(record.position);

    const float width = std::abs(Animator()->Scale().x);
    Helper::setScaleX(Animator(), record.faceLeft ? -width : width);
    // The marks are points along the obstacle. Their original positions are for an obstacle that faces left.
    for (std::size_t i = 0; i < surroundMarks.size(); ++i) {
        const vec3 markPosition = oriSurroundMarks[i];
        surroundMarks[i]->LocalPosition({record.faceLeft ? markPosition.x : -markPosition.x, 0, markPosition.z});
    }
    GenerateBattlePoints();

    // `record.trigger` is the name of a point on the summoner's path: there she meets the obstacle. Her units fight on
    // the side of the obstacle on which this point lies.
    const PathPointController* meetingPoint = PathPointController::GetPathPointByName(record.trigger);
    if (meetingPoint) {
        const vec3 directionToPoint = Helper::DirectionXZ(record.position, meetingPoint->object->Position());
        const bool isPointOnLeftSide = directionToPoint.x < 0;
        _playerSideIs1 = isPointOnLeftSide;  // "side 1" is the left side
    }
}

/// Creates the places where characters stand to fight. For each mark along the obstacle, there are four: one in the
/// front row and one in the back row, both on the left and on the right side.
void ObstacleController::GenerateBattlePoints() {
    battlePoints.clear();
    // On the screen, the obstacle is slanted like a slash (/). If it faces left, it is mirrored, and slanted the other
    // way. The back rows are shifted a little in the direction of the slant, so that nobody stands exactly behind
    // another character: for a slash, up on the right side and down on the left side.
    const float backRowShiftOnRight = _assignedSpawn->faceLeft ? -BACK_ROW_SHIFT : BACK_ROW_SHIFT;
    const vec3 frontOffsetOnRight(ROW_SPACING, 0, 0), backOffsetOnRight(2 * ROW_SPACING, 0, backRowShiftOnRight);

    for (const Ref<Object>& mark : surroundMarks)
        for (const bool isBackRow : {false, true})
            for (const bool isLeftSide : {true, false}) {
                const vec3 offsetOnRight = isBackRow ? backOffsetOnRight : frontOffsetOnRight;
                const vec3 offset = isLeftSide ? -offsetOnRight : offsetOnRight;  // left is exactly opposite to right
                const vec3 position = mark->Position() + offset;
                battlePoints.push_back({std::make_unique<BattlePoint>(position), isLeftSide, isBackRow});
            }
}

/// Removes the obstacle from the battlefield, so that it can be used again.
void ObstacleController::OnDisabled() {
    StopAll();
    Tween::CancelAll(object);
    Helper::SetActive(Animator(), false);
    healthBarSlider->EnableForegroundAndBackground(false);
    healthBarSlider->EnableSlider(false);

    if (SummonerController::ActiveObstacle() == this) SummonerController::ActiveObstacle(nullptr);
    occupiedSummonerBattlePoints.clear();  // units can stand at these points again
    GameController::RemoveCharacter(object);
    battlePoints.clear();
    _isActivated = false;

    // Record the obstacle as defeated.
    if (const auto record = std::exchange(_assignedSpawn, std::nullopt))
        GameController::AddDeadEnemySpawnRegistry(record->name);
}

// ---- obstacles in the summoner's way

/// Makes the obstacle that waits for this trigger the active one, which blocks the summoner's way.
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
ObstacleController* ObstacleController::FindAtTouch(vec3 touchPoint) {
    return FindTouched<ObstacleController>(obstacles.All(), [touchPoint](ObstacleController* obstacle) {
        return obstacle->Enabled() ? FingerHit(obstacle->object, {obstacle->Animator()}, touchPoint) : FingerHit();
    });
}
/// Corrects a position at which a unit wants to stand: if it is too close to an obstacle or just behind it, returns a
/// position on the player's side of this obstacle.
vec3 ObstacleController::MoveInFrontOfObstacles(vec3 position) {
    for (const ObstacleController* obstacle : obstacles.All()) {
        if (!obstacle->AssignedSpawn() || obstacle->Health() <= 0) continue;
        const float playerDirectionX = obstacle->PlayerIsSide1() ? -1.0f : 1.0f;  // side 1 is the left side
        // Of the marks along the obstacle, only the one directly to the left or right of the position matters.
        for (const Object* mark : obstacle->surroundMarks) {
            const vec3 offsetFromMark = position - mark->Position();
            const bool isBesideMark = std::abs(offsetFromMark.z) <= HALF_MARK_SPACING;
            const float distanceInFront = offsetFromMark.x * playerDirectionX;  // negative behind the obstacle
            const bool isInFront = distanceInFront >= ROW_SPACING;
            const bool isFarBehind = distanceInFront < -MAX_DEPTH_BEHIND_OBSTACLE;
            if (!isBesideMark || isInFront || isFarBehind) continue;
            position.x = mark->Position().x + ROW_SPACING * playerDirectionX;
            break;
        }
    }
    return position;
}
void ObstacleController::AssignObstacleOrder(int order) {
    for (ObstacleController* obstacle : obstacles.All())
        if (obstacle->Enabled() && obstacle->Animator()) obstacle->Animator()->SortingOrder(order);
}

/// Blocks the battle points that are too near to the obstacle. If there are any, the obstacle can now be attacked.
void ObstacleController::OccupySummonerBattlePoints() {
    if (_isActivated) return;
    for (const Ref<Object>& mark : surroundMarks)
        for (BattlePoint* point : GameController::GetSurroundBattlePoints(mark->Position(), occupyRadius))
            occupiedSummonerBattlePoints.emplace_back().Occupy(point, object);
    _isActivated = !occupiedSummonerBattlePoints.empty();
}

// ---- battle points at the obstacle

bool ObstacleController::IsObstacle(const Object* candidate) const {
    return candidate == object ||
           std::ranges::any_of(surroundMarks, [candidate](const Ref<Object>& mark) { return mark == candidate; });
}

Object* ObstacleController::NearestSurroundMark(vec3 callerPos) const {
    const auto distance = [callerPos](const Ref<Object>& mark) { return glm::distance(mark->Position(), callerPos); };
    const auto nearest = std::ranges::min_element(surroundMarks, {}, distance);
    return nearest == surroundMarks.end() ? object : nearest->Get();
}

/// Returns the nearest free point at which a unit of the player, or an enemy, can stand to fight. If both rows are
/// allowed, the back row is only used when the front row is full.
BattlePoint* ObstacleController::GetNearestBattlePoint(vec3 callerPos, bool forPlayerUnit, Row row) {
    // Side 1 is the left side. Enemies stand opposite the player's units.
    const bool isLeftSide = forPlayerUnit ? _playerSideIs1 : !_playerSideIs1;
    for (const bool isBackRow : {false, true}) {
        const bool isAllowedRow = row == Row::Both || row == (isBackRow ? Row::Back : Row::Front);
        if (!isAllowedRow) continue;
        GameController::Points freePoints;
        for (const StandingPoint& standingPoint : battlePoints) {
            const bool isInThisRow = standingPoint.isLeftSide == isLeftSide && standingPoint.isBackRow == isBackRow;
            if (isInThisRow && !standingPoint.point->occupier) freePoints.push_back(standingPoint.point.get());
        }
        const auto distance = [callerPos](const BattlePoint* point) {
            return AddMaths::GroundDistance(point->globalPos, callerPos);
        };
        if (!freePoints.empty()) return *std::ranges::min_element(freePoints, {}, distance);
    }
    return nullptr;
}

/// Whether this is one of the obstacle's battle points for units of the player, or for enemies.
bool ObstacleController::HasSuchBattlePoint(const BattlePoint* point, bool forPlayerUnit) const {
    // Side 1 is the left one.
    return point && std::ranges::any_of(battlePoints, [&](const StandingPoint& standingPoint) {
               return standingPoint.point.get() == point &&
                      standingPoint.isLeftSide == (forPlayerUnit == _playerSideIs1);
           });
}

// ---- health

void ObstacleController::Health(int health) {
    if (health == _health) return;
    _health = std::clamp(health, 0, initialHealth);
    if (_health == 0 && !isDestroyed) Start(PlayBreaking());
    healthBarSlider->UpdateSlider(_health, initialHealth);
}

/// Called when an attack has damaged the obstacle.
void ObstacleController::DecrementHealth(int amount) {
    Health(_health - amount);
    if (amount > 0) Stalemate::ReportProgress();  // tells the battle that the fight is not stuck
    if (amount > 0 && _health > 0) Animator()->Play("Hit");

    // Some events of the stage wait for damage to the obstacle. The names of the types come from enemy groups. For an
    // obstacle, they mean something else:
    CheckTriggerSets(TriggerSet::Type::Before_Team_Die, amount);  // half of the health is lost
    CheckTriggerSets(TriggerSet::Type::Engaged, /*damage=*/0);    // any hit
    CheckTriggerSets(TriggerSet::Type::OnHit, /*damage=*/0);      // any hit, too
}

/// Counts an event for the triggers of the obstacle that wait for it, and fires those that have counted enough events.
/// `Before_Team_Die` means that half of the health is lost, `After_X_Die` that the obstacle is broken.
void ObstacleController::CheckTriggerSets(TriggerSet::Type type, int damage) {
    obstacleTriggerSets.CountEvent(type, [&](const TriggerSet&) {
        // `_health` has already been reduced by the damage of this hit. So this trigger may fire one hit too early.
        if (type == TriggerSet::Type::Before_Team_Die) return initialHealth > 2 * (_health - damage);
        return type != TriggerSet::Type::After_X_Die || _health < 1;
    });
}

/// Fires the triggers that wait for the end of the obstacle, shows how it breaks and fades away, and disables it.
Sequence ObstacleController::PlayBreaking() {
    Hold breaking(this, &ObstacleController::isDestroyed);  // true until the end, so that it starts only once
    CheckTriggerSets(TriggerSet::Type::After_X_Die, /*damage=*/0);
    MainController::PlayAudio_SoundEffect("SFX_Obstacle_Broken");
    Animator()->Play("obstacle_broken");
    co_await Seconds(BROKEN_SECONDS);
    Tween::Value(this, 1.0f, 0.0f, OBSTACLE_FADE_SECONDS, [this](float alpha) { Animator()->Alpha(alpha); });
    co_await Seconds(OBSTACLE_FADE_SECONDS);
    Enabled(false);
}
