#pragma once

/// The ground is seen at a slant: a range that is a circle on it shows as an ellipse.
namespace Const {

constexpr float IsoPercentage = 0.7f;  // its depth as a fraction of its width
constexpr float ColRadius = 0.5f;
constexpr float ColRadiusPowerOfTwo = ColRadius * ColRadius;

}  // namespace Const
