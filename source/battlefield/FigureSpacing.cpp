#include "battlefield/FigureSpacing.h"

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
/// Limits for the room that a figure gets, in units: its width, and the height at which the figure behind it can be
/// seen over its head.
constexpr vec2 MIN_FIGURE_ROOM{14, 12.5f}, MAX_FIGURE_ROOM{28, 23};
constexpr float ROOM_PER_BODY_SIZE = 1.1f;
constexpr vec2 MAX_DRAW_OFFSET{18, 14};      // units
constexpr float VISION_RANGE_FACTOR = 1.5f;  // factor of the summoner's vision range
/// The speed of a figure, in units per second, is one of these numbers times the distance that it still has to go.
constexpr float PUSH_RATE = 10, RETURN_RATE_IN_FIGHT = 0.25f, RETURN_RATE_AFTER_FIGHT = 1;
constexpr float MIN_PUSH_SPEED = 0.3f, MIN_RETURN_SPEED = 1, FREE_FIGURE_SPEED = 25;  // units per second
constexpr float SAME_SPOT_OFFSET = 0.3f;          // units; tells two figures at the same position apart
constexpr float WALKER_SPEED_SHARE = 0.7f;        // of a walker's speed, so that nothing can stop it
constexpr float MAX_MELEE_DISTANCE_SHARE = 1.1f;  // of the room that two fighters need
/// In units. An idle figure starts to make room, and one that is doing so continues, only for a longer distance.
constexpr float MIN_DISTANCE_TO_START = 3, MIN_DISTANCE_TO_CONTINUE = 0.5f;

using Mobility = Character::Mobility;

/// A figure that may have to make room for others. The y axis of its vectors points up the screen.
struct Figure {
    Character* character;
    SortingOrderController* sprites;
    vec2 drawnPosition, room, drawOffset, push{0};
    Mobility mobility;
    const Object* meleeTarget;  // the opponent in close combat, or null
};
std::vector<Figure> spacedFigures;  // of this frame; reused, so that no frame allocates memory

/// Whether an enemy waits because the fight has not reached its group yet.
bool IsWaitingEnemy(const Character* character) {
    const auto* enemy = dynamic_cast<const EnemyController*>(character);
    return enemy && enemy->CurrentState() == EnemyController::State::Idle;
}

/// Returns the opponent that a character fights in close combat, or null.
const Object* MeleeTargetOf(const Character* character) {
    if (character->attackType != AttackType::Melee) return nullptr;
    const auto* unit = dynamic_cast<const PlayerController*>(character);
    if (unit) return unit->IsBattling() ? unit->CurTarget() : nullptr;
    const auto* enemy = dynamic_cast<const EnemyController*>(character);
    return enemy && enemy->IsBattling() ? enemy->CurTarget() : nullptr;
}

/// Fills `spacedFigures` with the figures that may have to move, sorted from left to right. There are two kinds:
///
/// - Figures near a fight. Figures that would hide each other are drawn a little beside their real positions.
/// - Displaced figures, which are already drawn beside their real positions. They may have to return there.
///
/// `summoner` is null if there is no fight.
void CollectFigures(const Object* summoner) {
    spacedFigures.clear();
    for (GroupSpriteController* group : GroupSpriteController::groupSpriteControllers.All()) {
        const Object* object = group->object;
        const bool isCharacter = object->tag == Character::PLAYER_TAG || object->tag == Character::ENEMY_TAG;
        if (!isCharacter) continue;

        SortingOrderController* sprites = group->CachedSortingOrderController();
        const vec3 drawOffset = sprites->DrawOffset();  // from the real position to the drawn one
        const vec3 drawnPosition = object->Position() + drawOffset;
        const bool isDisplaced = drawOffset != vec3(0);
        const bool isNearFight = summoner && SummonerController::InVisionRange(drawnPosition, VISION_RANGE_FACTOR);
        if (!isDisplaced && !isNearFight) continue;

        // An enemy that still waits for the fight does not make room yet.
        Character* character = group->CachedCharacter();
        if (!isDisplaced && IsWaitingEnemy(character)) continue;

        // The width and the height that the figure needs so that the player can see it.
        const BoxCollider* collider = group->CachedBoxCollider();
        const vec2 room = collider ? vec2(collider->size.x, collider->size.z) * ROOM_PER_BODY_SIZE : MIN_FIGURE_ROOM;

        const bool mustStay = object == summoner;  // the others make room for her
        const Object* meleeTarget = isNearFight ? MeleeTargetOf(character) : nullptr;
        spacedFigures.push_back({.character = character,
                                 .sprites = sprites,
                                 .drawnPosition = {drawnPosition.x, drawnPosition.z},
                                 .room = glm::clamp(room, MIN_FIGURE_ROOM, MAX_FIGURE_ROOM),
                                 .drawOffset = {drawOffset.x, drawOffset.z},
                                 .mobility = mustStay ? Mobility::Fixed : character->CurrentMobility(),
                                 .meleeTarget = meleeTarget});
    }
    std::ranges::sort(spacedFigures, {}, [](const Figure& figure) { return figure.drawnPosition.x; });
}

