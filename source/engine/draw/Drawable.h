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

/// Something that cameras draw. What goes over what is decided by, in this order: the sorting layer, the sorting order,
/// who is nearer to the camera, the depth, and who is younger. It shows from its start step on, while it is on.
class Drawable : public Behaviour {
public:
    int SortingOrder() const { return sortingOrder; }
    void SortingOrder(int order) { sortingOrder = order; }
    /// One of `SortingLayers`; empty for the first.
    const std::string& SortingLayer() const { return sortingLayer; }
    void SortingLayer(std::string_view layer) { sortingLayer = layer; }
    int Depth() const { return depth; }
    void Depth(int value) { depth = value; }
    /// The renderer's own switch, beside that of the behaviour.
    bool Visible() const { return visible; }
    void Visible(bool shows);
    Event<Drawable*> onVisibleChanged;

    virtual void Draw(Canvas& canvas, const View& view) = 0;
    /// Whether one sees something of it at a pixel of the screen, unless others hide it.
    virtual bool IsSeenAt(vec2, const View&) const { return false; }
    /// The collection whose pictures it keeps in memory, if it has one.
    virtual const Collection* DrawsFrom() const { return nullptr; }
    /// Whose distance from the camera counts.
    virtual vec3 SortingPoint() const;

    /// Names the sorting layers, from the back to the front.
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
    std::uint32_t age_ = 0;  // the younger the higher; 0 before the start step
};
