#pragma once

#include <vector>

#include "battle_ui/Tut0Controller.h"

class PlayerController;
class UiAnimateController;
class UiButtonController;
struct SaveSlot;

/// The lesson of the second level. It shows the player how to summon units, pick up an ether (an item that gives mana),
/// and drag the card of a unit's next level onto the unit. Until the step about this card (PointAtLevelUpCard) has been
/// shown, units can neither be summoned during the fight nor be dismissed. The steps of this lesson fire no triggers.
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
    /// Returns the steps that the player has seen since he loaded his saved game. If he leaves the battle before the
    /// step PointAtLevelUpCard, the list becomes empty.
    static const std::vector<Tut1Type>& UsedTuts();
    /// Whether the lesson allows summoning during the fight. It does so once the player has seen how units gain levels.
    static bool CanSummonUnit();
    /// Whether the lesson allows dismissing this unit.
    static bool CanDismissUnit(const PlayerController* unit);
    static void InitTut(Tut1Type step) { InitTut(step, /*inAnyLevel=*/false, /*target=*/nullptr); }
    /// Moves the camera to the summoner if she is not on the screen, and then opens a step of the lesson. The other
    /// parameters are for later lessons, and not used yet: `inAnyLevel` opens the step even in levels without this
    /// lesson, and `target` is the enemy at which the step PointAtProvidedTarget points.
    static void InitTut(Tut1Type step, bool inAnyLevel, Object* target);
    /// Ends the lesson, and lets the player move the camera.
    static void Disable();
    /// For later lessons, not used yet. Hides the hand that drags the card of a unit's next level.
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
    /// Closes the lesson when the battle is left. If the player has not reached the step about the levels of units, the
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
    /// Shows a hand that drags the card of the next level to the selected unit, again and again.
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