/// Treats a figure that is already stepping aside like an idle one. Otherwise it alone would have to make room for an
/// idle neighbour.
Mobility MobilityWhenPushed(Mobility mobility) {
    return mobility == Mobility::SteppingAside ? Mobility::Idle : mobility;
}

/// If two figures are too near to each other, adds to the `push` of each figure how far it has to move away.
void PushApart(Figure& left, Figure& right) {
    // The distance that the figures need. The one behind must be visible above the head of the front one, so the height
    // of the front one counts.
    const Figure& front = right.drawnPosition.y > left.drawnPosition.y ? left : right;
    const vec2 neededDistance{(left.room.x + right.room.x) / 2, front.room.y};

    vec2 offset = right.drawnPosition - left.drawnPosition;
    const bool isFarEnoughBehind = std::abs(offset.y) >= neededDistance.y;
    if (isFarEnoughBehind) return;
    if (offset == vec2(0)) offset.x = SAME_SPOT_OFFSET;  // gives them a direction in which they can move apart

    // For example, the figures have 80 % of the distance that they need: `reachedShare` is 0.8. Then `offset / 0.8` is
    // the full distance, and 20 % of the full distance is missing.
    const float reachedShare = glm::length(offset / neededDistance);
    if (reachedShare >= 1) return;
    const vec2 fullOffset = offset / std::max(reachedShare, 0.1f);  // 0.1 avoids a division by almost 0
    const vec2 missingOffset = fullOffset * (1 - reachedShare);

    // The figure that is easier to move makes room alone. If both are equal, each moves half of the way.
    const Mobility leftMobility = MobilityWhenPushed(left.mobility), rightMobility = MobilityWhenPushed(right.mobility);
    float leftPart = 0.5f;
    if (leftMobility > rightMobility) leftPart = 1;
    if (leftMobility < rightMobility) leftPart = 0;
    left.push -= missingOffset * leftPart;
    right.push += missingOffset * (1 - leftPart);
}

/// If a figure is drawn too far away from its opponent in close combat, adds to its `push` how far it has to move back
/// towards the opponent.
void PullToMeleeTarget(Figure& figure) {
    if (!figure.meleeTarget) return;

    // Finds the opponent in the list of figures, which is sorted by x: first all figures with the same x, and then the
    // opponent among them.
    const float targetX = FigureSpacing::DrawnPosition(figure.meleeTarget).x;
    const auto figuresAtTargetX =
        std::ranges::equal_range(spacedFigures, targetX, {}, [](const Figure& other) { return other.drawnPosition.x; });
    const auto target = std::ranges::find(figuresAtTargetX, figure.meleeTarget,
                                          [](const Figure& other) { return other.character->object; });
    if (target == figuresAtTargetX.end()) return;

    // The distance that the two need. The one behind must be visible above the head of the front one, so the height of
    // the front one counts.
    const vec2 offset = target->drawnPosition - figure.drawnPosition;
    const Figure& front = offset.y > 0 ? figure : *target;
    const vec2 neededDistance{(figure.room.x + target->room.x) / 2, front.room.y};

    const float distanceShare = glm::length(offset / neededDistance);  // 2: twice the distance that they need
    const bool isTooFarAway = distanceShare > MAX_MELEE_DISTANCE_SHARE;
    if (!isTooFarAway) return;

    // For example, the opponent is twice as far away as allowed. Then half of the offset is allowed, and the figure has
    // to move the other half.
    const float allowedPart = MAX_MELEE_DISTANCE_SHARE / distanceShare;
    figure.push += offset * (1 - allowedPart);
}

/// Returns the distance below which moving a figure is not worthwhile.
float MinDistanceToMove(Mobility mobility) {
    return mobility == Mobility::Idle            ? MIN_DISTANCE_TO_START
           : mobility == Mobility::SteppingAside ? MIN_DISTANCE_TO_CONTINUE
                                                 : 0;
}

/// Returns the highest speed at which a drawn figure moves aside, in units per second. For a walker this is less than
/// its walking speed; otherwise a figure in its way could hold it on the spot.
float MaxSpeed(const Figure& figure) {
    if (figure.mobility == Mobility::Free) return FREE_FIGURE_SPEED;
    return figure.character->speed * (figure.mobility == Mobility::Walking ? WALKER_SPEED_SHARE : 1);
}

