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
#include "battlefield/Standstill.h"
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
/// One line of a lesson's table: the open step, the deed it waits for, and the next step. None ends the lesson.
template <class Step>
struct Way {
    Step at;
    Deed deed;
    Step next = Step::None;
    bool letsOthersIn = false;  // calls Disable before the next step opens
};

using Tut0 = Tut0Type;
constexpr Way<Tut0> FIRST_LESSON[] = {
    {Tut0::PointAtDragCardToSlot, Deed::TookCard, Tut0::PointAtSummonSlot},
    {Tut0::PointAtSummonSlot, Deed::PutCardBack, Tut0::PointAtDragCardToSlot},
    {Tut0::PointAtDragCardToSlot, Deed::Summoned, Tut0::PointAtStartButton},
    {Tut0::PointAtSummonSlot, Deed::Summoned, Tut0::PointAtStartButton},
    {Tut0::PointAtStartButton, Deed::StartButtonWent},
    {Tut0::PointAtAvailableUnit, Deed::ChoseUnit, Tut0::PointAtEmptySlot},
    {Tut0::PointAtEmptySlot, Deed::LeftUnit, Tut0::PointAtAvailableUnit},
    {Tut0::PointAtEmptySlot, Deed::ChangedSlot},
    {Tut0::PointAtDragToMovePoint, Deed::ChoseUnit, Tut0::PointAtDragToTargetPoint},
    {Tut0::PointAtDragToMovePoint, Deed::DraggedUnit, Tut0::PointAtDragToTargetPoint},
    {Tut0::PointAtDragToTargetPoint, Deed::LeftUnit, Tut0::PointAtDragToMovePoint},
    {Tut0::PointAtEnemyWaveWithTimer, Deed::WaveCame},
    {Tut0::PointAtRegenSkill, Deed::TookHeal, Tut0::PointAtInjuredUnit},
    {Tut0::PointAtInjuredUnit, Deed::PutHealBack, Tut0::PointAtRegenSkill},
    {Tut0::PointAtInjuredUnit, Deed::Healed},
    {Tut0::PointAtMapPan, Deed::LookedAround},
};

using Tut1 = Tut1Type;
constexpr Way<Tut1> SECOND_LESSON[] = {
    {Tut1::PointAtDragCardToSlot, Deed::TookCard, Tut1::PointAtSummonSlot},
    {Tut1::PointAtSummonSlot, Deed::PutCardBack, Tut1::PointAtDragCardToSlot},
    {Tut1::PointAtDragCardToSlot, Deed::Summoned, Tut1::PointAtStartButton},
    {Tut1::PointAtSummonSlot, Deed::Summoned, Tut1::PointAtStartButton},
    {Tut1::PointAtStartButton, Deed::StartButtonWent},
    {Tut1::PointAtAvailableUnit, Deed::ChoseUnit, Tut1::PointAtLevelUpCard, true},
    {Tut1::PointAtLevelUpCard, Deed::LeftUnit, Tut1::PointAtAvailableUnit},
    {Tut1::DragLevelUpCard_noUse, Deed::UnitLevelBought},
    {Tut1::DragLevelUpCard_noUse, Deed::LeftUnit, Tut1::PointAtAvailableUnit},
    {Tut1::PointAtUpgradeCard, Deed::TookLevelCard, Tut1::PointAtSummoner},
    {Tut1::PointAtSummoner, Deed::PutLevelCardBack, Tut1::PointAtUpgradeCard},
    {Tut1::PointAtUpgradeCard, Deed::SummonerLevelBought},
    {Tut1::PointAtSummoner, Deed::SummonerLevelBought},
    {Tut1::PointAtUpgradeCard, Deed::ClosedBook},
    {Tut1::PointAtDisguisedEnemy, Deed::FoundDisguised},
    {Tut1::PointAtProvidedTarget, Deed::TrapLetGo},
};

constexpr const char* FREE_THEM = "Tap the flower until it lets go.";
constexpr const char* ARCHERS_BEHIND = "Archers like it behind. Drag them there.";
constexpr int STANDS_STILL = 15;      // seconds
constexpr float FINDS_OUT_ALONE = 3;  // seconds until the hint; players who know the ring have tapped it by then

/// Whether the player is paid for making the group come early. This is not so on Hard.
bool PaysForHurry(const std::string& group) {
    const auto spawn = SceneInfoController::GetEnemySpawn(group);
    return spawn && spawn->skipDelayBonusTier >= 0 &&
           spawn->skipDelayBonusTier < std::ssize(SceneInfoController::GetSkipDelayBonuses());
}

