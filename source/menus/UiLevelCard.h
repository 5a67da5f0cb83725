#pragma once

#include <string>
#include <vector>

#include "core/CachedTransformObject.h"

class AnimatedSprite;
class UISprite;
class UiAnimateController;
class UiButtonController;

/// A level on the world map. It shows how far the player has come with it, and plays what a won battle has changed: the
/// stamp on the card, the new stars, the trail onwards and the cards at its end.
class UiLevelCard : public CachedTransformObject {
public:
    NESTED_ENUM(State, None, Locked, New, Completed, Challenged, Endless)

    /// The level that was chosen last.
    inline static std::string selectedScene;
    /// Cards that wait to be revealed, one after the other.
    inline static std::vector<Ref<UiLevelCard>> newLevelCards;
    static constexpr float defaultWait = 2;

    // What a won battle leaves for the next look at the map.
    bool playModeAnim = false, playStarAnim = false;
    int completedLevel = 0;

    /// The level whose first win the map has still to show, also if the game is closed meanwhile; empty if there is
    /// none.
    static std::string WinToShow();
    static void WinToShow(const std::string& level);

    const std::string& LevelName() const { return levelName; }
    void LevelName(const std::string& name) { levelName = object->name = name; }
    State CurrentState() const { return _currentState; }
    void CurrentState(State state);
    int currentStarCount() const { return _currentStarCount; }
    /// Takes its state from the saved game.
    void CheckLevelProgress();
    /// Another saved game may follow.
    void Forget();
    bool isSpecialLevel() const;
    void CheckClearNewLevelCards();

    // ---- the steps of a change (UiLevelCard.cpp)
    void CardNew();
    void CardDone();
    void CheckStarSprite();
    void Unlocked();
    void ShowRays(bool isShown);
    /// Lets the card pop up; answers how long that takes.
    float CardShow();
    /// Everything has been shown and asked: the player may go where he likes.
    static void ReleaseMap();

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

    // ---- for later, when somebody lays out a card anew (spare/UiLevelCard.cpp)
    /// Finds its parts by the names of their objects.
    void Reset();

private:
    void ShowCompleted();
    void Show(bool isShown);
    bool WaitsInQueue() const;
    void QueueIfNew();
    static std::string StarClip(int stars) { return "Star " + std::to_string(stars); }
    const char* DoneClip() const { return _currentState == State::Challenged ? "Challenge Done" : "Story Done"; }
    UiAnimateController* CardAnimator();
    UiAnimateController* StarAnimator();
    UiButtonController* ButtonCtrl();
    void OnButtonClick();

    // UiLevelCard.Sequences.cpp
    Sequence PlayCardAnim();
    Sequence PlayStarAnim();
    Sequence PlayMapTrailAnim();
    float ScrollToCard();
    void CheckPromptSoon();
    Sequence PromptAfterALook();
    void CheckPrompt();
    void CheckPrompt_1();
    void CheckPrompt_3();
    void CheckPrompt_End();

    Ref<UISprite> cardSprite, starSprite, shadowSprite;
    Ref<UISprite> emblem;  // of the place, once it is won
    Ref<Object> rays;      // turn behind a card that waits to be played
    Ref<Object> lock;      // in its place until it opens

    std::string levelName;
    State _currentState = State::None;
    bool isOpen = false;  // at the last look at the map
    int _currentStarCount = 0, prevStarCount = 0;
    Ref<UiAnimateController> _cardAnimator, _starAnimator;
    Ref<UiButtonController> _buttonCtrl;
    bool waitForCardAnim = false, waitForStarAnim = false;
    bool isStamped = true;  // with the mark of the best mode
    Ref<AnimatedSprite> mapTrailAnim;
    vec3 cardSpriteOriPos{0};

    DESCRIBE(UiLevelCard, (CachedTransformObject), cardSprite, starSprite, shadowSprite, emblem, rays, lock,
             selectedScene, newLevelCards, levelName, _currentState, _currentStarCount, prevStarCount, playModeAnim,
             playStarAnim, completedLevel, CardNew, CheckPrompt, Reset)
};
