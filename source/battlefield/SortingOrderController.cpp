#include "battlefield/SortingOrderController.h"

#include "core/Helper.h"
#include "engine/draw/Animator.h"

DESCRIBED_BEHAVIOUR(SortingOrderController);

namespace {
/// For this number of frames, the sprites of a new figure may still be rearranged.
constexpr std::uint64_t STARTUP_FRAMES = 30;
}  // namespace

/// Sets the sorting order of all sprites of the figure. Figures with a higher order are drawn in front. Normally,
/// setting the same order again does nothing. But in a figure's first frames, and after a sprite has been added, the
/// sprites get their order again.
void SortingOrderController::SortingOrder(int order) {
    const bool canSkipSameOrder = optimizeMode;
    if (canSkipSameOrder && order == _sortingOrder) return;
    if (startupFrame == 0) startupFrame = Time::Frame();
    if (Time::Frame() - startupFrame > STARTUP_FRAMES) optimizeMode = true;

    _sortingOrder = order;
    InitSprites();  // fills the list `sprites` in the first call, later does nothing
    for (Sprite* sprite : sprites)
        if (sprite && sprite->IsOn()) OnSpriteActived(sprite);  // gives the sprite its order
    OnSortingOrderChanged(this);
}

void SortingOrderController::DrawOffset(vec3 offset) {
    if (offset == drawOffset) return;
    drawOffset = offset;
    for (Sprite* sprite : sprites)
        if (sprite) sprite->SetDrawOffset(offset);
}

void SortingOrderController::MoveToDrawnPosition() {
    object->Position(object->Position() + std::exchange(drawOffset, vec3(0)));
    // This includes sprites that other classes have attached to the figure and have given an offset themselves.
    for (Sprite* sprite : object->AllBelow<Sprite>(Inactive::Include)) sprite->SetDrawOffset(drawOffset);
}

void SortingOrderController::InitSprites() {
    if (std::exchange(initAlready, true)) return;
    for (Sprite* sprite : object->AllBelow<Sprite>(Inactive::Include)) RegisterSprite(sprite);
}

void SortingOrderController::OnSpriteActived(Sprite* sprite) {
    if (sprite->followsParentOrder) sprite->SortingOrder(_sortingOrder + sprite->inheritedSortingOrder);
}

void SortingOrderController::RegisterSprite(Sprite* sprite) {
    if (Helper::Contains(sprites, sprite)) return;
    sprites.push_back(sprite);
    sprite->SetDrawOffset(drawOffset);
    sprite->onActivated.Add(this, &SortingOrderController::OnSpriteActived);
}

void SortingOrderController::AddSprite(Sprite* sprite) {
    if (!sprite) return;
    RegisterSprite(sprite);
    OnSpriteActived(sprite);
    optimizeMode = false;
}

void SortingOrderController::RemoveSprite(Sprite* sprite) {
    if (!sprite) return;
    std::erase(sprites, sprite);
    sprite->SetDrawOffset(vec3(0));
    sprite->onActivated.Remove(this, &SortingOrderController::OnSpriteActived);
}

void SortingOrderController::AddSprites(const std::vector<AnimatedSprite*>& animators) {
    for (AnimatedSprite* animator : animators) AddSprite(animator);
}

void SortingOrderController::RemoveSprites(const std::vector<AnimatedSprite*>& animators) {
    for (AnimatedSprite* animator : animators) RemoveSprite(animator);
}
