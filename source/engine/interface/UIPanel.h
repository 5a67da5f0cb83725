#pragma once

#include <cstdint>

#include "engine/data/Describe.h"
#include "engine/data/Space.h"
#include "engine/interface/UIAtlas.h"
#include "engine/scene/Behaviour.h"

class UIPanel;

/// Finds the panel that an object belongs to, and caches it until the object moves or a panel is added or removed. Each
/// object needs an instance of its own.
class PanelAbove {
public:
    /// Returns the nearest panel on the object or above it, or null.
    UIPanel* FindIncluding(const Object* object) const;
    /// Returns the nearest panel above the object, or null.
    UIPanel* FindAbove(const Object* object) const;

private:
    UIPanel* FindFrom(const Object* firstObject, const Object* cacheOwner) const;

    mutable Ref<UIPanel> panel_;
    mutable std::uint64_t cacheKey_ = 0;
};

/// A group of all widgets on its object and below it. Disabling the panel hides them. Its alpha and its clip range
/// apply to all of them.
class UIPanel : public Behaviour {
public:
    float alpha = 1;
    /// Nothing outside of this area is visible or can be touched. It is in this object's coordinates, and x and y are
    /// its lower left corner. A width of 0 switches clipping off.
    Rect clipRange{0, 0, 0, 0};
    /// The width of the fading edges: x for left and right, y for top and bottom.
    vec2 softness{0};
    /// The atlas for sprites below this panel that have no atlas of their own when they are created.
    std::shared_ptr<UIAtlas> atlas;
    DESCRIBE(UIPanel, (), alpha, clipRange, softness, atlas)

    bool HasClipRange() const { return clipRange.width > 0; }
    /// Returns the next panel above this one, or null.
    UIPanel* OuterPanel() const;
    /// Returns whether the panel is enabled and this point of the world lies inside its clip range. The same must be
    /// true for all panels above it.
    bool IsPointVisible(vec3 point) const;

    void OnCreated() override;
    void OnDestroyed() override;

private:
    PanelAbove panelAbove_;
};
