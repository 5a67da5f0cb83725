#include "battle_ui/Lessons.h"

#include <algorithm>

#include "battle_ui/SpellBookPage.h"
#include "battle_ui/Tut1Controller.h"
#include "battle_ui/Tut2Controller.h"
#include "battle_ui/Tut4Controller.h"
#include "battle_ui/TutorialPopups.h"
#include "battle_ui/UiGameComponentController.h"
#include "battle_ui/UiGameController.h"
#include "battle_ui/UiHintController.h"
#include "battle_ui/UiUnitSelectionController.h"
#include "battlefield/BattleCamera.h"
#include "battlefield/BattleQueries.h"
#include "battlefield/Intent.h"
#include "battlefield/PathPointController.h"
#include "battlefield/Permit.h"
#include "battlefield/SceneInfoController.h"
#include "battlefield/Stalemate.h"
#include "core/Helper.Choice.h"
#include "core/Helper.h"
#include "enemies/EnemyController.h"
#include "enemies/EnemyTrapController.h"
#include "persistence/SaveDataController.h"
#include "records/EnemySpawn.h"
#include "records/PlayerClassType.h"
#include "things/ItemController.h"

DESCRIBED_BEHAVIOUR(Lessons);

using PanelType = Panel::PanelType;

namespace {
/// One line of a lesson's table: when `event` happens while `step` is open, `nextStep` opens. Without a next step, the
/// lesson ends.
template <class Step>
struct Transition {
    Step step;
    LessonEvent event;
    Step nextStep = Step::None;
    bool unlocksCamera = false;  // the player can move the camera again before the next step opens
};

using Tut0 = Tut0Type;
constexpr Transition<Tut0> FIRST_LESSON[] = {
    {Tut0::PointAtDragCardToSlot, LessonEvent::UnitCardTaken, Tut0::PointAtSummonSlot},
    {Tut0::PointAtSummonSlot, LessonEvent::UnitCardPutBack, Tut0::PointAtDragCardToSlot},
    {Tut0::PointAtDragCardToSlot, LessonEvent::UnitSummoned, Tut0::PointAtStartButton},
    {Tut0::PointAtSummonSlot, LessonEvent::UnitSummoned, Tut0::PointAtStartButton},
    {Tut0::PointAtStartButton, LessonEvent::StartButtonHidden},
    {Tut0::PointAtAvailableUnit, LessonEvent::UnitSelected, Tut0::PointAtEmptySlot},
    {Tut0::PointAtEmptySlot, LessonEvent::UnitDeselected, Tut0::PointAtAvailableUnit},
    {Tut0::PointAtEmptySlot, LessonEvent::UnitSlotChanged},
    {Tut0::PointAtDragToMovePoint, LessonEvent::UnitSelected, Tut0::PointAtDragToTargetPoint},
    {Tut0::PointAtDragToMovePoint, LessonEvent::UnitDragged, Tut0::PointAtDragToTargetPoint},
    {Tut0::PointAtDragToTargetPoint, LessonEvent::UnitDeselected, Tut0::PointAtDragToMovePoint},
    {Tut0::PointAtEnemyWaveWithTimer, LessonEvent::WaitingGroupAttacked},
    {Tut0::PointAtRegenSkill, LessonEvent::HealSkillSelected, Tut0::PointAtInjuredUnit},
    {Tut0::PointAtInjuredUnit, LessonEvent::HealSkillCancelled, Tut0::PointAtRegenSkill},
    {Tut0::PointAtInjuredUnit, LessonEvent::HealSkillUsed},
    {Tut0::PointAtMapPan, LessonEvent::CameraMoved},
};

using Tut1 = Tut1Type;
constexpr Transition<Tut1> SECOND_LESSON[] = {
    {Tut1::PointAtDragCardToSlot, LessonEvent::UnitCardTaken, Tut1::PointAtSummonSlot},
    {Tut1::PointAtSummonSlot, LessonEvent::UnitCardPutBack, Tut1::PointAtDragCardToSlot},
    {Tut1::PointAtDragCardToSlot, LessonEvent::UnitSummoned, Tut1::PointAtStartButton},
    {Tut1::PointAtSummonSlot, LessonEvent::UnitSummoned, Tut1::PointAtStartButton},
    {Tut1::PointAtStartButton, LessonEvent::StartButtonHidden},
    {Tut1::PointAtAvailableUnit, LessonEvent::UnitSelected, Tut1::PointAtLevelUpCard, true},
    {Tut1::PointAtLevelUpCard, LessonEvent::UnitDeselected, Tut1::PointAtAvailableUnit},
    {Tut1::DragLevelUpCard_noUse, LessonEvent::UnitLevelBought},
    {Tut1::DragLevelUpCard_noUse, LessonEvent::UnitDeselected, Tut1::PointAtAvailableUnit},
    {Tut1::PointAtUpgradeCard, LessonEvent::SummonerCardTaken, Tut1::PointAtSummoner},
    {Tut1::PointAtSummoner, LessonEvent::SummonerCardPutBack, Tut1::PointAtUpgradeCard},
    {Tut1::PointAtUpgradeCard, LessonEvent::SummonerLevelBought},
    {Tut1::PointAtSummoner, LessonEvent::SummonerLevelBought},
    {Tut1::PointAtUpgradeCard, LessonEvent::SpellBookClosed},
    {Tut1::PointAtDisguisedEnemy, LessonEvent::DisguisedEnemyFound},
    {Tut1::PointAtProvidedTarget, LessonEvent::TrapReleasedUnits},
};

constexpr const char* FREE_UNITS_HINT = "Tap the flower until it lets go.";
constexpr const char* ARCHERS_BEHIND_HINT = "Archers like it behind. Drag them there.";
constexpr int SECONDS_UNTIL_HEALERS_HINT = 15;
constexpr float SECONDS_UNTIL_RING_HINT = 3;  // players who know the ring have tapped it by then and need no hint

/// Whether the player gets a bonus for calling this enemy group early.
bool HasEarlyAttackBonus(const std::string& groupName) {
    const auto spawn = SceneInfoController::GetEnemySpawn(groupName);
    return spawn && spawn->skipDelayBonusTier >= 0 &&
           spawn->skipDelayBonusTier < std::ssize(SceneInfoController::GetSkipDelayBonuses());
}

/// Whether the unit is in front: no other unit of the player is nearer to the enemy that it would meet first.
bool StandsInFront(const PlayerController* unit) {
    const vec3 unitPosition = unit->object->Position();
    const auto* enemy = Helper::Nearest<EnemyController>(EnemyController::enabledEnemies.All(), unitPosition);
    const auto& followers = PlayerController::enabledFollowers.All();
    return !enemy || Helper::Nearest<PlayerController>(followers, enemy->object->Position()) == unit;
}

/// Whether the trap was placed among enemies who all stand still, so that none of them will step into it.
bool IsTrapAmongStandingEnemies(const Skill& trap) {
    const auto nearbyEnemies = ZemHelper::GetNearbyEnemies(trap.effectRadius, trap.skillActivePos);
    return !nearbyEnemies.empty() &&
           std::ranges::none_of(nearbyEnemies, [](const auto* enemy) { return enemy->CanMove(); });
}

/// Whether the player has only healers left in a fight and cannot summon another unit.
bool OnlyHealersAreLeft() {
    if (!SummonerController::IsEngaged() || PlayerController::enabledFollowers.Empty()) return false;
    return !SpellBookPage::SpellBook_CanSummon() &&
           std::ranges::all_of(PlayerController::EnabledPlayers(),
                               [](const PlayerController* unit) { return unit->IsSummoner() || unit->HealSkill(); });
}

bool IsCurrentStep(Tut0 step) { return Tut0Controller::IsCurrentStep(step); }
bool IsCurrentStep(Tut1 step) { return Tut1Controller::IsCurrentStep(step); }

/// Opens the next step of a lesson, or ends the lesson, if the current step waits for this event. Otherwise returns
/// false.
template <class Lesson, class Step, std::size_t count>
bool AdvanceLesson(const Transition<Step> (&transitions)[count], LessonEvent event) {
    for (const Transition<Step>& transition : transitions) {
        const bool isAwaited = transition.event == event && IsCurrentStep(transition.step);
        if (!isAwaited) continue;
        const bool isLastStep = transition.nextStep == Step::None;
        // Before some steps, the player must be able to move the camera again. Disable unlocks the camera, but also
        // closes the lesson. InitTut then opens the lesson again at the next step.
        const bool mustClose = isLastStep || transition.unlocksCamera;
        if (mustClose) Lesson::Disable();
        if (!isLastStep) Lesson::InitTut(transition.nextStep);
        return true;
    }
    return false;
}

// ---- permits

/// Whether the summoner has to stand still because a lesson points at something. She may walk during the steps that ask
/// the player to look around.
bool MustSummonerStand() {
    return (UiGameController::PanelIsOpen(PanelType::Tut0) && !Tut0Controller::TutIsOpen(Tut0::PointAtMapPan)) ||
           (UiGameController::PanelIsOpen(PanelType::Tut1) && !Tut1Controller::TutIsOpen(Tut1::PointAtDisguisedEnemy));
}

/// Whether the first lesson asks the player to select or move a unit. The camera must not return to the summoner then.
bool IsMoveLessonOpen() {
    static constexpr Tut0 STEPS[] = {Tut0::PointAtAvailableUnit, Tut0::PointAtEmptySlot, Tut0::PointAtDragToMovePoint,
                                     Tut0::PointAtDragToTargetPoint};
    return Tut0Controller::CanOpen() && std::ranges::count(STEPS, Tut0Controller::CurrentOpenTut()) > 0;
}

struct Rule {
    Permit::Action action;
    bool (*isForbidden)(const PlayerController* unit);
};
constexpr Rule RULES[] = {
    {Permit::Action::Walk, [](auto*) { return MustSummonerStand(); }},
    {Permit::Action::FollowSummoner, [](auto*) { return IsMoveLessonOpen(); }},
    {Permit::Action::SummonInFight, [](auto*) { return !Tut1Controller::CanSummonUnit(); }},
    {Permit::Action::Dismiss, [](auto* unit) { return !Tut1Controller::CanDismissUnit(unit); }},
};
bool IsForbiddenByLesson(Permit::Action action, const PlayerController* unit) {
    return std::ranges::any_of(RULES,
                               [&](const Rule& rule) { return rule.action == action && rule.isForbidden(unit); });
}
}  // namespace

