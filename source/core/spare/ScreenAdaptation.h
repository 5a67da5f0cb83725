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

    static void SetPos(Object* go, vec3 position) { go->LocalPosition(position); }
    static void SetScale(Object* go, vec3 scale) { go->LocalScale(scale); }
    /// Nothing without a sprite, like the next one.
    static void ChangeSpriteName(Object* go, const std::string& newSpriteName);
    /// The second one on screens of exactly the middle height.
    static void SwitchAtlas(Object* go, std::shared_ptr<UIAtlas> atlas, std::shared_ptr<UIAtlas> atlasHD);
};

/// Fits the menus to the height for which the interface is laid out.
class AtlasSwitcher : public Behaviour {
public:
    void OnStarted() override;

    // ---- for authors: keeps beside the saved games which objects are meant, by their paths below the interface's
    // root, and finds them again there
    bool SaveAtlasSwitchesSettings();
    void LoadAtlasSwitchesSettings();

private:
    /// Of all layouts, in their order.
    std::vector<Ref<Object>*> switchSprites();

    Ref<UIRoot> uiRoot;
    std::vector<Adaptation> layout640, layout750;
    std::vector<Adaptation> layout768Wide, layout768Tablet;  // of tablets only those with fine art
    DESCRIBE(AtlasSwitcher, (), uiRoot, layout640, layout750, layout768Wide, layout768Tablet, SaveAtlasSwitchesSettings,
             LoadAtlasSwitchesSettings)
};

/// Fits the battle's controls to small phones.
class UIGameAdaptPhone : public Behaviour {
public:
    void OnStarted() override;

    /// For authors: takes the objects anew from a file that the game ships with, a name or path on each line.
    void LinkAffectedObjects();

private:
    std::vector<Adaptation> affectedObjects;
    DESCRIBE(UIGameAdaptPhone, (), affectedObjects, LinkAffectedObjects)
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

/// Shows as much of the stage as the design does: its whole height on tablets, its whole width on wider screens.
class SetCameraOverrides : public Behaviour {
public:
    void OnStarted() override;
    DESCRIBE(SetCameraOverrides, ())
};

/// How an object differs where the interface has another height.
struct ChangeTransformInfo {
    float widthRatio = 0, heightRatio = 0, uirootHeight = 0;
    bool changeLocalPos = false;
    vec3 localPos{0};
    bool changeLocalScale = false;
    vec3 localScale{0};
    DESCRIBE(ChangeTransformInfo, (), widthRatio, heightRatio, uirootHeight, changeLocalPos, localPos, changeLocalScale,
             localScale)
};
struct CustomizationGOInfo {
    Ref<Object> go;
    bool changeScale = false;
    vec3 newScale{0};
    bool changeLocalPos = false;
    vec3 newLocalPos{0};
    DESCRIBE(CustomizationGOInfo, (), go, changeScale, newScale, changeLocalPos, newLocalPos)
};