/// Returns the figure's next draw offset: how far from its real position the figure will be drawn in the next frame.
///
/// - A figure that stands or steps aside keeps its offset, unless others push it far enough.
/// - A figure that walks or is hidden returns to its real position if nobody pushes it.
/// - Otherwise, the figure moves where it is pushed.
vec2 NextDrawOffset(const Figure& figure, float returnRate, float seconds) {
    // The offset to which the others push the figure. If it is longer than MAX_DRAW_OFFSET, it is shortened.
    const vec2 pushedOffset = figure.drawOffset + figure.push;
    const float shareOfMaximum = glm::length(pushedOffset / MAX_DRAW_OFFSET);
    const vec2 wantedOffset = pushedOffset / std::max(shareOfMaximum, 1.0f);
    const vec2 wantedMove = wantedOffset - figure.drawOffset;

    const bool isMoveTooShort = glm::length(wantedMove) < MinDistanceToMove(figure.mobility);
    if (isMoveTooShort) return figure.drawOffset;

    const bool isPushed = figure.push != vec2(0);
    if (!isPushed) {
        // Returns to the real position, faster from far away than from nearby.
        const float distance = glm::length(figure.drawOffset);
        const float speed = std::min(std::max(distance * returnRate, MIN_RETURN_SPEED), MaxSpeed(figure));
        const float step = speed * seconds;
        const bool arrivesNow = step >= distance;
        return arrivesNow ? vec2(0) : figure.drawOffset * (1 - step / distance);
    }

    // Moves where the figure is pushed. At the same time, the figure is pulled back a little to its real position.
    const vec2 pushVelocity = wantedMove * PUSH_RATE;
    const vec2 returnVelocity = -figure.drawOffset * returnRate;
    const vec2 velocity = pushVelocity + returnVelocity;
    const float wantedSpeed = glm::length(velocity);
    const bool isAlmostStill = wantedSpeed < MIN_PUSH_SPEED;
    if (isAlmostStill) return figure.drawOffset;
    const float allowedSpeed = std::min(wantedSpeed, MaxSpeed(figure));
    const float slowdown = allowedSpeed / wantedSpeed;  // 0.5: only half as fast as wanted
    return figure.drawOffset + velocity * (slowdown * seconds);
}
}  // namespace

/// Draws the figures apart during a fight. Afterwards each figure returns to its real position when it walks. Returns
/// true until all figures have returned.
bool FigureSpacing::SpreadFigures() {
    const bool isFight = SummonerController::IsEngaged();  // whether the summoner has stopped to fight
    CollectFigures(isFight ? SummonerController::summoner->object : nullptr);
    // During a fight, adds up in each figure's `push` how far the figure should move: away from figures that are too
    // near, and back to its opponent.
    for (std::size_t i = 0; isFight && i < spacedFigures.size(); ++i) {
        // Half the width of this figure and of the widest possible neighbour. Further apart, they cannot overlap.
        const float maxPushDistance = (spacedFigures[i].room.x + MAX_FIGURE_ROOM.x) / 2;
        for (std::size_t j = i + 1; j < spacedFigures.size(); ++j) {
            // The list is sorted by x, so all further figures are too far away, too.
            if (spacedFigures[j].drawnPosition.x - spacedFigures[i].drawnPosition.x >= maxPushDistance) break;
            PushApart(spacedFigures[i], spacedFigures[j]);
        }
    }
    if (isFight)
        for (Figure& figure : spacedFigures) PullToMeleeTarget(figure);

    const float seconds = std::min(Time::Delta(), 1.0f / 30);  // figures must not jump after a slow frame
    const float returnRate = isFight ? RETURN_RATE_IN_FIGHT : RETURN_RATE_AFTER_FIGHT;
    // Moves each figure a little, as its `push` demands or back to its real position. Tells the character when the
    // figure begins to step aside, and when it has done so.
    bool isCrowded = isFight;  // after a fight: whether any figure was still drawn beside its real position
    for (const Figure& figure : spacedFigures) {
        const bool wasDisplaced = figure.drawOffset != vec2(0);
        isCrowded |= wasDisplaced;
        if (figure.mobility == Mobility::Fixed) continue;
        const vec2 nextOffset = NextDrawOffset(figure, returnRate, seconds);
        const bool isMoving = nextOffset != figure.drawOffset;
        const bool beginsToStepAside = isMoving && figure.mobility == Mobility::Idle;
        const bool hasSteppedAside = !isMoving && figure.mobility == Mobility::SteppingAside;
        if (beginsToStepAside) figure.character->SetSteppingAside(true);
        if (hasSteppedAside) figure.character->SetSteppingAside(false);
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
