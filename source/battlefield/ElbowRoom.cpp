#include "battlefield/ElbowRoom.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "battlefield/Character.h"
#include "battlefield/GroupSpriteController.h"
#include "battlefield/SortingOrderController.h"
#include "enemies/EnemyController.h"
#include "engine/input/Collider.h"
#include "engine/time/Time.h"
#include "units/SummonerController.h"

namespace {
/// The least and the most room that a figure gets, so that the figure behind it can be seen over its head.
constexpr vec2 MIN_FIGURE_ROOM{14, 12.5f}, MAX_FIGURE_ROOM{28, 23};
constexpr float ROOM_PER_BODY_SIZE = 1.1f;
constexpr vec2 MAX_DRAW_OFFSET{18, 14};
constexpr float VISION_RANGE_FACTOR = 1.5f;  // factor of the summoner's vision range
/// Rates per second. RETURN_RATE_AFTER_FIGHT applies after the fight.
constexpr float PUSH_RATE = 10, RETURN_RATE_IN_FIGHT = 0.25f, RETURN_RATE_AFTER_FIGHT = 1;
constexpr float MIN_PUSH_SPEED = 0.3f, MIN_RETURN_SPEED = 1, FREE_FIGURE_SPEED = 25;  // units per second
constexpr float WALKER_SPEED_SHARE = 0.7f;        // factor of a walker's speed, so that nothing can stop it
constexpr float MAX_MELEE_DISTANCE_SHARE = 1.1f;  // factor of the room of two fighters
/// In units. A figure that would move less than this stays, or stops.
constexpr float MIN_DISTANCE_TO_START = 3, MIN_DISTANCE_TO_CONTINUE = 0.5f;

using Mobility = Character::Mobility;

/// A figure that takes part, with positions on the ground.
struct Figure {
    Character* character;
    SortingOrderController* sprites;
    vec2 drawnPosition, room, drawOffset, push{0};
    Mobility mobility;
    const Object* meleeTarget;  // the target that it fights in close combat, or null
};
std::vector<Figure> spacedFigures;  // of this frame; reused, so that no frame allocates memory

/// Whether an enemy waits because the fight has not reached its group yet.
bool IsWaitingEnemy(const Character* character) {
    const auto* enemy = dynamic_cast<const EnemyController*>(character);
    return enemy && enemy->CurrentState() == EnemyController::State::Idle;
}

/// Returns the target that a character fights in close combat, or null.
const Object* MeleeTargetOf(const Character* character) {
    if (character->attackType != AttackType::Melee) return nullptr;
    const auto* unit = dynamic_cast<const PlayerController*>(character);
    if (unit) return unit->IsBattling() ? unit->CurTarget() : nullptr;
    const auto* enemy = dynamic_cast<const EnemyController*>(character);
    return enemy && enemy->IsBattling() ? enemy->CurTarget() : nullptr;
}

/// Collects the figures that take part, from left to right.
void CollectFigures(const Object* summoner) {
    spacedFigures.clear();
    for (GroupSpriteController* group : GroupSpriteController::groupSpriteControllers.All()) {
        const Object* object = group->object;
        if (object->tag != Character::PLAYER_TAG && object->tag != Character::ENEMY_TAG) continue;
        SortingOrderController* sprites = group->CachedSortingOrderController();
        const vec3 drawOffset = sprites->DrawOffset();
        const vec3 drawnPosition = object->Position() + drawOffset;
        const bool isNear = summoner && SummonerController::InVisionRange(drawnPosition, VISION_RANGE_FACTOR);
        if (drawOffset == vec3(0) && !isNear) continue;
        Character* character = group->CachedCharacter();
        if (drawOffset == vec3(0) && IsWaitingEnemy(character)) continue;
        const BoxCollider* collider = group->CachedBoxCollider();
        const vec2 room = collider ? vec2(collider->size.x, collider->size.z) * ROOM_PER_BODY_SIZE : MIN_FIGURE_ROOM;
        spacedFigures.push_back({character,
                                 sprites,
                                 {drawnPosition.x, drawnPosition.z},
                                 glm::clamp(room, MIN_FIGURE_ROOM, MAX_FIGURE_ROOM),
                                 {drawOffset.x, drawOffset.z},
                                 vec2(0),
                                 // The summoner stays in the middle of her wheel.
                                 object == summoner ? Mobility::Fixed : character->CurrentMobility(),
                                 isNear ? MeleeTargetOf(character) : nullptr});
    }
    std::ranges::sort(spacedFigures, {}, [](const Figure& figure) { return figure.drawnPosition.x; });
}

/// Treats a figure that steps aside like a standing one. Otherwise it would stop after its first step.
Mobility MobilityWhenPushed(Mobility mobility) {
    return mobility == Mobility::SteppingAside ? Mobility::Idle : mobility;
}

/// Pushes two figures apart that are too near to each other. A walking figure goes round a standing one.
void PushApart(Figure& left, Figure& right) {
    const Figure& front = right.drawnPosition.y > left.drawnPosition.y ? left : right;
    const vec2 wantedDistance{(left.room.x + right.room.x) / 2, front.room.y};
    vec2 offset = right.drawnPosition - left.drawnPosition;
    if (std::abs(offset.y) >= wantedDistance.y) return;  // most pairs are far enough apart
    if (offset == vec2(0)) offset.x = MIN_PUSH_SPEED;
    const float distanceShare = glm::length(offset / wantedDistance);
    if (distanceShare >= 1) return;
    const vec2 push = offset / std::max(distanceShare, 0.1f) * (1 - distanceShare);
    const Mobility leftMobility = MobilityWhenPushed(left.mobility), rightMobility = MobilityWhenPushed(right.mobility);
    const float leftShare = leftMobility == rightMobility ? 0.5f : leftMobility > rightMobility ? 1 : 0;
    left.push -= push * leftShare;
    right.push += push * (1 - leftShare);
}

/// Pulls a figure back to the target that it fights in close combat, if other figures have pushed the two apart.
/// Otherwise swords would seem to miss.
void PullToMeleeTarget(Figure& figure) {
    if (!figure.meleeTarget) return;
    const float targetX = FigureSpacing::DrawnPosition(figure.meleeTarget).x;
    auto target =
        std::ranges::lower_bound(spacedFigures, targetX, {}, [](const Figure& other) { return other.drawnPosition.x; });
    while (target != spacedFigures.end() && target->drawnPosition.x == targetX &&
           target->character->object != figure.meleeTarget)
        ++target;
    if (target == spacedFigures.end() || target->drawnPosition.x != targetX) return;
    const vec2 offset = target->drawnPosition - figure.drawnPosition;
    const vec2 wantedDistance{(figure.room.x + target->room.x) / 2, (offset.y > 0 ? figure : *target).room.y};
    const float distanceShare = glm::length(offset / wantedDistance);
    if (distanceShare > MAX_MELEE_DISTANCE_SHARE)
        figure.push += offset * (1 - MAX_MELEE_DISTANCE_SHARE / distanceShare);
}

/// Returns how far away its goal must be before a figure moves.
float MinDistanceToMove(Mobility mobility) {
    return mobility == Mobility::Idle            ? MIN_DISTANCE_TO_START
           : mobility == Mobility::SteppingAside ? MIN_DISTANCE_TO_CONTINUE
                                                 : 0;
}

/// Returns the highest speed at which a figure is moved aside, in units per second. A walker is moved more slowly than
/// it walks; otherwise a figure in its way could hold it on the spot.
float MaxSpeed(const Figure& figure) {
    if (figure.mobility == Mobility::Free) return FREE_FIGURE_SPEED;
    return figure.character->speed * (figure.mobility == Mobility::Walking ? WALKER_SPEED_SHARE : 1);
}

/// Returns where a figure is drawn next, relative to its real position.
vec2 NextDrawOffset(const Figure& figure, float returnRate, float seconds) {
    const vec2 wantedOffset = figure.drawOffset + figure.push;
    const vec2 change = wantedOffset / std::max(glm::length(wantedOffset / MAX_DRAW_OFFSET), 1.0f) - figure.drawOffset;
    if (glm::length(change) < MinDistanceToMove(figure.mobility)) return figure.drawOffset;
    if (figure.push == vec2(0)) {
        const float distanceToReturn = glm::length(figure.drawOffset);
        const float step =
            std::min(std::max(distanceToReturn * returnRate, MIN_RETURN_SPEED), MaxSpeed(figure)) * seconds;
        return step >= distanceToReturn ? vec2(0) : figure.drawOffset * (1 - step / distanceToReturn);
    }
    const vec2 velocity = change * PUSH_RATE - figure.drawOffset * returnRate;
    const float currentSpeed = glm::length(velocity);
    if (currentSpeed < MIN_PUSH_SPEED) return figure.drawOffset;  // it has come to rest
    return figure.drawOffset + velocity * (std::min(currentSpeed, MaxSpeed(figure)) / currentSpeed * seconds);
}
}  // namespace

