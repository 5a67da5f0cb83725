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

/// A behaviour that cameras draw. It is visible while it is on, from `OnStarted` on. Which of two drawables is in front
/// is decided by, in this order: the higher sorting layer, the higher sorting order, the shorter distance to the
/// camera, the higher depth, the younger drawable.
class Drawable : public Behaviour {
public:
    int SortingOrder() const { return sortingOrder; }
    void SortingOrder(int order) { sortingOrder = order; }
    /// The name of one of the `SortingLayers`. If empty, it is the first one, at the back.
    const std::string& SortingLayer() const { return sortingLayer; }
    void SortingLayer(std::string_view layer) { sortingLayer = layer; }
    int Depth() const { return depth; }
    void Depth(int value) { depth = value; }
    /// Whether the drawable is drawn. Hiding it does not disable the behaviour.
    bool Visible() const { return visible; }
    void Visible(bool isVisible);
    Event<Drawable*> onVisibleChanged;

    virtual void Draw(Canvas& canvas, const View& view) = 0;
    /// Returns whether this drawable shows something at a pixel of the screen, even if another drawable is in front.
    virtual bool IsSeenAt(vec2, const View&) const { return false; }
    /// Returns the collection whose pictures this drawable keeps in memory, or null.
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
