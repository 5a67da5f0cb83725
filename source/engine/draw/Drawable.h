#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/data/Describe.h"
#include "engine/data/Space.h"
#include "engine/scene/Behaviour.h"
#include "engine/scene/Event.h"

class Canvas;
class Collection;
struct View;

/// A behaviour that cameras draw while it is enabled. To find out which of two drawables is in front, their sorting
/// layers are compared first. If these are equal, the sorting order decides, then the distance to the camera, then
/// `Depth`, a number that the game chooses. If all are equal, the younger drawable is in front.
class Drawable : public Behaviour {
public:
    /// Within a sorting layer, drawables with a higher order are in front.
    int SortingOrder() const { return sortingOrder; }
    void SortingOrder(int order) { sortingOrder = order; }
    /// Returns the name of the drawable's sorting layer. An empty name means the first layer, at the back.
    const std::string& SortingLayer() const { return sortingLayer; }
    void SortingLayer(std::string_view layer) { sortingLayer = layer; }
    /// If layer, order and distance to the camera are equal, the drawable with the higher depth is in front.
    int Depth() const { return depth; }
    void Depth(int value) { depth = value; }
    /// Returns whether the drawable is drawn. Hiding it does not disable the behaviour.
    bool Visible() const { return visible; }
    void Visible(bool isVisible);
    Event<Drawable*> onVisibleChanged;

    virtual void Draw(Canvas& canvas, const View& view) = 0;
    /// Returns whether this drawable shows something at a pixel of the screen. Ignores other drawables that cover this
    /// one. Works only for sprites; all other drawables return false.
    virtual bool IsSeenAt(vec2, const View&) const { return false; }
    /// Returns the collection, a set of pictures, that this drawable keeps in memory. Returns null if there is none.
    virtual const Collection* UsedCollection() const { return nullptr; }
    /// Returns the point whose distance to the camera counts for the drawing order.
    virtual vec3 SortingPoint() const;

    /// Sets the names of the sorting layers, from back to front.
    static void SortingLayers(std::vector<std::string> backToFront);
    static const std::vector<std::string>& SortingLayers();

    ~Drawable() override;
    void OnStarted() override;

protected:
    int sortingOrder = 0;
    std::string sortingLayer;
    int depth = 0;
    bool visible = true;

public:
    DESCRIBE(Drawable, (), sortingOrder, sortingLayer, depth, visible)

private:
    friend class Painter;
    std::uint32_t creationNumber_ = 0;  // higher for younger drawables; 0 before `OnStarted`
};
