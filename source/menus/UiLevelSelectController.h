#pragma once

#include <functional>
#include <string>
#include <vector>

#include "core/CachedTransformObject.h"

class AnimatedSprite;
class ParticleHandler;
class UILabel;
class UIPanel;
class UISprite;
class UiButtonController;
class UiKitButtonController;
class UiLevelCard;

/// The world map: the centre of the menus while a saved game is loaded. It shows the player's progress, and leads to
/// the levels, to the other screens, and back to the title screen.
class UiLevelSelectController : public CachedTransformObject {
public:
    NESTED_ENUM(State, None, MainMenu, LevelSelect)

    inline static Ref<UiLevelSelectController> uiLevelSelect;
    Event<UiLevelSelectController*> OnStateChangedEventHandler;

    // ---- opening and leaving
    /// Opens the map, or returns to it when another screen has closed.
    static void Open();
    State CurrentState() const { return _currentState; }
    void CurrentState(State state);
    /// Starts the level that the player has selected.
    static void LoadSelectedScene();
    static void UnloadAssets();
    /// Switches to the title screen. Called while the loading panel covers the map.
    void Menu_GoToSlotSelect();
    /// Whether another screen or a question to the player is open over the map, or will open in a moment. The buttons
    /// and cards of the map ignore taps meanwhile.
    static bool WorldMapUiIsOpen() { return uiLevelSelect && uiLevelSelect->_worldMapUiIsOpen; }
    static void WorldMapUiIsOpen(bool isOpen);
    /// Whether the map is covered by the loading panel, or by the black screen that is shown for a moment before and
    /// after this panel.
    static bool IsCovered();
    bool CanOpenNewUI() const;
    /// Hides the map's back button and its numbers of stars and coins. Then calls `openScreen`, which has to open
    /// another screen over the map.
    static void OpenScreen(const std::function<void()>& openScreen);
    /// Finds an object of the map by its `path`, makes it a button, and returns this button. Returns null if there is
    /// no such object.
    UiButtonController* ConvertToBtn(const std::string& path);

    // ---- cards and trails
    void CheckLevelCards();
    bool IsLevel12Completed() const;
    void HideLevelCards();
    void HideMapTrails();
    static UiLevelCard* GetLevelCard(const std::string& levelName);
    static UiLevelCard* GetNewLevelCard();
    static AnimatedSprite* GetMapTrail(const std::string& sceneName);
    /// Returns a sparkle effect for the card of a new level, or null if all these effects are in use.
    static ParticleHandler* GetCardUnlockParticle();
    static ParticleHandler* StarParticle();
    static bool IsPlayingCardAnim() { return uiLevelSelect && uiLevelSelect->_isPlayingCardAnim; }
    static void IsPlayingCardAnim(bool isPlaying);
    static bool IsPlayingStarAnim() { return uiLevelSelect && uiLevelSelect->_isPlayingStarAnim; }
    static void IsPlayingStarAnim(bool isPlaying);
    /// True after a won battle, if the map has to play an animation on the card of the level when it opens.
    static bool HasLevelCardAnim() { return uiLevelSelect && uiLevelSelect->_hasLevelCardAnim; }
    static void HasLevelCardAnim(bool hasAnim);

    // ---- displays, badges and the back button (UiLevelSelectController.Displays.cpp)
    static void UpdateDisplayStars();
    static void UpdateDisplayCoins();
    /// Slides the numbers of stars and coins in or out.
    static void ShowCurrencyContainers(bool shouldShow);
    static void UpdateUpgradeAlert();
    static void UpdateAchievementAlert();
    static void UpdateQuestAlert();
    /// Makes the badges on the map's buttons pulse every few seconds. A badge tells the player that something waits
    /// behind the button, such as a reward to claim.
    static void ScaleTweenAlertIcons();
    void CancelTweens();
    static bool CanShowBackBtn() { return uiLevelSelect && uiLevelSelect->_canShowBackBtn; }
    static void CanShowBackBtn(bool canShow);
    /// Slides the map's back button in or out. If `isAnimated` is false, the button moves at once. The button does not
    /// move while another screen is open over the map, and it cannot appear while `CanShowBackBtn` is false.
    static void ShowBackBtn(bool shouldShow, bool isAnimated);
    static void ForceShowBackBtn();

    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    void OnStarsChanged(int) { UpdateDisplayStars(); }
    void OnCoinsChanged(int) { UpdateDisplayCoins(); }
    Sequence OpenSequence();
    /// Hides the sparkle effects of the level cards.
    void HideUnlockParticles();
    void ShowLevelSelect();
    void UpdateMuteIcons();
    /// Returns the badges on the buttons for upgrades, achievements and tavern. A badge tells the player that something
    /// waits behind the button, such as a reward to claim. The list never contains null.
    std::vector<UIPanel*> Badges() const;
    /// Moves the origin of a badge to its centre, so that the badge pulses around its centre.
    void SetBadgeOriginToCentre(UIPanel* badge);
    /// Makes the badges pulse again and again, with pauses between.
    Sequence ScaleTweenAlertIcons_c();

    void ListenToButtons();
    void OnUpgradeBtnClick();
    void OnCollectionBtnClick();
    void OnAchievementBtnClick();
    void OnTavernBtnClick();
    void OnMusicBtnClick();
    void OnSfxBtnClick();
    void OnBackBtnClick();

    Ref<UILabel> displayStarLabel, displayCoinLabel;
    Ref<UISprite> displayStarDeco, displayCoinIcon, displayCoinDeco;
    Ref<Object> displayStarContainer, displayCoinContainer;
    Ref<UiKitButtonController> upgradeBtn, collectionBtn, achievementBtn, tavernBtn, musicBtn, sfxBtn, backBtn;
    Ref<UISprite> musicCloseIcon, sfxCloseIcon;
    Ref<UIPanel> upgradeAlert, achievementAlert, questAlert;
    Ref<Object> levelSelectContainer, levelCardsContainer, mapTrailsContainer;
    std::vector<Ref<ParticleHandler>> cardUnlockParticles;
    Ref<ParticleHandler> _cardUnlockedParticle;  // not used; the cards use `cardUnlockParticles` instead

    State _currentState = State::None;
    std::vector<Ref<UiLevelCard>> levelCards;
    std::vector<Ref<AnimatedSprite>> mapTrails;
    Ref<ParticleHandler> _starParticle;
    int backBtnTween = Tween::NONE;
    bool _isPlayingCardAnim = false, _isPlayingStarAnim = false;
    bool _canShowBackBtn = false, _hasLevelCardAnim = false;
    bool _worldMapUiIsOpen = false;

    DESCRIBE(UiLevelSelectController, (CachedTransformObject), displayStarLabel, displayCoinLabel, displayStarDeco,
             displayCoinIcon, displayCoinDeco, displayStarContainer, displayCoinContainer, upgradeBtn, collectionBtn,
             achievementBtn, tavernBtn, musicBtn, sfxBtn, backBtn, musicCloseIcon, sfxCloseIcon, upgradeAlert,
             achievementAlert, questAlert, levelSelectContainer, levelCardsContainer, mapTrailsContainer,
             cardUnlockParticles, _cardUnlockedParticle, _currentState, _isPlayingCardAnim, _isPlayingStarAnim,
             _canShowBackBtn, _hasLevelCardAnim, _worldMapUiIsOpen, IsCovered, Menu_GoToSlotSelect,
             ScaleTweenAlertIcons_c)
};
