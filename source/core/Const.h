#pragma once

/// Numbers on which the whole game agrees.
namespace Const {

// ---- the interface is laid out for a screen of this size
constexpr int DESIGN_WIDTH = 1024, DESIGN_HEIGHT = 768;

// ---- the ground is seen at a slant: a range that is a circle on it shows as an ellipse
constexpr float IsoPercentage = 0.7f;  // its depth as a fraction of its width
constexpr float ColRadius = 0.5f;      // whoever is as near as that to a place has arrived; a true circle
constexpr float ColRadiusPowerOfTwo = ColRadius * ColRadius;

}  // namespace Const
