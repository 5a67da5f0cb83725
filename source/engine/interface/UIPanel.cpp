#include "engine/interface/UIPanel.h"

#include <unordered_map>

#include "engine/data/DescribedBehaviour.h"
#include "engine/scene/Object.h"

DESCRIBED_BEHAVIOUR(UIPanel);

namespace {
std::unordered_map<const Object*, UIPanel*> panelsByObject;
std::uint64_t panelChangeCount = 1;
}  // namespace

UIPanel* PanelAbove::FindIncluding(const Object* object) const { return FindFrom(object, object); }
UIPanel* PanelAbove::FindAbove(const Object* object) const { return FindFrom(object->Parent(), object); }

/// Returns the nearest panel on `firstObject` or one of its parents, or null. `innerObject` is the object whose panel
/// is wanted: `firstObject` itself or its child.
///
/// Each PanelAbove belongs to one object and always does the same search, so it can remember the result.
UIPanel* PanelAbove::FindFrom(const Object* firstObject, const Object* innerObject) const {
    // The result is still valid if no panel was added or removed, and `innerObject` has not moved. Both counters are
    // stored in one number.
    const std::uint64_t currentVersions = panelChangeCount << 32 | innerObject->TransformVersion();
    if (currentVersions == cacheKey_) return panel_;
    cacheKey_ = currentVersions;

    panel_ = nullptr;
    for (const Object* object = firstObject; object; object = object->Parent())
        if (const auto found = panelsByObject.find(object); found != panelsByObject.end())
            return panel_ = found->second;
    return nullptr;
}

UIPanel* UIPanel::OuterPanel() const { return panelAbove_.FindAbove(object); }

/// Returns whether a widget of this panel would be visible at a point of the world. For that, this panel and all panels
/// that contain it must be enabled, and the point must lie inside of their clip ranges.
bool UIPanel::IsPointVisible(vec3 point) const {
    if (!Enabled()) return false;
    if (HasClipRange()) {
        const vec3 local = object->PointToLocal(point);
        if (!clipRange.Contains({local.x, local.y})) return false;
    }
    const UIPanel* outer = OuterPanel();
    return !outer || outer->IsPointVisible(point);
}

void UIPanel::OnCreated() {
    panelsByObject[object] = this;
    ++panelChangeCount;
}

void UIPanel::OnDestroyed() {
    const auto found = panelsByObject.find(object);
    if (found == panelsByObject.end() || found->second != this) return;  // another panel has replaced this one
    panelsByObject.erase(found);
    ++panelChangeCount;
}
