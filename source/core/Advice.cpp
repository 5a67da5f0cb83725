#include "core/Advice.h"

#include <algorithm>

#include "core/MainController.h"
#include "records/GameData.h"

bool Advice::Suits(std::string_view tip, const std::function<bool(PlayerClassType)>& canCome) {
    const ::GameData* data = MainController::GameData();
    if (!data) return true;
    const auto& units = data->collection.units;
    return std::ranges::all_of(units, [&](const UnitCollection& named) {
        return named.hidden || tip.find(named.name) == tip.npos ||
               std::ranges::any_of(units, [&](const UnitCollection& unit) {
                   return unit.name == named.name && canCome(unit.classType);  // or the same unit in other armor
               });
    });
}
