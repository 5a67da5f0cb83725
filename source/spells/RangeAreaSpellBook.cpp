#include "spells/RangeAreaSpellBook.h"

#include "battlefield/ElbowRoom.h"
#include "engine/draw/Animator.h"
#include "engine/scene/Pool.h"
#include "spells/AreaSpell.h"
#include "spells/Sides.h"

DESCRIBED_BEHAVIOUR(RangeAreaSpellBook);
DESCRIBED_BEHAVIOUR(MultiRangeAreaSpellBook);

namespace {
constexpr float NO_WAY = 1e-5f;
}

Sequence RangeAreaSpellBook::EndCast(CastSpellInfo info, float waited) {
    if (HasCastClip(info.animator)) co_await Seconds(info.animator->ClipTime() - waited);
    co_await ActivateBaseSpellBook(info);
}

void RangeAreaSpellBook::ShootProjectiles(CastSpellInfo& info) {
    InstaniateAndShootProjectile(info);
    if (!info.caster) return;
    const vec3 centre = info.caster->Position();
    const vec3 first = info.spellTargetLocation - centre;
    for (int i = 1; i < maxTargetCount; ++i) {
        const float turn = 360.0f * static_cast<float>(i) / static_cast<float>(maxTargetCount);
        CastSpellInfo next = info;
        next.spellTargetLocation = centre + ToRotation({0, turn, 0}) * first;
        ApplyInstaniateAndShootProjectile(next, projectileTravelSpeed, vec3(0));
    }
}

void RangeAreaSpellBook::InstaniateAndShootProjectile(CastSpellInfo& info) {
    info.spellTargetLocation = GetTargetSpellLocation(info);
    if (info.target && targetMode == TargetMode::AtTarget) info.drawnOffset = FigureSpacing::DrawOffset(info.target);
    info.target = nullptr;
    ApplyInstaniateAndShootProjectile(info, projectileTravelSpeed, vec3(0));
}

vec3 RangeAreaSpellBook::GetTargetSpellLocation(const CastSpellInfo& info) const {
    const vec3 from = info.caster ? info.caster->Position() : vec3(0);
    if (targetMode == TargetMode::AtCaster) return from;
    if (!info.target) return IsSet(info.spellTargetLocation) ? info.spellTargetLocation : from;
    const vec3 to = Sides::PlaceOfTarget(info);
    return targetMode == TargetMode::AtTarget ? to : GetMiddlePoint(from, to);
}

vec3 RangeAreaSpellBook::GetMiddlePoint(vec3 caster, vec3 target) const {
    const float way = distance(caster, target);
    return way > NO_WAY ? caster + (target - caster) / way * castingRange * 0.5f : caster;
}

bool RangeAreaSpellBook::IsTargetAtRight(const CastSpellInfo& info) {
    return !info.caster || info.caster->Position().x <= info.spellTargetLocation.x;
}

void RangeAreaSpellBook::ApplySpellEffect(Object*, CastSpellInfo info) {
    if (!areaSpellPrefab) return;
    auto* spell = Pool::Take(areaSpellPrefab->object)->Get<BaseSpell>();
    if ((spellType == SpellType::Aura || spellType == SpellType::Shield) && info.target) {
        spell->object->Parent(info.target, Transform::KeepLocal);
        spell->object->LocalPosition(vec3(0));
    } else if (spellType == SpellType::Wave && info.caster) {
        spell->object->Position(info.caster->Position());
    } else {
        spell->object->Position(info.spellTargetLocation);
    }
    Sides::DrawAside(spell->object, info);
    info.currentSpell = spell;
    spell->Start(spell->Activate(info));
}

// ---- MultiRangeAreaSpellBook

Sequence MultiRangeAreaSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (!Accepts(info, onError)) co_return;
    const Hold casting(this, &BaseSpellBook::isCoolDowning);
    const float waited = co_await BeginCast(info);
    co_await CoShootProjectiles(info);
    co_await EndCast(info, waited);
}

Sequence MultiRangeAreaSpellBook::CoShootProjectiles(CastSpellInfo info) {
    if (info.target) {
        info.spellTargetLocation = Sides::PlaceOfTarget(info);
        info.drawnOffset = FigureSpacing::DrawOffset(info.target);
    }
    info.target = nullptr;
    const vec3 middle = info.spellTargetLocation;
    const vec3 above = GetSpawnOnTopProjectileOffset(info);

    for (int i = 0; i < maxTargetCount; ++i) {
        if (i > 0) {
            co_await Seconds(eachProjectileDelay);
            const vec2 scatter = Chance::PointInUnitDisc() * info.areaOfEffect;
            info.spellTargetLocation = middle + vec3(scatter.x, 0, scatter.y);
        }
        ApplyInstaniateAndShootProjectile(info, projectileTravelSpeed, info.spellTargetLocation + above);
    }
}

vec3 MultiRangeAreaSpellBook::GetSpawnOnTopProjectileOffset(const CastSpellInfo& info) const {
    return spawnOnTopProjectileOffset * vec3(IsTargetAtRight(info) ? 1 : -1, 1, 1);
}

void MultiRangeAreaSpellBook::ApplySpellEffect(Object* target, CastSpellInfo info) {
    info.areaOfEffect = areaSpellRad;
    RangeAreaSpellBook::ApplySpellEffect(target, info);
}
