#pragma once

#include <string>

#include "battlefield/GameController.h"
#include "engine/Engine.h"
#include "units/SummonerController.h"

class ItemController;
struct Intent;

/// The events that lessons wait for: something that the player has done, or that has happened in the battle.
enum class Deed {
    TookCard,  // the card of a unit
    PutCardBack,
    Summoned,
    TookLevelCard,  // the card for the summoner's next level
    PutLevelCardBack,
    SummonerLevelBought,
    UnitLevelBought,
    ClosedBook,
    ChoseUnit,    // selected a unit
    LeftUnit,     // deselected it
    DraggedUnit,  // the unit is still being dragged
    ChangedSlot,  // sent a unit to another slot
    TookHeal,     // selected the healing skill
    PutHealBack,  // deselected the skill without using it
    Healed,
    LookedAround,     // moved the camera
    WaveCame,         // a waiting enemy group attacks
    FoundDisguised,   // a disguised enemy has been discovered
    TrapLetGo,        // a trap enemy has released the unit that it held
    StartButtonWent,  // the button was pressed, or hidden because a character was selected
};

/// Moves the lessons on when something happens in the battle. Tut0Controller, Tut1Controller, Tut2Controller and
/// Tut4Controller point at what the player should do next; the tables in the source say which step follows which.
/// While a lesson explains something, this class also forbids some actions in the battle (see battlefield/Permit.h).
class Lessons final : public Behaviour {
public:
    /// Moves every lesson that waits for this event to its next step, or ends the lesson. Returns false if no lesson
    /// waits for the event.
    static bool Did(Deed deed);

    void OnCreated() override;
    void OnStarted() override;

private:
    /// Gives a hint when a fight cannot end because only healers are left.
    Sequence WatchFights();
    void OnIntent(const Intent& before, const Intent& after);
    void OnJoined(PlayerController* unit);
    void OnSent(PlayerController* unit);
    void OnSetOff();
    void OnSkillUsed(Skill::Type skill);
    void OnLookedAround();
    void OnWaitsInRing(const std::string& group);
    Sequence SayHowToHurry();
    void OnWaveCame();
    void OnFoundDisguised();
    void OnTrapHolds();
    void OnTrapLetGo();
    void OnItemDropped(ItemController* item);
    void OnItemTaken(ItemController* item);
    void OnTrigger(const std::string& name);
    void OnStaticTrigger(const std::string& name);
    DESCRIBE(Lessons, ())
};
