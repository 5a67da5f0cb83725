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
constexpr vec2 SLIMMEST{14, 12.5f}, WIDEST{28, 23};
constexpr float OF_ITS_BODY = 1.1f;
constexpr vec2 FURTHEST{18, 14};
constexpr float ON_THE_SCREEN = 1.5f;  // factor of the summoner's vision range
/// Rates per second. GOES_HOME applies after the fight.
constexpr float GIVES_WAY = 10, COMES_BACK = 0.25f, GOES_HOME = 1;
constexpr float UNSEEN = 0.3f, LAST_STEPS = 1, LEAP = 25;  // units per second
constexpr float HELD_UP = 0.7f;                            // factor of a walker's speed, so that nothing can stop it
constexpr float AT_ARMS_LENGTH = 1.1f;                     // factor of the room of two fighters
/// In units. A figure that would move less than this stays, or stops.
constexpr float TOO_NEAR = 3, NEARLY_THERE = 0.5f;

using Feet = Character::Feet;

/// A figure that takes part, with positions on the ground.
struct Figure {
    Character* character;
    SortingOrderController* sprites;
    vec2 at, room, aside, push{0};
    Feet feet;
    const Object* foe;  // the target that it fights in close combat, or null
};
std::vector<Figure> figures;  // of this frame; reused, so that no frame allocates memory

/// Whether an enemy waits because the fight has not reached its group yet.
bool LooksOn(const Character* character) {
    const auto* enemy = dynamic_cast<const EnemyController*>(character);
    return enemy && enemy->CurrentState() == EnemyController::State::Idle;
}

/// Returns the target that a character fights in close combat, or null.
const Object* FoeOf(const Character* character) {
    if (character->attackType != AttackType::Melee) return nullptr;
    const auto* unit = dynamic_cast<const PlayerController*>(character);
    if (unit) return unit->IsBattling() ? unit->CurTarget() : nullptr;
    const auto* enemy = dynamic_cast<const EnemyController*>(character);
    return enemy && enemy->IsBattling() ? enemy->CurTarget() : nullptr;
}

/// Collects the figures that take part, from left to right.
void Gather(const Object* summoner) {
    figures.clear();
    for (GroupSpriteController* group : GroupSpriteController::groupSpriteControllers.All()) {
        const Object* object = group->object;
        if (object->tag != Character::PLAYER_TAG && object->tag != Character::ENEMY_TAG) continue;
        SortingOrderController* sprites = group->CachedSortingOrderController();
        const vec3 aside = sprites->Aside();
        const vec3 here = object->Position() + aside;
        const bool isNear = summoner && SummonerController::InVisionRange(here, ON_THE_SCREEN);
        if (aside == vec3(0) && !isNear) continue;
        Character* character = group->CachedCharacter();
        if (aside == vec3(0) && LooksOn(character)) continue;
        const BoxCollider* box = group->CachedBoxCollider();
        const vec2 room = box ? vec2(box->size.x, box->size.z) * OF_ITS_BODY : SLIMMEST;
        figures.push_back({character,
                           sprites,
                           {here.x, here.z},
                           glm::clamp(room, SLIMMEST, WIDEST),
                           {aside.x, aside.z},
                           vec2(0),
                           // The summoner stays in the middle of her wheel.
                           object == summoner ? Feet::Stay : character->ItsFeet(),
                           isNear ? FoeOf(character) : nullptr});
    }
    std::ranges::sort(figures, {}, [](const Figure& figure) { return figure.at.x; });
}

/// Treats a figure that steps aside like a standing one. Otherwise it would stop after its first step.
Feet MakesRoomLike(Feet feet) { return feet == Feet::StepAside ? Feet::Stand : feet; }

/// Pushes two figures apart that are too near to each other. A walking figure goes round a standing one.
void Push(Figure& left, Figure& right) {
    const Figure& front = right.at.y > left.at.y ? left : right;
    const vec2 wanted{(left.room.x + right.room.x) / 2, front.room.y};
    vec2 way = right.at - left.at;
    if (std::abs(way.y) >= wanted.y) return;  // most pairs are far enough apart
    if (way == vec2(0)) way.x = UNSEEN;
    const float near = glm::length(way / wanted);
    if (near >= 1) return;
    const vec2 push = way / std::max(near, 0.1f) * (1 - near);
    const Feet lefts = MakesRoomLike(left.feet), rights = MakesRoomLike(right.feet);
    const float share = lefts == rights ? 0.5f : lefts > rights ? 1 : 0;
    left.push -= push * share;
    right.push += push * (1 - share);
}

