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

/// The title screen, with its shining logo and three panels that slide in and out: the buttons, the saved games and the
/// credits. The panels of the saved games share its confirmation panel.
class MainMenuPanel : public CachedTransformObject {
public:
    NESTED_ENUM(State, None, Start, Credit, SlotSelect)
    /// The ways in which the back button can appear and disappear.
    NESTED_ENUM(TweenType, Fade, Move, Both)

    inline static Ref<MainMenuPanel> mainMenu;
    Ref<UiButtonController> backBtn;

    /// Load and free the atlases of the title screen. They are in memory from before it opens until a slot is chosen.
    static Sequence LoadAtlases();
    static void UnloadAtlases();
    static void Open();
    State CurrentState() const { return _currentState; }
    /// Slides the panels to their places in this state.
    void CurrentState(State state);
    /// These functions only return or set the state. They move no panels.
    static State CurrentStateStatic() { return mainMenu ? mainMenu->_currentState : State::None; }
    static void CurrentStateStatic(State state);
    /// Whether one of the three panels is sliding.
    static bool IsTweening();

    static void ShowBackBtn(bool shouldShow, bool isAnimated = false, float delaySeconds = 0);
    static void ShowCreditsPanel(bool shouldShow);
    void ShowMainPanel(bool shouldShow);
    void ShowSaveSlotsPanel(bool shouldShow);
    void SetupSaveSlots();

    /// Shows or hides the question whether to delete a slot. It becomes a child of `parent`, the panel of that slot.
    static void ShowConfirmationPanel(bool shouldShow, Object* parent = nullptr);
    /// Return the buttons of this question: "yes" and "no".
    static UiKitButtonController* ConfirmTrue();
    static UiKitButtonController* ConfirmFalse();
    static void CancelTweens();

    // ---- web pages; an empty address opens nothing, so its button has to be hidden
    static void OpenFBLink();
    static bool HasFBLink();
    /// Whether there is a store page where the game can be rated.
    static bool HasStorePage();
    /// Throws an exception if the platform has no store page.
    static std::string url_Rate() { return GetRateURL(Device::CurrentPlatform()); }
    static std::string GetRateURL(Device::Platform platform);
    static std::string url_GPlus();
    static std::string url_TW();

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    // MainMenuPanel.Slides.cpp
    /// Puts the panels of the credits and of the saved games to their places out of sight.
    void HideSlidingPanels();
    /// Starts all slides that the present state still needs. Called again whenever a panel has stopped sliding.
    void SlidePanelsForState();
    /// Returns whether the panel still has to slide to its place. If transitions are switched off, moves it there at
    /// once and returns false.
    bool PrepareSlide(Object* panel, bool shouldShow, float hiddenY) const;
    // Called when a panel has stopped sliding, no matter whether it was shown or hidden.
    void NotShowingMainPanel();
    void NotShowingCreditsPanel(bool resetBlackScreenZ);
    void NotShowingSaveSlotsPanel();
    Sequence AnimateBackBtn(bool shouldShow, float delaySeconds);
    void FadeDarkenLayer(bool shouldShow);

    // MainMenuPanel.cpp
    Sequence PlayLogoShine();
    Sequence SetCanClickToTrue();
    AnimatedSprite* LogoShine();
    void UpdateMuteIcons();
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
    bool shouldShowBackBtn = false;
    bool useTweenOnStateChange = true;
    State _currentState = State::None;
    bool canClick = true;            // false for a moment after a tap on the button of the game service
    bool getInput = true;            // false for a moment after the back key has opened the question whether to quit
    bool isBackKeyDownHere = false;  // the back key was pressed on this screen and is still down
    float creditPanelZPos = 0;
    // Whether a panel is sliding, into view or out of it.
    bool isShowingMainPanel = false, isShowingCreditsPanel = false, isShowingSaveSlotsPanel = false;

    DESCRIBE(MainMenuPanel, (CachedTransformObject), backBtn, startBtn, creditBtn, backBtnTween, backBtnFadeTime,
             backBtnUpTime, backBtnDownTime, saveSlots, faceBookURL, twitterURL, googlePlusURL, IOS_RATE_URL,
             ANDROID_RATE_URL, AMAZON_RATE_URL, FACEBOOK_APP_URL, faceBookBtn, twitterBtn, gameCentreBtn,
             logoShineInterval, darkenLayer, mainPanel, creditsPanel, saveSlotsPanel, confirmationPanel, musicBtn,
             sfxBtn, musicCloseIcon, sfxCloseIcon, confirmTitle, confirmTrue, confirmFalse, _currentState, canClick,
             getInput, NotShowingMainPanel, NotShowingCreditsPanel, NotShowingSaveSlotsPanel, PlayLogoShine,
             SetCanClickToTrue)
};
