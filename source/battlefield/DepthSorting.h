#pragma once

#include <cstdint>
#include <vector>

#include "engine/scene/Ref.h"

class GroupSpriteController;
class Object;

/// Sorts figures by depth, so that those at the back are drawn behind those at the front. Figures are only sorted if
/// they touch each other and one of them moves. In a crowd all figures are sorted together.
class DepthSorting {
public:
    int FramesBetweenPasses() const { return isCrowded ? 4 : 28; }
    /// The sorting order of the rearmost figure. Figures with higher orders are drawn in front.
    static constexpr int FIRST_ORDER = 41;
    /// The difference between the sorting orders of two neighbours. The orders between them are for extra sprites.
    static constexpr int ORDER_STEP = 5;

    /// Includes an object in the sorting. Ignores projectiles, which are drawn above all figures.
    static void AddCharacter(Object* character);
    /// Called when an object leaves the battlefield. Sorts the figures that touch the object, and removes the object
    /// from the list of moving figures.
    void RemoveCharacter(Object* character);
    /// Immediately sorts this figure and those that touch it, even if none of them moves. Does nothing while
    /// `isCrowded` is true, because all figures are then sorted every few frames.
    void ForceResortLayer(GroupSpriteController* group);

    void AddToMovingSprites(GroupSpriteController* group);
    void RemoveFromMovingSprite(GroupSpriteController* group);

    /// Sorts the moving figures and the figures that touch them. While `isCrowded` is true, sorts all figures. The 20
    /// in the name has no meaning.
    void AutoAlignCharacters20();
    /// Sorts all figures, moving or not. Called while the stage fades in.
    void InitAndGroupSprites();

    /// Set to true to request a sorting pass in the next frame, for example when a figure has appeared or jumped.
    bool isPassRequested = false;
    /// Whether each sorting pass includes all figures. Otherwise, a pass includes only moving figures and those that
    /// touch them. True during a fight, and after it until all figures are drawn at their real positions again.
    bool isCrowded = false;

    ~DepthSorting();

private:
    struct FigureDepth {
        GroupSpriteController* group;
        float x, z;
        int order;  // the previous sorting order, which decides between figures at the same position
    };
    void SortWithNeighbours(GroupSpriteController* group);
    /// Fills `figures` with a figure, the figures that it touches, the figures that those touch, and so on.
    void GetGroupSprites(GroupSpriteController* group);
    /// Adds a figure to `figures`, unless it has already been sorted in this pass.
    void AddFigureOnce(GroupSpriteController* group);
    void SortFigures();
    /// Whether `a` is drawn behind `b`.
    static bool Compare(const FigureDepth& a, const FigureDepth& b);

    std::vector<Ref<GroupSpriteController>> currentMovingSprites;
    std::vector<FigureDepth> figures;  // the figures being sorted; a member only to save allocations
    std::uint32_t currentPass = 0;     // how many sorting passes have begun so far
    /// When the figures must be sorted again, this is done twice, in two frames. True between the first time and the
    /// second.
    bool isFirstPassDone = false;
};
