#include "menus/CreditManager.h"

#include "core/Helper.h"
#include "core/UiButtonController.h"
#include "engine/interface/UIPanel.h"
#include "menus/MainMenuPanel.h"

DESCRIBED_BEHAVIOUR(CreditManager);
DESCRIBED_BEHAVIOUR(CreditDraggingControl);

void CreditManager::OnStarted() {
    // The title screen enables it when the credits are shown.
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

/// Scrolls the credits upwards. After the last line they start again from the beginning.
void CreditManager::OnFrame() {
    if (!bBegin) return;  // the player touches the credits, so they stand still
    float y = object->LocalPosition().y;
    if (y >= fFinalY) return Init();  // the last line is out of sight, so the credits start again

    // A finger drags `dragPanel`, the parent of the credits. Move the credits by this distance, and the parent back.
    if (dragPanel && dragPanel->LocalPosition().y != 0) {
        const float draggedDistance = dragPanel->LocalPosition().y;
        y += draggedDistance;
        Helper::reposLocalY(dragPanel, 0);
        if (UIPanel* panel = dragPanel->Get<UIPanel>()) panel->clipRange = clipRangeReset;  // its usual visible area
    }
    Helper::reposLocalY(object, y + fIncrement * Time::Delta());  // `fIncrement` is the speed in units per second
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