/// Whether no other unit of the player is nearer to the enemies.
bool StandsInFront(const PlayerController* unit) {
    const vec3 here = unit->object->Position();
    const auto* enemy = Helper::Nearest<EnemyController>(EnemyController::enabledEnemies.All(), here);
    const auto& friends = PlayerController::enabledFollowers.All();
    return !enemy || Helper::Nearest<PlayerController>(friends, enemy->object->Position()) == unit;
}

/// Whether the trap lies among enemies who stand still, so that none of them steps into it.
bool BitesNobody(const Skill& trap) {
    const auto near = ZemHelper::GetNearbyEnemies(trap.effectRadius, trap.skillActivePos);
    return !near.empty() && std::ranges::none_of(near, [](const auto* enemy) { return enemy->CanMove(); });
}

/// Whether only healers are left in a fight and no other unit can be summoned.
bool NobodyStrikes() {
    if (!SummonerController::IsEngaged() || PlayerController::enabledFollowers.Empty()) return false;
    return !SpellBookPage::SpellBook_CanSummon() &&
           std::ranges::all_of(PlayerController::EnabledPlayers(),
                               [](const PlayerController* unit) { return unit->IsSummoner() || unit->HealSkill(); });
}

bool IsDue(Tut0 step) { return Tut0Controller::IsDue(step); }
bool IsDue(Tut1 step) { return Tut1Controller::IsDue(step); }

template <class Lesson, class Step, std::size_t count>
bool GoOn(const Way<Step> (&ways)[count], Deed deed) {
    for (const Way<Step>& way : ways) {
        if (way.deed != deed || !IsDue(way.at)) continue;
        if (way.next == Step::None || way.letsOthersIn) Lesson::Disable();
        if (way.next != Step::None) Lesson::InitTut(way.next);
        return true;
    }
    return false;
}

// ---- permits

/// Whether the summoner has to stand still because a lesson points at something. In the steps that ask the player to
/// look around, she may walk.
bool HasToStand() {
    return (UiGameController::PanelIsOpen(PanelType::Tut0) && !Tut0Controller::TutIsOpen(Tut0::PointAtMapPan)) ||
           (UiGameController::PanelIsOpen(PanelType::Tut1) && !Tut1Controller::TutIsOpen(Tut1::PointAtDisguisedEnemy));
}

/// Whether the first lesson asks the player to find or move a unit, so that the camera must not return to the summoner.
bool LooksForSomebody() {
    static constexpr Tut0 STEPS[] = {Tut0::PointAtAvailableUnit, Tut0::PointAtEmptySlot, Tut0::PointAtDragToMovePoint,
                                     Tut0::PointAtDragToTargetPoint};
    return Tut0Controller::CanOpen() && std::ranges::count(STEPS, Tut0Controller::CurrentOpenTut()) > 0;
}

struct Rule {
    Permit::Action act;
    bool (*holdsBack)(const PlayerController* unit);
};
constexpr Rule RULES[] = {
    {Permit::Action::Walk, [](auto*) { return HasToStand(); }},
    {Permit::Action::FollowSummoner, [](auto*) { return LooksForSomebody(); }},
    {Permit::Action::SummonInFight, [](auto*) { return !Tut1Controller::CanSummonUnit(); }},
    {Permit::Action::Dismiss, [](auto* unit) { return !Tut1Controller::CanDismissUnit(unit); }},
};
bool IsHeldBack(Permit::Action act, const PlayerController* unit) {
    return std::ranges::any_of(RULES, [&](const Rule& rule) { return rule.act == act && rule.holdsBack(unit); });
}
}  // namespace

bool Lessons::Did(Deed deed) {
    const bool first = GoOn<Tut0Controller>(FIRST_LESSON, deed);
    return GoOn<Tut1Controller>(SECOND_LESSON, deed) || first;
}

// ---- battle events

void Lessons::OnCreated() {
    Permit::isHeldBack = &IsHeldBack;
    Intent::onChanged.Add(this, &Lessons::OnIntent);
    PlayerController::onFollowerJoined.Add(this, &Lessons::OnJoined);
    PlayerController::onUnitSent.Add(this, &Lessons::OnSent);
    SummonerController::onWalkResumed.Add(this, &Lessons::OnSetOff);
    SummonerController::onSkillUsed.Add(this, &Lessons::OnSkillUsed);
    BattleCamera::onLookedAround.Add(this, &Lessons::OnLookedAround);
    EnemyController::onCountdownRingShown.Add(this, &Lessons::OnWaitsInRing);
    EnemyController::onCountdownRingEnded.Add(this, &Lessons::OnWaveCame);
    EnemyController::onDisguiseRevealed.Add(this, &Lessons::OnFoundDisguised);
    EnemyTrapController::onWaitingForTaps.Add(this, &Lessons::OnTrapHolds);
    EnemyTrapController::onUnitsReleased.Add(this, &Lessons::OnTrapLetGo);
    ItemController::onDropped.Add(this, &Lessons::OnItemDropped);
    ItemController::onTaken.Add(this, &Lessons::OnItemTaken);
    PathPointController::onTrigger.Add(this, &Lessons::OnTrigger);
    SaveDataController::onStaticTrigger.Add(this, &Lessons::OnStaticTrigger);
}

