#include "spells/DangerMarks.h"

#include <cmath>

#include "core/AddMaths.h"
#include "core/Const.h"
#include "engine/scene/Templates.h"
#include "units/PlayerController.h"

DESCRIBED_BEHAVIOUR(DangerMarks);

namespace {
constexpr const char* SIGN = "UI/Danger Sign";
constexpr vec3 OVER_THE_BAR{0, 0, 3};
}  // namespace

void DangerMarks::OnFrame() {
    std::size_t used = 0;
    for (const PlayerController* unit : PlayerController::EnabledPlayers()) {
        if (unit->IsDead() || !Reaches(unit->object->Position())) continue;
        if (used == signs.size()) signs.emplace_back(Templates::Load(SIGN)->Copy());
        Object* sign = signs[used++];
        sign->Active(true);
        sign->Position(unit->HealthBarSliderPos() + OVER_THE_BAR);
    }
    for (; used < signs.size(); ++used) signs[used]->Active(false);
}

bool DangerMarks::Reaches(vec3 place) const {
    const vec3 there = object->PointToLocal(place);
    if (widening > 0) return there.z > 0 && there.z < radius && std::abs(there.x) < there.z * widening;
    return AddMaths::IsInRange(there, vec3(0), radius);
}

void DangerMarks::OnDisabled() {
    for (const Ref<Object>& sign : signs)
        if (sign) sign->Destroy();
    signs.clear();
}
