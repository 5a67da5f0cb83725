#pragma once

class PlayerController;

/// Actions that may have to wait while something is explained to the player. The battle calls `Allows` before such an
/// action. It does not know which lesson holds the action back.
namespace Permit {

enum class Action {
    Walk,            // the summoner walks on
    FollowSummoner,  // the camera returns to the summoner
    SummonInFight,
    Dismiss,  // the player dismisses the given unit
};

/// Returns true while the action has to wait. Set by the lessons.
inline bool (*isHeldBack)(Action action, const PlayerController* unit) = nullptr;

inline bool Allows(Action action, const PlayerController* unit = nullptr) {
    return !isHeldBack || !isHeldBack(action, unit);
}

}  // namespace Permit
