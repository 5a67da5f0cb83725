#pragma once

#include <memory>
#include <vector>

#include "engine/data/Describe.h"
#include "engine/data/LayerMask.h"
#include "engine/data/Space.h"
#include "engine/scene/Ref.h"

class AnimatedSprite;
class BaseSpell;
class BaseSpellBook;
class BaseSpellEffect;
class Object;

/// How a spell reaches its targets.
///
/// - SingleTarget, Chain: one target; one target after the other.
/// - Splash: one target, and all characters around it. The casts on these have the type SplashRipple.
/// - Area, Trap: a position on the ground.
/// - Wave: moves away from the caster, and affects everybody in its path.
/// - Aura, Shield: surrounds the caster and moves with him.
/// - AttackBind, SelfBind: cast automatically when the owner attacks; when he is hit.
/// - Fork is not used.
ENUM(SpellType, SingleTarget, Splash, Wave, Aura, Fork, Chain, Area, SplashRipple, AttackBind, SelfBind, Shield, Trap)

/// Why a spell book cannot be cast.
ENUM(ErrorMessage, NotEnoughManaToCast, StaffCoolDowning, TooFarToCast, UnableToTargetDiffLayer,
     NeedTargetLocationForGroundSpell, SpellCoolDowning)

struct StaffErrorInfo {
    Ref<BaseSpellBook> spell;
    ErrorMessage errorMessage = ErrorMessage::NotEnoughManaToCast;
};

/// Whether a position has been set. Unset positions are (0, 0, 0).
inline bool IsSet(vec3 position) { return glm::dot(position, position) >= 1e-10f; }

/// All data of one cast: the caster, the target and the effects. Changes to a copy do not affect the original, except
/// for `chainTargets`, which both share.
struct CastSpellInfo {
    Ref<Object> caster;
    vec3 initPos{0};  // start position of a projectile that does not start at the caster
    Ref<Object> target;
    vec3 targetPositionAtStart{0};  // the target may have moved since the cast began
    vec3 spellTargetLocation{0};    // where a spell on the ground is cast; (0, 0, 0) if not set
    vec3 drawnOffset{0};            // from the target's position to where it is drawn (see FigureSpacing)
    LayerMask respondingLayer;      // the layers of the characters that the spell affects
    Ref<AnimatedSprite> animator;   // the caster's sprite
    Ref<BaseSpellEffect> spellEffectPrefab;
    Ref<BaseSpellEffect> alterSpellEffectPrefab;  // for characters of the side that `spellEffectPrefab` does not affect
    Ref<BaseSpell> currentSpell;                  // the spell object on the ground that causes this cast
    SpellType spellType = SpellType::SingleTarget;
    float splashMultiplier = 0;
    float areaOfEffect = 0, alterAreaOfArea = 0;  // radii for the two prefabs above
    float customValue = 0;                        // if the caster reacts to a hit: the damage of that hit
    bool isRangeAttack = false;
    int bounceCount = 0;
    bool selfCast = false;
    std::shared_ptr<std::vector<Ref<Object>>> chainTargets = std::make_shared<std::vector<Ref<Object>>>();
    bool isWorldStaff = false;          // cast by the WorldStaff, for which any target is allowed
    Ref<AnimatedSprite> syncAnimation;  // the graphics of the spell play in sync with this sprite
    vec3 spellOffset{0};                // moves the centre of the area for `alterSpellEffectPrefab`
};
