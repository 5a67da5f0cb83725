#include "core/UiMenuController.h"

#include <algorithm>
#include <cmath>

#include "core/Const.h"
#include "core/Helper.h"
#include "engine/input/Collider.h"
#include "engine/interface/Interface.h"
#include "engine/time/Tween.h"

DESCRIBED_BEHAVIOUR(UiMenuController);

namespace {
constexpr float DIM_SCREEN_ALPHA = 0.5f;
constexpr float PANEL_Z_STEP = -30;
constexpr vec3 CLOSED_PANEL_POSITION{0, Const::DESIGN_HEIGHT, 0};
constexpr vec3 OUT_OF_SIGHT{0, 10000, 0};
constexpr vec2 SCREEN_MIDDLE{512, -384};
// If a panel closes and more panels than this stay open, `OpenPanel` fades the dim screen out.
constexpr std::size_t MAX_PANELS_KEEPING_DIM_SCREEN = 2;

void EnableCollider(UISprite* screen, bool shouldEnable) {
    if (auto* collider = screen->object->Get<BoxCollider>()) collider->Enabled(shouldEnable);
}

/// Fades the dim screen, also while the game is paused.
int FadeDimScreen(Object* tweenOwner, UISprite* screen, float startAlpha, float endAlpha) {
    return Helper::AlphaTween(tweenOwner, screen, startAlpha, endAlpha, UiMenuController::BlackScreenTweenTime,
                              {.isRealTime = true});
}
}  // namespace

void UiMenuController::OnCreated() {
    uiMenu = this;
    Chance::Seed(static_cast<int>(std::nearbyint(Time::Now())));
    PrepareScreens();
    if (blackScreen) blackScreenAnchor = blackScreen->object->Get<UIAnchor>();
}

// ---- panels

MenuPanel* UiMenuController::Find(MenuPanel::Type type) {
    return Helper::FindByMember(menuPanels, &MenuPanel::type, type);
}

/// Opens or closes a panel. The other parameters control the dim screen, a dark layer behind the panel in front.
void UiMenuController::OpenPanel(MenuPanel::Type type, bool shouldOpen, bool fadeDimScreen, bool moveDimScreen,
                                 bool forceFadeOut) {
    if (!uiMenu || uiMenu->menuPanels.empty()) return;
    auto& opened = uiMenu->openedPanels;

    // Show or hide the panel.
    if (MenuPanel* menuPanel = uiMenu->Find(type); menuPanel && menuPanel->panel) {
        Object* panel = menuPanel->panel->object;
        if (shouldOpen) {
            if (Helper::Contains(opened, menuPanel)) return;  // is open already
            panel->Active(true);
            opened.push_back(menuPanel);
        } else {
            panel->Active(false);
            panel->LocalPosition(CLOSED_PANEL_POSITION);
            std::erase(opened, menuPanel);
        }
    }

    // Arrange the panels that are open now.
    if (opened.empty()) return uiMenu->ResetEmptyPanel();  // hides the dim screen
    if (Camera* camera = UICam()) camera->Enabled(true);
    uiMenu->StackOpenPanels(moveDimScreen);

    // Fade in the dim screen behind a new panel.
    if (!fadeDimScreen) return;
    if (shouldOpen) return BlackScreenFadeIn();

    // After a panel has closed, fade out the dim screen if more than two panels stay open, or if `forceFadeOut` is
    // true.
    const bool areManyStillOpen = opened.size() > MAX_PANELS_KEEPING_DIM_SCREEN;
    if (forceFadeOut || areManyStillOpen) BlackScreenFadeOut();
}

/// Places the open panels in front of each other, in the order in which they were opened. With `moveDimScreen`, also
/// places the dim screen directly behind the front panel.
void UiMenuController::StackOpenPanels(bool moveDimScreen) {
    float z = 0;  // panels with a lower z are in front, so PANEL_Z_STEP is negative
    for (std::size_t i = 0; i < openedPanels.size(); ++i) {
        z = PANEL_Z_STEP * static_cast<float>(i);
        openedPanels[i]->panel->object->LocalPosition({0, 0, z});
    }
    if (!moveDimScreen || !blackScreen) return;
    if (blackScreenAnchor) blackScreenAnchor->Enabled(true);  // keeps the dim screen in the middle of the window
    blackScreen->object->LocalPosition({SCREEN_MIDDLE.x, SCREEN_MIDDLE.y, z + 1});
}

/// Called when no panel is open any more. Hides the dim screen, the dark layer behind the panels, at once.
void UiMenuController::ResetEmptyPanel() {
    if (blackScreenAnchor) blackScreenAnchor->Enabled(false);  // the anchor would move the dim screen back into view
    if (emptyPanel) emptyPanel->LocalPosition(OUT_OF_SIGHT);   // an object without content: nothing visible changes

    if (!blackScreen) return;
    blackScreen->object->LocalPosition(OUT_OF_SIGHT);

    // A fade that is still running would make the dim screen dark again.
    Tween::Cancel(blackScreenFadeIn);
    Tween::Cancel(blackScreenFadeOut);
    blackScreen->Alpha(0);
    EnableCollider(blackScreen, false);  // the dim screen no longer blocks touches
}

