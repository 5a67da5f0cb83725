#include "battlefield/Intent.h"

#include <utility>

#include "battlefield/GameController.h"
#include "core/MainController.h"
#include "units/SummonerController.h"

namespace {
Intent currentIntent;

/// Called when the player chooses another unit, or none. Moves the mark to the new unit.
void ShowChosenUnit(const Intent& before, const Intent& after) {
    if (PlayerController* previousUnit = before.unit) {
        previousUnit->EnableChosenUI(false);
        previousUnit->DisableAllStateSprites();            // hides the marks of its destination and its range
        SummonerController::ShowSummonWheel(/*alpha=*/0);  // hides the places to which the unit could move
        if (previousUnit->IsSummoner()) SummonerController::ShowUpgradableSign(false, /*isAnimated=*/false);
    }

    PlayerController* unit = after.unit;
    if (unit) {
        // Before a level-up, the summoner has a special sign above her instead of the usual mark.
        const bool isMarked = after.kind != Intent::Kind::LevelUp;
        unit->EnableChosenUI(isMarked);
        MainController::PlayAudio_SoundEffect("SFX_Tap_SelectUnit");
    }

    // The ring on the ground shows where the player can send the unit.
    const bool canBeSent = unit && unit->CanTakeOrders();
    SummonerController::ShowMoveRange(canBeSent ? SummonerController::MOVE_RANGE_ALPHA_FOR_ORDERS
                                                : SummonerController::MOVE_RANGE_ALPHA);
}
}  // namespace

const Intent& Intent::Current() { return currentIntent; }

/// Called when the player begins to do something else, for example takes a card or selects a unit. Stores the new
/// intent, and changes what the battlefield shows.
void Intent::Current(const Intent& next) {
    if (next == currentIntent) return;

    // Hides the target marks of the previous skill, which is still in `currentIntent`.
    if (next.skill != currentIntent.skill) SummonerController::UnsetActiveSkill();
    const Intent before = std::exchange(currentIntent, next);
    if (next.unit != before.unit) ShowChosenUnit(before, next);

    // While the player holds the card of a unit, the wheel is visible: a circle around the summoner.
    const bool hasCardChanged = next.classType != before.classType;
    const bool holdsUnitCard = next.kind == Kind::Summon;
    if (hasCardChanged) SummonerController::ShowWheelForSummon(/*isShown=*/holdsUnitCard);

    // While the player holds the card for the summoner's next level, she has a sign above her.
    if (next.kind == Kind::LevelUp) SummonerController::ShowUpgradableSign(/*isShown=*/true, /*isAnimated=*/false);

    // While the player chooses a place for a unit or a target for a skill, no character is selected.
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
