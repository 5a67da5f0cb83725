#pragma once
#include <map>
#include <string>
#include <vector>

#include "Sheet.h"

namespace bake {

/// The values of a figure's pose: numbers such as "lean", which change gradually, and words such as "mood", which
/// change at once.
struct Pose {
    std::map<std::string, double> numbers;
    std::map<std::string, std::string> words;
};

/// How the values change on the way to a key pose.
enum class Ease {
    Smooth,  ///< speeds up at the start and slows down at the end
    Fast,    ///< speeds up until the end, for blows
    Soft,    ///< starts at full speed and slows down, for recoils and jumps
    Flow,    ///< passes through the key pose without stopping
    Even,    ///< constant speed
    Spring,  ///< moves beyond the key pose and swings back
    Jump     ///< keeps the old values until the key, then changes at once
};

struct Key {
    double frame = 0;
    Pose pose;
    Ease ease = Ease::Smooth;
};

/// A regular swing that is added to the key poses, such as breathing, hovering or trembling.
struct Oscillation {
    std::string valueName;
    double amplitude = 0, period = 0, phase = 0;
};

/// The steps of one foot of a figure that walks on the spot. The foot moves back with the ground, then swings forward.
struct Stride {
    std::string foot;
    /// length: the distance that the foot moves with the ground; ground: the share of the clip in which it touches the
    /// ground; roll: how far the toes point up when the heel comes down, and down before the foot is lifted.
    double groundDistance = 0, liftHeight = 0, phase = 0, groundShare = 0.5, toeAngle = 0;
};

/// A loose part that lags behind the value `of`, such as a cape. Its own value is how far it lags behind, always less
/// than `maxLag`.
struct Spring {
    std::string name, followedFormula;
    double frequency = 3, damping = 0.4, maxLag = 24;
};

/// A value that is calculated from others.
struct DerivedValue {
    std::string name, formula;
};

/// One clip as it is described in its source. Times are in frames.
struct Motion {
    std::string name;
    double frameRate = 24;
    int frameCount = 0;
    bool isLoop = false;
    std::vector<Key> keys;
    std::vector<Oscillation> waves;
    std::vector<Stride> strides;
    std::vector<Event> events;
};

/// Returns the poses of all frames of a clip, including the movement of loose parts.
std::vector<Pose> CalculatePoses(const Motion& motion, const std::vector<DerivedValue>& derived,
                                 const std::vector<Spring>& springs);

}  // namespace bake
