#pragma once

#include "engine/data/Space.h"

class Object;

/// Draws figures beside their real positions if they would hide each other. In close combat characters stand nearer to
/// each other than their figures are wide, but the player must see all of them. The characters themselves do not move.
class FigureSpacing {
public:
    /// Called in every frame, except during a pause. During a fight, draws overlapping figures apart. After the fight,
    /// lets them return to their real positions. Returns false when there is no fight and all figures have returned.
    static bool SpreadFigures();
    /// Returns where a character is drawn. Touches, shots and messages use this position.
    static vec3 DrawnPosition(const Object* character);
    /// Returns the offset from the character's real position to where it is drawn.
    static vec3 DrawOffset(const Object* character);
    /// Returns the position to which `viewer` must turn to look at `character`. Takes into account that both can be
    /// drawn beside their real positions.
    static vec3 PointToFace(const Object* viewer, const Object* character);
};
