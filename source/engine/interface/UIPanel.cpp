#include "engine/interface/UIPanel.h"

#include <unordered_map>

#include "engine/data/DescribedBehaviour.h"
#include "engine/scene/Object.h"

DESCRIBED_BEHAVIOUR(UIPanel);

namespace {
std::unordered_map<const Object*, UIPanel*> panels;
std::uint64_t changes = 1;
}  // namespace

UIPanel* PanelAbove::Of(const Object* object) const {
    if (!object) return nullptr;
    const std::uint64_t now = changes << 32 | object->Moves();
    if (now == asOf_) return panel_;
    asOf_ = now;
    panel_ = nullptr;
    for (; object; object = object->Parent())
        if (const auto found = panels.find(object); found != panels.end()) return panel_ = found->second;
    return nullptr;
}

UIPanel* UIPanel::Outer() const { return outer_.Of(object->Parent()); }

bool UIPanel::Shows(vec3 point) const {
    if (!Enabled()) return false;
    if (Clips()) {
        const vec3 local = object->PointToLocal(point);
        if (!clipRange.Contains({local.x, local.y})) return false;
    }
    const UIPanel* outer = Outer();
    return !outer || outer->Shows(point);
}

void UIPanel::OnCreated() {
    panels[object] = this;
    ++changes;
}

void UIPanel::OnDestroyed() {
    panels.erase(object);
    ++changes;
}
