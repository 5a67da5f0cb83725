#include "engine/interface/UIPanel.h"

#include <unordered_map>

#include "engine/data/DescribedBehaviour.h"
#include "engine/scene/Object.h"

DESCRIBED_BEHAVIOUR(UIPanel);

namespace {
std::unordered_map<const Object*, UIPanel*> panels;
std::uint64_t changes = 1;
}  // namespace

UIPanel* PanelAbove::Of(const Object* object) const { return Find(object, object); }
UIPanel* PanelAbove::Beyond(const Object* object) const { return Find(object->Parent(), object); }

UIPanel* PanelAbove::Find(const Object* first, const Object* whose) const {
    const std::uint64_t now = changes << 32 | whose->TransformVersion();
    if (now == asOf_) return panel_;
    asOf_ = now;
    panel_ = nullptr;
    for (const Object* object = first; object; object = object->Parent())
        if (const auto found = panels.find(object); found != panels.end()) return panel_ = found->second;
    return nullptr;
}

UIPanel* UIPanel::Outer() const { return outer_.Beyond(object); }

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
    const auto found = panels.find(object);
    if (found == panels.end() || found->second != this) return;  // another panel has taken its place
    panels.erase(found);
    ++changes;
}
