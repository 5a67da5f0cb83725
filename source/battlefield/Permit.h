#pragma once

class PlayerController;

/// What may have to wait while something is explained to the player. The battle asks here; who answers, and why, it
/// does not know.
namespace Permit {

enum class Act {
    Walk,            // the summoner goes on
    FollowSummoner,  // the camera turns to her again
    SummonInFight,
    Dismiss,  // that unit
};

/// Set by whoever explains: true while it has to wait.
inline bool (*isHeldBack)(Act act, const PlayerController* unit) = nullptr;

inline bool Allows(Act act, const PlayerController* unit = nullptr) { return !isHeldBack || !isHeldBack(act, unit); }

}  // namespace Permit
