#pragma once

#include <cstdint>
#include <vector>

#include "core/CachedTransformObject.h"

class Character;
class Collider;
class SortingOrderController;

/// Knows which other figures its own one touches: only these can hide each other, so only these are sorted.
class GroupSpriteController : public CachedTransformObject {
public:
    /// All who take part.
    inline static Registry<GroupSpriteController> groupSpriteControllers;
    static const Registry<GroupSpriteController>& GroupSpriteControllers() { return groupSpriteControllers; }

    /// It takes part while its unit, projectile or item is on.
    bool IsScriptEnabled() const { return isScriptEnabled; }
    const std::vector<Ref<GroupSpriteController>>& NearbySpriteList() const { return nearbySpriteList; }
    SortingOrderController* CachedSortingOrderController();
    /// None if it is something that flies or lies there.
    Character* CachedCharacter();

    /// In front of everybody, for the rest of its unit's life.
    void StandOut();

    void OnCreated() override;
    void OnEnabled() override { TakePart(true); }
    void OnStarted() override;
    void OnDisabled() override { TakePart(false); }

private:
    friend class DepthSorting;
    void TakePart(bool takesPart);
    template <class T>
    void Join(T*) {
        TakePart(true);
    }
    template <class T>
    void Leave(T*) {
        TakePart(false);
    }
    void Forget(const GroupSpriteController* neighbour);
    void OnContact(Collider* other);
    void OnContactEnded(Collider* other);
    void OnDefeated(Object* unit);

    std::vector<Ref<GroupSpriteController>> nearbySpriteList;
    bool isScriptEnabled = true;
    Ref<SortingOrderController> _cachedSortingOrderController;
    Ref<Character> cachedCharacter;
    bool isMoving = false;        // it is in the battle's moving set
    std::uint32_t metInPass = 0;  // the latest pass of the depth sorting that has met it
    DESCRIBE(GroupSpriteController, (CachedTransformObject), isScriptEnabled)
};

/// Has its object's figure sorted in every pass while this is on.
class ZemMovingSprites : public Behaviour {
public:
    void OnEnabled() override;
    void OnDisabled() override;
    DESCRIBE(ZemMovingSprites, ())
};
