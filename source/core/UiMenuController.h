#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "core/CachedTransformObject.h"

class Camera;
class Texture;
class UIAnchor;
class UILabel;
class UIPanel;
class UIRoot;
class UISprite;
class UITexture;

/// A panel of the menu. `UiMenuController::OpenPanel` finds the panel by its `type`.
struct MenuPanel {
    enum class Type {
        LevelSelect = 0,
        LevelDetail = 1,
        Upgrade = 2,
        UnitSelect = 3,
        Collection = 4,
        Collection_Unit = 5,
        Collection_Enemy = 6,
        Achievement = 7,
        Loading = 8,
        Tavern = 9,
        Confirmation = 10,
        MainMenu = 11,
        Collection_Tips = 12,
        Tavern_Quest_Reward = 13,
        RatingRequest = 14,
        NotEnoughResource = 15,
        Difficulties = 16,
        Rating_2 = 18
    };
    BOOST_DESCRIBE_NESTED_ENUM(Type, LevelSelect, LevelDetail, Upgrade, UnitSelect, Collection, Collection_Unit,
                               Collection_Enemy, Achievement, Loading, Tavern, Confirmation, MainMenu, Collection_Tips,
                               Tavern_Quest_Reward, RatingRequest, NotEnoughResource, Difficulties, Rating_2)

    Type type = Type::LevelSelect;
    Ref<UIPanel> panel;
    DESCRIBE(MenuPanel, (), type, panel)
};

/// The root of the menu interface. It opens and closes the panels of the menu, and darkens everything behind the front
/// panel. It also shows what covers the whole screen, such as the loading panel.
class UiMenuController : public CachedTransformObject {
public:
    inline static Ref<UiMenuController> uiMenu;

    static constexpr float BlackScreenTweenTime = 0.3f;
    static constexpr float BlackScreenLoadTweenTime = 0.3f;
    static constexpr float WhiteScreenTweenTime = 0.3f;
    // Values for the parameter `z` of the functions below.
    static constexpr float KEEP_Z = -1, IN_FRONT_OF_ALL = -1000;

    // ---- panels
    /// Opens or closes a panel. While panels are open, the dim screen, a dark layer, lies behind the front one. When
    /// the last panel closes, the dim screen disappears at once. The other parameters also change the dim screen:
    ///
    ///     fadeDimScreen   When a panel opens, the dim screen fades in. When a panel closes and more than two others
    ///                     stay open, the dim screen fades out.
    ///     forceFadeOut    Together with `fadeDimScreen`: the dim screen also fades out if only one or two stay open.
    ///     moveDimScreen   The dim screen moves directly behind the panel that is in front now.
    static void OpenPanel(MenuPanel::Type type, bool shouldOpen, bool fadeDimScreen = false, bool moveDimScreen = true,
                          bool forceFadeOut = false);
    static void CloseAllPanels();
    static bool PanelIsOpen(MenuPanel::Type type);
    static int OpenedPanelAmt();
    /// Whether this panel is in front of all other open panels. The name suggests the opposite.
    static bool IsBottomPanel(MenuPanel::Type type);
    /// Whether this panel is the first entry in `menuPanels`, the list of all open and closed panels. Despite its name,
    /// does not tell whether the panel is in front of the others: `IsBottomPanel` does.
    static bool IsTopPanel(MenuPanel::Type type);
    /// Whether a screen that belongs to the world map is open.
    static bool WorldMapPanelIsOpen();
    /// Deactivates and activates all visible parts of the interface, so that they show the current data.
    static void RefreshUIs();

    // ---- the dim screen behind the front panel
    static UISprite* BlackScreen();
    static void BlackScreenFadeIn();
    static void BlackScreenFadeOut();

    // ---- layout
    static UIRoot* UIROOT();
    static Camera* UICam();
    /// Returns the height of the screen in units of the interface. This is 768 on every screen.
    static int ManualHeight();
    /// Returns half the difference between the height for which the interface was designed, 768 units, and the height
    /// of the screen in these units (`ManualHeight`). This is 0 at present, because both heights are the same.
    static float heightOffset();
    /// Returns the size of the screen in units of the interface. The height is always `ManualHeight`, and the width
    /// depends on the shape of the screen.
    static Rect ManualScreenSize();

