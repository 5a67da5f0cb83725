/*
 * Finds game records by their key: unit and enemy collections, quests, tiers and the details of
 * ailments. The first four come from `GameData()`, the last from a list in the controller itself.
 * The getters return null if their source does not exist or nothing matches, so callers have to
 * check the result.
 */
#include <algorithm>

#include "core/MainController.h"
#include "records/AilmentDetail.h"
#include "records/GameData.h"
#include "records/Helper.Lists.h"
#include "records/PlayerClassType.h"

// In these functions, `GameData()` is a call, so the type of the same name needs the leading `::`.
const UnitCollection* MainController::GetUnitCollection(PlayerClassType classType) {
    ::GameData* data = GameData();
    return data ? Helper::FindByMember(data->collection.units, &::GameData::UnitCollection::classType, classType)
                : nullptr;
}
const EnemyCollection* MainController::GetEnemyCollection(EnemyClassType classType) {
    ::GameData* data = GameData();
    return data ? Helper::FindByMember(data->collection.enemies, &::GameData::EnemyCollection::classType, classType)
                : nullptr;
}
const Quest* MainController::GetQuest(const std::string& id) {
    ::GameData* data = GameData();
    return data ? Helper::FindByMember(data->quests, &::GameData::Quest::id, id) : nullptr;
}

/// Returns all unit classes of the tier that contains `unitClass`, and writes the tier's index to `tierIndex`. A tier
/// is a row of units on the screen where the player chooses his units for a battle.
const MainController::Tier* MainController::GetTier(PlayerClassType unitClass, int& tierIndex) {
    ::GameData* data = GameData();
    if (!data) return nullptr;
    const std::vector<::GameData::Tier>& tiers = data->collection.tiers;
    const auto tier =
        std::ranges::find_if(tiers, [&](const auto& entry) { return Helper::Contains(entry.units, unitClass); });
    // `tierIndex` is not written when null is returned. Otherwise it counts from 0: a class in the
    // third tier gives 2. If several tiers contain the class, the first one counts.
    if (tier == tiers.end()) return nullptr;
    tierIndex = static_cast<int>(tier - tiers.begin());
    return &tier->units;
}

const AilmentDetail* MainController::GetAilmentDetailByType(StatusAilment ailmentType) {
    if (!mainController) return nullptr;
    return Helper::FindByMember(mainController->ailmentDetails, &AilmentDetail::ailmentType, ailmentType);
}
// Replaces the entry with the same `ailmentType`. If there is none, nothing is added.
void MainController::SetAilmentDetailByType(const AilmentDetail& newDetail) {
    if (!mainController) return;
    if (auto* detail =
            Helper::FindByMember(mainController->ailmentDetails, &AilmentDetail::ailmentType, newDetail.ailmentType))
        *detail = newDetail;
}
