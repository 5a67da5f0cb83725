#pragma once

/// Constants that the whole game shares.
namespace Const {

// ---- the screen size for which the interface is laid out
constexpr int DESIGN_WIDTH = 1024, DESIGN_HEIGHT = 768;

// ---- the ground
/// The ground is seen at a slant, so a circle on it is drawn as an ellipse. This is the height of the ellipse, as a
/// fraction of its width.
constexpr float IsoPercentage = 0.7f;
/// Despite its name, a distance in world units: a character that is nearer than this to its goal has arrived.
constexpr float ColRadius = 0.5f;
constexpr float ColRadiusPowerOfTwo = ColRadius * ColRadius;

}  // namespace Const
