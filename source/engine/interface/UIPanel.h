#pragma once

#include <cstdint>

#include "engine/data/Describe.h"
#include "engine/data/Space.h"
#include "engine/interface/UIAtlas.h"
#include "engine/scene/Behaviour.h"

class UIPanel;

/// Finds the panel that an object belongs to, and remembers it until somebody has moved. Each is for one object.
class PanelAbove {
public:
    /// The nearest on the object or above it.
    UIPanel* Of(const Object* object) const;
    /// The nearest above it.
    UIPanel* Beyond(const Object* object) const;

private:
    UIPanel* Find(const Object* first, const Object* whose) const;

    mutable Ref<UIPanel> panel_;
    mutable std::uint64_t asOf_ = 0;
};

/// Holds together what lies below it: switched off it hides all that, and its alpha and clip range count for it.
class UIPanel : public Behaviour {
public:
    float alpha = 1;
    /// Nothing shows and nothing can be touched outside, in this object's coordinates from the lower left corner.
    /// A width of 0 clips nothing.
    Rect clipRange{0, 0, 0, 0};
    /// How wide the edge fades, left and right, and above and below.
    vec2 softness{0};
    /// For the sprites below that name none when they are created.
    std::shared_ptr<UIAtlas> atlas;
    DESCRIBE(UIPanel, (), alpha, clipRange, softness, atlas)

    bool Clips() const { return clipRange.width > 0; }
    /// The next panel above; none if this is the outermost.
    UIPanel* Outer() const;
    /// Is the panel switched on, and this place of the world inside its clip range? With the panels above it.
    bool Shows(vec3 point) const;

    void OnCreated() override;
    void OnDestroyed() override;

private:
    PanelAbove outer_;
};
