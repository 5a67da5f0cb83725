#pragma once

class PlayerController;

/// Tells whether the tutorials allow an action at the moment. While a tutorial explains something, it can forbid the
/// actions that `Action` lists. So call `Allows` before each of them.
namespace Permit {

enum class Action {
    Walk,            // the summoner walks on
    FollowSummoner,  // the camera returns to the summoner
    SummonInFight,
    Dismiss,  // the player dismisses the given unit
};

/// Returns true while a tutorial forbids the action. The class `Lessons`, which controls the tutorials, sets this
/// function pointer. While the pointer is null, all actions are allowed.
inline bool (*isHeldBack)(Action action, const PlayerController* unit) = nullptr;

inline bool Allows(Action action, const PlayerController* unit = nullptr) {
    return !isHeldBack || !isHeldBack(action, unit);
}

}  // namespace Permit
