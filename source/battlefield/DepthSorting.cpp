#include "battlefield/DepthSorting.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "battlefield/Character.h"
#include "battlefield/GroupSpriteController.h"
#include "battlefield/SortingOrderController.h"

namespace {
/// Figures whose depths differ by less than this stand in one line. There the one further right is drawn behind.
constexpr float SAME_LINE = 0.01f;
}  // namespace

DepthSorting::~DepthSorting() {
    for (GroupSpriteController* group : currentMovingSprites)
        if (group) group->isMoving = false;
}

void DepthSorting::AddCharacter(Object* character) {
    static const std::uint32_t PROJECTILE = Layer("Projectile");
    if (!character || character->layer == PROJECTILE) return;
    character->GetOrAdd<SortingOrderController>();
    if (character->tag.empty()) character->tag = Character::ENEMY_TAG;
    character->GetOrAdd<GroupSpriteController>();
}

void DepthSorting::RemoveCharacter(Object* character) {
    if (auto* group = character ? character->Get<GroupSpriteController>() : nullptr) {
        ForceResortLayer(group);
        RemoveFromMovingSprite(group);
    }
}

void DepthSorting::ForceResortLayer(GroupSpriteController* group) {
    ++pass;
    SortAround(group);
}

void DepthSorting::AddToMovingSprites(GroupSpriteController* group) {
    if (!group || group->isMoving) return;
    group->isMoving = true;
    currentMovingSprites.push_back(group);
}

void DepthSorting::RemoveFromMovingSprite(GroupSpriteController* group) {
    if (!group || !group->isMoving) return;
    group->isMoving = false;
    std::erase(currentMovingSprites, group);
}

void DepthSorting::AutoAlignCharacters20() {
    // A new figure touches its neighbours only after its first frame, so each request is valid for two passes.
    if (forceAlignCharacter && std::exchange(isSecondForced, !isSecondForced)) forceAlignCharacter = false;
    ++pass;
    std::erase(currentMovingSprites, nullptr);
    if (isCrowded) {
        gathered.clear();
        for (GroupSpriteController* group : GroupSpriteController::groupSpriteControllers.All()) Gather(group);
        return SortGathered();
    }
    // By index: handlers of a new sorting order may add figures to this list.
    for (std::size_t i = 0; i < currentMovingSprites.size(); ++i) SortAround(currentMovingSprites[i]);
}

void DepthSorting::InitAndGroupSprites() {
    ++pass;
    for (GroupSpriteController* group : GroupSpriteController::groupSpriteControllers.All()) SortAround(group);
}

void DepthSorting::SortAround(GroupSpriteController* group) {
    if (isCrowded || !group || group->metInPass == pass) return;
    GetGroupSprites(group);
    SortGathered();
}

void DepthSorting::SortGathered() {
    // Compare is not transitive: a may be in one line with b, and b with c, but not a with c. The standard sort cannot
    // handle that, so it only sorts roughly, and the loop below does the rest.
    std::sort(gathered.begin(), gathered.end(), [](const Place& a, const Place& b) {
        return a.z != b.z ? a.z > b.z : a.x != b.x ? a.x > b.x : a.order < b.order;
    });
    for (std::size_t i = 1; i < gathered.size(); ++i)
        for (std::size_t at = i; at > 0 && Compare(gathered[at], gathered[at - 1]); --at)
            std::swap(gathered[at], gathered[at - 1]);

    int order = FIRST_ORDER;
    for (const Place& place : gathered) {
        place.group->CachedSortingOrderController()->SortingOrder(order);
        order += STEP;
    }
}

void DepthSorting::GetGroupSprites(GroupSpriteController* group) {
    gathered.clear();
    Gather(group);
    for (std::size_t i = 0; i < gathered.size(); ++i)
        for (GroupSpriteController* neighbour : gathered[i].group->nearbySpriteList) Gather(neighbour);
}

void DepthSorting::Gather(GroupSpriteController* group) {
    if (!group || group->metInPass == pass) return;
    group->metInPass = pass;
    const SortingOrderController* sprites = group->CachedSortingOrderController();
    const vec3 position = group->object->Position() + sprites->Aside();
    gathered.push_back({group, position.x, position.z, sprites->SortingOrder()});
}

bool DepthSorting::Compare(const Place& a, const Place& b) {
    return std::abs(a.z - b.z) < SAME_LINE ? a.x > b.x : a.z > b.z;
}
