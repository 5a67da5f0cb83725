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

/// The lesson of the first level. Each step points at what the player should do next. When the player has done what a
/// step asks, the class Lessons opens the next step or ends the lesson. The end of the lesson fires a trigger, which is
/// a named event. The trigger's name contains the last step, such as "tut0 - PointAtMapPan".
class Tut0Controller : public CachedTransformObject {
public:
    static constexpr const char* TAP_RING_HINT = "Tap the ring twice: they come early and pay more.";

    /// Whether the lesson belongs to the present battle.
    static bool CanOpen();
    /// Whether this step is open and visible.
    static bool TutIsOpen(Tut0Type step);
    /// Returns the current step, or None while the lesson is closed.
    static Tut0Type CurrentOpenTut();
    /// Whether this is the current step of the lesson. Unlike TutIsOpen, also returns true while a popup hides the
    /// lesson.
    static bool IsCurrentStep(Tut0Type step);
    /// Opens a step. Only PointAtEnemyWaveWithTimer needs `groupName`, the name of the enemy group.
    static void InitTut(Tut0Type step, const std::string& groupName = {});
    /// Ends the lesson. If a step was open, fires the event (trigger) that is named after this step, such as
    /// "tut0 - PointAtMapPan". Enemies, for example, can wait for this event.
    static void Disable();
    /// Ends the lesson if its current step asks the player to move a unit during a fight. Called when a unit has been
    /// sent somewhere, or when the summoner walks on after the fight.
    static void EndMoveLesson();
    /// Fires the event (trigger) that is named after this step, such as "tut0 - PointAtMapPan". Enemies, for example,
    /// can wait for this event.
    static void InitiateTrigger(Tut0Type step);
    /// Called when a trigger fires. A trigger is a named event of the battle: the summoner has reached a certain point,
    /// for example. Opens the steps that wait for this trigger, each only once in a battle.
    static void CheckTrigger(const std::string& triggerName);
    /// Makes a card flash: the card of the unit that the player should summon next.
    static void FlashSummonCard();
    /// If the player already has a unit, opens the step that points at the start button.
    static void CheckPointAtStartButton();
    /// Whether the lesson explains the ring that counts down to the attack of this enemy group.
    static bool CanOpenEnemyWaveTimerTut(const std::string& groupName);
    static void ShowPointArrow(bool isShown);
    /// Closes the lesson when the battle is left, without firing a trigger. The next battle can show all steps again.
    static void ForgetBattle();

    void OnCreated() override;
    void OnFrame() override;

protected:
    /// What points at something: an arrow, or a hand with its finger.
    NESTED_ENUM(PointType, Arrow, Finger)
    /// The direction in which an arrow or a hand points.
    NESTED_ENUM(PointDir, UP, DOWN, LEFT, RIGHT, UPLEFT, UPRIGHT, DOWNLEFT, DOWNRIGHT)
    /// Something that an arrow or a hand points at, such as a character, a card or a skill button. `offset` is the
    /// position of the arrow or hand relative to `target`.
    struct TargetNOffset {
        Ref<Object> target;
        vec3 offset{0};
        /// Returns where the arrow or hand has to be now, in design coordinates (1024 x 768). This position changes
        /// when the target or the camera moves.
        vec3 UiPos() const;
    };
    /// Describes a tutorial lesson: its level, the game settings that switch the lesson on, and the triggers that open
    /// some of its steps.
    struct Lesson {
        using Settings = GameData::GameSettings;
        const char* level;  // the story level that the lesson belongs to
        bool Settings::*enabledSetting;
        bool Settings::*testingSetting;  // if this setting is true, all other levels have the lesson, too
        std::vector<GameData::TriggerBasedTut> Settings::*stepTriggers;
    };

    static bool IsLessonActive(const Lesson& lesson);
    /// Returns the names of the steps that this trigger opens. A trigger is a named event of the battle. Each step is
    /// returned only the first time.
    std::vector<std::string> TakeStepsForTrigger(const Lesson& lesson, const std::string& triggerName);

