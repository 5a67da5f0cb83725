#include "menus/MainMenuPanel.h"

#include <utility>

#include "core/Const.h"
#include "core/LocalizationManager.h"
#include "core/MainController.h"
#include "core/QMobileNativeDialog.h"
#include "core/UiAtlasManager.h"
#include "core/UiKitButtonController.h"
#include "core/UiMenuController.h"
#include "engine/World.h"
#include "engine/draw/Animator.h"
#include "engine/input/Input.h"
#include "engine/interface/Interface.h"
#include "menus/SaveSlotPanel.h"
#include "menus/UiWorldMapDrag.h"
#include "persistence/BaseResourceManager.h"
#include "services/BaseGameServiceSpawner.h"

DESCRIBED_BEHAVIOUR(MainMenuPanel);

namespace {
constexpr AtlasPath TITLE_ATLASES[] = {
    {UiAtlasManager::MAIN_MENU_640, UiAtlasManager::MAIN_MENU_BG_PATH, UiAtlasManager::MAIN_MENU_BG_PATH},
    UiAtlasManager::MAIN_MENU_PATH};
constexpr const char* SHINE_ANIM = "Shine";
constexpr const char* SHINE_PATH = "Logo Shine Anchor/Logo Shine Anim";
constexpr float SHINE_RELATIVE_Y = 0.306f;  // of the screen, above its middle
constexpr float SHINE_SCALE = 8.2f;
constexpr int SHINES_PER_ROUND = 2;
constexpr float SECONDS_BEFORE_SIGN_IN = 0.5f;
constexpr float SECONDS_BEFORE_NEXT_QUIT_QUESTION = 1.5f;
constexpr float MIN_APP_VISIT_SECONDS = 1;
constexpr int SERVICE_BUTTON_LOCK_FRAMES = 30;
}  // namespace

/// Prepares the title screen, which `Open` shows later. The credits and the saved games are out of sight at first.
void MainMenuPanel::OnCreated() {
    mainMenu = this;
    oriBackBtnY = backBtn->object->LocalPosition().y;
    backBtnSprite = backBtn->object->GetBelow<UISprite>(Inactive::Include);
    backBtn->object->Active(false);
    // Hide buttons that have no page to open.
    if (faceBookBtn) faceBookBtn->object->Active(HasFBLink());
    if (twitterBtn) twitterBtn->object->Active(!twitterURL.empty());
    ListenToButtons();
    HideSlidingPanels();
    ShowConfirmationPanel(false);
}

void MainMenuPanel::OnEnabled() { canClick = true; }

void MainMenuPanel::OnDisabled() {
    NotShowingMainPanel();
    NotShowingCreditsPanel(/*resetBlackScreenZ=*/true);
    NotShowingSaveSlotsPanel();
}

/// Connects each button of the title screen to the function that handles its taps.
void MainMenuPanel::ListenToButtons() {
    const auto listen = [this](UiButtonController* button, void (MainMenuPanel::*onClick)()) {
        if (button) button->onButtonClick.Add(this, onClick);
    };
    listen(startBtn, &MainMenuPanel::OnStartBtnClick);
    listen(creditBtn, &MainMenuPanel::OnCreditBtnClick);
    listen(backBtn, &MainMenuPanel::OnBackBtnClick);
    listen(faceBookBtn, &MainMenuPanel::OnFaceBookBtnClick);
    listen(twitterBtn, &MainMenuPanel::OnTwitterBtnClick);
    listen(gameCentreBtn, &MainMenuPanel::OnGameCentreBtnClick);
    listen(musicBtn, &MainMenuPanel::OnMusicBtnClick);
    listen(sfxBtn, &MainMenuPanel::OnSfxBtnClick);
}

Sequence MainMenuPanel::LoadAtlases() { return UiAtlasManager::LoadAtlases(TITLE_ATLASES); }
void MainMenuPanel::UnloadAtlases() { UiAtlasManager::UnloadAtlases(TITLE_ATLASES); }

