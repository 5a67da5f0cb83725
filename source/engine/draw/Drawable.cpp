/*
 * Keeps a drawable in the painter's list from its start to its destruction, and holds the sorting
 * layer names that all drawables share.
 */
#include "engine/draw/Drawable.h"

#include <algorithm>

#include "engine/data/DescribedBehaviour.h"
#include "engine/draw/Painter.h"
#include "engine/scene/Object.h"

DESCRIBED_BEHAVIOUR(Drawable);

namespace {
std::vector<std::string>& SortingLayerNames() {
    static std::vector<std::string> layers;
    return layers;
}
}  // namespace

/// Sets the names of the sorting layers, from back to front.
void Drawable::SortingLayers(std::vector<std::string> backToFront) { SortingLayerNames() = std::move(backToFront); }
const std::vector<std::string>& Drawable::SortingLayers() { return SortingLayerNames(); }

void Drawable::Visible(bool isVisible) {
    if (visible == isVisible) return;
    visible = isVisible;
    // Handlers already see the new value, and run only if it changed.
    onVisibleChanged(this);
}

vec3 Drawable::SortingPoint() const { return object->Position(); }

void Drawable::OnStarted() { Painter::Get().Add(this); }
// If the drawable never started, its creation number is 0 and `Remove` returns at once.
Drawable::~Drawable() { Painter::Get().Remove(this); }
