#pragma once

/// Constants that the whole game shares.
namespace Const {

// ---- the screen size for which the interface is laid out
constexpr int DESIGN_WIDTH = 1024, DESIGN_HEIGHT = 768;

// ---- the ground. It is seen at a slant, so a circle on it is drawn as an ellipse
constexpr float IsoPercentage = 0.7f;  // height of such an ellipse as a fraction of its width
constexpr float ColRadius = 0.5f;      // a character this near to a place has arrived there; measured as a true circle
constexpr float ColRadiusPowerOfTwo = ColRadius * ColRadius;

}  // namespace Const