/// Opens the title screen with its main buttons.
void MainMenuPanel::Open() {
    if (!mainMenu) return;
    UiMenuController::OpenPanel(MenuPanel::Type::MainMenu, /*shouldOpen=*/true);

    // Show the main buttons at once, without a slide. `CurrentState` does nothing if the state is Start already, so set
    // another state first.
    mainMenu->useTweenOnStateChange = false;
    CurrentStateStatic(State::None);
    mainMenu->CurrentState(State::Start);

    // Forget the stars and coins of the last saved game.
    if (BaseResourceManager* purse = BaseResourceManager::Instance()) purse->ResetResources();
    mainMenu->UpdateMuteIcons();

    // Start the shine on the logo, which is played again and again. Hide the shine for the first round, because the
    // title screen is not fully visible yet. The next round makes the shine visible.
    mainMenu->Stop(&MainMenuPanel::PlayLogoShine);
    mainMenu->Start(mainMenu->PlayLogoShine());
    if (AnimatedSprite* shine = mainMenu->LogoShine()) shine->Visible(false);

    MainController::PlayAudio_Music("BGM_Menu");
    UiWorldMapDrag::CanDrag(false);  // until the world map opens
    const auto signIn = [] {
        // `Init` signs the player in to the platform's game service, if he has agreed to that before.
        if (BaseGameServiceSpawner* spawner = BaseGameServiceSpawner::Instance()) spawner->Init();
    };
    mainMenu->CallLater(signIn, RealSeconds(SECONDS_BEFORE_SIGN_IN));
}

void MainMenuPanel::SetupSaveSlots() {
    int slot = 0;
    for (SaveSlotPanel* panel : saveSlots) panel->Setup(++slot);
}

void MainMenuPanel::UpdateMuteIcons() {
    if (musicCloseIcon) musicCloseIcon->Enabled(!MainController::CanPlayMusic());
    if (sfxCloseIcon) sfxCloseIcon->Enabled(!MainController::CanPlaySoundEffect());
}

// ---- confirmation panel

/// Shows or hides the question whether to delete a saved game. It appears on `parent`, the panel of that game.
void MainMenuPanel::ShowConfirmationPanel(bool shouldShow, Object* parent) {
    Object* question = mainMenu ? mainMenu->confirmationPanel.Get() : nullptr;
    if (!question) return;
    question->Active(shouldShow);
    if (!parent) return;
    question->Parent(parent, Transform::KeepLocal);
    question->LocalPosition({0, 0, -2});  // in front of `parent`
}
UiKitButtonController* MainMenuPanel::ConfirmTrue() { return mainMenu ? mainMenu->confirmTrue.Get() : nullptr; }
UiKitButtonController* MainMenuPanel::ConfirmFalse() { return mainMenu ? mainMenu->confirmFalse.Get() : nullptr; }

// ---- the logo

/// Returns the shining animation on the logo, or null. The first call finds it and scales it to the screen.
AnimatedSprite* MainMenuPanel::LogoShine() {
    if (!logoShineSprite) {
        Object* shine = object->Child(SHINE_PATH);
        if (!shine) return nullptr;
        logoShineSprite = shine->Get<AnimatedSprite>();
        logoShineAnchor = shine->Parent()->Get<UIAnchor>();
        // SHINE_SCALE fits an interface that is DESIGN_HEIGHT units high. `ManualHeight` returns its real height.
        shine->LocalScale(
            vec3(static_cast<float>(UiMenuController::ManualHeight()) / Const::DESIGN_HEIGHT * SHINE_SCALE));
    }
    return logoShineSprite;
}

/// Plays the shine on the logo twice, with a pause after each time. Then this sequence starts again.
Sequence MainMenuPanel::PlayLogoShine() {
    if (!LogoShine()) co_return;  // sets `logoShineSprite`
    logoShineSprite->Visible(true);
    if (logoShineAnchor) logoShineAnchor->relativeOffset.y = SHINE_RELATIVE_Y;  // level with the logo

    const float pauseSeconds = logoShineInterval;
    const float secondsPerShine = logoShineSprite->ClipLength(SHINE_ANIM) + pauseSeconds;
    for (int i = 0; i < SHINES_PER_ROUND; ++i) {
        logoShineSprite->Play(SHINE_ANIM);
        co_await Seconds(secondsPerShine);
    }

    logoShineSprite->Visible(false);
    Start(PlayLogoShine());
}

// ---- buttons

void MainMenuPanel::OnStartBtnClick() {
    if (IsTweening() || _currentState != State::Start) return;
    MainController::PlayAudio_SoundEffect_UI("SFX_Menu_Start");
    CurrentState(State::SlotSelect);
}

void MainMenuPanel::OnCreditBtnClick() {
    if (IsTweening() || _currentState != State::Start) return;
    MainController::GenericTapSFX(/*soundIndex=*/1);
    CurrentState(State::Credit);
}

void MainMenuPanel::OnBackBtnClick() {
    // In state None the screen is closing: a slot was chosen, and its game is loading.
    if (IsTweening() || _currentState == State::Start || _currentState == State::None) return;
    MainController::GenericTapSFX(/*soundIndex=*/1);
    CurrentState(State::Start);
}

