#include "battle_ui/UiGameController.h"

#include "battle_ui/BattleFingers.h"
#include "battle_ui/BattleOpening.h"
#include "battle_ui/DeveloperOverlay.h"
#include "battle_ui/SpellBookPage.h"
#include "battle_ui/SummonCardsPanel.h"
#include "battle_ui/Tut1Controller.h"
#include "battle_ui/Tut2Controller.h"
#include "battle_ui/Tut4Controller.h"
#include "battle_ui/TutorialPopups.h"
#include "battle_ui/UiCardUnlockController.h"
#include "battle_ui/UiGameComponentController.h"
#include "battle_ui/UiGame_ExpBarController.h"
#include "battle_ui/UiGame_NotificationController.h"
#include "battle_ui/UiHintController.h"
#include "battle_ui/UiInfoBarController.h"
#include "battle_ui/UiMainController.h"
#include "battle_ui/UiSpellBookController.h"
#include "battlefield/Intent.h"
#include "core/Helper.h"
#include "core/LocalizationManager.h"
#include "engine/device/Device.h"
#include "engine/draw/Camera.h"
#include "engine/interface/Interface.h"
#include "engine/time/Tween.h"

DESCRIBED_BEHAVIOUR(UiGameController);

namespace {
constexpr vec3 CLOSED_PANEL_POSITION{0, 768, 0};  // one screen height above the screen
constexpr float PANEL_Z_STEP = -100;
constexpr float BLACK_SCREEN_ALPHA = 0.5f, BLACK_SCREEN_FADE_SECONDS = 0.2f;
constexpr vec3 GAME_OVER_TEXT_SCALE{50};
constexpr int CAMERA_ORDER_ABOVE_MENUS = 10;
}  // namespace

/// Listens to the events of the battle, and hides the dark background of the overlays.
void UiGameController::OnCreated() {
    uiGame = this;
    GameController::OnStart.Add(this, &UiGameController::AddBattleBehaviours);
    Intent::onChanged.Add(this, &UiGameController::OnIntentChanged);
    SummonerController::onSkillUsed.Add(this, &UiGameController::OnSkillUsed);
    blackScreen->Alpha(0);
    _scaleRatio = 1 / object->LocalScale().x;  // converts lengths in the world to lengths in the interface
    flashOriScale = _skillSelectFlash->object->LocalScale();  // EnableSkillFlash changes the scale
}

/// Remembers where the layout has placed each overlay, then closes all of them until a battle needs them.
void UiGameController::OnStarted() {
    for (Panel& panel : uiGamePanels) panel.panelOriPos = panel.panel->object->LocalPosition();
    for (SkillBtn& button : skillBtns) SetupSkillBtn(button);
    Helper::SetActive(_skillSelectFlash, false);
    CloseAllPanels();
    uiCamera = object->GetBelow<Camera>(Inactive::Include);
    SetAllNotificationButtonsInactive();
    TweenActiveLight();  // lets the lights of the skill buttons blink
}

void UiGameController::OnFrame() {
    OpenWaitingPanels();
    if (GameController::GameStarted()) UpdateSkillBtns();
}

/// Called before a stage is loaded. Adds the behaviours of the interface that exist only during the battle.
void UiGameController::AddBattleBehaviours(GameController*) {
    Object* stage = GameController::StageGo();  // destroyed after the battle, with these behaviours
    stage->Add<SpellBookPage>();
    stage->Add<BattleFingers>();
    stage->Add<BattleOpening>();
    stage->Add<TutorialPopups>();
    if (Device::IsDebugBuild()) stage->Add<DeveloperOverlay>();
}

// ---- overlays

Panel* UiGameController::GetPanel(PanelType type) {
    return uiGame ? Helper::FindByMember(uiGame->uiGamePanels, &Panel::type, type) : nullptr;
}

/// Opens or closes an overlay. A closed overlay is kept above the screen. If `resetPosition` is true, opening moves the
/// overlay back to its position in the layout. Otherwise the caller has to position the overlay.
void UiGameController::OpenPanelOverlay(PanelType type, bool isOpen, bool resetPosition) {
    Panel* panel = GetPanel(type);
    const bool isRefused = isOpen && IsBlockedByBattleEnd(type);
    if (!panel || isRefused) return;

    std::vector<Panel*>& opened = uiGame->openedPanels;
    Object* overlay = panel->panel->object;
    if (!isOpen) {
        std::erase(opened, panel);
        overlay->LocalPosition(CLOSED_PANEL_POSITION);
    } else {
        Helper::AddOnce(opened, panel);
    }
    uiGame->UpdatePanelOrder(resetPosition ? panel : nullptr);
    overlay->Active(isOpen);
}