bool Lessons::Report(LessonEvent event) {
    const bool hasFirstLessonAdvanced = AdvanceLesson<Tut0Controller>(FIRST_LESSON, event);
    return AdvanceLesson<Tut1Controller>(SECOND_LESSON, event) || hasFirstLessonAdvanced;
}

// ---- battle events

/// Lets the lessons hold back some actions in the battle, and listens to what happens there.
void Lessons::OnCreated() {
    Permit::isHeldBack = &IsForbiddenByLesson;
    Intent::onChanged.Add(this, &Lessons::OnIntentChanged);
    PlayerController::onFollowerJoined.Add(this, &Lessons::OnUnitJoined);
    PlayerController::onUnitSent.Add(this, &Lessons::OnUnitSent);
    SummonerController::onWalkResumed.Add(this, &Lessons::OnSummonerWalksOn);
    SummonerController::onSkillUsed.Add(this, &Lessons::OnSkillUsed);
    BattleCamera::onLookedAround.Add(this, &Lessons::OnCameraMoved);
    EnemyController::onCountdownRingShown.Add(this, &Lessons::OnCountdownRingShown);
    EnemyController::onCountdownRingEnded.Add(this, &Lessons::OnCountdownRingEnded);
    EnemyController::onDisguiseRevealed.Add(this, &Lessons::OnDisguiseRevealed);
    EnemyTrapController::onWaitingForTaps.Add(this, &Lessons::OnTrapWaitsForTaps);
    EnemyTrapController::onUnitsReleased.Add(this, &Lessons::OnTrapReleasedUnits);
    ItemController::onDropped.Add(this, &Lessons::OnItemDropped);
    ItemController::onTaken.Add(this, &Lessons::OnItemTaken);
    PathPointController::onTrigger.Add(this, &Lessons::OnTrigger);
    SaveDataController::onStaticTrigger.Add(this, &Lessons::OnStaticTrigger);  // when something new must be explained
}

