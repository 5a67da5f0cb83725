#pragma once

#include <span>

#include "core/CachedTransformObject.h"
#include "core/UiAtlasManager.h"
#include "core/UiMenuController.h"

/// The base of the screens that open over the world map and lead back to it: upgrades, tavern, books, achievements.
/// This is a complete screen, opened by `Almanac::almanac->Show()`:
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
/// Its layout has `<UIPanel atlas="Atlas/Common/AtlasCommon"/>`, or another atlas, and
/// `<Almanac uiContainer="Container"/>`. Everything visible is below an object with that name.
class MapScreen : public CachedTransformObject {
public:
    /// For everything that opens over the map: the scale at which the content starts to grow, and the seconds in which
    /// it shrinks again.
    static constexpr float START_SCALE = 0.7f, CLOSE_SECONDS = 0.2f;

    /// Loads the atlases and opens the panel. Works while the panel itself is still inactive.
    void Show();

    void OnFrame() override;
    void OnDisabled() override;

protected:
    /// `atlases` is a constant table in the screen's source. It is empty if the screen uses only the atlases of the
    /// map.
    MapScreen(MenuPanel::Type type, std::span<const AtlasPath> atlases) : type(type), atlases(atlases) {}

    /// Called when the panel has been opened, while its content is still growing.
    virtual void OnShown() {}
    /// Returns to the map. Does nothing if the screen is already closing.
    void Leave();
    /// Called when the screen begins to close. Screens that have a badge on the map refresh it here.
    virtual void OnLeaving() {}
    /// Called when the back key is pressed, unless another panel is in front. Leaves the screen by default.
    virtual void OnBackKey() { Leave(); }
    /// Shrinks the content, then calls the function named `onClosed`. `fadeOutDimScreen` also fades out the dark
    /// background. Returns false if the screen is already closing.
    bool Close(const char* onClosed, bool fadeOutDimScreen);

    const MenuPanel::Type type;
    Ref<Object> uiContainer;
    bool isExiting = false;
    DESCRIBE(MapScreen, (CachedTransformObject), uiContainer, isExiting, Exit)

private:
    Sequence ShowSequence();
    void Exit();

    const std::span<const AtlasPath> atlases;
};
