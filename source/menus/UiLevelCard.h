#pragma once

#include <string>
#include <vector>

#include "core/CachedTransformObject.h"

class AnimatedSprite;
class UISprite;
class UiAnimateController;
class UiButtonController;

/// The card of a level on the world map. It shows the player's progress in the level. After a won battle, it animates
/// what has changed: the stamp on the card, the new stars, the trail to the next levels, and their cards.
class UiLevelCard : public CachedTransformObject {
public:
    NESTED_ENUM(State, None, Locked, New, Completed, Challenged, Endless)

    /// The name of the level that the player has selected, by its card or by a quest.
    inline static std::string selectedScene;
    /// Cards of unlocked levels that the map still has to reveal. It reveals them one after the other.
    inline static std::vector<Ref<UiLevelCard>> newLevelCards;
    /// Seconds that the map waits after a win, before it plays the first animation or asks the first question.
    static constexpr float defaultWait = 2;

    // What a won battle has changed. The map shows it the next time it opens.
    bool playModeAnim = false;  // whether the map still has to add the stamp for a first win to the card
    bool playStarAnim = false;  // whether the map still has to add new stars to the card
    /// Despite its name, counts wins in this level. The count begins when the player has completed the story. It goes
    /// back to 0 when the map has asked him its questions, for example for a rating of the game.
    int completedLevel = 0;

    /// Returns the name of the level whose first win the world map still has to show, or an empty text. The name is
    /// stored on the device, so it is still known after a restart of the game.
    static std::string LevelWithUnseenWin();
    static void LevelWithUnseenWin(const std::string& level);

    const std::string& LevelName() const { return levelName; }
    void LevelName(const std::string& name) { levelName = object->name = name; }
    State CurrentState() const { return _currentState; }
    void CurrentState(State state);
    int currentStarCount() const { return _currentStarCount; }
    /// Updates the card to the player's progress in the saved game.
    void CheckLevelProgress();
    /// Forgets the player's progress in the level, because another saved game may be loaded next.
    void ClearProgress();
    /// Whether this is one of the three levels that are unlocked together at the end of the story.
    bool isSpecialLevel() const;
    /// Empties `newLevelCards` if this is the card of a special level and the list has fewer than three cards. The end
    /// of the story unlocks three special levels, and their cards must appear together. Not used yet.
    void CheckClearNewLevelCards();

    // ---- looks of the card (UiLevelCard.cpp)
    /// Shows the card of a level that can be played, but has not been won yet.
    void CardNew();
    /// Shows the stamp on the card of a won level. If the player has just earned the stamp, an animation adds it.
    void CardDone();
    /// Shows the stars that the player has won in this level. If some are new, an animation adds them.
    void CheckStarSprite();
    /// Makes the card move up and down and sparkle. Used for new levels, and for endless levels, in which the enemies
    /// never stop coming.
    void Unlocked();
    /// Shows or hides the rotating rays behind the card of a new level.
    void ShowRays(bool shouldShow);
    /// Makes the card of a new level pop up. Returns the duration in seconds.
    float CardShow();
    /// Shows the buttons of the map again. Called when all animations and questions after a win are over.
    static void ShowMapButtons();

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

    // ---- for later, to set up new card layouts (spare/UiLevelCard.cpp)
    /// Despite its name, finds the parts of the card, such as `cardSprite`, by the names of their objects.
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
    Ref<UISprite> emblem;  // a small picture for the level, such as a mill; shown after the level has been won
    Ref<Object> rays;      // the rays that rotate behind the card of a new level
    Ref<Object> lock;      // shown instead of the card until the level is unlocked

    std::string levelName;
    State _currentState = State::None;
    bool isLevelUnlocked = false;  // whether the level was unlocked when the card was last updated
    int _currentStarCount = 0;     // the most stars that the player has won in this level
    int prevStarCount = 0;         // the stars that the card showed before its last update
    Ref<UiAnimateController> _cardAnimator, _starAnimator;
    Ref<UiButtonController> _buttonCtrl;
    bool waitForCardAnim = false;  // whether the map adds a new stamp to the card; new stars appear after it
    bool waitForStarAnim = false;  // whether the map adds new stars; the trail to the next level appears after them
    bool hasStamp = true;          // false while the card of a won level still waits for its stamp
    Ref<AnimatedSprite> mapTrailAnim;
    vec3 cardSpriteOriPos{0};

    DESCRIBE(UiLevelCard, (CachedTransformObject), cardSprite, starSprite, shadowSprite, emblem, rays, lock,
             selectedScene, newLevelCards, levelName, _currentState, _currentStarCount, prevStarCount, playModeAnim,
             playStarAnim, completedLevel, CardNew, CheckPrompt, Reset)
};
