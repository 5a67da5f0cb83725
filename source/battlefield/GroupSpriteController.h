#pragma once

#include <cstdint>
#include <vector>

#include "core/CachedTransformObject.h"

class Character;
class Collider;
class SortingOrderController;

/// Lets a figure take part in the depth sorting. Keeps a list of the other figures that this one touches. Outside a
/// fight, only figures that touch each other are sorted.
class GroupSpriteController : public CachedTransformObject {
public:
    /// All figures that take part in the depth sorting.
    inline static Registry<GroupSpriteController> groupSpriteControllers;
    static const Registry<GroupSpriteController>& GroupSpriteControllers() { return groupSpriteControllers; }

    /// Whether the figure takes part in the depth sorting. Usually true while the unit, projectile or item to which the
    /// figure belongs is enabled.
    bool IsScriptEnabled() const { return isScriptEnabled; }
    const std::vector<Ref<GroupSpriteController>>& NearbySpriteList() const { return nearbySpriteList; }
    SortingOrderController* CachedSortingOrderController();
    /// Returns the figure's character, or null for projectiles, items and props.
    Character* CachedCharacter();

    /// Draws the figure in front of all others until its character leaves the battle. Called for a defeated boss.
    void DrawInFrontOfAll();

    void OnCreated() override;
    void OnEnabled() override { IncludeInSorting(/*isIncluded=*/true); }
    void OnStarted() override;
    void OnDisabled() override { IncludeInSorting(/*isIncluded=*/false); }

private:
    friend class DepthSorting;
    /// Includes the figure in the depth sorting, or excludes it.
    void IncludeInSorting(bool isIncluded);
    template <class T>
    void OnOwnerEnabled(T*) {
        IncludeInSorting(/*isIncluded=*/true);
    }
    template <class T>
    void OnOwnerDisabled(T*) {
        IncludeInSorting(/*isIncluded=*/false);
    }
    /// Called when another figure no longer touches this one. Removes the other figure from `nearbySpriteList`.
    void RemoveNeighbour(const GroupSpriteController* neighbour);
    void OnContact(Collider* otherCollider);
    void OnContactEnded(Collider* otherCollider);
    void OnDefeated(Object* unit);

    std::vector<Ref<GroupSpriteController>> nearbySpriteList;
    bool isScriptEnabled = true;
    Ref<SortingOrderController> _cachedSortingOrderController;
    Ref<Character> cachedCharacter;
    bool isMoving = false;       // the figure is in the list of moving figures
    std::uint32_t lastPass = 0;  // number of the latest sorting pass that has included this figure
    DESCRIBE(GroupSpriteController, (CachedTransformObject), isScriptEnabled)
};

/// Marks a figure as moving, so that each sorting pass updates its drawing order.
class ZemMovingSprites : public Behaviour {
public:
    void OnEnabled() override;
    void OnDisabled() override;
    DESCRIBE(ZemMovingSprites, ())
};
