#include "core/Advice.h"

#include <algorithm>

#include "core/MainController.h"
#include "records/GameData.h"

bool Advice::NamesOnlyAvailableUnits(std::string_view tip, const std::function<bool(PlayerClassType)>& isAvailable) {
    const ::GameData* data = MainController::GameData();
    if (!data) return true;
    const auto& units = data->collection.units;
    return std::ranges::all_of(units, [&](const UnitCollection& unit) {
        return unit.hidden || tip.find(unit.name) == tip.npos ||
               std::ranges::any_of(units, [&](const UnitCollection& variant) {
                   return variant.name == unit.name &&
                          isAvailable(variant.classType);  // or the same unit in other armor
               });
    });
}
