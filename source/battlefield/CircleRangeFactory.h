#pragma once

#include <string>

#include "engine/data/Space.h"

class Object;
class VectorLine;

/// Draws the outlines of ranges on the ground.
namespace CircleRangeFactory {

/// Creates the outline of a range: an ellipse around the parent, `radius` units to the left and to the right. The
/// ellipse moves with the parent. Without a parent, the caller moves the object of the returned line and destroys it.
VectorLine* CreateEllipse(const std::string& lineName, float radius, Color lineColor, int vertexCount,
                          Object* parentObject = nullptr);
/// Creates the outline of a rectangle. The parent's position is its lower left corner.
VectorLine* CreateSquare(const std::string& lineName, float lengthRight, float lengthUp, Color lineColor,
                         const std::string& lineMaterial, int vertexCount, Object* parentObject = nullptr);

}  // namespace CircleRangeFactory
