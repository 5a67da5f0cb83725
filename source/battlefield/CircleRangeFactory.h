#pragma once

#include <string>

#include "engine/data/Space.h"

class Object;
class VectorLine;

/// Draws ranges as lines on the ground.
namespace CircleRangeFactory {

/// As deep as ranges on the ground are. It lies round its parent and goes with it; without one it lies round the
/// world's origin, on an object that is its caller's to move and destroy.
VectorLine* CreateEllipse(const std::string& lineName, float radius, Color lineColor, int vertexCount,
                          Object* parentObject = nullptr);
/// From its parent's place so far to the right, and so deep.
VectorLine* CreateSquare(const std::string& lineName, float height, float width, Color lineColor,
                         const std::string& lineMaterial, int vertexCount, Object* parentObject = nullptr);

}  // namespace CircleRangeFactory
