#pragma once

#include <memory>
#include <vector>

#include "core/CachedTransformObject.h"
#include "engine/interface/Touchable.h"

class UISprite;
struct Tutorial;

/// A sign at the edge of the screen: somebody new was seen, or there is something to read when the player has time. The
/// signs hang below each other; those below one that is tapped move up. One that nobody taps steps back.
class UiGame_NotificationController final : public CachedTransformObject, public Touchable {
public:
    /// Lost if all signs are taken.
    static void AddNotification(std::shared_ptr<Tutorial> tutorial);
    /// The popup has closed: the next may be tapped.
    static void DeselectButton();
    /// The next battle begins without any.
    static void ForgetBattle();

    void OnClick() override;

    void OnCreated() override;

private:
    static float Height(std::size_t slot);
    void Take(std::shared_ptr<Tutorial> tutorial);
    Sequence ShowButton();
    Sequence CloseButton();
    void Leave();

    Ref<UISprite> foreground, info;
    Ref<Object> mark;  // that it is new

    std::shared_ptr<Tutorial> tutorialAssigned;
    float restY = 0;  // where the layout has it: together these are the slots

    inline static Registry<UiGame_NotificationController> notifications;
    inline static std::vector<Ref<UiGame_NotificationController>> activeButtons;  // from the top
    inline static Ref<UiGame_NotificationController> selectedButton;
    DESCRIBE(UiGame_NotificationController, (CachedTransformObject), foreground, info, mark)
};
