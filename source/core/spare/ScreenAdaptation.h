#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/Engine.h"
#include "engine/interface/UIAtlas.h"
#include "engine/interface/UILabel.h"

class UIDraggablePanel;
class UIPanel;
class UIRoot;

// More small behaviours that fit a single thing to the screen at hand.

/// How one object differs on a kind of screen. What is left out stays as it is.
struct Adaptation {
    Ref<Object> object;
    std::optional<vec3> position, scale;
    std::string spriteName;
    std::shared_ptr<UIAtlas> atlas;
    bool hide = false;
    DESCRIBE(Adaptation, (), object, position, scale, spriteName, atlas, hide)

    void Apply() const;
};

/// Fits the menus to the height for which the interface is laid out.
class AtlasSwitcher : public Behaviour {
public:
    void OnStarted() override;

private:
    Ref<UIRoot> uiRoot;
    std::vector<Adaptation> layout640, layout750;
    std::vector<Adaptation> layout768Wide, layout768Tablet;  // of tablets only those with fine art
    DESCRIBE(AtlasSwitcher, (), uiRoot, layout640, layout750, layout768Wide, layout768Tablet)
};

/// Fits the battle's controls to small phones.
class UIGameAdaptPhone : public Behaviour {
public:
    void OnStarted() override;

private:
    std::vector<Adaptation> affectedObjects;
    DESCRIBE(UIGameAdaptPhone, (), affectedObjects)
};

/// Sets a label in letters that suit the screen's height.
class ResolutionDependentLabel : public Behaviour {
public:
    struct FontInfo {
        int respondHeight = 0;  // for screens up to this height
        float fontSize = 1;
        UIFont font = UIFont::None;  // None keeps the label's own
        vec3 fontPos{0};             // zero keeps its place
        DESCRIBE(FontInfo, (), respondHeight, fontSize, font, fontPos)
    };

    UILabel* CurrentLabel() const { return object->Get<UILabel>(); }
    void OnEnabled() override;

private:
    std::vector<FontInfo> fontSettings;  // the first that fits counts
    DESCRIBE(ResolutionDependentLabel, (), fontSettings)
};

/// Puts its object where the kind of screen wants it: small wide ones, tablets, large wide ones.
class ResolutionDependentPos : public Behaviour {
public:
    void Repos();

    void OnEnabled() override;
    void OnStarted() override;

private:
    vec3 pos640{0}, pos768{0}, pos1080{0};
    Ref<UIDraggablePanel> dragPanel;
    bool useStart = true;  // once, at the start; else shortly after every time it is enabled
    DESCRIBE(ResolutionDependentPos, (), pos640, pos768, pos1080, dragPanel, useStart, Repos)
};

/// Gives a panel another window where the interface is laid out for small screens.
class ResolutionDependentUIPanel : public Behaviour {
public:
    void OnStarted() override;

private:
    Rect panelClipRange640, panelClipRange750;
    Ref<UIPanel> uiPanel;
    Ref<UIRoot> uiRoot;
    DESCRIBE(ResolutionDependentUIPanel, (), panelClipRange640, panelClipRange750, uiPanel, uiRoot)
};

/// Stretches its object over the screen.
class ScaleBasedOnScreenWidth : public Behaviour {
public:
    void OnEnabled() override;

private:
    std::optional<float> firstHeight;
    DESCRIBE(ScaleBasedOnScreenWidth, ())
};
