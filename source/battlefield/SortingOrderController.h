#pragma once

#include <cstdint>
#include <vector>

#include "core/CachedTransformObject.h"

/// Gives the sprites of a figure their sorting order: sprites with a higher number are drawn in front. The number is
/// the order of the whole figure plus the sprite's own offset.
class SortingOrderController final : public CachedTransformObject {
public:
    int SortingOrder() const { return _sortingOrder; }
    void SortingOrder(int order);
    /// The offset from the figure's real position to where it is drawn.
    vec3 DrawOffset() const { return drawOffset; }
    void DrawOffset(vec3 offset);
    /// Moves the object to the position where its figure is drawn, and sets `DrawOffset` to 0. The player sees no
    /// change.
    void MoveToDrawnPosition();

    // ---- temporary sprites
    void AddSprite(Sprite* sprite);
    void RemoveSprite(Sprite* sprite);
    void AddSprites(const std::vector<AnimatedSprite*>& animators);
    void RemoveSprites(const std::vector<AnimatedSprite*>& animators);

    Event<SortingOrderController*> OnSortingOrderChanged;

    vec2 spriteSize{0};

private:
    void InitSprites();
    /// Adds a sprite to the figure. From now on, the sprite gets its sorting order each time it is activated. This
    /// number decides which sprites are drawn in front.
    void RegisterSprite(Sprite* sprite);
    /// Called when a sprite is activated. Sets its sorting order, which decides which sprites are drawn in front.
    void OnSpriteActived(Sprite* sprite);

    std::vector<Ref<Sprite>> sprites;
    int _sortingOrder = 0;
    vec3 drawOffset{0};
    std::uint64_t startupFrame = 0;  // the frame in which the figure first got a sorting order
    bool optimizeMode = false;       // if true, setting the same sorting order again does nothing
    bool initAlready = false;
    DESCRIBE(SortingOrderController, (CachedTransformObject), spriteSize, _sortingOrder)
};
