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
constexpr int LEVELS_OF_A_LINE = 5;
}

std::optional<vec3> AimPoint(LayerMask ground) {
    const Camera* camera = Camera::Main();
    const vec2 pixel = Input::Pointer();
    if (!camera || UITouch::ObjectAt(pixel)) return {};
    const Hit hit = Contacts::Raycast(*camera, pixel, ground);
    if (!hit || hit.object->tag != "Terrain") return {};
    return vec3(hit.point.x, 0, hit.point.z);
}

int BoughtLevel(UpgradeItem firstOfLine) {
    int level = std::min(GameController::MaxUpgradeLevelCH(), LEVELS_OF_A_LINE);
    const auto item = [firstOfLine](int at) {
        return static_cast<UpgradeItem>(static_cast<int>(firstOfLine) + at - 1);
    };
    while (level > 0 && !BoughtUpgrades::Has(item(level))) --level;
    return level;
}

int Effect(Skill::Type type, UpgradeItem firstOfLine, int forEachLevel) {
    const Skill* skill = SummonerController::GetSkillByType(type);
    return skill ? static_cast<int>(skill->effect) + BoughtLevel(firstOfLine) * forEachLevel : 0;
}

}  // namespace SummonerSkills
