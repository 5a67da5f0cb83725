#pragma once

#include "engine/Engine.h"

/// Runs the logical scene "Menu": the title screen first, and the world map once a slot has been chosen.
class MenuController : public Behaviour {
public:
    inline static Ref<MenuController> mainMenu;

    void Init();
    void InitMenu();
    /// Back from the world map to the title screen and its slots.
    static void GoToSlotSelect();
    void ResetMenuController();

    /// A slot has been chosen in this run.
    static bool IsLoaded() { return isLoaded; }
    static void IsLoaded(bool loaded) { isLoaded = loaded; }

private:
    Sequence TextureLoad();

    inline static bool isLoaded = false;
    DESCRIBE(MenuController, (), Init, isLoaded, TextureLoad)
};