void Lessons::OnStarted() { Start(HintWhenOnlyHealersAreLeft()); }

/// Shows a hint when a fight cannot end because the player has only healers left.
Sequence Lessons::HintWhenOnlyHealersAreLeft() {
    int secondsWithoutAttack = 0;
    while (true) {
        co_await Seconds(1);
        secondsWithoutAttack = OnlyHealersAreLeft() ? secondsWithoutAttack + 1 : 0;
        if (secondsWithoutAttack < SECONDS_UNTIL_HEALERS_HINT) continue;
        const bool hasKnightInDeck = std::ranges::any_of(UiUnitSelectionController::AllowedFollowers(), [](auto unit) {
            return unit == PlayerClassType::Knight || unit == PlayerClassType::Knight2;
        });
        UiHintController::ShowNow(hasKnightInDeck ? "Nobody here strikes. Sending one home pays for a Knight."
                                                  : "Nobody here strikes.");
        secondsWithoutAttack = 0;
    }
}

/// Tells the lessons when the player has selected or deselected a unit.
void Lessons::OnIntentChanged(const Intent& before, const Intent& after) {
    const PlayerController* unit = after.unit;
    if (before.unit == unit) return;
    if (!unit)
        Report(LessonEvent::UnitDeselected);
    else if (unit->IsSummoner())
        // Only for the first lesson. The second one is about units, so selecting the summoner does not count there.
        AdvanceLesson<Tut0Controller>(FIRST_LESSON, LessonEvent::UnitSelected);
    else
        Report(LessonEvent::UnitSelected);
}
void Lessons::OnUnitJoined(PlayerController* unit) {
    Tut0Controller::FlashSummonCard();
    if (unit->classType == PlayerClassType::Archer && StandsInFront(unit))
        UiHintController::ShowOnceToBeginners(ARCHERS_BEHIND_HINT);
}
void Lessons::OnUnitSent(PlayerController*) {
    UiHintController::HideIfShown(ARCHERS_BEHIND_HINT);
    Tut0Controller::EndMoveLesson();
}
void Lessons::OnSummonerWalksOn() { Tut0Controller::EndMoveLesson(); }

