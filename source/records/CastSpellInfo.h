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

/// How an ability reaches whom it is for.
ENUM(SpellType, SingleTarget, Splash, Wave, Aura, Fork, Chain, Area, SplashRipple, AttackBind, SelfBind, Shield, Trap)

/// Why a book refuses to be cast.
ENUM(ErrorMessage, NotEnoughManaToCast, StaffCoolDowning, TooFarToCast, UnableToTargetDiffLayer,
     NeedTargetLocationForGroundSpell, SpellCoolDowning)

struct StaffErrorInfo {
    Ref<BaseSpellBook> spell;
    ErrorMessage errorMessage = ErrorMessage::NotEnoughManaToCast;
};

/// A place of (0, 0, 0) stands for none.
inline bool IsSet(vec3 place) { return glm::dot(place, place) >= 1e-10f; }

/// Everything about one cast: who, at whom, with what. Copies go their own way, but share the targets of a chain.
struct CastSpellInfo {
    Ref<Object> caster;
    vec3 initPos{0};  // of a projectile that starts elsewhere
    Ref<Object> target;
    vec3 targetPlace{0};          // where it stood when the cast began
    vec3 spellTargetLocation{0};  // on the ground; 0: none
    vec3 aside{0};                // how far from there one sees whom it is for (battlefield/ElbowRoom.h)
    LayerMask respondingLayer;
    Ref<AnimatedSprite> animator;  // of the caster
    Ref<BaseSpellEffect> spellEffectPrefab;
    Ref<BaseSpellEffect> alterSpellEffectPrefab;  // for those on the other side of a splash
    Ref<BaseSpell> currentSpell;                  // that lies on the ground
    SpellType spellType = SpellType::SingleTarget;
    float splashMultiplier = 0;
    float areaOfEffect = 0, alterAreaOfArea = 0;
    float customValue = 0;  // the damage that a unit took, when its staff answers it
    bool isRangeAttack = false;
    int bounceCount = 0;
    bool selfCast = false;
    std::shared_ptr<std::vector<Ref<Object>>> chainTargets = std::make_shared<std::vector<Ref<Object>>>();
    bool isWorldStaff = false;
    Ref<AnimatedSprite> syncAnimation;  // whose clip and time the graphics take over
    vec3 spellOffset{0};
};
