#pragma once

#include <vector>

#include "engine/data/Curve.h"
#include "spells/MagicFragment.h"

/// Pulls the target to the centre of a spell, or pushes it away. Bosses and the Summoner are not moved.
class Blackhole : public MagicFragment {
public:
    Sequence Activate(CastSpellInfo info) override;

private:
    /// Returns the speed, in world units per second, at which a character at `position` is pulled towards `centre` or
    /// pushed away from there.
    float GetSuctionPower(vec3 centre, vec3 position, float areaOfEffect) const;

    float duration = 5;
    float suctionPower = 10;
    bool reverse = false;  // if true, the target is pushed away
    /// Makes the pull stronger or weaker towards the centre. The speed is suctionPower times the value of this curve.
    /// The curve's x is 0 at the edge of the area and 1 at the centre.
    Curve gravityCurve;
    DESCRIBE(Blackhole, (MagicFragment), duration, suctionPower, reverse, gravityCurve)
};

/// Moves the caster, who must be an enemy, to another place.
class Teleport : public MagicFragment {
public:
    Sequence Activate(CastSpellInfo info) override;

private:
    /// Returns a random position that differs from the centre by at least minRandomPosRad in x and in z.
    vec3 RandomPositionAround(vec3 centre) const;

    /// If true, the caster appears near the player's unit that is farthest away from him. This unit becomes the new
    /// target. In spite of the member's name, the caster does not move to his old target.
    bool useCastSpellInfoTarget = false;
    std::vector<vec3> fixedTeleportLocations;  // the caster appears at one of these places, if there are any
    /// The caster appears here if useCastSpellInfoTarget, fixedTeleportLocations and randomPosRad are not set.
    vec3 teleportLocation{0};
    float minRandomPosRad = 0, randomPosRad = 0;
    Ref<AnimatedSprite> teleportAnimator;  // plays its clip after the move; can be null
    DESCRIBE(Teleport, (MagicFragment), useCastSpellInfoTarget, fixedTeleportLocations, teleportLocation,
             minRandomPosRad, randomPosRad, teleportAnimator)
};
