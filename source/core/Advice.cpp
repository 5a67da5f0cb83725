#include "core/Advice.h"

#include <algorithm>

#include "core/MainController.h"
#include "records/GameData.h"

/// Returns false if the tip names a unit that is not available.
bool Advice::NamesOnlyAvailableUnits(std::string_view tip, const std::function<bool(PlayerClassType)>& isAvailable) {
    const ::GameData* data = MainController::GameData();
    if (!data) return true;
    const auto& units = data->collection.units;
    return std::ranges::all_of(units, [&](const UnitCollection& unit) {
        // Tips may always name hidden units, such as villagers, because the player cannot summon them.
        const bool isNamed = !unit.hidden && tip.find(unit.name) != tip.npos;
        // A unit can have several classes with the same name. One available class is enough.
        const auto isAvailableClass = [&](const UnitCollection& other) {
            return other.name == unit.name && isAvailable(other.classType);
        };
        return !isNamed || std::ranges::any_of(units, isAvailableClass);
    });
}