void MainMenuPanel::OnMusicBtnClick() {
    MainController::GenericTapSFX(/*soundIndex=*/1);
    MainController::CanPlayMusic(!MainController::CanPlayMusic());
    UpdateMuteIcons();
}

void MainMenuPanel::OnSfxBtnClick() {
    MainController::GenericTapSFX(/*soundIndex=*/1);
    MainController::CanPlaySoundEffect(!MainController::CanPlaySoundEffect());
    UpdateMuteIcons();
}

void MainMenuPanel::OnFaceBookBtnClick() { OpenFBLink(); }

/// Opens the game's page on a social network.
void MainMenuPanel::OpenFBLink() {
    if (!mainMenu) return;
    MainController::GenericTapSFX(/*soundIndex=*/0);
    // The second address is meant for players without the app. But `Time::RealNow` does not change within a frame, so
    // both addresses are always opened.
    const float openingTime = Time::RealNow();
    Device::OpenAddress(mainMenu->FACEBOOK_APP_URL);
    if (Time::RealNow() - openingTime <= MIN_APP_VISIT_SECONDS) Device::OpenAddress(mainMenu->faceBookURL);
}

bool MainMenuPanel::HasFBLink() {
    return mainMenu && !(mainMenu->faceBookURL.empty() && mainMenu->FACEBOOK_APP_URL.empty());
}

void MainMenuPanel::OnTwitterBtnClick() {
    MainController::GenericTapSFX(/*soundIndex=*/0);
    Device::OpenAddress(twitterURL);
}

bool MainMenuPanel::HasStorePage() {
    const bool hasStore =
        Device::CurrentPlatform() == Device::Platform::IPhone || Device::CurrentPlatform() == Device::Platform::Android;
    return mainMenu && hasStore && !url_Rate().empty();
}
std::string MainMenuPanel::GetRateURL(Device::Platform platform) {
    if (mainMenu && platform == Device::Platform::IPhone) return mainMenu->IOS_RATE_URL;
    if (mainMenu && platform == Device::Platform::Android) return mainMenu->ANDROID_RATE_URL;
    throw std::runtime_error("Need url link for this");
}
/// The addresses of the game's pages on two other social networks. Empty if there is no such page.
std::string MainMenuPanel::url_GPlus() { return mainMenu ? mainMenu->googlePlusURL : ""; }
std::string MainMenuPanel::url_TW() { return mainMenu ? mainMenu->twitterURL : ""; }

/// Shows the achievements and leaderboards of the platform's game service. Ignores further taps for a moment.
void MainMenuPanel::OnGameCentreBtnClick() {
    MainController::GenericTapSFX(/*soundIndex=*/0);
    if (!canClick) return;
    canClick = false;
    // Accept the next tap after some frames.
    Stop(&MainMenuPanel::SetCanClickToTrue);
    Start(SetCanClickToTrue());

    BaseGameServiceSpawner::ShowServicePage("Achievements & Leaderboards", [](BaseGameServiceManager& service) {
        service.ShowAchsUI(/*showLogOutButton=*/true);
    });
}

Sequence MainMenuPanel::SetCanClickToTrue() {
    for (int i = 0; i < SERVICE_BUTTON_LOCK_FRAMES; ++i) co_await EndOfFrame();
    canClick = true;
}

// ---- the back key

/// Handles the back key when the player releases it: returns to the main buttons, or asks whether to quit the game.
void MainMenuPanel::OnFrame() {
    // The back key also closes dialogs. `BackDown` returns false for such a press, and then the release of the key does
    // nothing here.
    if (Input::BackDown()) isBackKeyDownHere = true;
    if (!Input::BackReleased()) return;
    const bool wasPressedHere = std::exchange(isBackKeyDownHere, false);
    if (!wasPressedHere) return;

    // After the question whether to quit, ignore the key for a moment, so that the same question does not open again.
    const bool hasJustAsked = !getInput;
    if (hasJustAsked) return;

    if (_currentState == State::Start) AskToQuit();
    if (_currentState == State::Credit || _currentState == State::SlotSelect) CurrentState(State::Start);
}

void MainMenuPanel::AskToQuit() {
    QMobileNativeDialog(Localized("Quit Game"), Localized("Would you like to quit the game?"), "YES", "NO", World::Quit,
                        nullptr);
    getInput = false;
    CallLater([this] { getInput = true; }, SECONDS_BEFORE_NEXT_QUIT_QUESTION);
}
