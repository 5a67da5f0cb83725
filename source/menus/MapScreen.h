#pragma once

#include <span>

#include "core/CachedTransformObject.h"
#include "core/UiAtlasManager.h"
#include "core/UiMenuController.h"

/// A screen that lies over the world map, and leads back to it: upgrades, tavern, books, achievements. However often it
/// is told to leave, it leaves once. This is a whole one, opened by `Almanac::almanac->Show()`:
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
/// `<Almanac uiContainer="Container"/>`. All that is seen lies below an object of that name.
class MapScreen : public CachedTransformObject {
public:
    static constexpr float OPENS_FROM = 0.7f, CLOSE_TIME = 0.2f;  // of whatever opens over the map

    /// Brings the atlases and opens the panel. Runs although the panel itself is still switched off.
    void Show();

    void OnFrame() override;
    void OnDisabled() override;

protected:
    /// `atlases` is a constant table in the screen's source; empty if it draws with those of the map.
    MapScreen(MenuPanel::Type type, std::span<const AtlasPath> atlases) : type(type), atlases(atlases) {}

    /// The panel is on, and its content grows.
    virtual void OnShown() {}
    /// Leads back to the map. Nothing happens while the screen is closing already.
    void Leave();
    /// The map's displays come back: whoever has a badge there refreshes it.
    virtual void OnLeaving() {}
    /// By default it leaves. Not called while another panel lies in front.
    virtual void OnBackKey() { Leave(); }
    /// Lets the content shrink, then calls an operation by name; the dim screen may go, too. False if it is closing.
    bool Close(const char* step, bool fadeOut);

    const MenuPanel::Type type;
    Ref<Object> uiContainer;
    bool isExiting = false;
    DESCRIBE(MapScreen, (CachedTransformObject), uiContainer, isExiting, Exit)

private:
    Sequence ShowSequence();
    void Exit();

    const std::span<const AtlasPath> atlases;
};
