#pragma once

#include <cstdint>
#include <vector>

#include "engine/scene/Ref.h"

class GroupSpriteController;
class Object;

/// Sorts figures by depth, so that those at the back are drawn behind those at the front. Only figures that touch each
/// other are sorted, and only when one of them moves. In a crowd all figures are sorted together.
class DepthSorting {
public:
    int FramesBetweenPasses() const { return isCrowded ? 4 : 28; }
    /// The sorting order of the rearmost figure in a group, and the step to the next one. The steps leave room for
    /// extra sprites of a figure.
    static constexpr int FIRST_ORDER = 41, STEP = 5;

    /// Includes an object in the sorting. Ignores projectiles, which are drawn above all figures.
    static void AddCharacter(Object* character);
    /// Called when an object leaves the battlefield. Sorts the figures that touch it, and removes it from the list of
    /// moving figures.
    void RemoveCharacter(Object* character);
    /// Immediately sorts this figure and those that touch it, even if none of them moves.
    void ForceResortLayer(GroupSpriteController* group);

    void AddToMovingSprites(GroupSpriteController* group);
    void RemoveFromMovingSprite(GroupSpriteController* group);

    /// Makes one sorting pass: sorts each moving figure together with the figures that touch it.
    void AutoAlignCharacters20();
    /// Sorts all figures, moving or not. Called while the stage fades in.
    void InitAndGroupSprites();

    /// Requests a sorting pass in the next frame, because a figure has appeared or jumped.
    bool isPassRequested = false;
    /// Set while FigureSpacing draws figures beside their real positions. They may then hide figures that do not touch
    /// them. So each pass sorts all figures together, and the calls that sort only some of them do nothing.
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
    std::vector<FigureDepth> figures;  // the figures being sorted; a member, so that a pass allocates no memory
    std::uint32_t currentPass = 0;
    bool isSecondRequestedPass = false;
};
