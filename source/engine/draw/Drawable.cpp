#include "engine/draw/Drawable.h"

#include <algorithm>

#include "engine/data/DescribedBehaviour.h"
#include "engine/draw/Painter.h"
#include "engine/scene/Object.h"

DESCRIBED_BEHAVIOUR(Drawable);

namespace {
std::vector<std::string>& Layers() {
    static std::vector<std::string> layers;
    return layers;
}
}  // namespace

void Drawable::SortingLayers(std::vector<std::string> backToFront) { Layers() = std::move(backToFront); }
const std::vector<std::string>& Drawable::SortingLayers() { return Layers(); }

void Drawable::Visible(bool shows) {
    if (visible == shows) return;
    visible = shows;
    onVisibleChanged(this);
}

vec3 Drawable::SortingPoint() const { return object->Position(); }

void Drawable::OnStarted() { Painter::Get().Join(this); }
Drawable::~Drawable() { Painter::Get().Leave(this); }