/// Pulls a figure back to the target that it fights in close combat, if other figures have pushed the two apart.
/// Otherwise swords would seem to miss.
void Join(Figure& figure) {
    if (!figure.foe) return;
    const float x = ElbowRoom::SeenAt(figure.foe).x;
    auto foe = std::ranges::lower_bound(figures, x, {}, [](const Figure& it) { return it.at.x; });
    while (foe != figures.end() && foe->at.x == x && foe->character->object != figure.foe) ++foe;
    if (foe == figures.end() || foe->at.x != x) return;
    const vec2 way = foe->at - figure.at;
    const vec2 wanted{(figure.room.x + foe->room.x) / 2, (way.y > 0 ? figure : *foe).room.y};
    const float near = glm::length(way / wanted);
    if (near > AT_ARMS_LENGTH) figure.push += way * (1 - AT_ARMS_LENGTH / near);
}

/// Returns how far away its goal must be before a figure moves.
float SetsOff(Feet feet) { return feet == Feet::Stand ? TOO_NEAR : feet == Feet::StepAside ? NEARLY_THERE : 0; }

/// Returns the highest speed at which a figure is moved aside, in units per second. A walker is moved more slowly than
/// it walks; otherwise a figure in its way could hold it on the spot.
float Fastest(const Figure& figure) {
    if (figure.feet == Feet::Unseen) return LEAP;
    return figure.character->speed * (figure.feet == Feet::Walk ? HELD_UP : 1);
}

/// Returns where a figure is drawn next, relative to its real position.
vec2 Next(const Figure& figure, float comesBack, float seconds) {
    const vec2 goal = figure.aside + figure.push;
    const vec2 way = goal / std::max(glm::length(goal / FURTHEST), 1.0f) - figure.aside;
    if (glm::length(way) < SetsOff(figure.feet)) return figure.aside;
    if (figure.push == vec2(0)) {
        const float home = glm::length(figure.aside);
        const float step = std::min(std::max(home * comesBack, LAST_STEPS), Fastest(figure)) * seconds;
        return step >= home ? vec2(0) : figure.aside * (1 - step / home);
    }
    const vec2 speed = way * GIVES_WAY - figure.aside * comesBack;
    const float fast = glm::length(speed);
    if (fast < UNSEEN) return figure.aside;  // it has come to rest
    return figure.aside + speed * (std::min(fast, Fastest(figure)) / fast * seconds);
}
}  // namespace

bool ElbowRoom::Make() {
    const bool isFight = SummonerController::IsEngaged();  // on the way each follower has a slot of its own
    Gather(isFight ? SummonerController::summoner->object : nullptr);
    for (std::size_t i = 0; isFight && i < figures.size(); ++i)
        for (std::size_t j = i + 1; j < figures.size(); ++j) {
            if (figures[j].at.x - figures[i].at.x >= (figures[i].room.x + WIDEST.x) / 2) break;
            Push(figures[i], figures[j]);
        }
    if (isFight)
        for (Figure& figure : figures) Join(figure);
    const float seconds = std::min(Time::Delta(), 1.0f / 30);
    bool isCrowd = isFight;
    for (const Figure& figure : figures) {
        isCrowd |= figure.aside != vec2(0);
        if (figure.feet == Feet::Stay) continue;
        const vec2 next = Next(figure, isFight ? COMES_BACK : GOES_HOME, seconds);
        const bool moves = next != figure.aside;
        if (figure.feet == (moves ? Feet::Stand : Feet::StepAside)) figure.character->StepsAside(moves);
        if (moves) figure.sprites->Aside({next.x, 0, next.y});
    }
    return isCrowd;
}

vec3 ElbowRoom::Aside(const Object* character) {
    const auto* sprites = character->Get<SortingOrderController>();
    return sprites ? sprites->Aside() : vec3(0);
}
vec3 ElbowRoom::SeenAt(const Object* character) { return character->Position() + Aside(character); }
vec3 ElbowRoom::SeenFrom(const Object* viewer, const Object* character) { return SeenAt(character) - Aside(viewer); }
