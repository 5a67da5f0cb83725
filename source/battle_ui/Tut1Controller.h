#pragma once

#include <vector>

#include "battle_ui/Tut0Controller.h"

class PlayerController;
class UiAnimateController;
class UiButtonController;
struct SaveSlot;

/// Points at what the player should do in the second level: summon, pick up an ether, and drag a unit's next level onto
/// it. Until that has been shown nobody else can be summoned in battle, or sent away. No trigger comes from its steps.
class Tut1Controller final : public Tut0Controller {
public:
    static bool CanOpen();
    static bool TutIsOpen(Tut1Type type);
    static Tut1Type CurrentOpenTut();
    /// It is open, or opens as soon as the camera has come: what it asks for may be done by then.
    static bool IsDue(Tut1Type type);
    /// Every step that was ever opened.
    static const std::vector<Tut1Type>& UsedTuts();
    /// Units can be summoned in battle once the player knows how they gain levels.
    static bool CanSummonUnit();
    static bool CanDismissUnit(const PlayerController* unit);
    static void InitTut(Tut1Type type) { InitTut(type, false, nullptr); }
    /// Waits for the camera if it is not with the summoner.
    static void InitTut(Tut1Type type, bool overrideCanOpenCheck, Object* target);
    static void Disable();
    static void CancelTweening();
    static void CheckTrigger(const std::string& triggerName);
    /// The summoner can gain a level.
    static void FlashUpgradeCard();
    static void CheckPointAtStartButton();
    static void ShowPointArrow(bool isShow);
    /// For later: "tut1 - " and the step's name.
    static void InitiateTrigger(Tut1Type type);
    /// The next battle begins without a step, and one that was left too early teaches again.
    static void ForgetBattle();

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    static const Lesson LESSON;
    using SetUp = void (Tut1Controller::*)();
    static SetUp SetUpOf(Tut1Type type);
    void Open(Tut1Type type, Ref<Object> target);
    static void PutAway();
    void DisableSprites() override;
    void OnButtonPress(bool isPressed);
    /// Somebody else may play now.
    void ForgetPlayer(const SaveSlot&);

    void PointAbove(Object* target, float height);
    void PointAtEther();
    void PointAtAvailableUnit();
    void PointAtLevelUpCard() { Start(DrawLevelUpCardAnim()); }
    void PointAtNothing() {}
    void PointAtDisguisedEnemy();
    void PointAtProvidedTarget();
    void PointAtUpgradeCard();
    void PointAtSummoner();
    Sequence DrawLevelUpCardAnim();

    Ref<UiButtonController> upgradeButton;
    Ref<UISprite> levelUpCard, tapHint;

    Tut1Type prevTut1Type = Tut1Type::None;  // the open step
    Tut1Type dueType = Tut1Type::None;       // the same, or the next while the camera is on its way
    Ref<Object> providedTarget;
    std::vector<Tut1Type> _usedTuts;

    inline static Ref<Tut1Controller> tut1;
    DESCRIBE(Tut1Controller, (Tut0Controller), upgradeButton, levelUpCard, tapHint, prevTut1Type)
};
