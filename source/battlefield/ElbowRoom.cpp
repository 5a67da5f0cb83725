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
constexpr vec2 SLIMMEST{14, 12.5f}, WIDEST{28, 23};  // room that a figure wants, so that one behind looks over its head
constexpr float OF_ITS_BODY = 1.1f;
constexpr vec2 FURTHEST{18, 14};
constexpr float ON_THE_SCREEN = 1.5f;                               // of what she sees
constexpr float GIVES_WAY = 10, COMES_BACK = 0.25f, GOES_HOME = 1;  // a second; home when the fight is over
constexpr float UNSEEN = 0.3f, LAST_STEPS = 1, LEAP = 25;           // units a second
constexpr float HELD_UP = 0.7f;                                     // of his speed; whoever walks always gets on
constexpr float TOO_NEAR = 2, NEARLY_THERE = 0.5f;                  // units that somebody would have to move

using Feet = Character::Feet;

/// One that takes part, on the ground of the picture.
struct Figure {
    Character* character;
    SortingOrderController* sprites;
    vec2 at, room, aside, push{0};
    Feet feet;
};
std::vector<Figure> figures;  // of this frame; kept, so that none allocates

/// The fight has not come to its group yet: all stand where they wait.
bool LooksOn(const Character* character) {
    const auto* enemy = dynamic_cast<const EnemyController*>(character);
    return enemy && enemy->CurrentState() == EnemyController::State::Idle;
}

/// From the left to the right.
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
                           // She stays in the middle of her wheel.
                           object == summoner ? Feet::Stay : character->ItsFeet()});
    }
    std::ranges::sort(figures, {}, [](const Figure& figure) { return figure.at.x; });
}

/// Or it would stop after its first step.
Feet MakesRoomLike(Feet feet) { return feet == Feet::StepAside ? Feet::Stand : feet; }

/// Two that are too near push each other straight apart. Whoever walks anyway goes round whoever stands.
void Push(Figure& left, Figure& right) {
    const Figure& front = right.at.y > left.at.y ? left : right;
    const vec2 wanted{(left.room.x + right.room.x) / 2, front.room.y};
    vec2 way = right.at - left.at;
    if (std::abs(way.y) >= wanted.y) return;  // as most are
    if (way == vec2(0)) way.x = UNSEEN;
    const float near = glm::length(way / wanted);
    if (near >= 1) return;
    const vec2 push = way / std::max(near, 0.1f) * (1 - near);
    const Feet lefts = MakesRoomLike(left.feet), rights = MakesRoomLike(right.feet);
    const float share = lefts == rights ? 0.5f : lefts > rights ? 1 : 0;
    left.push -= push * share;
    right.push += push * (1 - share);
}

/// So far somebody must have to go before he does.
float SetsOff(Feet feet) { return feet == Feet::Stand ? TOO_NEAR : feet == Feet::StepAside ? NEARLY_THERE : 0; }

/// Units a second. Somebody who stands straight in the way would else keep a walker treading on the spot.
float Fastest(const Figure& figure) {
    if (figure.feet == Feet::Unseen) return LEAP;
    return figure.character->speed * (figure.feet == Feet::Walk ? HELD_UP : 1);
}

/// Where a figure is drawn next.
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

void ElbowRoom::Make() {
    const bool isFight = SummonerController::IsEngaged();  // on the way everybody has a slot of his own
    Gather(isFight ? SummonerController::summoner->object : nullptr);
    for (std::size_t i = 0; isFight && i < figures.size(); ++i)
        for (std::size_t j = i + 1; j < figures.size(); ++j) {
            if (figures[j].at.x - figures[i].at.x >= (figures[i].room.x + WIDEST.x) / 2) break;
            Push(figures[i], figures[j]);
        }
    const float seconds = std::min(Time::Delta(), 1.0f / 30);
    for (const Figure& figure : figures) {
        if (figure.feet == Feet::Stay) continue;
        const vec2 next = Next(figure, isFight ? COMES_BACK : GOES_HOME, seconds);
        const bool moves = next != figure.aside;
        if (figure.feet == (moves ? Feet::Stand : Feet::StepAside)) figure.character->StepsAside(moves);
        if (moves) figure.sprites->Aside({next.x, 0, next.y});
    }
}

vec3 ElbowRoom::Aside(const Object* character) {
    const auto* sprites = character->Get<SortingOrderController>();
    return sprites ? sprites->Aside() : vec3(0);
}
vec3 ElbowRoom::SeenAt(const Object* character) { return character->Position() + Aside(character); }
vec3 ElbowRoom::SeenFrom(const Object* viewer, const Object* character) { return SeenAt(character) - Aside(viewer); }
