#pragma once

#include <cstdint>
#include <vector>

#include "core/CachedTransformObject.h"

/// Puts all sprites of a figure into one place of the depth sorting, each with its own offset. A sprite that is
/// switched on later takes its place by itself.
class SortingOrderController final : public CachedTransformObject {
public:
    int SortingOrder() const { return _sortingOrder; }
    void SortingOrder(int order);
    /// Draws the whole figure so far from its place.
    vec3 Aside() const { return aside; }
    void Aside(vec3 way);
    /// Moves it there, so that nothing changes for the eye.
    void StandWhereSeen();

    // ---- sprites that are shown on the figure for a while
    void AddSprite(Sprite* sprite);
    void RemoveSprite(Sprite* sprite);
    void AddSprites(const std::vector<AnimatedSprite*>& animators);
    void RemoveSprites(const std::vector<AnimatedSprite*>& animators);

    Event<SortingOrderController*> OnSortingOrderChanged;

    vec2 spriteSize{0};

private:
    void InitSprites();
    void Join(Sprite* sprite);
    void OnSpriteActived(Sprite* sprite);

    std::vector<Ref<Sprite>> sprites;
    int _sortingOrder = 0;
    vec3 aside{0};
    std::uint64_t startupFrame = 0;  // of the first order
    bool optimizeMode = false;       // an order that has not changed is not passed on
    bool initAlready = false;
    DESCRIBE(SortingOrderController, (CachedTransformObject), spriteSize, _sortingOrder)
};
