#pragma once

#include <cstdint>

#include "engine/data/Describe.h"
#include "engine/data/Space.h"
#include "engine/interface/UIAtlas.h"
#include "engine/scene/Behaviour.h"

class UIPanel;

/// Finds the panel that one object belongs to, and remembers the result until the object moves or any panel is added or
/// removed. Use a separate PanelAbove for each object, and only one of the two functions. Otherwise the remembered
/// result may be wrong.
class PanelAbove {
public:
    /// Returns the panel on the object itself, else on the nearest parent that has one. Null if there is none.
    UIPanel* FindIncluding(const Object* object) const;
    /// Returns the panel on the nearest parent that has one, or null. Ignores a panel on the object itself.
    UIPanel* FindAbove(const Object* object) const;

private:
    UIPanel* FindFrom(const Object* firstObject, const Object* innerObject) const;

    mutable Ref<UIPanel> panel_;
    mutable std::uint64_t cacheKey_ = 0;
};

/// Groups all widgets on its object and on the objects below. Disabling the panel hides these widgets. The panel can
/// also make them transparent (`alpha`), or show only those parts that lie in a certain area (`clipRange`).
class UIPanel : public Behaviour {
public:
    float alpha = 1;
    /// Widgets of the panel are visible and can be touched only inside of this area. It is in this object's
    /// coordinates, and x and y are its lower left corner. With a width of 0 there is no limit.
    Rect clipRange{0, 0, 0, 0};
    /// The width of the edges inside of `clipRange` where widgets fade out, in this object's coordinates: x for the
    /// left and right edge, y for the upper and lower one.
    vec2 softness{0};
    /// The atlas for all sprites of this panel that have no atlas of their own.
    std::shared_ptr<UIAtlas> atlas;
    DESCRIBE(UIPanel, (), alpha, clipRange, softness, atlas)

    bool HasClipRange() const { return clipRange.width > 0; }
    /// Returns the panel that contains this one, or null.
    UIPanel* OuterPanel() const;
    /// Returns whether a widget of this panel would be visible at this point of the world. The panel and all panels
    /// that contain it must be enabled, and the point must lie inside of their clip ranges.
    bool IsPointVisible(vec3 point) const;

    void OnCreated() override;
    void OnDestroyed() override;

private:
    PanelAbove panelAbove_;
};
