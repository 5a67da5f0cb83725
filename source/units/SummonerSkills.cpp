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
constexpr int MAX_SKILL_UPGRADE_LEVEL = 5;
}

/// Returns the position on the ground to which the player points. Returns an empty value if the pointer is over the
/// interface or beside the ground.
std::optional<vec3> AimPoint(LayerMask ground) {
    const Camera* camera = Camera::Main();
    const vec2 pixel = Input::Pointer();
    if (!camera || UITouch::ObjectAt(pixel)) return {};
    const Hit hit = Contacts::Raycast(*camera, pixel, ground);
    if (!hit || hit.object->tag != "Terrain") return {};
    return vec3(hit.point.x, 0, hit.point.z);
}

/// Returns the upgrade level of a skill, from 0 to 5: the highest one that the player has bought and the stage allows.
/// `firstUpgrade` is the upgrade to level 1, for example SKILLB_1.
int ActiveUpgradeLevel(UpgradeItem firstUpgrade) {
    const int stageLimit = GameController::MaxUpgradeLevelCH();
    int level = std::min(stageLimit, MAX_SKILL_UPGRADE_LEVEL);
    // The upgrades of a skill follow each other in UpgradeItem.
    const auto upgradeOfLevel = [firstUpgrade](int upgradeLevel) {
        return static_cast<UpgradeItem>(static_cast<int>(firstUpgrade) + upgradeLevel - 1);
    };
    while (level > 0 && !BoughtUpgrades::Has(upgradeOfLevel(level))) --level;
    return level;
}

int EffectWithUpgrades(Skill::Type type, UpgradeItem firstUpgrade, int bonusPerLevel) {
    const Skill* skill = SummonerController::GetSkillByType(type);
    return skill ? static_cast<int>(skill->effect) + ActiveUpgradeLevel(firstUpgrade) * bonusPerLevel : 0;
}

}  // namespace SummonerSkills
