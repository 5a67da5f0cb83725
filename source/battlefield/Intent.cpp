#include "battlefield/Intent.h"

#include <utility>

#include "battlefield/GameController.h"
#include "core/MainController.h"
#include "units/SummonerController.h"

namespace {
Intent currentIntent;

/// Called when the player chooses another unit, or none. Moves the mark to the new unit. The ring on the ground, which
/// shows where the player can send units, becomes bright if the new unit can be sent, and faint otherwise.
void ShowChosenUnit(const Intent& before, const Intent& after) {
    if (PlayerController* unit = before.unit) {
        unit->EnableChosenUI(false);
        unit->DisableAllStateSprites();  // hides the mark of its destination and the ellipse of its range
        SummonerController::ShowSummonWheel(/*alpha=*/0);  // hides the places to which the unit could move
        if (unit->IsSummoner()) SummonerController::ShowUpgradableSign(false, /*isAnimated=*/false);
    }
    PlayerController* unit = after.unit;
    if (unit) {
        // While the player holds the card for the summoner's next level, she has another sign instead of the mark.
        const bool isMarked = after.kind != Intent::Kind::LevelUp;
        unit->EnableChosenUI(isMarked);
        MainController::PlayAudio_SoundEffect("SFX_Tap_SelectUnit");
    }
    const bool canBeSent = unit && unit->CanTakeOrders();
    SummonerController::ShowMoveRange(canBeSent ? SummonerController::MOVE_RANGE_ALPHA_FOR_ORDERS
                                                : SummonerController::MOVE_RANGE_ALPHA);
}
}  // namespace

const Intent& Intent::Current() { return currentIntent; }

/// Replaces the current intent, and shows or hides what belongs to it: the chosen unit, the summoner's circle of slots,
/// the signs for levelling up.
void Intent::Current(const Intent& next) {
    if (next == currentIntent) return;
    // Hides the target marks of the previous skill. UnsetActiveSkill finds this skill in `currentIntent`.
    if (next.skill != currentIntent.skill) SummonerController::UnsetActiveSkill();
    const Intent before = std::exchange(currentIntent, next);
    if (next.unit != before.unit) ShowChosenUnit(before, next);
    // While the player holds a unit's card, the wheel is open: the circle of places for units around the summoner.
    const bool hasUnitCardChanged = next.classType != before.classType;
    const bool holdsUnitCard = next.kind == Kind::Summon;
    if (hasUnitCardChanged) SummonerController::CanSummon(/*openWheel=*/holdsUnitCard);
    if (next.kind == Kind::LevelUp) SummonerController::ShowUpgradableSign(true, /*isAnimated=*/false);
    // The next touch chooses a place for a new unit, or the target of a skill. So no character stays selected.
    if (next.kind == Kind::Summon || next.kind == Kind::Aim) {
        GameController::SelectHitObj_Player(nullptr);  // deselects the unit
        GameController::HitObj_Enemy(nullptr);         // deselects the enemy
    }
    onChanged(before, next);
}

/// Cancels what the player is doing with a card, a skill or a dragged unit. A dragged unit stays chosen.
void Intent::CancelAction() {
    if (currentIntent.kind == Kind::Order) return;
    if (currentIntent.kind == Kind::Move && currentIntent.unit)
        Current({.kind = Kind::Order, .unit = currentIntent.unit});
    else
        Current({});
}
