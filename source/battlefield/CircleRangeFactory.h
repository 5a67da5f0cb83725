#pragma once

#include <string>

#include "engine/data/Space.h"

class Object;
class VectorLine;

/// Draws outlines on the ground, for example to show how far a unit can attack.
namespace CircleRangeFactory {

/// Creates an ellipse on the ground. It extends `radius` units to the left and to the right, and less up and down. The
/// ellipse moves with its parent, and is destroyed with it. If `parentObject` is null, the caller must move and
/// destroy the object of the returned line.
VectorLine* CreateEllipse(const std::string& lineName, float radius, Color lineColor, int vertexCount,
                          Object* parentObject = nullptr);
/// Creates the outline of a rectangle. The parent's position is its lower left corner.
VectorLine* CreateSquare(const std::string& lineName, float lengthRight, float lengthUp, Color lineColor,
                         const std::string& lineMaterial, int vertexCount, Object* parentObject = nullptr);

}  // namespace CircleRangeFactory
