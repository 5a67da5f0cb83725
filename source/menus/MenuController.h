#pragma once

#include "engine/Engine.h"

/// Runs the "Menu" scene, which contains the title screen and the world map.
class MenuController : public Behaviour {
public:
    inline static Ref<MenuController> mainMenu;

    /// Called when the scene begins. Sets the game time to its normal speed, and opens the first screen.
    void Init();
    /// Opens the world map if the player has continued a saved game or begun a new one, otherwise the title screen.
    void InitMenu();
    /// Returns from the world map to the title screen.
    static void GoToSlotSelect();
    /// Opens the title screen, where the player can choose another saved game. Until then, `IsLoaded` returns false.
    void ResetMenuController();

    /// Whether the player has continued a saved game or begun a new one. False again after a return to the title
    /// screen.
    static bool IsLoaded() { return isLoaded; }
    static void IsLoaded(bool hasChosenSlot) { isLoaded = hasChosenSlot; }

private:
    Sequence TextureLoad();

    inline static bool isLoaded = false;
    DESCRIBE(MenuController, (), Init, isLoaded, TextureLoad)
};
