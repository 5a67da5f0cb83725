#include "menus/CreditManager.h"

#include "core/Helper.h"
#include "core/UiButtonController.h"
#include "engine/interface/UIPanel.h"
#include "menus/MainMenuPanel.h"

DESCRIBED_BEHAVIOUR(CreditManager);
DESCRIBED_BEHAVIOUR(CreditDraggingControl);

void CreditManager::OnStarted() {
    // The screen that shows the credits enables this behaviour.
    Enabled(false);
    if (MainMenuPanel::mainMenu && MainMenuPanel::mainMenu->backBtn)
        MainMenuPanel::mainMenu->backBtn->onButtonClick2.Add(this, &CreditManager::OnButtonClick);
}

void CreditManager::OnEnabled() {
    dragPanel = object->Parent();
    if (const UIPanel* panel = dragPanel ? dragPanel->Get<UIPanel>() : nullptr) clipRangeReset = panel->clipRange;
    Init();
}

void CreditManager::Init() {
    Time::Scale(1);
    Helper::reposLocalY(object, fInitY);
    bBegin = true;
}

void CreditManager::OnButtonClick(Object*) {
    // While disabled, the credits slide away with their panel. They restart when they are shown again.
    if (Enabled()) Init();
}

/// Scrolls the credits upwards in an endless loop, except while the player touches them.
void CreditManager::OnFrame() {
    const bool isTouched = !bBegin;
    if (isTouched) return;

    float y = object->LocalPosition().y;
    const bool areOutOfSight = y >= fFinalY;
    if (areOutOfSight) return Init();  // restarts the credits

    // During a touch, the finger moves the parent of the credits. Now that the touch has ended, move the parent back to
    // 0, and the credits by the dragged distance. So the text stays where the player has left it.
    if (dragPanel && dragPanel->LocalPosition().y != 0) {
        const float draggedDistance = dragPanel->LocalPosition().y;
        y += draggedDistance;
        Helper::reposLocalY(dragPanel, 0);
        if (UIPanel* panel = dragPanel->Get<UIPanel>()) panel->clipRange = clipRangeReset;
    }

    const float unitsPerSecond = fIncrement;
    Helper::reposLocalY(object, y + unitsPerSecond * Time::Delta());
}

void CreditDraggingControl::OnCreated() {
    if (object->Parent()) _creditManager = object->Parent()->Get<CreditManager>();
}

void CreditDraggingControl::OnPress(bool isTapDown) {
    if (!_creditManager) return;
    if (isTapDown)
        _creditManager->PauseTweening();
    else
        _creditManager->ResumeTweening();
}
