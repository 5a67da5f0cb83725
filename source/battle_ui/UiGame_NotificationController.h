#pragma once

#include <memory>
#include <vector>

#include "core/CachedTransformObject.h"
#include "engine/interface/Touchable.h"

class UISprite;
struct Tutorial;

/// A button at the edge of the screen that tells the player about something to read, such as a new enemy. The buttons
/// hang below each other; when one is tapped, those below it move up. A button that is not tapped becomes smaller after
/// a while.
class UiGame_NotificationController final : public CachedTransformObject, public Touchable {
public:
    /// Shows a button that opens the popup `tutorial` when it is tapped. Does nothing if all buttons are in use.
    static void AddNotification(std::shared_ptr<Tutorial> tutorial);
    /// Allows the player to open the next popup with a notification button. Called when a popup has closed.
    static void DeselectButton();
    /// Hides all buttons at the end of a battle.
    static void ForgetBattle();

    void OnClick() override;

    void OnCreated() override;

private:
    static float SlotY(std::size_t slot);
    void ShowNotification(std::shared_ptr<Tutorial> tutorial);
    Sequence ShowButton();
    Sequence CloseButton();
    void FreeButton();

    Ref<UISprite> foreground;  // the portrait of a new enemy
    Ref<UISprite> info;        // the picture on a button that does not announce an enemy
    Ref<Object> mark;          // marks the newest button; disappears after some seconds

    std::shared_ptr<Tutorial> tutorialAssigned;
    /// The y position that the layout gives this button. When a button disappears, those below it move up, each to the
    /// position of its upper neighbour.
    float layoutY = 0;

    inline static Registry<UiGame_NotificationController> notifications;
    /// The visible buttons, from top to bottom.
    inline static std::vector<Ref<UiGame_NotificationController>> activeButtons;
    inline static Ref<UiGame_NotificationController> selectedButton;
    DESCRIBE(UiGame_NotificationController, (CachedTransformObject), foreground, info, mark)
};