/// Gives each open panel its depth: the one that was opened last lies in front. `panelToReset`, if not null, also moves
/// to its position in the layout.
void UiGameController::UpdatePanelOrder(const Panel* panelToReset) {
    for (std::size_t i = 0; i < openedPanels.size(); ++i) {
        const Panel* panel = openedPanels[i];
        Object* overlay = panel->panel->object;
        const vec3 position = panel == panelToReset ? panel->panelOriPos : overlay->LocalPosition();
        overlay->LocalPosition({position.x, position.y, PANEL_Z_STEP * static_cast<float>(i)});
    }
}

bool UiGameController::PanelIsOpen(PanelType type) {
    const Panel* panel = GetPanel(type);
    return panel && panel->panel->object->Active();
}

bool UiGameController::IsTopPanel(PanelType type) {
    return uiGame && !uiGame->openedPanels.empty() && uiGame->openedPanels.back()->type == type;
}

/// Closes all overlays, because the scene changes. Nothing of this battle may be visible in the next.
void UiGameController::CloseAllPanels() {
    if (!uiGame) return;
    uiGame->ForgetBattle();
    for (const Panel& panel : uiGame->uiGamePanels) {
        panel.panel->object->LocalPosition(CLOSED_PANEL_POSITION);
        panel.panel->object->Active(false);
    }
    uiGame->openedPanels.clear();
}

/// Resets everything that belongs to one battle, because the next battle uses the same interface.
void UiGameController::ForgetBattle() {
    Tween::Cancel(blackScreenFade);
    DrawInFrontOfMenus(/*shouldBeInFront=*/false);
    for (SkillBtn& button : skillBtns) {
        LockSkillBtn(button);
        button.component->componentType = ComponentType::Empty;  // the next stage gives the button a skill
    }
    SummonCardsPanel::ForgetBattle();
    UiSpellBookController::ForgetBattle();
    UiInfoBarController::ForgetBattle();
    UiMainController::HideUIs();
    UiGame_ExpBarController::ForgetBattle();
    UiGame_NotificationController::ForgetBattle();
    UiCardUnlockController::ForgetBattle();
    UiHintController::ForgetBattle();
    Tut0Controller::ForgetBattle();
    Tut1Controller::ForgetBattle();
    Tut2Controller::CloseTut();
    Tut4Controller::CloseTut();
}

// ---- dark background of overlays

UISprite* UiGameController::BlackScreen() { return uiGame->blackScreen; }

void UiGameController::BlackScreenFadeIn() {
    OpenPanelOverlay(PanelType::BlackScreen, /*isOpen=*/true, /*resetPosition=*/true);
    if (uiGame) uiGame->FadeBlackScreen(0, BLACK_SCREEN_ALPHA);
}
void UiGameController::BlackScreenFadeOut() {
    if (uiGame)
        uiGame->FadeBlackScreen(BLACK_SCREEN_ALPHA, 0, [] {
            OpenPanelOverlay(PanelType::BlackScreen, /*isOpen=*/false, /*resetPosition=*/true);
        });
}
/// Fades the dark background of the overlays in or out, in real time, because the battle may be paused.
void UiGameController::FadeBlackScreen(float fromAlpha, float toAlpha, std::function<void()> onFaded) {
    Tween::Cancel(blackScreenFade);  // a previous fade-out would close the black screen at its end
    blackScreen->Alpha(fromAlpha);
    TweenOptions realTimeOptions{.isRealTime = true};
    realTimeOptions.then = std::move(onFaded);
    blackScreenFade = Helper::AlphaTween(blackScreen, fromAlpha, toAlpha, BLACK_SCREEN_FADE_SECONDS, realTimeOptions);
}

void UiGameController::DrawInFrontOfMenus(bool shouldBeInFront) {
    if (!uiGame || !uiGame->uiCamera) return;
    uiGame->uiCamera->order = uiGame->object->Get<UIRoot>()->order + (shouldBeInFront ? CAMERA_ORDER_ABOVE_MENUS : 0);
}

// ---- camera and touches

Camera* UiGameController::UiCamera() { return uiGame ? uiGame->uiCamera.Get() : nullptr; }
/// Returns the layers of the battle interface, for touches.
LayerMask UiGameController::Mask2dGUI() { return uiGame->mask2dGUI; }
float UiGameController::ScaleRatio() { return uiGame->_scaleRatio; }

// ---- notifications and messages

/// Returns the buttons with which the player opens notifications. Empty if there is no battle interface.
std::vector<Object*> UiGameController::GetNotificationButtons() {
    if (!uiGame) return {};
    return {uiGame->notificationButtons.begin(), uiGame->notificationButtons.end()};
}
void UiGameController::SetNotificationButtonActive(int index, bool isActive) {
    if (!uiGame->notificationButtons.empty()) uiGame->notificationButtons[index]->Active(isActive);
}
void UiGameController::SetAllNotificationButtonsInactive() {
    for (Object* button : GetNotificationButtons()) button->Active(false);
}

void UiGameController::ChangeGameOverLabelContent(const std::string& content) {
    UILabel* label = uiGame->gameOverLabel;
    if (!label) return;
    label->text = Localized(content);
    label->object->LocalScale(GAME_OVER_TEXT_SCALE);
}
