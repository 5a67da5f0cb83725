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
/// credits. It also asks whether to delete a saved game.
class MainMenuPanel : public CachedTransformObject {
public:
    NESTED_ENUM(State, None, Start, Credit, SlotSelect)
    /// The ways in which the back button can appear and disappear.
    NESTED_ENUM(TweenType, Fade, Move, Both)

    inline static Ref<MainMenuPanel> mainMenu;
    Ref<UiButtonController> backBtn;

    /// Loads the textures of the title screen. They have to be in memory before it opens.
    static Sequence LoadAtlases();
    /// Marks the textures of the title screen as no longer needed. Called when the player starts a saved or a new game.
    static void UnloadAtlases();
    static void Open();
    State CurrentState() const { return _currentState; }
    /// Sets the state of the title screen, and slides its panels to their places in that state.
    void CurrentState(State state);
    /// Returns the state of the title screen, or None if there is no title screen.
    static State CurrentStateStatic() { return mainMenu ? mainMenu->_currentState : State::None; }
    /// Sets the state of the title screen, but moves no panels. `CurrentState` moves them, too.
    static void CurrentStateStatic(State state);
    /// Whether a panel of the title screen is sliding: the main buttons, the saved games or the credits.
    static bool IsTweening();

    static void ShowBackBtn(bool shouldShow, bool isAnimated = false, float delaySeconds = 0);
    static void ShowCreditsPanel(bool shouldShow);
    void ShowMainPanel(bool shouldShow);
    void ShowSaveSlotsPanel(bool shouldShow);
    void SetupSaveSlots();

    /// Shows or hides the question whether to delete a saved game. `parent` is the panel of that game, on which the
    /// question appears.
    static void ShowConfirmationPanel(bool shouldShow, Object* parent = nullptr);
    /// Returns the button "yes" of the question whether to delete a saved game.
    static UiKitButtonController* ConfirmTrue();
    /// Returns the button "no" of the question whether to delete a saved game.
    static UiKitButtonController* ConfirmFalse();
    static void CancelTweens();

    // ---- web pages; an empty address opens nothing, so its button has to be hidden
    static void OpenFBLink();
    static bool HasFBLink();
    /// Whether there is a store page where the game can be rated.
    static bool HasStorePage();
    /// Returns the address of the game's store page. Throws an exception if the platform has none.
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
    /// Moves the panels of the credits and of the saved games out of sight at once.
    void HideSlidingPanels();
    /// Starts to slide each panel of the title screen to its place in the current state. Called again whenever a panel
    /// has stopped sliding.
    void SlidePanelsForState();
    /// Returns whether the panel must slide into view, or out of view if `shouldShow` is false. `hiddenY` is the local
    /// y at which the panel is out of view. If `useTweenOnStateChange` is false, the panel jumps to its place at once,
    /// and the result is false.
    bool PrepareSlide(Object* panel, bool shouldShow, float hiddenY) const;
    /// Called when the panel with the main buttons has stopped sliding, into view or out of it. Calls
    /// `SlidePanelsForState`, because the state may have changed meanwhile. Also called when the title screen closes,
    /// to end a slide that is still running.
    void NotShowingMainPanel();
    /// Called when the credits have stopped sliding, into view or out of it. Calls `SlidePanelsForState`, because the
    /// state may have changed meanwhile. Also called when the title screen closes, to end a slide that is still
    /// running. If `resetBlackScreenZ` is true, moves the black layer behind the credits back to its usual depth.
    void NotShowingCreditsPanel(bool resetBlackScreenZ);
    /// Called when the panel of the saved games has stopped sliding, into view or out of it. Calls
    /// `SlidePanelsForState`, because the state may have changed meanwhile. Also called when the title screen closes,
    /// to end a slide that is still running.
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
    bool canClick = true;                  // false for a moment after a tap on `gameCentreBtn`
    bool getInput = true;                  // false for a moment after the back key has asked whether to quit the game
    bool isBackKeyDownHere = false;        // the back key was pressed on this screen and is still down
    float creditPanelZPos = 0;             // z of the credits panel after its present slide
    bool isShowingMainPanel = false;       // true only while the main buttons slide in or out
    bool isShowingCreditsPanel = false;    // true only while the credits slide in or out
    bool isShowingSaveSlotsPanel = false;  // true only while the saved games slide in or out

    DESCRIBE(MainMenuPanel, (CachedTransformObject), backBtn, startBtn, creditBtn, backBtnTween, backBtnFadeTime,
             backBtnUpTime, backBtnDownTime, saveSlots, faceBookURL, twitterURL, googlePlusURL, IOS_RATE_URL,
             ANDROID_RATE_URL, AMAZON_RATE_URL, FACEBOOK_APP_URL, faceBookBtn, twitterBtn, gameCentreBtn,
             logoShineInterval, darkenLayer, mainPanel, creditsPanel, saveSlotsPanel, confirmationPanel, musicBtn,
             sfxBtn, musicCloseIcon, sfxCloseIcon, confirmTitle, confirmTrue, confirmFalse, _currentState, canClick,
             getInput, NotShowingMainPanel, NotShowingCreditsPanel, NotShowingSaveSlotsPanel, PlayLogoShine,
             SetCanClickToTrue)
};
