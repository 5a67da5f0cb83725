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

/// How the values of a pose change on the way to a key.
enum class Ease {
    Smooth,  ///< speeds up at the start and slows down at the end
    Fast,    ///< speeds up until the end, for blows
    Soft,    ///< starts at full speed and slows down, for recoils and jumps
    Flow,    ///< passes through the key pose without stopping
    Even,    ///< constant speed
    Spring,  ///< moves beyond the key pose and swings back
    Jump     ///< keeps the old values until the key, then changes at once
};

/// The pose at a certain frame of a clip. Between two keys, the values are interpolated.
struct Key {
    double frame = 0;
    Pose pose;
    Ease ease = Ease::Smooth;
};

/// A regular swing of one value, for breathing, hovering or trembling. The swing is added to the value of the key
/// poses. The period is in frames, the phase a share of the period.
struct Oscillation {
    std::string valueName;
    double amplitude = 0, period = 0, phase = 0;
};

/// The steps of one foot of a figure that walks on the spot. Each time the clip is played, the foot moves back with the
/// ground, then swings forward. Lengths are in units of the figure's drawing.
struct Stride {
    std::string foot;           // the end of the names of the values that it changes: "F" for stepF, liftF and toeF
    double groundDistance = 0;  // how far the foot moves while it is on the ground
    double liftHeight = 0;
    double phase = 0;          // shifts the step within the clip, as a share of the clip
    double groundShare = 0.5;  // the share of the clip in which the foot is on the ground
    /// By how many degrees the toes point up when the heel comes down, and down before the foot is lifted.
    double toeAngle = 0;
};

/// A loose part, such as a cape, that follows the result of a formula like a weight on a spring. The value `name` says
/// how far the part lags behind, which is always less than `maxLag`. The frequency is in swings per second. A damping
/// of 1 or more prevents swings.
struct Spring {
    std::string name, followedFormula;
    double frequency = 3, damping = 0.4, maxLag = 24;
};

/// A value of a pose that is calculated from others.
struct DerivedValue {
    std::string name, formula;
};

/// A clip as the source of a figure describes it. Times are in frames.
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

/// Returns the pose of each frame of a clip, including calculated values and the movement of loose parts.
std::vector<Pose> CalculatePoses(const Motion& motion, const std::vector<DerivedValue>& derived,
                                 const std::vector<Spring>& springs);

}  // namespace bake
