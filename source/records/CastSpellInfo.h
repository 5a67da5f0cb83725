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
/// - SingleTarget: affects one target.
/// - Chain: jumps from one target to the next.
/// - Splash: affects one target, and then all characters around it. These further casts have the type SplashRipple.
/// - Area, Trap: is cast on the ground.
/// - Wave: moves away from the caster, and affects the characters in its path.
/// - Aura, Shield: surrounds the caster and moves with him.
/// - AttackBind: is cast automatically when an attack of its owner hits.
/// - SelfBind: is cast automatically when its owner is hit or dies.
/// - Fork: not used.
ENUM(SpellType, SingleTarget, Splash, Wave, Aura, Fork, Chain, Area, SplashRipple, AttackBind, SelfBind, Shield, Trap)

/// Why a character cannot cast a spell. The staff is the object that holds all spells of the character.
ENUM(ErrorMessage, NotEnoughManaToCast, StaffCoolDowning, TooFarToCast, UnableToTargetDiffLayer,
     NeedTargetLocationForGroundSpell, SpellCoolDowning)

struct StaffErrorInfo {
    Ref<BaseSpellBook> spell;
    ErrorMessage errorMessage = ErrorMessage::NotEnoughManaToCast;
};

/// Whether a position has been set. Unset positions are (0, 0, 0).
inline bool IsSet(vec3 position) { return glm::dot(position, position) >= 1e-10f; }

/// All data of one cast of a spell, such as the caster, the target and the effects.
struct CastSpellInfo {
    Ref<Object> caster;
    vec3 initPos{0};  // start position of a projectile that does not start at the caster
    Ref<Object> target;
    vec3 targetPositionAtStart{0};  // where the target was when the cast began
    vec3 spellTargetLocation{0};    // where a spell on the ground is cast; (0, 0, 0) if not set
    /// In a crowd, a character is drawn a little beside its real position. The images of the spell are moved by this
    /// offset, so that they appear where the character is drawn.
    vec3 drawnOffset{0};
    LayerMask respondingLayer;     // the layers of the characters that the spell affects
    Ref<AnimatedSprite> animator;  // the caster's sprite
    Ref<BaseSpellEffect> spellEffectPrefab;
    /// A second effect of the spell, for the other side in the battle. If `spellEffectPrefab` affects the caster's
    /// enemies, the second effect affects his friends, and the other way round.
    Ref<BaseSpellEffect> alterSpellEffectPrefab;
    Ref<BaseSpell> currentSpell;  // for effects on an area: the spell whose position is the centre of the area
    SpellType spellType = SpellType::SingleTarget;
    float splashMultiplier = 0;
    float areaOfEffect = 0;     // radius in which `spellEffectPrefab` works, in world units
    float alterAreaOfArea = 0;  // radius in which `alterSpellEffectPrefab` works, in world units
    float customValue = 0;      // for a spell that is cast because its owner was hit: the damage of this hit
    bool isRangeAttack = false;
    int bounceCount = 0;
    bool selfCast = false;
    /// The characters that a Chain spell has already hit. Copies of this record share the list.
    std::shared_ptr<std::vector<Ref<Object>>> chainTargets = std::make_shared<std::vector<Ref<Object>>>();
    bool isWorldStaff = false;          // cast by the stage itself, not by a character; then any target is allowed
    Ref<AnimatedSprite> syncAnimation;  // the graphics of the spell play the same clip as this sprite
    /// The effect `alterSpellEffectPrefab` works in an area near the target. This vector leads from the target to the
    /// centre of the area.
    vec3 spellOffset{0};
};
