#include "battlefield/ElbowRoom.h"

#include <algorithm>
#include <cmath>

#include "battlefield/GroupSpriteController.h"
#include "battlefield/SortingOrderController.h"
#include "engine/time/Time.h"
#include "units/SummonerController.h"

namespace {
constexpr float WIDTH = 20, DEPTH = 9;  // of what a figure wants for itself; behind each other both can be seen
constexpr float FURTHEST = 10, UNSEEN = 0.2f;
constexpr float GIVES_WAY = 6, COMES_BACK = 1;  // a second
}  // namespace

void ElbowRoom::Make() {
    const float seconds = std::min(Time::Delta(), 1.0f / 30);
    const bool isFight = SummonerController::IsEngaged();  // on the way everybody has a slot of his own
    for (GroupSpriteController* figure : GroupSpriteController::groupSpriteControllers.All()) {
        SortingOrderController* sprites = figure->CachedSortingOrderController();
        const float aside = sprites->Aside();
        const float pressure = isFight && TakesPart(figure) ? Pressure(figure) : 0;
        if (aside == 0 && pressure == 0) continue;
        const float step = (pressure * GIVES_WAY - aside * COMES_BACK) * seconds;
        if (std::abs(step) < UNSEEN * seconds) {
            if (pressure == 0) sprites->Aside(0);
            continue;  // it has come to rest
        }
        sprites->Aside(std::clamp(aside + step, -FURTHEST, FURTHEST));
    }
}

vec3 ElbowRoom::SeenAt(const Object* character) {
    const auto* sprites = character->Get<SortingOrderController>();
    return character->Position() + vec3(sprites ? sprites->Aside() : 0, 0, 0);
}

/// She stays in the middle of her wheel.
bool ElbowRoom::TakesPart(const GroupSpriteController* figure) {
    const Object* object = figure->object;
    return (object->tag == "Player" || object->tag == "Enemy") &&
           !(SummonerController::summoner && object == SummonerController::summoner->object);
}

/// By how much its neighbours are too near: to the right if they stand to its left.
float ElbowRoom::Pressure(GroupSpriteController* figure) {
    const vec3 here = figure->object->Position();
    const float aside = figure->CachedSortingOrderController()->Aside();
    float pressure = 0;
    for (GroupSpriteController* neighbour : figure->NearbySpriteList()) {
        if (!neighbour) continue;
        const vec3 way = here - neighbour->object->Position();
        const float behind = way.z / DEPTH;
        const float wanted = WIDTH * (1 - behind * behind);
        // One behind the other: who is further back goes to the right.
        const float side = std::abs(way.x) > 0.5f ? std::copysign(1.0f, way.x) : std::copysign(1.0f, way.z);
        const float gap = side * (way.x + aside - neighbour->CachedSortingOrderController()->Aside());
        if (gap < wanted) pressure += side * (wanted - gap) / 2;
    }
    return pressure;
}
