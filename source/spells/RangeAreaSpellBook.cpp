#include "spells/RangeAreaSpellBook.h"

#include "battlefield/FigureSpacing.h"
#include "engine/draw/Animator.h"
#include "engine/scene/Pool.h"
#include "spells/AreaSpell.h"
#include "spells/Sides.h"

DESCRIBED_BEHAVIOUR(RangeAreaSpellBook);
DESCRIBED_BEHAVIOUR(MultiRangeAreaSpellBook);

namespace {
constexpr float MIN_TARGET_DISTANCE = 1e-5f;
}

Sequence RangeAreaSpellBook::EndCast(CastSpellInfo info, float playedSeconds) {
    // Waits as long as the clip has played since the shot. This is usually almost no time.
    if (HasCastClip(info.animator)) co_await Seconds(info.animator->ClipTime() - playedSeconds);
    co_await ActivateBaseSpellBook(info);
}

/// Shoots projectiles in directions that are spread evenly around the caster. The first one flies towards the target,
/// and all of them land at the same distance from the caster.
void RangeAreaSpellBook::ShootProjectiles(CastSpellInfo& info) {
    InstaniateAndShootProjectile(info);  // also stores in info.spellTargetLocation where this projectile lands
    if (!info.caster) return;
    const vec3 casterPosition = info.caster->Position();
    const vec3 firstOffset = info.spellTargetLocation - casterPosition;
    for (int i = 1; i < maxTargetCount; ++i) {
        const float angle = 360.0f * static_cast<float>(i) / static_cast<float>(maxTargetCount);
        CastSpellInfo nextInfo = info;
        nextInfo.spellTargetLocation = casterPosition + ToRotation({0, angle, 0}) * firstOffset;
        ApplyInstaniateAndShootProjectile(nextInfo, projectileTravelSpeed);
    }
}

void RangeAreaSpellBook::InstaniateAndShootProjectile(CastSpellInfo& info) {
    info.spellTargetLocation = GetTargetSpellLocation(info);
    if (info.target && targetMode == TargetMode::AtTarget) info.drawnOffset = FigureSpacing::DrawOffset(info.target);
    info.target = nullptr;
    ApplyInstaniateAndShootProjectile(info, projectileTravelSpeed);
}

/// Returns the landing point, which targetMode chooses: the caster, the target, or a point in the target's direction.
vec3 RangeAreaSpellBook::GetTargetSpellLocation(const CastSpellInfo& info) const {
    const vec3 casterPosition = info.caster ? info.caster->Position() : vec3(0);
    if (targetMode == TargetMode::AtCaster) return casterPosition;
    if (!info.target) return IsSet(info.spellTargetLocation) ? info.spellTargetLocation : casterPosition;
    const vec3 targetPosition = Sides::TargetPosition(info);
    return targetMode == TargetMode::AtTarget ? targetPosition : GetMiddlePoint(casterPosition, targetPosition);
}

vec3 RangeAreaSpellBook::GetMiddlePoint(vec3 caster, vec3 target) const {
    const float targetDistance = distance(caster, target);
    return targetDistance > MIN_TARGET_DISTANCE ? caster + (target - caster) / targetDistance * castingRange * 0.5f
                                                : caster;
}

bool RangeAreaSpellBook::IsTargetAtRight(const CastSpellInfo& info) {
    return !info.caster || info.caster->Position().x <= info.spellTargetLocation.x;
}

/// Called when a projectile lands. Starts the area spell.
void RangeAreaSpellBook::ApplySpellEffect(Object*, CastSpellInfo info) {
    if (!areaSpellPrefab) return;
    auto* spell = Pool::Take(areaSpellPrefab->object)->Get<BaseSpell>();
    const bool movesWithTarget = (spellType == SpellType::Aura || spellType == SpellType::Shield) && info.target;
    if (movesWithTarget) {
        spell->object->Parent(info.target, Transform::KeepLocal);
        spell->object->LocalPosition(vec3(0));
    } else if (spellType == SpellType::Wave && info.caster) {
        spell->object->Position(info.caster->Position());
    } else {
        spell->object->Position(info.spellTargetLocation);
    }
    Sides::MoveImagesToFigure(spell->object, info);  // in a crowd, figures are drawn beside their real positions
    info.currentSpell = spell;
    spell->Start(spell->Activate(info));
}

// ---- MultiRangeAreaSpellBook

Sequence MultiRangeAreaSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (!PrepareCast(info, onError)) co_return;
    const Hold recastLock(this, &BaseSpellBook::isCoolDowning);  // no second cast meanwhile
    const float playedSeconds = co_await BeginCast(info);
    co_await CoShootProjectiles(info);
    co_await EndCast(info, playedSeconds);
}

/// Shoots one projectile after the other. The first one lands on the target, the others around it.
Sequence MultiRangeAreaSpellBook::CoShootProjectiles(CastSpellInfo info) {
    if (info.target) {
        info.spellTargetLocation = Sides::TargetPosition(info);
        // In a crowd, figures are drawn a little beside their real positions. The function that shoots the projectiles
        // adds this offset, so that they are aimed at the visible figure.
        info.drawnOffset = FigureSpacing::DrawOffset(info.target);
    }
    info.target = nullptr;  // aims at the ground, and not at the target
    const vec3 centre = info.spellTargetLocation;
    const vec3 offsetFromLandingToStart = GetSpawnOnTopProjectileOffset(info);

    for (int i = 0; i < maxTargetCount; ++i) {
        if (i > 0) {
            co_await Seconds(eachProjectileDelay);
            const vec2 landingOffset = Chance::PointInUnitDisc() * info.areaOfEffect;
            info.spellTargetLocation = centre + vec3(landingOffset.x, 0, landingOffset.y);
        }
        ApplyInstaniateAndShootProjectile(info, projectileTravelSpeed,
                                          info.spellTargetLocation + offsetFromLandingToStart);
    }
}

vec3 MultiRangeAreaSpellBook::GetSpawnOnTopProjectileOffset(const CastSpellInfo& info) const {
    return spawnOnTopProjectileOffset * vec3(IsTargetAtRight(info) ? 1 : -1, 1, 1);
}

void MultiRangeAreaSpellBook::ApplySpellEffect(Object* target, CastSpellInfo info) {
    info.areaOfEffect = areaSpellRad;
    RangeAreaSpellBook::ApplySpellEffect(target, info);
}
