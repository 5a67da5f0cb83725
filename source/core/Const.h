#pragma once

/// Constants that the whole game shares.
namespace Const {

// ---- the screen size for which the interface is laid out
constexpr int DESIGN_WIDTH = 1024, DESIGN_HEIGHT = 768;

// ---- the ground
/// The ground is seen at a slant, so a circle on it is drawn as an ellipse. This is the height of the ellipse, as a
/// fraction of its width.
constexpr float IsoPercentage = 0.7f;
/// A character has arrived when its goal is at most this many world units away. Many checks use a multiple of this
/// distance. Despite its name, this is not the radius of a collider.
constexpr float ColRadius = 0.5f;
constexpr float ColRadiusPowerOfTwo = ColRadius * ColRadius;

}  // namespace Const