/// Ends the lesson about the skill that the player has used. Shows a hint if the skill had no effect.
void Lessons::OnSkillUsed(Skill::Type skill) {
    UiHintController::HideIfShown(UiGameComponentController::UsageHint(skill));
    if (skill == Skill::Type::Heal) {
        Report(LessonEvent::HealSkillUsed);
        // Nobody can heal in a stalemate, a fight without progress.
        if (Stalemate::HasBegun())
            UiHintController::ShowNow("Nobody heals in a stalemate. Strike harder.",
                                      /*stillApplies=*/&Stalemate::HasBegun);
    }
    if (skill == Skill::Type::AoE) Tut2Controller::UsedTut(Tut2Type::PointAtStarfallSpell);
    if (skill == Skill::Type::Trap) {
        Tut4Controller::UsedTut(Tut4Type::PointAtTrapSpell);
        if (IsTrapAmongStandingEnemies(*SummonerController::GetSkillByType(skill)))
            UiHintController::ShowNow("It only bites those who walk. Put it in their way.");
    }
}

void Lessons::OnCameraMoved() { Report(LessonEvent::CameraMoved); }
void Lessons::OnCountdownRingShown(const std::string& groupName) {
    if (Tut0Controller::CanOpenEnemyWaveTimerTut(groupName))
        Tut0Controller::InitTut(Tut0::PointAtEnemyWaveWithTimer, groupName);
    else if (HasEarlyAttackBonus(groupName))
        Start(ExplainRingLater());
}
Sequence Lessons::ExplainRingLater() {
    co_await Seconds(SECONDS_UNTIL_RING_HINT);
    UiHintController::ShowOnce(Tut0Controller::TAP_RING_HINT);
}
void Lessons::OnCountdownRingEnded() {
    Stop(&Lessons::ExplainRingLater);
    UiHintController::HideIfShown(Tut0Controller::TAP_RING_HINT);
    Report(LessonEvent::WaitingGroupAttacked);
}
void Lessons::OnDisguiseRevealed() { Report(LessonEvent::DisguisedEnemyFound); }
void Lessons::OnTrapWaitsForTaps() { UiHintController::ShowNow(FREE_UNITS_HINT); }
void Lessons::OnTrapReleasedUnits() {
    UiHintController::HideIfShown(FREE_UNITS_HINT);
    Report(LessonEvent::TrapReleasedUnits);
}

void Lessons::OnItemDropped(ItemController* item) {
    const bool isStepAboutToOpen = Tut1Controller::TutIsOpen(Tut1::None);  // the panel is open, but no step yet
    if (item->itemType == ItemType::Ether && !isStepAboutToOpen &&
        !Helper::Contains(Tut1Controller::UsedTuts(), Tut1::PointAtEther))
        Tut1Controller::InitTut(Tut1::PointAtEther);
}
void Lessons::OnItemTaken(ItemController* item) {
    const bool isEther = item->itemType == ItemType::Ether || item->itemType == ItemType::Super_Ether;
    if (!isEther || !IsCurrentStep(Tut1::PointAtEther)) return;
    Tut1Controller::Disable();
    TutorialPopups::InitiateTutorial(Tut1::PointAtAvailableUnit);
}

void Lessons::OnTrigger(const std::string& triggerName) {
    Tut0Controller::CheckTrigger(triggerName);
    Tut1Controller::CheckTrigger(triggerName);
}
void Lessons::OnStaticTrigger(const std::string& triggerName) {
    if (triggerName == "Unit_Lost") UiHintController::ShowOnce("The beaten stay beaten here.");
}
