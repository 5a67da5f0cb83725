#pragma once

class PlayerController;

/// Lets lessons hold back some actions while they explain something to the player. The battle calls `Allows` before
/// each of these actions.
namespace Permit {

enum class Action {
    Walk,            // the summoner walks on
    FollowSummoner,  // the camera returns to the summoner
    SummonInFight,
    Dismiss,  // the player dismisses the given unit
};

/// A function that returns true while the action has to wait. The lessons set it.
inline bool (*isHeldBack)(Action action, const PlayerController* unit) = nullptr;

inline bool Allows(Action action, const PlayerController* unit = nullptr) {
    return !isHeldBack || !isHeldBack(action, unit);
}

}  // namespace Permit