void Lessons::OnStarted() { Start(WatchFights()); }

Sequence Lessons::WatchFights() {
    int still = 0;
    while (true) {
        co_await Seconds(1);
        still = NobodyStrikes() ? still + 1 : 0;
        if (still < STANDS_STILL) continue;
        const bool hasKnight = std::ranges::any_of(UiUnitSelectionController::AllowedFollowers(), [](auto unit) {
            return unit == PlayerClassType::Knight || unit == PlayerClassType::Knight2;
        });
        UiHintController::Answer(hasKnight ? "Nobody here strikes. Sending one home pays for a Knight."
                                           : "Nobody here strikes.");
        still = 0;
    }
}

void Lessons::OnIntent(const Intent& before, const Intent& after) {
    const PlayerController* unit = after.unit;
    if (before.unit == unit) return;
    if (!unit)
        Did(Deed::LeftUnit);
    else if (unit->IsSummoner())
        GoOn<Tut0Controller>(FIRST_LESSON, Deed::ChoseUnit);  // the second lesson is about the levels of units
    else
        Did(Deed::ChoseUnit);
}
void Lessons::OnJoined(PlayerController* unit) {
    Tut0Controller::FlashSummonCard();
    if (unit->classType == PlayerClassType::Archer && StandsInFront(unit)) UiHintController::Tell(ARCHERS_BEHIND);
}
void Lessons::OnSent(PlayerController*) {
    UiHintController::Done(ARCHERS_BEHIND);
    Tut0Controller::EndMoveLesson();
}
void Lessons::OnSetOff() { Tut0Controller::EndMoveLesson(); }

void Lessons::OnSkillUsed(Skill::Type skill) {
    UiHintController::Done(UiGameComponentController::UseOf(skill));
    if (skill == Skill::Type::Heal) {
        Did(Deed::Healed);
        if (Stalemate::HasBegun())
            UiHintController::Answer("Nobody heals in a stalemate. Strike harder.", &Stalemate::HasBegun);
    }
    if (skill == Skill::Type::AoE) Tut2Controller::UsedTut(Tut2Type::PointAtStarfallSpell);
    if (skill != Skill::Type::Trap) return;
    Tut4Controller::UsedTut(Tut4Type::PointAtTrapSpell);
    if (BitesNobody(*SummonerController::GetSkillByType(skill)))
        UiHintController::Answer("It only bites those who walk. Put it in their way.");
}

void Lessons::OnLookedAround() { Did(Deed::LookedAround); }
void Lessons::OnWaitsInRing(const std::string& group) {
    if (Tut0Controller::CanOpenEnemyWaveTimerTut(group))
        Tut0Controller::InitTut(Tut0::PointAtEnemyWaveWithTimer, group);
    else if (PaysForHurry(group))
        Start(SayHowToHurry());
}
Sequence Lessons::SayHowToHurry() {
    co_await Seconds(FINDS_OUT_ALONE);
    UiHintController::Remind(Tut0Controller::HURRY);
}
void Lessons::OnWaveCame() {
    Stop(&Lessons::SayHowToHurry);
    UiHintController::Done(Tut0Controller::HURRY);
    Did(Deed::WaveCame);
}
void Lessons::OnFoundDisguised() { Did(Deed::FoundDisguised); }
void Lessons::OnTrapHolds() { UiHintController::Answer(FREE_THEM); }
void Lessons::OnTrapLetGo() {
    UiHintController::Done(FREE_THEM);
    Did(Deed::TrapLetGo);
}

void Lessons::OnItemDropped(ItemController* item) {
    if (item->itemType == ItemType::Ether && !Tut1Controller::TutIsOpen(Tut1::None) &&
        !Helper::Contains(Tut1Controller::UsedTuts(), Tut1::PointAtEther))
        Tut1Controller::InitTut(Tut1::PointAtEther);
}
void Lessons::OnItemTaken(ItemController* item) {
    const bool isEther = item->itemType == ItemType::Ether || item->itemType == ItemType::Super_Ether;
    if (!isEther || !IsDue(Tut1::PointAtEther)) return;
    Tut1Controller::Disable();
    TutorialPopups::InitiateTutorial(Tut1::PointAtAvailableUnit);
}

void Lessons::OnTrigger(const std::string& name) {
    Tut0Controller::CheckTrigger(name);
    Tut1Controller::CheckTrigger(name);
}
void Lessons::OnStaticTrigger(const std::string& name) {
    if (name == "Unit_Lost") UiHintController::Remind("The beaten stay beaten here.");
}