    // ---- steps of both lessons
    void PointAtSummonCard();
    void PointAtSummonSlot();
    void PointAtDragCardToSlot();
    void PointAtStartButton();

    // ---- pointers (Tut0Controller.Pointers.cpp)
    static constexpr const char *PRESSED_HAND_SPRITE = "hand_button_01", *RAISED_HAND_SPRITE = "hand_button_02";
    // The hand that drags the map moves between these x positions, in design coordinates (1024 x 768).
    static constexpr float panMapMin = 362, panMapMax = 662;
    static constexpr float PAN_MAP_Y = -500;
    void PreparePointers();
    void ClearTargets();
    virtual void DisableSprites();
    /// Shows this text at the top of the screen, below the stars of the experience bar, until the next step opens.
    void ShowText(const char* text);
    void InfoLabel(vec3 position, const std::string& text);
    void PointArrow(vec3 position, PointDir direction);
    void DisablePointArrow();
    void PointDragFinger(vec3 position, PointDir direction);
    void EnableDragFinger(bool isShown);
    void PointDragTrail(vec3 position, PointDir direction);
    void PointNewSkill(vec3 position, PointDir direction);
    static void PointSpriteAtDir(Object* sprite, PointDir direction);
    /// Shows a hand that drags something from one position to another, again and again. The positions are in design
    /// coordinates (1024 x 768). If `fromTarget` and `toTarget` are given, the hand follows these objects.
    void DemonstrateDrag(vec3 fromPosition, vec3 toPosition, std::optional<TargetNOffset> fromTarget = {},
                         std::optional<TargetNOffset> toTarget = {});
    /// Moves the hand from `dragToMoveFrom` to `dragToMoveTo`, again and again, until the sequence is stopped.
    Sequence DragToMovePoint();
    void UpdateHandPosition();
    void StopDragToMovePoint();
    /// Shows a hand that taps twice, again and again.
    Sequence TapFinger();
    void ResetTapDot();
    void TapDotExpand(float durationScale);
    void TapDotContract(float durationScale);
    /// For later lessons, not used yet. Shows a hand that drags the map and leaves a trail, again and again.
    Sequence PanMapTut_ClickAndDrag();
    /// For later lessons, not used yet. Fades out the hand that shows how to drag the map, then shows the movement
    /// again.
    Sequence PanMapTut_FadeOut();
    /// Hides the hand while the player touches the battlefield. Returns true during such a touch.
    bool ScreenInterrupted();
    /// Moves the arrow or the hand with its target. If a touch has hidden the hand, shows the hand again. A hand
    /// without a target, such as the one that drags the map, stays hidden.
    void FollowTargets();

    Ref<Object> pointArrowContainer;
    Ref<UISprite> pointArrow, dragFinger, dragTrail, tapDot, newSkillSign;
    Ref<UILabel> infoLabel;

    PointType pointTargetType = PointType::Arrow;
    Ref<Object> pointTarget;
    vec3 pointTargetOffsetPos{0};
    std::optional<TargetNOffset> dragToMoveFromTarget, dragToMoveToTarget;
    vec3 dragToMoveFrom{0}, dragToMoveTo{0};
    float dragProgress = 0;  // how far the hand has come on its way, from 0 to 1
    vec3 oriTapDotScale{1}, dragTrailInitScale{1};
    vec3 textPosition{0};
    bool screenInterrupted = false;  // a touch has hidden the hand that shows what to do
    std::set<std::size_t> usedTuts;  // the steps that have been opened, as indices in `stepTriggers`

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

    /// The name of the enemy group with which the lesson explains the countdown ring. Such a ring around a group shows
    /// how long the group waits before it attacks.
    std::string taughtGroupName;
    Tut0Type prevType = Tut0Type::None;  // despite the name, the open step; None while the lesson is closed
    Ref<SummonCard> activeSummonCard;    // the card that flashes

    inline static Ref<Tut0Controller> tut0;
    DESCRIBE(Tut0Controller, (CachedTransformObject), pointArrowContainer, pointArrow, dragFinger, dragTrail, tapDot,
             newSkillSign, infoLabel, prevType)
};
