#pragma once

#include <string>

#include "battlefield/GameController.h"
#include "engine/Engine.h"
#include "units/SummonerController.h"

class ItemController;
struct Intent;

/// Something that the player has done, or that has happened in the battle. Lessons wait for these events. Some events
/// are also reported at other moments: `UnitCardPutBack`, for example, also after the unit was summoned.
enum class LessonEvent {
    UnitCardTaken,    // the player holds the card of a unit
    UnitCardPutBack,  // the player has put the card back without summoning the unit
    UnitSummoned,
    SummonerCardTaken,    // the player holds the card for the summoner's next level
    SummonerCardPutBack,  // the player has put the card back without using it
    SummonerLevelBought,
    UnitLevelBought,
    SpellBookClosed,
    UnitSelected,
    UnitDeselected,
    UnitDragged,           // a unit is being dragged, and the summoner has stopped to fight
    UnitSlotChanged,       // the player has sent a unit to another slot beside the summoner
    HealSkillSelected,     // the player aims the healing skill
    HealSkillCancelled,    // the player has cancelled the healing skill
    HealSkillUsed,         // the player has used the healing skill
    CameraMoved,           // the player has moved the camera
    WaitingGroupAttacked,  // a waiting enemy group attacks
    DisguisedEnemyFound,   // a disguised enemy has been discovered
    TrapReleasedUnits,     // a trap enemy has released the units that it held
    StartButtonHidden,     // the start button was pressed, or hidden because a character was selected
};

/// Controls the tutorial lessons in the battle. Decides when a lesson goes on to its next step, and forbids some
/// actions while a lesson explains something. Classes such as `Tut1Controller` show the steps.
class Lessons final : public Behaviour {
public:
    /// Called when something has happened. Each lesson that waits for this event opens its next step or ends. Returns
    /// false if no lesson waits for the event.
    static bool Report(LessonEvent event);

    void OnCreated() override;
    void OnStarted() override;

private:
    /// Shows a hint when a fight cannot end because the player has only healers left.
    Sequence HintWhenOnlyHealersAreLeft();
    void OnIntentChanged(const Intent& before, const Intent& after);
    void OnUnitJoined(PlayerController* unit);
    void OnUnitSent(PlayerController* unit);
    void OnSummonerWalksOn();
    void OnSkillUsed(Skill::Type skill);
    void OnCameraMoved();
    void OnCountdownRingShown(const std::string& groupName);
    /// After a few seconds, shows a hint about the ring that counts down to an attack: if the player taps the ring, the
    /// enemies attack early.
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
