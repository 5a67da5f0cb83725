#pragma once

#include <string>

#include "battlefield/GameController.h"
#include "engine/Engine.h"
#include "units/SummonerController.h"

class ItemController;
struct Intent;

/// What the player has done, or what has happened in the battle, that lessons wait for.
enum class Deed {
    TookCard,
    PutCardBack,
    Summoned,
    TookLevelCard,  // the card for the summoner's next level
    PutLevelCardBack,
    SummonerLevelBought,
    UnitLevelBought,
    ClosedBook,
    ChoseUnit,
    LeftUnit,
    DraggedUnit,  // the unit is still being dragged
    ChangedSlot,
    TookHeal,
    PutHealBack,
    Healed,
    LookedAround,
    WaveCame,
    FoundDisguised,
    TrapLetGo,
    StartButtonWent,  // the button was pressed, or hidden to make room for something else
};

/// Moves the lessons on when something happens in the battle. Tut0Controller, Tut1Controller, Tut2Controller and
/// Tut4Controller point at what the player should do next; the tables in the source say which step follows which.
/// Lessons also blocks some actions while something is explained, by answering the `Permit` questions of the battle.
class Lessons final : public Behaviour {
public:
    /// Moves on every lesson that waits for this deed, or ends it. Returns true if there was one.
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