bool FigureSpacing::SpreadFigures() {
    const bool isFight = SummonerController::IsEngaged();  // on the way each follower has a slot of its own
    CollectFigures(isFight ? SummonerController::summoner->object : nullptr);
    for (std::size_t i = 0; isFight && i < spacedFigures.size(); ++i)
        for (std::size_t j = i + 1; j < spacedFigures.size(); ++j) {
            if (spacedFigures[j].drawnPosition.x - spacedFigures[i].drawnPosition.x >=
                (spacedFigures[i].room.x + MAX_FIGURE_ROOM.x) / 2)
                break;
            PushApart(spacedFigures[i], spacedFigures[j]);
        }
    if (isFight)
        for (Figure& figure : spacedFigures) PullToMeleeTarget(figure);
    const float seconds = std::min(Time::Delta(), 1.0f / 30);
    bool isCrowded = isFight;
    for (const Figure& figure : spacedFigures) {
        isCrowded |= figure.drawOffset != vec2(0);
        if (figure.mobility == Mobility::Fixed) continue;
        const vec2 nextOffset =
            NextDrawOffset(figure, isFight ? RETURN_RATE_IN_FIGHT : RETURN_RATE_AFTER_FIGHT, seconds);
        const bool isMoving = nextOffset != figure.drawOffset;
        if (figure.mobility == (isMoving ? Mobility::Idle : Mobility::SteppingAside))
            figure.character->SetSteppingAside(isMoving);
        if (isMoving) figure.sprites->DrawOffset({nextOffset.x, 0, nextOffset.y});
    }
    return isCrowded;
}

vec3 FigureSpacing::DrawOffset(const Object* character) {
    const auto* sprites = character->Get<SortingOrderController>();
    return sprites ? sprites->DrawOffset() : vec3(0);
}
vec3 FigureSpacing::DrawnPosition(const Object* character) { return character->Position() + DrawOffset(character); }
vec3 FigureSpacing::PointToFace(const Object* viewer, const Object* character) {
    return DrawnPosition(character) - DrawOffset(viewer);
}
