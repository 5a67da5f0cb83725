#pragma once

#include <vector>

#include "battle_ui/Tut0Controller.h"

class PlayerController;
class UiAnimateController;
class UiButtonController;
struct SaveSlot;

/// The lesson of the second level. It shows the player how to summon units, how to pick up an ether (an item that gives
/// mana), and how to raise the level of a unit with a card. Until the player has seen the step about this card,
/// PointAtLevelUpCard, he cannot summon units during the fight, and cannot dismiss units.
class Tut1Controller final : public Tut0Controller {
public:
    /// Whether the lesson belongs to the present battle.
    static bool CanOpen();
    /// Whether this step is open and visible.
    static bool TutIsOpen(Tut1Type step);
    /// Returns the open step, or None.
    static Tut1Type CurrentOpenTut();
    /// Whether this is the current step of the lesson. This is already true while the camera moves to the summoner,
    /// before the step is visible.
    static bool IsCurrentStep(Tut1Type step);
    /// Returns the steps that the player has seen. This list becomes empty when a save slot is chosen. It also becomes
    /// empty when the player leaves the battle before he has seen the step PointAtLevelUpCard.
    static const std::vector<Tut1Type>& UsedTuts();
    /// Whether the lesson allows summoning during the fight. It does so once the player has seen how units gain levels.
    static bool CanSummonUnit();
    /// Whether the lesson allows dismissing this unit.
    static bool CanDismissUnit(const PlayerController* unit);
    static void InitTut(Tut1Type step) { InitTut(step, /*inAnyLevel=*/false, /*target=*/nullptr); }
    /// Opens a step of the lesson. If the summoner is not on the screen, the camera moves to her first. If `inAnyLevel`
    /// is true, the step also opens in levels without this lesson. `target` is only needed for the step
    /// PointAtProvidedTarget: the enemy at which this step points.
    static void InitTut(Tut1Type step, bool inAnyLevel, Object* target);
    /// Ends the lesson, and lets the player move the camera.
    static void Disable();
    /// For later lessons, not used yet. Hides the hand that shows how to raise the level of a unit with a card.
    static void CancelTweening();
    static void CheckTrigger(const std::string& triggerName);
    /// If the player can afford the summoner's second level, makes the card for this level flash, and opens the step
    /// that points at the card.
    static void FlashUpgradeCard();
    static void CheckPointAtStartButton();
    static void ShowPointArrow(bool isShown);
    /// For later lessons, not used yet. Fires the event (trigger) that is named after this step, such as
    /// "tut1 - PointAtEther". Enemies, for example, can wait for this event.
    static void InitiateTrigger(Tut1Type step);
    /// Closes the lesson when the player leaves the battle. If he has not seen the step PointAtLevelUpCard yet, the
    /// next battle shows all steps again.
    static void ForgetBattle();

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    static const Lesson LESSON;
    using StepFunction = void (Tut1Controller::*)();
    static StepFunction FunctionOfStep(Tut1Type step);
    void Open(Tut1Type step, Ref<Object> target);
    static void CloseLesson();
    void DisableSprites() override;
    void OnButtonPress(bool isPressed);
    /// Called when the player chooses a save slot. Forgets which steps have been shown, so that they can be shown
    /// again.
    void OnSaveSlotChosen(const SaveSlot&);

    /// Shows an arrow above this object, which follows the object. `height` is the distance between them in design
    /// coordinates (1024 x 768). To show a hand instead of the arrow, change `pointTargetType` after the call.
    void PointAbove(Object* target, float height);
    void PointAtEther();
    void PointAtAvailableUnit();
    void PointAtLevelUpCard() { Start(DemonstrateLevelCard()); }
    void PointAtNothing() {}
    void PointAtDisguisedEnemy();
    void PointAtProvidedTarget();
    void PointAtUpgradeCard();
    void PointAtSummoner();
    /// Shows a hand that drags a card to the selected unit, again and again. With this card, the unit gains a level.
    Sequence DemonstrateLevelCard();

    Ref<UiButtonController> upgradeButton;
    Ref<UISprite> levelUpCard, tapHint;

    Tut1Type currentLesson = Tut1Type::None;  // the open step of the lesson
    /// The step that was requested last. It opens when the camera has reached the summoner.
    Tut1Type requestedLesson = Tut1Type::None;
    Ref<Object> providedTarget;       // the enemy at which the step PointAtProvidedTarget points
    std::vector<Tut1Type> _usedTuts;  // the steps that the player has seen since he loaded his saved game

    inline static Ref<Tut1Controller> tut1;
    DESCRIBE(Tut1Controller, (Tut0Controller), upgradeButton, levelUpCard, tapHint, currentLesson)
};
