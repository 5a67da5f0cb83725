#pragma once

#include <cstdint>
#include <vector>

#include "engine/scene/Ref.h"

class GroupSpriteController;
class Object;

/// Draws who stands further back behind who stands in front. Only figures that touch each other are sorted, and only
/// when one of them moves.
class DepthSorting {
public:
    /// Every so many frames there is a pass.
    static constexpr int EVERY_FRAMES = 28;
    /// Of whoever stands at the back of a group; the next ones follow in steps that leave room for their extras.
    static constexpr int FIRST_ORDER = 41, STEP = 5;

    /// Makes an object one of those that are sorted. Not projectiles: they fly above everybody.
    static void AddCharacter(Object* character);
    /// Sorts once more around somebody who leaves.
    void RemoveCharacter(Object* character);
    /// Whether he moves or not.
    void ForceResortLayer(GroupSpriteController* group);

    void AddToMovingSprites(GroupSpriteController* group);
    void RemoveFromMovingSprite(GroupSpriteController* group);

    /// One pass over everybody who touches somebody that moves.
    void AutoAlignCharacters20();
    /// One pass over everybody there is.
    void InitAndGroupSprites();

    /// Somebody has come or jumped: the next pass cannot wait.
    bool forceAlignCharacter = false;

    ~DepthSorting();

private:
    struct Place {
        GroupSpriteController* group;
        float x, z;
        int order;  // until now: those who stand on one spot keep it
    };
    void SortAround(GroupSpriteController* group);
    /// Gathers it, whom it touches, whom they touch, and so on.
    void GetGroupSprites(GroupSpriteController* group);
    void Gather(GroupSpriteController* group);
    /// The first one stands further back.
    static bool Compare(const Place& a, const Place& b);

    std::vector<Ref<GroupSpriteController>> currentMovingSprites;
    std::vector<Place> gathered;  // who is sorted just now; kept, so that a pass allocates nothing
    std::uint32_t pass = 0;
    bool isSecondForced = false;
};
