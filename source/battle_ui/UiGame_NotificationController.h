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
    /// Shows a notification. It is lost if all buttons are in use.
    static void AddNotification(std::shared_ptr<Tutorial> tutorial);
    /// Called when the popup has closed, so that another button can be tapped.
    static void DeselectButton();
    /// Removes all notifications before the next battle.
    static void ForgetBattle();

    void OnClick() override;

    void OnCreated() override;

private:
    static float SlotY(std::size_t slot);
    void ShowNotification(std::shared_ptr<Tutorial> tutorial);
    Sequence ShowButton();
    Sequence CloseButton();
    void FreeButton();

    Ref<UISprite> foreground, info;
    Ref<Object> mark;  // shown on the newest notification

    std::shared_ptr<Tutorial> tutorialAssigned;
    float layoutY = 0;  // y of the button's own slot in the layout; the button can also be in another slot

    inline static Registry<UiGame_NotificationController> notifications;
    inline static std::vector<Ref<UiGame_NotificationController>> activeButtons;  // from top to bottom
    inline static Ref<UiGame_NotificationController> selectedButton;
    DESCRIBE(UiGame_NotificationController, (CachedTransformObject), foreground, info, mark)
};
