#pragma once

#include <span>

#include "core/CachedTransformObject.h"
#include "core/UiAtlasManager.h"
#include "core/UiMenuController.h"

/// The base class of the screens that open over the world map and lead back to it: upgrades, tavern, books,
/// achievements. This is a complete screen, opened by `Almanac::almanac->Show()`:
///
///     class Almanac : public MapScreen {
///     public:
///         inline static Ref<Almanac> almanac;
///
///         Almanac() : MapScreen(MenuPanel::Type::Almanac, {}) {}
///         void OnCreated() override { almanac = this; }
///         DESCRIBE(Almanac, (MapScreen))
///     };
///
/// The layout file of the screen has `<UIPanel atlas="Atlas/Common/AtlasCommon"/>`, or another atlas, and
/// `<Almanac uiContainer="Container"/>`. The object "Container" contains everything visible.
class MapScreen : public CachedTransformObject {
public:
    /// The scale of the content when a screen starts to open. The content then grows to its full size.
    static constexpr float START_SCALE = 0.7f;
    /// The time in which the content of a closing screen shrinks.
    static constexpr float CLOSE_SECONDS = 0.2f;

    /// Loads the textures of the screen, then opens it.
    void Show();

    void OnFrame() override;
    void OnDisabled() override;

protected:
    /// `atlases` lists the textures that the screen needs besides those of the map. Pass a constant, because the list
    /// is not copied.
    MapScreen(MenuPanel::Type type, std::span<const AtlasPath> atlases) : type(type), atlases(atlases) {}

    /// Called when the screen has been opened, while its content is still growing.
    virtual void OnShown() {}
    /// Returns to the map. Does nothing if the screen is already closing.
    void Leave();
    /// Called when the screen begins to close.
    virtual void OnLeaving() {}
    /// Called when the back key is pressed and no other panel is in front of the screen. Closes the screen by default.
    virtual void OnBackKey() { Leave(); }
    /// Shrinks the content, then calls this screen's function with the name `onClosed`. `fadeOutDimScreen` also fades
    /// out the dark layer behind the screen. Returns false if the screen is already closing.
    bool Close(const char* onClosed, bool fadeOutDimScreen);

    const MenuPanel::Type type;
    Ref<Object> uiContainer;
    bool isExiting = false;
    DESCRIBE(MapScreen, (CachedTransformObject), uiContainer, isExiting, Exit)

private:
    Sequence LoadAndOpen();
    void Exit();

    const std::span<const AtlasPath> atlases;
};
