#pragma once

#include <string>

#include "engine/data/Describe.h"

/// What can be wrong with somebody.
ENUM(StatusAilment, Normal, Stun, Frost, Poison, Weaken, ArmorBreak, Blind, Entangle)

/// What an ailment does, and how it looks.
struct AilmentDetail {
    StatusAilment ailmentType = StatusAilment::Normal;
    float affectTime = 0;  // seconds that it lasts
    float delayTime = 0;   // before a trap causes it
    Unread<bool> dispellable;
    bool canMove = false, canAttack = false;
    int healthDrop = 0;  // once a second
    Unread<float> attributeDrop, defenseDrop, accuracyDrop;
    std::string ailmentStartAnim, ailmentEndAnim;
    bool ailmentAnimIsFloor = false;  // its clip lies on the ground
    DESCRIBE(AilmentDetail, (), ailmentType, affectTime, delayTime, dispellable, canMove, canAttack, healthDrop,
             attributeDrop, defenseDrop, accuracyDrop, ailmentStartAnim, ailmentEndAnim, ailmentAnimIsFloor)
};

/// Of somebody who is well.
inline AilmentDetail NoAilment() { return {.canMove = true, .canAttack = true}; }
