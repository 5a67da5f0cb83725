#pragma once

#include "engine/Engine.h"
#include "records/ClassAndSkill.h"
#include "records/Skill.h"

class PlayerController;

/// Where the player chooses a class: none. Nobody ever summons her.
constexpr PlayerClassType NO_CLASS = SUMMONER;

/// What the player is about to do on the field, with the finger that is down or with the next one. It is one thing at a
/// time: whoever begins another gives the last up, and what showed for it goes.
struct Intent {
    /// Order: somebody is chosen, and can be told what to do. Move: a finger holds him, to send him somewhere. Summon:
    /// a unit's card is taken. LevelUp: the card of the summoner's own next level is. Aim: a skill waits for its
    /// target.
    NESTED_ENUM(Kind, Nothing, Order, Move, Summon, LevelUp, Aim)

    Kind kind = Kind::Nothing;
    Ref<PlayerController> unit;             // who is chosen; for LevelUp the summoner
    PlayerClassType classType = NO_CLASS;   // whom to summon
    Skill::Type skill = Skill::Type::None;  // to aim

    static const Intent& Now();
    /// The one way to change it.
    static void Now(const Intent& next);
    /// What the player holds goes back: a card, a skill, a unit. Who is chosen stays so.
    static void LetGo();
    /// From what, to what. The field shows it already.
    inline static Event<const Intent&, const Intent&> onChanged;

    bool HoldsCard() const { return kind == Kind::Summon || kind == Kind::LevelUp; }
    bool operator==(const Intent&) const = default;
};
