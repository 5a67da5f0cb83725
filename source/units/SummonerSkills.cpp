#include "units/SummonerSkills.h"

#include <algorithm>

#include "battlefield/GameController.h"
#include "core/BoughtUpgrades.h"
#include "engine/input/Contacts.h"
#include "engine/input/Input.h"
#include "engine/interface/UITouch.h"
#include "records/UpgradeItem.h"
#include "units/SummonerController.h"

namespace SummonerSkills {

namespace {
constexpr int LEVELS_PER_UPGRADE_LINE = 5;
}

/// Returns where the player points on the ground, or an empty value if the pointer is beside the ground or over the
/// interface.
std::optional<vec3> AimPoint(LayerMask ground) {
    const Camera* camera = Camera::Main();
    const vec2 pixel = Input::Pointer();
    if (!camera || UITouch::ObjectAt(pixel)) return {};
    const Hit hit = Contacts::Raycast(*camera, pixel, ground);
    if (!hit || hit.object->tag != "Terrain") return {};
    return vec3(hit.point.x, 0, hit.point.z);
}

/// Returns the highest level of a skill's upgrade line that the player has bought, or 0. Levels above the stage's limit
/// do not count.
int ActiveUpgradeLevel(UpgradeItem firstItemOfLine) {
    int level = std::min(GameController::MaxUpgradeLevelCH(), LEVELS_PER_UPGRADE_LINE);
    const auto itemOfLevel = [firstItemOfLine](int itemLevel) {
        return static_cast<UpgradeItem>(static_cast<int>(firstItemOfLine) + itemLevel - 1);
    };
    while (level > 0 && !BoughtUpgrades::Has(itemOfLevel(level))) --level;
    return level;
}

int EffectWithUpgrades(Skill::Type type, UpgradeItem firstItemOfLine, int bonusPerLevel) {
    const Skill* skill = SummonerController::GetSkillByType(type);
    return skill ? static_cast<int>(skill->effect) + ActiveUpgradeLevel(firstItemOfLine) * bonusPerLevel : 0;
}

}  // namespace SummonerSkills
