#pragma once

#include <string>

#include "engine/data/Describe.h"

/// The ailments of characters: harmful states, such as being poisoned. Normal means that a character has no ailment.
ENUM(StatusAilment, Normal, Stun, Frost, Poison, Weaken, ArmorBreak, Blind, Entangle)

/// Describes an ailment, which is a harmful state of a character, such as being poisoned.
struct AilmentDetail {
    StatusAilment ailmentType = StatusAilment::Normal;
    float affectTime = 0;  // duration in seconds
    /// Only for traps: seconds until the trap attacks, after the Summoner (the hero) has come into range.
    float delayTime = 0;
    Unread<bool> dispellable;
    bool canMove = false, canAttack = false;
    int healthDrop = 0;  // health lost per second
    Unread<float> attributeDrop, defenseDrop, accuracyDrop;
    std::string ailmentStartAnim, ailmentEndAnim;
    bool ailmentAnimIsFloor = false;  // whether the ailment's effect is drawn on the ground instead of the body
    DESCRIBE(AilmentDetail, (), ailmentType, affectTime, delayTime, dispellable, canMove, canAttack, healthDrop,
             attributeDrop, defenseDrop, accuracyDrop, ailmentStartAnim, ailmentEndAnim, ailmentAnimIsFloor)
};

/// The state of a character without an ailment.
inline AilmentDetail NoAilment() { return {.canMove = true, .canAttack = true}; }
