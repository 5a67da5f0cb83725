#pragma once

#include "engine/Engine.h"

/// Runs the "Menu" scene, which contains the title screen and the world map.
class MenuController : public Behaviour {
public:
    inline static Ref<MenuController> mainMenu;

    /// Called when the scene begins. Sets the game time to its normal speed, and opens the first screen.
    void Init();
    /// Opens the world map if the player has chosen a saved game, otherwise the title screen.
    void InitMenu();
    /// Returns from the world map to the title screen.
    static void GoToSlotSelect();
    /// Forgets which saved game was chosen, and opens the title screen.
    void ResetMenuController();

    /// Whether the player has chosen a saved game. False again after a return to the title screen.
    static bool IsLoaded() { return isLoaded; }
    static void IsLoaded(bool hasChosenSlot) { isLoaded = hasChosenSlot; }

private:
    Sequence TextureLoad();

    inline static bool isLoaded = false;
    DESCRIBE(MenuController, (), Init, isLoaded, TextureLoad)
};
