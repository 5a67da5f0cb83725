#include "core/Advice.h"

#include <algorithm>

#include "core/MainController.h"
#include "records/GameData.h"

/// Returns false if the tip names a unit that is not available. Classes with the same name are one unit in different
/// armor, so it is enough if one of them is available.
bool Advice::NamesOnlyAvailableUnits(std::string_view tip, const std::function<bool(PlayerClassType)>& isAvailable) {
    const ::GameData* data = MainController::GameData();
    if (!data) return true;
    const auto& units = data->collection.units;
    return std::ranges::all_of(units, [&](const UnitCollection& unit) {
        // `hidden` marks characters that the player cannot summon, such as villagers. Tips may always name them.
        const bool isNamed = !unit.hidden && tip.find(unit.name) != tip.npos;
        return !isNamed || std::ranges::any_of(units, [&](const UnitCollection& variant) {
            return variant.name == unit.name && isAvailable(variant.classType);
        });
    });
}
