#include "spells/Sides.h"

#include "battlefield/BattleQueries.h"
#include "battlefield/ElbowRoom.h"
#include "core/Helper.h"
#include "core/Instant.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "engine/input/Contacts.h"
#include "records/CastSpellInfo.h"
#include "units/PlayerController.h"

namespace {
constexpr float HARDLY_ASIDE = 0.2f;  // at a smaller distance the caster's figure tells the direction

/// Whether the cast points to the right, judged by where the caster and the target are drawn.
bool GoesRight(const CastSpellInfo& info, vec3 place) {
    if (info.target) place += FigureSpacing::DrawOffset(info.target);
    const float way = info.caster ? place.x - FigureSpacing::DrawnPosition(info.caster).x : 0;
    return std::abs(way) > HARDLY_ASIDE ? way > 0 : info.animator && info.animator->Scale().x < 0;
}
}  // namespace

std::uint32_t Sides::Player() {
    static const std::uint32_t layer = Layer("Player");
    return layer;
}

std::uint32_t Sides::Enemy() {
    static const std::uint32_t layer = Layer("Enemy");
    return layer;
}

std::vector<Object*> Sides::GetTargets(std::uint32_t layers, vec3 centre, float radius) {
    if (layers == Player()) return Helper::ToTransforms(ZemHelper::GetNearByPlayers(radius, centre));
    if (layers == Enemy()) return Helper::ToTransforms(ZemHelper::GetNearbyEnemies(radius, centre));
    return Helper::ToTransforms(Contacts::CollidersInCircle(centre, radius, layers));
}

bool Sides::HasLeft(const Object* unit) { return unit->Position() == Instant::AssetHidePos; }

vec3 Sides::PlaceOfTarget(const CastSpellInfo& info) {
    return HasLeft(info.target) && IsSet(info.targetPositionAtStart) ? info.targetPositionAtStart
                                                                     : info.target->Position();
}

void Sides::TurnPicture(Object* picture, const CastSpellInfo& info) {
    if (GoesRight(info, picture->Position())) picture->LocalScale(picture->LocalScale() * vec3(-1, 1, 1));
}

void Sides::DrawAside(Object* picture, const CastSpellInfo& info) {
    for (Sprite* sprite : picture->AllBelow<Sprite>(Inactive::Include)) sprite->SetDrawOffset(info.drawnOffset);
}
