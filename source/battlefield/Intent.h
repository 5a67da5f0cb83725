#pragma once

#include "engine/Engine.h"
#include "records/ClassAndSkill.h"
#include "records/Skill.h"

class PlayerController;

/// Means that the player has chosen no unit class. This is the summoner's class, because the player can never summon
/// her.
constexpr PlayerClassType NO_CLASS = SUMMONER;

/// What the player is about to do on the battlefield with the present touch or the next one. There is only one current
/// intent: a new one replaces the old one and hides what was shown for it.
struct Intent {
    /// Order: a unit is chosen and can get orders. Move: the player drags the unit to send it somewhere. Summon: the
    /// player has taken a unit's card. LevelUp: the player has taken the card for the summoner's next level. Aim: a
    /// skill waits for its target.
    NESTED_ENUM(Kind, Nothing, Order, Move, Summon, LevelUp, Aim)

    Kind kind = Kind::Nothing;
    Ref<PlayerController> unit;             // the chosen unit; for a level-up, the summoner
    PlayerClassType classType = NO_CLASS;   // the class to summon
    Skill::Type skill = Skill::Type::None;  // the skill to aim

    static const Intent& Current();
    /// Replaces the current intent. `Intent::Current({})` clears it.
    static void Current(const Intent& next);
    /// Cancels what the player is doing with a card, a skill or a dragged unit. A dragged unit stays chosen.
    static void CancelAction();
    /// Fires when the intent has changed, with the old and the new one.
    inline static Event<const Intent&, const Intent&> onChanged;

    bool HoldsCard() const { return kind == Kind::Summon || kind == Kind::LevelUp; }
    bool operator==(const Intent&) const = default;
};
