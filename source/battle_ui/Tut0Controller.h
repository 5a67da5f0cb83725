#pragma once

#include <optional>
#include <set>
#include <string>
#include <vector>

#include "core/CachedTransformObject.h"
#include "records/GameData.h"
#include "records/TutorialTypes.h"

class SummonCard;
class SummonSlot;
class UILabel;
class UISprite;
class UiAnimateController;

/// Points at what the player should do in the first level. When the player has done what a step shows, Lessons opens
/// the next step or ends the lesson. When the lesson ends, a trigger with the name of the last step fires, such as
/// "tut0 - PointAtMapPan". The stage can wait for this trigger.
class Tut0Controller : public CachedTransformObject {
public:
    static constexpr const char* TAP_RING_HINT = "Tap the ring twice: they come early and pay more.";

    static bool CanOpen();
    static bool TutIsOpen(Tut0Type step);
    static Tut0Type CurrentOpenTut();
    /// Whether this is the current step. Also true while a popup hides the lesson, because the battle still runs while
    /// the popup slides in and out.
    static bool IsCurrentStep(Tut0Type step);
    /// Opens a step. For PointAtEnemyWaveWithTimer, `groupName` is the name of the enemy group.
    static void InitTut(Tut0Type step, const std::string& groupName = {});
    /// Ends the lesson and fires the trigger of its current step.
    static void Disable();
    /// Ends the steps about moving units. Called when a unit has been sent somewhere, or when the summoner walks on
    /// after the fight.
    static void EndMoveLesson();
    /// Fires the trigger with the name of this step, such as "tut0 - PointAtMapPan".
    static void InitiateTrigger(Tut0Type step);
    /// Opens the steps that belong to a trigger of the stage.
    static void CheckTrigger(const std::string& triggerName);
    /// Makes the card of the unit that should be summoned next flash.
    static void FlashSummonCard();
    static void CheckPointAtStartButton();
    static bool CanOpenEnemyWaveTimerTut(const std::string& groupName);
    static void ShowPointArrow(bool isShown);
    /// Closes the lesson when the battle is left, without firing a trigger. The next battle can show all steps again.
    static void ForgetBattle();

    void OnCreated() override;
    void OnFrame() override;

protected:
    /// What points at a target that may move.
    NESTED_ENUM(PointType, Arrow, Finger)
    NESTED_ENUM(PointDir, UP, DOWN, LEFT, RIGHT, UPLEFT, UPRIGHT, DOWNLEFT, DOWNRIGHT)
    /// A character, a card or a skill button to point at, and the offset of the pointer. The positions of cards and
    /// buttons depend on the size of the screen.
    struct TargetNOffset {
        Ref<Object> target;
        vec3 offset{0};
        vec3 UiPos() const;
    };
    /// The level of a lesson, and the members of the game settings that belong to the lesson.
    struct Lesson {
        using Settings = GameData::GameSettings;
        const char* level;  // the story level that the lesson belongs to
        bool Settings::*enabledSetting;
        bool Settings::*testingSetting;  // for tests: enables the lesson in all other levels, too
        std::vector<GameData::TriggerBasedTut> Settings::*stepTriggers;
    };

    static bool IsLessonActive(const Lesson& lesson);
    /// Returns the steps that a trigger of the stage opens. Each step is returned only once until `usedTuts` is
    /// cleared.
    std::vector<std::string> TakeStepsForTrigger(const Lesson& lesson, const std::string& triggerName);

    // ---- steps of both lessons
    void PointAtSummonCard();
    void PointAtSummonSlot();
    void PointAtDragCardToSlot();
    void PointAtStartButton();

    // ---- pointers (Tut0Controller.Pointers.cpp)
    static constexpr const char *PRESSED_HAND_SPRITE = "hand_button_01",
                                *RAISED_HAND_SPRITE = "hand_button_02";  // sprites of the hand
    static constexpr float panMapMin = 362, panMapMax = 662;  // the hand drags the map between these x positions
    static constexpr float PAN_MAP_Y = -500;
    void PreparePointers();
    void ClearTargets();
    virtual void DisableSprites();
    /// Shows a text below the stars until the next step.
    void ShowText(const char* text);
    void InfoLabel(vec3 position, const std::string& text);
    void PointArrow(vec3 position, PointDir direction);
    void DisablePointArrow();
    void PointDragFinger(vec3 position, PointDir direction);
    void EnableDragFinger(bool isShown);
    void PointDragTrail(vec3 position, PointDir direction);
    void PointNewSkill(vec3 position, PointDir direction);
    static void PointSpriteAtDir(Object* sprite, PointDir direction);
    /// Shows a hand that drags something from one place to the other, again and again. The hand follows the targets if
    /// they move.
    void DemonstrateDrag(vec3 fromPosition, vec3 toPosition, std::optional<TargetNOffset> toTarget = {},
                         std::optional<TargetNOffset> fromTarget = {});
    Sequence DragToMovePoint();
    void UpdateHandPosition();
    void StopDragToMovePoint();
    Sequence TapFinger();
    void ResetTapDot();
    void TapDotExpand(float durationScale);
    void TapDotContract(float durationScale);
    /// For later (spare/Tut0Controller.cpp): shows a hand that drags the map and leaves a trail. Now the hand has no
    /// trail. The two sequences start each other again and again until the next step.
    Sequence PanMapTut_ClickAndDrag();
    Sequence PanMapTut_FadeOut();
    /// Hides the hand if the player is touching the battlefield, and returns true in that case.
    bool ScreenInterrupted();
    void FollowTargets();

    Ref<Object> pointArrowContainer;
    Ref<UISprite> pointArrow, dragFinger, dragTrail, tapDot, newSkillSign;
    Ref<UILabel> infoLabel;

    PointType pointTargetType = PointType::Arrow;
    Ref<Object> pointTarget;
    vec3 pointTargetOffsetPos{0};
    std::optional<TargetNOffset> dragToMoveFromTarget, dragToMoveToTarget;
    vec3 dragToMoveFrom{0}, dragToMoveTo{0};
    float dragProgress = 0;  // how far the hand has come, from 0 to 1
    vec3 oriTapDotScale{1}, dragTrailInitScale{1};
    vec3 textPosition{0};
    bool screenInterrupted = false;
    std::set<std::size_t> usedTuts;  // indices in `Lesson::stepTriggers` of the steps that were opened

private:
    static const Lesson LESSON;
    using StepFunction = void (Tut0Controller::*)();
    static StepFunction FunctionOfStep(Tut0Type step);
    void PointAtAvailableUnit();
    void PointAtEmptySlot();
    void PointAtEnemyWaveWithTimer();
    void PointAtDragToMovePoint();
    void PointAtDragToTargetPoint();
    void PointAtRegenSkill();
    void PointAtInjuredUnit();
    void PointAtMapPan();
    void FlashCard(SummonCard* card);
    static void CloseLesson();

    std::string taughtGroupName;
    Tut0Type prevType = Tut0Type::None;  // the open step
    Ref<SummonCard> activeSummonCard;    // the card that flashes

    inline static Ref<Tut0Controller> tut0;
    DESCRIBE(Tut0Controller, (CachedTransformObject), pointArrowContainer, pointArrow, dragFinger, dragTrail, tapDot,
             newSkillSign, infoLabel, prevType)
};
