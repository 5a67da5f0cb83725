#pragma once

#include <string>

#include "battlefield/GameController.h"
#include "engine/Engine.h"
#include "units/SummonerController.h"

class ItemController;
struct Intent;

/// What the player has done, or what has happened in the battle, that a lesson may have waited for.
enum class Deed {
    TookCard,
    PutCardBack,
    Summoned,
    TookLevelCard,  // of the summoner
    PutLevelCardBack,
    SummonerLevelBought,
    UnitLevelBought,
    ClosedBook,
    ChoseUnit,
    LeftUnit,
    DraggedUnit,  // it has not been let go yet
    ChangedSlot,
    TookHeal,
    PutHealBack,
    Healed,
    LookedAround,
    WaveCame,
    FoundDisguised,
    TrapLetGo,
    StartButtonWent,  // pressed, or out of the way of something else
};

/// Leads the lessons on by what happens. They point at what comes next (Tut0Controller, Tut1Controller, Tut2Controller,
/// Tut4Controller); which step follows on what stands in one table here. While they explain something, some things have
/// to wait: the battle asks its `Permit`, and that is answered here, too.
class Lessons final : public Behaviour {
public:
    /// Every lesson that waits for it goes on, or is over. True if one did.
    static bool Did(Deed deed);

    void OnCreated() override;
    void OnStarted() override;

private:
    /// A fight that would stand still for ever.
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