/// Closes all panels at once, and switches the camera of the interface off.
void UiMenuController::CloseAllPanels() {
    if (!uiMenu || uiMenu->menuPanels.empty()) return;
    for (MenuPanel& menuPanel : uiMenu->menuPanels) {
        if (!menuPanel.panel) continue;
        menuPanel.panel->object->LocalPosition(CLOSED_PANEL_POSITION);
        menuPanel.panel->object->Active(false);
    }
    uiMenu->ResetEmptyPanel();
    if (Camera* camera = UICam()) camera->Enabled(false);
    uiMenu->openedPanels.clear();
}

bool UiMenuController::PanelIsOpen(MenuPanel::Type type) {
    if (!uiMenu) return false;
    const auto& opened = uiMenu->openedPanels;
    return std::any_of(opened.begin(), opened.end(), [&](const MenuPanel* panel) { return panel->type == type; });
}

int UiMenuController::OpenedPanelAmt() { return uiMenu ? static_cast<int>(uiMenu->openedPanels.size()) : 0; }

/// Despite its name, returns whether this panel is in front of all other open panels.
bool UiMenuController::IsBottomPanel(MenuPanel::Type type) {
    return uiMenu && !uiMenu->openedPanels.empty() && uiMenu->openedPanels.back()->type == type;
}
bool UiMenuController::IsTopPanel(MenuPanel::Type type) {
    return uiMenu && !uiMenu->menuPanels.empty() && uiMenu->menuPanels.front().type == type;
}

bool UiMenuController::WorldMapPanelIsOpen() {
    using enum MenuPanel::Type;
    constexpr MenuPanel::Type WORLD_MAP_PANELS[] = {Upgrade,         Collection,  Collection_Unit, Collection_Enemy,
                                                    Collection_Tips, Achievement, Tavern};
    return std::any_of(std::begin(WORLD_MAP_PANELS), std::end(WORLD_MAP_PANELS), PanelIsOpen);
}

/// Deactivates and activates all visible parts of the interface, so that they show the current data. The splash is only
/// a picture, and does not need this.
void UiMenuController::RefreshUIs() {
    if (!uiMenu || !uiMenu->uiAnchor) return;
    const std::vector<Object*> parts = uiMenu->uiAnchor->Children();
    for (Object* part : parts) {
        const bool isSplash = uiMenu->splashScreen && part == uiMenu->splashScreen->object;
        if (!part->Active() || isSplash) continue;
        part->Active(false);
        part->Active(true);
    }
}

// ---- the dim screen behind the front panel

UISprite* UiMenuController::BlackScreen() { return uiMenu ? uiMenu->blackScreen.Get() : nullptr; }

/// Fades in the dim screen behind the front panel. It also blocks touches on the panels behind it.
void UiMenuController::BlackScreenFadeIn() {
    UISprite* screen = BlackScreen();
    if (!screen) return;
    EnableCollider(screen, true);
    if (screen->Alpha() >= DIM_SCREEN_ALPHA) return;  // is visible already
    Tween::Cancel(uiMenu->blackScreenFadeIn);
    uiMenu->blackScreenFadeIn = FadeDimScreen(uiMenu->object, screen, 0, DIM_SCREEN_ALPHA);
}

/// Fades out the dim screen, so that touches reach the panels behind it again.
void UiMenuController::BlackScreenFadeOut() {
    UISprite* screen = BlackScreen();
    if (!screen) return;
    EnableCollider(screen, false);
    if (screen->Alpha() <= 0) return;  // is invisible already
    Tween::Cancel(uiMenu->blackScreenFadeOut);
    uiMenu->blackScreenFadeOut = FadeDimScreen(uiMenu->object, screen, DIM_SCREEN_ALPHA, 0);
}

// ---- layout

UIRoot* UiMenuController::UIROOT() { return uiMenu ? uiMenu->object->Get<UIRoot>() : nullptr; }

Camera* UiMenuController::UICam() {
    if (!uiMenu) return nullptr;
    if (!uiMenu->uiCamera) uiMenu->uiCamera = uiMenu->object->GetBelow<Camera>(Inactive::Include);
    return uiMenu->uiCamera;
}

int UiMenuController::ManualHeight() {
    const UIRoot* root = UIROOT();
    return root ? root->manualHeight : Const::DESIGN_HEIGHT;
}
float UiMenuController::heightOffset() { return static_cast<float>(Const::DESIGN_HEIGHT - ManualHeight()) / 2; }

Rect UiMenuController::ManualScreenSize() {
    const vec2 size = UIROOT() ? UIROOT()->Size() : vec2(0);
    return {0, 0, size.x, size.y};
}
