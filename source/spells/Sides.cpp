#include "spells/Sides.h"

#include "battlefield/BattleQueries.h"
#include "battlefield/FigureSpacing.h"
#include "core/Helper.h"
#include "core/Instant.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "engine/input/Contacts.h"
#include "records/CastSpellInfo.h"
#include "units/PlayerController.h"

namespace {
constexpr float MIN_SIDEWAYS_DISTANCE = 0.2f;  // at a smaller distance the caster's figure tells the direction

/// Whether the cast points to the right, judged by where the caster and the target are drawn. If these are at the same
/// place, the caster's figure decides; it looks to the right if it is mirrored.
bool IsCastToTheRight(const CastSpellInfo& info, vec3 aimPosition) {
    if (info.target) aimPosition += FigureSpacing::DrawOffset(info.target);
    const float sidewaysDistance = info.caster ? aimPosition.x - FigureSpacing::DrawnPosition(info.caster).x : 0;
    const bool isCasterMirrored = info.animator && info.animator->Scale().x < 0;
    return std::abs(sidewaysDistance) > MIN_SIDEWAYS_DISTANCE ? sidewaysDistance > 0 : isCasterMirrored;
}
}  // namespace

std::uint32_t Sides::PlayerLayer() {
    static const std::uint32_t layer = Layer("Player");
    return layer;
}

std::uint32_t Sides::EnemyLayer() {
    static const std::uint32_t layer = Layer("Enemy");
    return layer;
}

std::vector<Object*> Sides::GetTargets(std::uint32_t layers, vec3 centre, float radius) {
    if (layers == PlayerLayer()) return Helper::ToTransforms(ZemHelper::GetNearByPlayers(radius, centre));
    if (layers == EnemyLayer()) return Helper::ToTransforms(ZemHelper::GetNearbyEnemies(radius, centre));
    return Helper::ToTransforms(Contacts::CollidersInCircle(centre, radius, layers));
}

bool Sides::HasLeftBattle(const Object* character) { return character->Position() == Instant::AssetHidePos; }

vec3 Sides::TargetPosition(const CastSpellInfo& info) {
    return HasLeftBattle(info.target) && IsSet(info.targetPositionAtStart) ? info.targetPositionAtStart
                                                                           : info.target->Position();
}

void Sides::FaceCastDirection(Object* spellObject, const CastSpellInfo& info) {
    if (IsCastToTheRight(info, spellObject->Position()))
        spellObject->LocalScale(spellObject->LocalScale() * vec3(-1, 1, 1));
}

void Sides::MoveImagesToFigure(Object* spellObject, const CastSpellInfo& info) {
    for (Sprite* sprite : spellObject->AllBelow<Sprite>(Inactive::Include)) sprite->SetDrawOffset(info.drawnOffset);
}
