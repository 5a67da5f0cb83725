#include "spells/Sides.h"

#include "core/ZemHelper.h"
#include "enemies/EnemyController.h"
#include "engine/input/Contacts.h"
#include "units/PlayerController.h"

namespace {
template <class T>
std::vector<Object*> ObjectsOf(const std::vector<T*>& behaviours) {
    std::vector<Object*> objects;
    for (const T* behaviour : behaviours) objects.push_back(behaviour->object);
    return objects;
}
}  // namespace

std::uint32_t Sides::Player() {
    static const std::uint32_t layer = Layer("Player");
    return layer;
}

std::uint32_t Sides::Enemy() {
    static const std::uint32_t layer = Layer("Enemy");
    return layer;
}

std::vector<Object*> Sides::Within(std::uint32_t layers, vec3 centre, float radius) {
    if (layers == Player()) return ObjectsOf(ZemHelper::GetNearByPlayers(radius, centre));
    if (layers == Enemy()) return ObjectsOf(ZemHelper::GetNearbyEnemies(radius, centre));
    return ObjectsOf(Contacts::Around(centre, radius, layers));
}
