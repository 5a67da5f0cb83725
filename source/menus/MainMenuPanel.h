#pragma once

#include <string>
#include <vector>

#include "core/CachedTransformObject.h"
#include "engine/device/Device.h"

class AnimatedSprite;
class SaveSlotPanel;
class UIAnchor;
class UISprite;
class UiAnimateController;
class UiButtonController;
class UiKitButtonController;

/// The title screen: the logo that shines, and three panels that slide in and out, with the buttons, the saved games
/// and the credits. It lends its question about deleting to the saved games.
class MainMenuPanel : public CachedTransformObject {
public:
    NESTED_ENUM(State, None, Start, Credit, SlotSelect)
    NESTED_ENUM(TweenType, Fade, Move, Both)

    inline static Ref<MainMenuPanel> mainMenu;
    Ref<UiButtonController> backBtn;

    /// What the title screen draws from is in memory from before it opens until a slot is chosen.
    static Sequence LoadAtlases();
    static void UnloadAtlases();
    static void Open();
    State CurrentState() const { return _currentState; }
    /// Slides the panels to where the state wants them.
    void CurrentState(State state);
    /// Without any slide.
    static State CurrentStateStatic() { return mainMenu ? mainMenu->_currentState : State::None; }
    static void CurrentStateStatic(State state);
    static bool IsTweening();

    static void ShowBackBtn(bool isShow, bool useTween = false, float delay = 0);
    static void ShowCreditsPanel(bool isShow);
    void ShowMainPanel(bool isShow);
    void ShowSaveSlotsPanel(bool isShow);
    void SetupSaveSlots();

    /// The question whether to delete, which hangs under the slot that asks.
    static void ShowConfirmationPanel(bool isShow, Object* parent = nullptr);
    static UiKitButtonController* ConfirmTrue();
    static UiKitButtonController* ConfirmFalse();
    static void CancelTweens();

    // ---- pages in the web; an empty address opens nothing, and whoever has a button for it hides it
    static void OpenFBLink();
    static bool HasFBLink();
    /// There is somewhere to rate the game.
    static bool HasStorePage();
    /// Throws where the platform has no store page.
    static std::string url_Rate() { return GetRateURL(Device::Kind()); }
    static std::string GetRateURL(Device::Platform platform);
    static std::string url_GPlus();
    static std::string url_TW();

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    // MainMenuPanel.Slides.cpp
    void SnapPanels();
    void Settle();
    /// Without transitions the panel is in its place at once.
    bool HasToSlide(Object* panel, bool isShow, float hiddenY) const;
    void NotShowingMainPanel();
    void NotShowingCreditsPanel(bool setBlackZ);
    void NotShowingSaveSlotsPanel();
    Sequence TweenBackBtn(bool isShow, float delay);
    void FadeDarkenLayer(bool isShow);

    // MainMenuPanel.cpp
    Sequence PlayLogoShine();
    Sequence SetCanClickToTrue();
    AnimatedSprite* LogoShine();
    void ShowCloseIcons();
    void AskToQuit();

    void ListenToButtons();
    void OnStartBtnClick();
    void OnCreditBtnClick();
    void OnBackBtnClick();
    void OnFaceBookBtnClick();
    void OnTwitterBtnClick();
    void OnGameCentreBtnClick();
    void OnMusicBtnClick();
    void OnSfxBtnClick();

    Ref<UiButtonController> startBtn, creditBtn;
    TweenType backBtnTween = TweenType::Move;
    float backBtnFadeTime = 0.3f, backBtnUpTime = 0.3f, backBtnDownTime = 0.3f;
    std::vector<Ref<SaveSlotPanel>> saveSlots;
    std::string faceBookURL, twitterURL, googlePlusURL;
    std::string IOS_RATE_URL, ANDROID_RATE_URL, FACEBOOK_APP_URL;
    Unread<std::string> AMAZON_RATE_URL;
    Ref<UiButtonController> faceBookBtn, twitterBtn, gameCentreBtn;
    float logoShineInterval = 1;
    Ref<UISprite> darkenLayer;
    Ref<Object> mainPanel, creditsPanel, saveSlotsPanel, confirmationPanel;
    Ref<UiKitButtonController> musicBtn, sfxBtn;
    Ref<UISprite> musicCloseIcon, sfxCloseIcon;
    Ref<UISprite> confirmTitle;
    Ref<UiKitButtonController> confirmTrue, confirmFalse;

    Ref<AnimatedSprite> logoShineSprite;
    Ref<UIAnchor> logoShineAnchor;
    Ref<UISprite> backBtnSprite;
    float oriBackBtnY = 0;
    bool wantsBackBtn = false;
    bool useTweenOnStateChange = true;
    State _currentState = State::None;
    bool canClick = true;
    bool getInput = true;
    bool backCameDown = false;  // here, and was not lifted yet
    float creditPanelZPos = 0;
    bool isShowingMainPanel = false, isShowingCreditsPanel = false, isShowingSaveSlotsPanel = false;

    DESCRIBE(MainMenuPanel, (CachedTransformObject), backBtn, startBtn, creditBtn, backBtnTween, backBtnFadeTime,
             backBtnUpTime, backBtnDownTime, saveSlots, faceBookURL, twitterURL, googlePlusURL, IOS_RATE_URL,
             ANDROID_RATE_URL, AMAZON_RATE_URL, FACEBOOK_APP_URL, faceBookBtn, twitterBtn, gameCentreBtn,
             logoShineInterval, darkenLayer, mainPanel, creditsPanel, saveSlotsPanel, confirmationPanel, musicBtn,
             sfxBtn, musicCloseIcon, sfxCloseIcon, confirmTitle, confirmTrue, confirmFalse, _currentState, canClick,
             getInput, NotShowingMainPanel, NotShowingCreditsPanel, NotShowingSaveSlotsPanel, PlayLogoShine,
             SetCanClickToTrue)
};
