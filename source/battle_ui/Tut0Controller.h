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

/// Points at what the player should do in the first level. Each step ends when the player does what it shows; whoever
/// notices that asks `IsDue` and moves on. The stage goes on at the trigger "tut0 - " and the step's name.
class Tut0Controller : public CachedTransformObject {
public:
    static constexpr const char* HURRY = "Tap the ring twice: they come early and pay more.";

    static bool CanOpen();
    static bool TutIsOpen(Tut0Type type);
    static Tut0Type CurrentOpenTut();
    /// It is open, or comes back when a popup has closed: the battle still goes on while that slides in and out.
    static bool IsDue(Tut0Type type);
    /// The parameter is the name of the enemies' group that PointAtEnemyWaveWithTimer means.
    static void InitTut(Tut0Type type, const std::string& parameter = {});
    static void Disable();
    /// A unit was sent somewhere, or the fight is over and none can be sent any more.
    static void EndMoveLesson();
    /// The step counts as done: what waits for it may come.
    static void InitiateTrigger(Tut0Type type);
    static void CheckTrigger(const std::string& triggerName);
    /// The card to summon next flashes.
    static void FlashSummonCard();
    static void CheckPointAtStartButton();
    static bool CanOpenEnemyWaveTimerTut(const std::string& spawnName);
    static void ShowPointArrow(bool isShow);
    /// The next battle begins without a step, and teaches all of them.
    static void ForgetBattle();

    void OnCreated() override;
    void OnFrame() override;

protected:
    /// How something that moves is pointed at.
    NESTED_ENUM(PointType, Arrow, Finger)
    NESTED_ENUM(PointDir, UP, DOWN, LEFT, RIGHT, UPLEFT, UPRIGHT, DOWNLEFT, DOWNRIGHT)
    /// Somebody on the field, or a card or a skill's button, which lie elsewhere on another screen.
    struct TargetNOffset {
        Ref<Object> target;
        vec3 offset{0};
        vec3 UiPos() const;
    };
    /// What the game's settings say about a lesson.
    struct Lesson {
        using Settings = GameData::GameSettings;
        const char* level;  // of the story
        bool Settings::*isEnabled;
        bool Settings::*isForTesting;  // in all other levels
        std::vector<GameData::TriggerBasedTut> Settings::*triggers;
    };

    static bool IsPlayed(const Lesson& lesson);
    /// The steps that a trigger opens, once each in a run.
    std::vector<std::string> StepsOf(const Lesson& lesson, const std::string& trigger);

    // ---- steps that both lessons have
    void PointAtSummonCard();
    void PointAtSummonSlot();
    void PointAtDragCardToSlot();
    void PointAtStartButton();

    // ---- what points (Tut0Controller.Pointers.cpp)
    static constexpr const char *PRESSED = "hand_button_01", *RAISED = "hand_button_02";  // pictures of the hand
    static constexpr float panMapMin = 362, panMapMax = 662;  // x, between which it drags the map
    static constexpr float PAN_MAP_Y = -500;
    void PreparePointers();
    void ForgetTargets();
    virtual void DisableSprites();
    /// Below the stars, until the next step: what a hand cannot show.
    void Say(const char* words);
    void InfoLabel(vec3 position, const std::string& text);
    void PointArrow(vec3 position, PointDir dir);
    void DisablePointArrow();
    void PointDragFinger(vec3 position, PointDir dir);
    void EnableDragFinger(bool isShown);
    void PointDragTrail(vec3 position, PointDir dir);
    void PointNewSkill(vec3 position, PointDir dir);
    static void PointSpriteAtDir(Object* sprite, PointDir dir);
    /// A hand drags something from one place to the other, again and again. Either may move.
    void Demonstrate(vec3 from, vec3 to, std::optional<TargetNOffset> toTarget = {},
                     std::optional<TargetNOffset> fromTarget = {});
    Sequence DragToMovePoint();
    void PlaceDraggingHand();
    void StopDragToMovePoint();
    Sequence TapFinger();
    void ResetTapDot();
    void TapDotExpand(float time);
    void TapDotContract(float time);
    /// For later, in place of the plain hand that drags the map: a trail shows the way. The two take turns until the
    /// next step (spare/Tut0Controller.cpp).
    Sequence PanMapTut_ClickAndDrag();
    Sequence PanMapTut_FadeOut();
    /// A finger on the battlefield wants to see what is there.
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
    float dragged = 0;  // the part of the way that the hand has come
    vec3 oriTapDotScale{1}, dragTrailInitScale{1};
    vec3 wordsPlace{0};
    bool screenInterrupted = false;
    std::set<std::size_t> usedTuts;  // of the triggers

private:
    static const Lesson LESSON;
    using SetUp = void (Tut0Controller::*)();
    static SetUp SetUpOf(Tut0Type type);
    void PointAtAvailableUnit();
    void PointAtEmptySlot();
    void PointAtEnemyWaveWithTimer();
    void PointAtDragToMovePoint();
    void PointAtDragToTargetPoint();
    void PointAtRegenSkill();
    void PointAtInjuredUnit();
    void PointAtMapPan();
    void Flash(SummonCard* card);
    static void PutAway();

    std::string waveName;
    Tut0Type prevType = Tut0Type::None;  // the open step
    Ref<SummonCard> activeSummonCard;    // that flashes

    inline static Ref<Tut0Controller> tut0;
    DESCRIBE(Tut0Controller, (CachedTransformObject), pointArrowContainer, pointArrow, dragFinger, dragTrail, tapDot,
             newSkillSign, infoLabel, prevType)
};
