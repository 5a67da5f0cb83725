#include "spells/DangerMarks.h"

#include <cmath>

#include "core/AddMaths.h"
#include "core/Const.h"
#include "engine/scene/Templates.h"
#include "units/PlayerController.h"

DESCRIBED_BEHAVIOUR(DangerMarks);

namespace {
constexpr const char* DANGER_SIGN_TEMPLATE = "UI/Danger Sign";
constexpr vec3 OFFSET_FROM_HEALTH_BAR{0, 0, 3};
}  // namespace

/// Shows one sign above each player character in the danger area. Signs that are not needed now are hidden and used
/// again later.
void DangerMarks::OnFrame() {
    std::size_t usedSignCount = 0;
    for (const PlayerController* unit : PlayerController::EnabledPlayers()) {
        if (unit->IsDead() || !IsInDangerArea(unit->object->Position())) continue;
        if (usedSignCount == signs.size()) signs.emplace_back(Templates::Load(DANGER_SIGN_TEMPLATE)->Copy());
        Object* sign = signs[usedSignCount++];
        sign->Active(true);
        sign->Position(unit->HealthBarSliderPos() + OFFSET_FROM_HEALTH_BAR);
    }
    for (std::size_t i = usedSignCount; i < signs.size(); ++i) signs[i]->Active(false);
}

/// Whether the position is in the marked area, which is a cone or a circle.
bool DangerMarks::IsInDangerArea(vec3 position) const {
    const vec3 localPosition = object->PointToLocal(position);
    const bool isCone = widening > 0;  // with its tip at the object, along the z axis
    if (isCone)
        return localPosition.z > 0 && localPosition.z < radius &&
               std::abs(localPosition.x) < localPosition.z * widening;
    return AddMaths::IsInRange(localPosition, vec3(0), radius);
}

void DangerMarks::OnDisabled() {
    for (const Ref<Object>& sign : signs)
        if (sign) sign->Destroy();
    signs.clear();
}
