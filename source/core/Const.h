#pragma once

/// Constants that the whole game shares.
namespace Const {

// ---- the screen size for which the interface is laid out
constexpr int DESIGN_WIDTH = 1024, DESIGN_HEIGHT = 768;

// ---- the ground. It is seen at a slant, so a circle on it is drawn as an ellipse
constexpr float IsoPercentage = 0.7f;  // height of this ellipse as a fraction of its width
constexpr float ColRadius = 0.5f;  // a character that is this near to its goal has arrived; measured without the slant
constexpr float ColRadiusPowerOfTwo = ColRadius * ColRadius;

}  // namespace Const
