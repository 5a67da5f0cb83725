#pragma once

#include <vector>

#include "battle_ui/Tut0Controller.h"

class PlayerController;
class UiAnimateController;
class UiButtonController;
struct SaveSlot;

/// Points at what the player should do in the second level: summon units, pick up an ether, and drag the card of a
/// unit's next level onto the unit. Until that has been shown, the player can neither summon units during the fight nor
/// dismiss them. Its steps fire no triggers.
class Tut1Controller final : public Tut0Controller {
public:
    static bool CanOpen();
    static bool TutIsOpen(Tut1Type step);
    static Tut1Type CurrentOpenTut();
    /// Whether this is the current step, or the step that opens when the camera has reached the summoner. The player
    /// can complete a step while the camera is still moving.
    static bool IsCurrentStep(Tut1Type step);
    /// Returns all steps that have been opened so far.
    static const std::vector<Tut1Type>& UsedTuts();
    /// Whether units can be summoned during the fight. False until the player has seen how units gain levels.
    static bool CanSummonUnit();
    static bool CanDismissUnit(const PlayerController* unit);
    static void InitTut(Tut1Type step) { InitTut(step, false, nullptr); }
    /// Opens a step. Moves the camera to the summoner first if it is not there.
    static void InitTut(Tut1Type step, bool inAnyLevel, Object* target);
    static void Disable();
    static void CancelTweening();
    static void CheckTrigger(const std::string& triggerName);
    /// Makes the card of the summoner's next level flash if she can gain a level, and opens the step of this lesson
    /// that points at the card.
    static void FlashUpgradeCard();
    static void CheckPointAtStartButton();
    static void ShowPointArrow(bool isShown);
    /// For later: fires the trigger "tut1 - " with the step's name.
    static void InitiateTrigger(Tut1Type step);
    /// Closes the lesson when the battle is left. If the player has not reached the step about levels, the next battle
    /// shows all steps again.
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
    /// Called when another save slot is chosen, which may belong to another player.
    void OnSaveSlotChosen(const SaveSlot&);

    void PointArrowAbove(Object* target, float height);
    void PointAtEther();
    void PointAtAvailableUnit();
    void PointAtLevelUpCard() { Start(DemonstrateLevelCard()); }
    void PointAtNothing() {}
    void PointAtDisguisedEnemy();
    void PointAtProvidedTarget();
    void PointAtUpgradeCard();
    void PointAtSummoner();
    Sequence DemonstrateLevelCard();

    Ref<UiButtonController> upgradeButton;
    Ref<UISprite> levelUpCard, tapHint;

    Tut1Type currentLesson = Tut1Type::None;    // the open step
    Tut1Type requestedLesson = Tut1Type::None;  // the open step, or the next one while the camera is still moving
    Ref<Object> providedTarget;
    std::vector<Tut1Type> _usedTuts;

    inline static Ref<Tut1Controller> tut1;
    DESCRIBE(Tut1Controller, (Tut0Controller), upgradeButton, levelUpCard, tapHint, currentLesson)
};
