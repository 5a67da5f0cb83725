#include <algorithm>

#include "core/MainController.h"
#include "records/AilmentDetail.h"
#include "records/GameData.h"
#include "records/Helper.Lists.h"

namespace {
constexpr std::array<MainController::Tier, 5> TIERS = [] {
    using enum PlayerClassType;
    return std::array<MainController::Tier, 5>{{{Knight, Archer, Magician, Rogue},
                                                {Berserker, Hunter, Cleric, Assassin},
                                                {Paladin, Sentinel, Wizard, Dancer},
                                                {Knight2, Archer2, Magician2, Rogue2},
                                                {Berserker2, Cleric2, Hunter2, Assassin2}}};
}();
}  // namespace

const UnitCollection* MainController::GetUnitCollection(PlayerClassType classType) {
    ::GameData* data = GameData();
    return data ? Helper::FirstWith(data->collection.units, &::GameData::UnitCollection::classType, classType)
                : nullptr;
}
const EnemyCollection* MainController::GetEnemyCollection(EnemyClassType classType) {
    ::GameData* data = GameData();
    return data ? Helper::FirstWith(data->collection.enemies, &::GameData::EnemyCollection::classType, classType)
                : nullptr;
}
const Quest* MainController::GetQuest(const std::string& id) {
    ::GameData* data = GameData();
    return data ? Helper::FirstWith(data->quests, &::GameData::Quest::id, id) : nullptr;
}

const MainController::Tier* MainController::GetTier(PlayerClassType unitClass, int& index) {
    for (std::size_t i = 0; i < TIERS.size(); ++i) {
        if (std::find(TIERS[i].begin(), TIERS[i].end(), unitClass) == TIERS[i].end()) continue;
        index = static_cast<int>(i);
        return &TIERS[i];
    }
    return nullptr;
}

const AilmentDetail* MainController::GetAilmentDetailByType(StatusAilment ailmentType) {
    if (!mainController) return nullptr;
    return Helper::FirstWith(mainController->ailmentDetails, &AilmentDetail::ailmentType, ailmentType);
}
void MainController::SetAilmentDetailByType(const AilmentDetail& newDetail) {
    if (!mainController) return;
    if (auto* detail =
            Helper::FirstWith(mainController->ailmentDetails, &AilmentDetail::ailmentType, newDetail.ailmentType))
        *detail = newDetail;
}
