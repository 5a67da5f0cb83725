#pragma once
#include <map>
#include <string>
#include <vector>

#include "Sheet.h"

namespace bake {

/// The values that make a figure's pose: numbers ("lean") that move, and words ("mood") that change at once.
struct Pose {
    std::map<std::string, double> numbers;
    std::map<std::string, std::string> words;
};

/// How a clip comes to a key pose.
enum class Ease {
    Smooth,  ///< starts and ends softly
    Fast,    ///< gathers speed and arrives with all of it: a blow
    Soft,    ///< leaves at once and brakes: a recoil, a jump
    Flow,    ///< passes through without stopping
    Even,    ///< at one speed
    Spring,  ///< goes too far and comes back
    Jump     ///< stays as it was until the key: an arrow leaves the string
};

struct Key {
    double at = 0;
    Pose pose;
    Ease ease = Ease::Smooth;
};

/// A steady swing on top of the key poses: breathing, hovering, trembling.
struct Wave {
    std::string of;
    double height = 0, period = 0, start = 0;
};

/// A foot that walks on the spot: it stands still on the ground that passes below, then swings forward.
struct Stride {
    std::string foot;
    /// length: the way that it goes with the ground; ground: for how much of the round; roll: how far it tips up at its
    /// first touch, and over its toes before it leaves.
    double length = 0, lift = 0, start = 0, ground = 0.5, roll = 0;
};

/// Something loose that lags behind what it hangs on: its value is how far it is behind, and never quite `most`.
struct Spring {
    std::string name, of;
    double speed = 3, damping = 0.4, most = 24;
};

/// A value that follows from others.
struct Derived {
    std::string name, formula;
};

/// One clip as it is written; times in frames.
struct Motion {
    std::string name;
    double rate = 24;
    int frames = 0;
    bool loop = false;
    std::vector<Key> keys;
    std::vector<Wave> waves;
    std::vector<Stride> strides;
    std::vector<Event> events;
};

/// The poses of all frames of a clip, with everything that hangs loose.
std::vector<Pose> Frames(const Motion& motion, const std::vector<Derived>& derived, const std::vector<Spring>& springs);

}  // namespace bake
