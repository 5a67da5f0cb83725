#pragma once

#include <string>
#include <vector>

#include "core/CachedTransformObject.h"

class AnimatedSprite;
class UISprite;
class UiAnimateController;
class UiButtonController;

/// The card of a level on the world map. It shows the player's progress in the level, and animates what a won battle
/// has changed: the stamp on the card, the new stars, the trail to the next level and the cards at its end.
class UiLevelCard : public CachedTransformObject {
public:
    NESTED_ENUM(State, None, Locked, New, Completed, Challenged, Endless)

    /// The level that was chosen last.
    inline static std::string selectedScene;
    /// Cards that wait to be revealed, one after the other.
    inline static std::vector<Ref<UiLevelCard>> newLevelCards;
    static constexpr float defaultWait = 2;  // seconds before the animations of a card

    // What a won battle has changed. The map shows it the next time it opens.
    bool playModeAnim = false, playStarAnim = false;
    int completedLevel = 0;  // number of wins that the map still has to show; only counted after the end of the story

    /// The name of the level whose first win the map still has to show, or an empty text. It is stored in the
    /// preferences, so that it is not lost when the game is closed.
    static std::string LevelWithUnseenWin();
    static void LevelWithUnseenWin(const std::string& level);

    const std::string& LevelName() const { return levelName; }
    void LevelName(const std::string& name) { levelName = object->name = name; }
    State CurrentState() const { return _currentState; }
    void CurrentState(State state);
    int currentStarCount() const { return _currentStarCount; }
    /// Updates the card from the saved game.
    void CheckLevelProgress();
    /// Resets the card, because another saved game may be loaded next.
    void ClearProgress();
    bool isSpecialLevel() const;
    /// Not used yet. Special levels are revealed together: if this level is special, but `newLevelCards` does not have
    /// all special levels yet, clears that list.
    void CheckClearNewLevelCards();

    // ---- looks of the card (UiLevelCard.cpp)
    /// Shows the card of a level that has not been won yet.
    void CardNew();
    /// Shows the stamp on the card of a won level, or starts the animation that adds the stamp.
    void CardDone();
    /// Shows the stars, or starts the animation that adds new ones.
    void CheckStarSprite();
    /// Makes the card move up and down and sparkle, because its level can be played.
    void Unlocked();
    /// Shows or hides the rotating rays behind the card of a new level.
    void ShowRays(bool shouldShow);
    /// Makes the card of a new level pop up. Returns the duration in seconds.
    float CardShow();
    /// Shows the back button and the feature buttons, because all animations and questions after a win are over.
    static void ShowMapButtons();

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

    // ---- for later, to set up new card layouts (spare/UiLevelCard.cpp)
    /// Finds the parts of the card by the names of their objects.
    void Reset();

private:
    void ShowCompleted();
    /// Shows the card if its level is unlocked, and a lock otherwise.
    void ShowCardOrLock(bool isUnlocked);
    bool IsQueuedAsNew() const;
    void QueueIfNew();
    static std::string StarClipName(int stars) { return "Star " + std::to_string(stars); }
    const char* WonClipName() const { return _currentState == State::Challenged ? "Challenge Done" : "Story Done"; }
    UiAnimateController* CardAnimator();
    UiAnimateController* StarAnimator();
    UiButtonController* ButtonCtrl();
    void OnButtonClick();

    // UiLevelCard.Sequences.cpp
    Sequence PlayCardAnim();
    Sequence PlayStarAnim();
    Sequence PlayMapTrailAnim();
    float ScrollToCard();
    void AskQuestionsSoon();
    Sequence AskQuestionsAfterDelay();
    void CheckPrompt();
    void CheckPrompt_1();
    void CheckPrompt_3();
    void CheckPrompt_End();

    Ref<UISprite> cardSprite, starSprite, shadowSprite;
    Ref<UISprite> emblem;  // the picture of the place, shown after the level has been won
    Ref<Object> rays;      // rotate behind the card of a new level
    Ref<Object> lock;      // shown instead of the card until the level is unlocked

    std::string levelName;
    State _currentState = State::None;
    bool isLevelUnlocked = false;                  // when the card was last updated
    int _currentStarCount = 0, prevStarCount = 0;  // stars now, and before the last update of the card
    Ref<UiAnimateController> _cardAnimator, _starAnimator;
    Ref<UiButtonController> _buttonCtrl;
    bool waitForCardAnim = false, waitForStarAnim = false;
    bool hasStamp = true;  // false until the animation that stamps the card of a won level has ended
    Ref<AnimatedSprite> mapTrailAnim;
    vec3 cardSpriteOriPos{0};

    DESCRIBE(UiLevelCard, (CachedTransformObject), cardSprite, starSprite, shadowSprite, emblem, rays, lock,
             selectedScene, newLevelCards, levelName, _currentState, _currentStarCount, prevStarCount, playModeAnim,
             playStarAnim, completedLevel, CardNew, CheckPrompt, Reset)
};
