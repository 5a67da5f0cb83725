#pragma once

#include <string>

#include "engine/data/Space.h"

class Object;
class VectorLine;

/// Draws ranges as lines on the ground.
namespace CircleRangeFactory {

/// Creates an ellipse with the proportions of all ranges on the ground. It surrounds the parent and moves with it.
/// Without a parent it lies at the world's origin, and the caller moves and destroys its object.
VectorLine* CreateEllipse(const std::string& lineName, float radius, Color lineColor, int vertexCount,
                          Object* parentObject = nullptr);
/// Creates a rectangle. Its lower left corner is the parent's position.
VectorLine* CreateSquare(const std::string& lineName, float lengthRight, float lengthUp, Color lineColor,
                         const std::string& lineMaterial, int vertexCount, Object* parentObject = nullptr);

}  // namespace CircleRangeFactory
