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

// Further behaviours that adapt a single object to the screen.

/// How an object of a layout differs on one kind of screen. Members without a value change nothing.
struct Adaptation {
    Ref<Object> object;
    std::optional<vec3> position, scale;
    std::string spriteName;
    std::shared_ptr<UIAtlas> atlas;
    bool hide = false;
    DESCRIBE(Adaptation, (), object, position, scale, spriteName, atlas, hide)

    void Apply() const;

    static void SetPos(Object* target, vec3 position) { target->LocalPosition(position); }
    static void SetScale(Object* target, vec3 scale) { target->LocalScale(scale); }
    /// Gives the sprite of `target` another picture: the one with this name in its atlas. Does nothing if `target` has
    /// no sprite.
    static void ChangeSpriteName(Object* target, const std::string& newSpriteName);
    /// Sets the atlas from which the sprite of `target` takes its picture: `mediumPhoneAtlas` if the screen is exactly
    /// 750 pixels high, otherwise `atlas`. Does nothing if `target` has no sprite.
    static void SwitchAtlas(Object* target, std::shared_ptr<UIAtlas> atlas, std::shared_ptr<UIAtlas> mediumPhoneAtlas);
};

/// Adapts an interface to the kind of screen: moves, scales or hides some of its objects at the start, or replaces
/// their pictures. Each kind of screen has its own list of changes.
class AtlasSwitcher : public Behaviour {
public:
    void OnStarted() override;

    // ---- for authors
    /// Saves which objects this behaviour changes, in a file beside the saved games. Returns false if the file cannot
    /// be written.
    bool SaveAtlasSwitchesSettings();
    /// Reads which objects this behaviour changes from the file that `SaveAtlasSwitchesSettings` has written.
    void LoadAtlasSwitchesSettings();

private:
    /// Returns pointers to the `object` members of all changes in the lists below, so that the caller can read or
    /// replace these objects. Despite its name, switches nothing.
    std::vector<Ref<Object>*> switchSprites();

    Ref<UIRoot> uiRoot;
    /// Changes for screens up to 750 pixels high, on which the interface is 640 units high.
    std::vector<Adaptation> layout640;
    /// Changes for screens on which the interface is 750 units high.
    std::vector<Adaptation> layout750;
    /// Changes for screens more than 1.39 times as wide as high, on which the interface is 768 units high.
    std::vector<Adaptation> layout768Wide;
    /// Changes for tablets with high-resolution art, on which the interface is 768 units high.
    std::vector<Adaptation> layout768Tablet;
    DESCRIBE(AtlasSwitcher, (), uiRoot, layout640, layout750, layout768Wide, layout768Tablet, SaveAtlasSwitchesSettings,
             LoadAtlasSwitchesSettings)
};

/// Adapts the battle's controls to small wide screens.
class UIGameAdaptPhone : public Behaviour {
public:
    void OnStarted() override;

    /// Reads the objects for the changes in `affectedObjects` from the file `UIGameSwitchList.txt`. Each line is the
    /// name or path of one object: the first line for the first change, and so on.
    void LinkAffectedObjects();

private:
    std::vector<Adaptation> affectedObjects;
    DESCRIBE(UIGameAdaptPhone, (), affectedObjects, LinkAffectedObjects)
};

/// Gives a label a font and a size that suit the screen's height.
class ResolutionDependentLabel : public Behaviour {
public:
    struct FontInfo {
        int respondHeight = 0;  // the settings are for screens up to this height, in pixels
        float fontSize = 1;
        UIFont font = UIFont::None;  // None keeps the label's font
        vec3 fontPos{0};             // zero keeps the label's position
        DESCRIBE(FontInfo, (), respondHeight, fontSize, font, fontPos)
    };

    UILabel* CurrentLabel() const { return object->Get<UILabel>(); }
    void OnEnabled() override;

private:
    /// Fonts for screens of different heights. The label uses only the first entry whose `respondHeight` is at least
    /// the height of the screen.
    std::vector<FontInfo> fontSettings;
    DESCRIBE(ResolutionDependentLabel, (), fontSettings)
};

/// Moves its object to the position for this kind of screen: `pos768` on tablets, `pos640` on small wide screens, and
/// `pos1080` on all others.
class ResolutionDependentPos : public Behaviour {
public:
    void Repos();

    void OnEnabled() override;
    void OnStarted() override;

private:
    vec3 pos640{0}, pos768{0}, pos1080{0};
    Ref<UIDraggablePanel> dragPanel;
    bool useStart = true;  // whether the object moves once, at the start, instead of each time it is enabled
    DESCRIBE(ResolutionDependentPos, (), pos640, pos768, pos1080, dragPanel, useStart, Repos)
};

/// Sets which part of a panel's content is visible on small screens.
class ResolutionDependentUIPanel : public Behaviour {
public:
    void OnStarted() override;

private:
    Rect panelClipRange640, panelClipRange750;
    Ref<UIPanel> uiPanel;
    Ref<UIRoot> uiRoot;
    DESCRIBE(ResolutionDependentUIPanel, (), panelClipRange640, panelClipRange750, uiPanel, uiRoot)
};

/// Makes its object wider on wide screens, and taller on tall screens. The taller the screen is, the lower the object
/// is placed.
class ScaleBasedOnScreenWidth : public Behaviour {
public:
    void OnEnabled() override;

private:
    std::optional<float> firstY;
    DESCRIBE(ScaleBasedOnScreenWidth, ())
};

/// Zooms the main camera at the start. On tablets, the camera then shows the whole height of the stage, and on wider
/// screens the whole width of the stage.
class SetCameraOverrides : public Behaviour {
public:
    void OnStarted() override;
    DESCRIBE(SetCameraOverrides, ())
};

/// A new position or scale for an object, meant for screens of a certain shape. No code reads this record yet.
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
