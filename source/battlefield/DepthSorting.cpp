#include "battlefield/DepthSorting.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "battlefield/Character.h"
#include "battlefield/GroupSpriteController.h"
#include "battlefield/SortingOrderController.h"

namespace {
/// Figures whose depths differ by less than this count as equally deep. Of these, the one further right is drawn
/// behind.
constexpr float SAME_DEPTH_TOLERANCE = 0.01f;
}  // namespace

DepthSorting::~DepthSorting() {
    for (GroupSpriteController* group : currentMovingSprites)
        if (group) group->isMoving = false;
}

/// Includes an object in the depth sorting. Projectiles are always drawn above all figures.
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
    ++currentPass;
    SortWithNeighbours(group);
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

/// Sorts figures by depth, so that those in front hide those behind. In a crowd, sorts all figures, otherwise only
/// moving figures and those that touch them. Called every few frames, and also in each frame in which
/// `isPassRequested` is true.
void DepthSorting::AutoAlignCharacters20() {
    // A new figure requests to be sorted, but only finds out after this pass which other figures it touches. So each
    // request leads to a second pass in the next frame.
    if (isPassRequested) {
        const bool isSecondPass = isFirstPassDone;
        if (isSecondPass) {
            isPassRequested = false;
            isFirstPassDone = false;
        } else {
            isFirstPassDone = true;  // the request stays, so this function is called again in the next frame
        }
    }

    ++currentPass;
    std::erase(currentMovingSprites, nullptr);  // figures that no longer exist

    if (isCrowded) {
        figures.clear();
        for (GroupSpriteController* group : GroupSpriteController::groupSpriteControllers.All()) AddFigureOnce(group);
        return SortFigures();
    }
    for (std::size_t i = 0; i < currentMovingSprites.size(); ++i) SortWithNeighbours(currentMovingSprites[i]);
}

void DepthSorting::InitAndGroupSprites() {
    ++currentPass;
    for (GroupSpriteController* group : GroupSpriteController::groupSpriteControllers.All()) SortWithNeighbours(group);
}

void DepthSorting::SortWithNeighbours(GroupSpriteController* group) {
    if (isCrowded || !group || group->lastPass == currentPass) return;
    GetGroupSprites(group);
    SortFigures();
}

/// Sorts `figures` from the rearmost to the frontmost, and numbers them in this order. Figures with higher numbers are
/// drawn in front.
void DepthSorting::SortFigures() {
    // First, sorts the figures by their exact depth `z`.
    std::sort(figures.begin(), figures.end(), [](const FigureDepth& a, const FigureDepth& b) {
        return a.z != b.z ? a.z > b.z : a.x != b.x ? a.x > b.x : a.order < b.order;
    });

    // Then corrects the order of neighbours with almost the same depth: the one further right belongs behind the other.
    // `Compare(a, b)` returns true if a belongs behind b.
    for (std::size_t i = 1; i < figures.size(); ++i)
        for (std::size_t index = i; index > 0 && Compare(figures[index], figures[index - 1]); --index)
            std::swap(figures[index], figures[index - 1]);

    int order = FIRST_ORDER;
    for (const FigureDepth& figure : figures) {
        figure.group->CachedSortingOrderController()->SortingOrder(order);
        order += ORDER_STEP;
    }
}

void DepthSorting::GetGroupSprites(GroupSpriteController* group) {
    figures.clear();
    AddFigureOnce(group);
    for (std::size_t i = 0; i < figures.size(); ++i)
        for (GroupSpriteController* neighbour : figures[i].group->nearbySpriteList) AddFigureOnce(neighbour);
}

/// Adds a figure to the ones to sort, unless it has already been sorted in this pass.
void DepthSorting::AddFigureOnce(GroupSpriteController* group) {
    if (!group || group->lastPass == currentPass) return;
    group->lastPass = currentPass;
    const SortingOrderController* sprites = group->CachedSortingOrderController();
    const vec3 position = group->object->Position() + sprites->DrawOffset();
    figures.push_back({group, position.x, position.z, sprites->SortingOrder()});
}

bool DepthSorting::Compare(const FigureDepth& a, const FigureDepth& b) {
    return std::abs(a.z - b.z) < SAME_DEPTH_TOLERANCE ? a.x > b.x : a.z > b.z;
}
