#pragma once

#include <string>

#include "battlefield/GameController.h"
#include "engine/Engine.h"
#include "units/SummonerController.h"

class ItemController;
struct Intent;

/// The events that lessons wait for: something that the player has done, or that has happened in the battle.
enum class LessonEvent {
    UnitCardTaken,  // the card of a unit
    UnitCardPutBack,
    UnitSummoned,
    SummonerCardTaken,  // the card for the summoner's next level
    SummonerCardPutBack,
    SummonerLevelBought,
    UnitLevelBought,
    SpellBookClosed,
    UnitSelected,        // selected a unit
    UnitDeselected,      // deselected it
    UnitDragged,         // the unit is still being dragged
    UnitSlotChanged,     // sent a unit to another slot
    HealSkillSelected,   // selected the healing skill
    HealSkillCancelled,  // deselected the skill without using it
    HealSkillUsed,
    CameraMoved,           // moved the camera
    WaitingGroupAttacked,  // a waiting enemy group attacks
    DisguisedEnemyFound,   // a disguised enemy has been discovered
    TrapReleasedUnits,     // a trap enemy has released the unit that it held
    StartButtonHidden,     // the button was pressed, or hidden because a character was selected
};

/// Moves the lessons on when something happens in the battle. Tut0Controller, Tut1Controller, Tut2Controller and
/// Tut4Controller point at what the player should do next; the tables in the source say which step follows which.
/// While a lesson explains something, this class also forbids some actions in the battle (see battlefield/Permit.h).
class Lessons final : public Behaviour {
public:
    /// Moves every lesson that waits for this event to its next step, or ends the lesson. Returns false if no lesson
    /// waits for the event.
    static bool Report(LessonEvent event);

    void OnCreated() override;
    void OnStarted() override;

private:
    /// Gives a hint when a fight cannot end because only healers are left.
    Sequence HintWhenOnlyHealersAreLeft();
    void OnIntentChanged(const Intent& before, const Intent& after);
    void OnUnitJoined(PlayerController* unit);
    void OnUnitSent(PlayerController* unit);
    void OnSummonerWalksOn();
    void OnSkillUsed(Skill::Type skill);
    void OnCameraMoved();
    void OnCountdownRingShown(const std::string& groupName);
    Sequence ExplainRingLater();
    void OnCountdownRingEnded();
    void OnDisguiseRevealed();
    void OnTrapWaitsForTaps();
    void OnTrapReleasedUnits();
    void OnItemDropped(ItemController* item);
    void OnItemTaken(ItemController* item);
    void OnTrigger(const std::string& triggerName);
    void OnStaticTrigger(const std::string& triggerName);
    DESCRIBE(Lessons, ())
};