    // ---- layers that cover the whole screen
    /// Returns the black layer that hides everything while the game changes to another screen. `BlackScreen` is another
    /// layer, which only darkens what is behind the front panel.
    static UISprite* BlackScreenLoad();
    /// Sets whether the black layer blocks all touches. "Col" stands for its collider.
    static void EnableBlackScreenLoadCol(bool shouldEnable);
    static void BlackScreenLoadFade(float startAlpha, float endAlpha, float seconds = BlackScreenLoadTweenTime,
                                    float z = KEEP_Z);
    static void BlackScreenLoadFadeIn(float seconds = BlackScreenLoadTweenTime, float z = KEEP_Z);
    static void BlackScreenLoadFadeOut(float seconds = BlackScreenLoadTweenTime);
    /// Returns the id of the tween that is fading out `BlackScreenLoad`, or `Tween::NONE` if it is not fading out.
    static int LoadFadeOutTween() { return loadFadeOutTween; }
    static UISprite* WhiteScreen();
    static void WhiteScreenFadeIn();
    static void WhiteScreenFadeOut();
    static UISprite* ComicBG();
    /// Shows or hides the splash, the picture at the start of the game. The picture is as high as the screen.
    static void OpenSplashPanel(bool shouldShow, std::shared_ptr<Texture> splash);
    /// Frees the memory of the splash, the picture at the start of the game. To hide the splash, call `OpenSplashPanel`
    /// with `shouldShow` = false.
    static void CloseSplashPanel();

    // ---- loading
    /// Opens the loading panel with a random tip for the player. Some tips are meant for certain levels, and can only
    /// appear if `level` is one of these.
    static void OpenLoadingPanel(const std::string& level = {});
    static void CloseLoadingPanel();
    /// Changes to another screen of the menu behind the loading panel. To open the new screen, calls the function of
    /// `callTarget` that is named `callMethod`. At the end, the new screen fades in from black in `lastFadeSeconds`.
    static void SimulateLoadingTransition(Object* callTarget, const std::string& callMethod,
                                          float lastFadeSeconds = 0.3f);

    /// A sequence that loads what the map needs, while the loading panel is shown between the title screen and the map.
    /// Only the sequence that was added last is run.
    using OnSwitchToMenuSceneDel = std::function<Sequence(UiMenuController*)>;
    static void AddOnSwitchToMenuScene(Behaviour* subscriber, OnSwitchToMenuSceneDel sequence);
    static void RemoveOnSwitchToMenuScene(const Behaviour* subscriber);

    void OnCreated() override;

private:
    // UiMenuController.cpp
    MenuPanel* Find(MenuPanel::Type type);
    /// Places the open panels in front of each other, in the order in which they were opened. If `moveDimScreen` is
    /// true, also moves the dim screen, a dark layer, directly behind the front panel.
    void StackOpenPanels(bool moveDimScreen);
    /// Called when no panel is open any more. Hides the dim screen, the dark layer behind the panels, at once.
    void ResetEmptyPanel();
    // UiMenuController.Screens.cpp
    void PrepareScreens();
    void OpenLoadingPanel(bool shouldOpen);
    void ShowLoadingImage();
    void ShowTip(const std::string& level);
    Sequence SimulateLoadingTransition_c(Ref<Object> callTarget, std::string callMethod, float fadeSeconds,
                                         float lastFadeSeconds);

    std::vector<MenuPanel> menuPanels;
    Ref<Object> emptyPanel;  // an empty object of the layout; the game does not need it
    Ref<UISprite> blackScreen;
    Ref<Object> uiAnchor;
    Ref<UISprite> blackScreenLoad, whiteScreen;
    Ref<UITexture> splashScreen, loadingScreen;
    Ref<UILabel> loadingTip, loadingTipShadow;
    Ref<UISprite> comicBG;

    std::vector<MenuPanel*> openedPanels;  // the last one lies in front
    Ref<UIAnchor> blackScreenAnchor;
    int blackScreenFadeIn = Tween::NONE, blackScreenFadeOut = Tween::NONE;
    Ref<Camera> uiCamera;

    inline static int loadFadeOutTween = Tween::NONE;

    DESCRIBE(UiMenuController, (CachedTransformObject), menuPanels, emptyPanel, blackScreen, uiAnchor, blackScreenLoad,
             whiteScreen, splashScreen, loadingScreen, loadingTip, loadingTipShadow, comicBG, OpenedPanelAmt,
             CloseAllPanels, RefreshUIs)
};
