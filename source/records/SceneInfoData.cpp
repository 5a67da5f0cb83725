#include "records/SceneInfoData.h"

#include <algorithm>

#include "core/XmlManager.h"
#include "records/GameData.h"

namespace {
constexpr int MOST_CARDS = 5;
}

std::unique_ptr<SceneInfoData> SceneInfoData::Load(std::string_view fileName) {
    return XmlManager::LoadInstanceAsXml<SceneInfoData>("Data/" + std::string(fileName));
}

int SceneInfoData::SceneInfo::AllowedUnitIndex(PlayerClassType classType) const {
    const AllowedUnit* unit = GetAllowedUnit(classType);
    return unit ? static_cast<int>(unit - allowedUnits.data()) : -1;
}

const SceneInfoData::AllowedUnit* SceneInfoData::SceneInfo::GetAllowedUnit(PlayerClassType classType) const {
    const auto found = std::ranges::find(allowedUnits, classType, &AllowedUnit::classType);
    return found == allowedUnits.end() ? nullptr : &*found;
}

std::vector<PlayerClassType> SceneInfoData::SceneInfo::GetSummonables(const GameData* gameData) const {
    std::vector<PlayerClassType> summonables;
    for (const AllowedUnit& unit : allowedUnits) {
        if (!unit.summonable || (gameData && gameData->GetRecruit(unit.classType))) continue;
        if (std::ranges::find(summonables, unit.classType) == summonables.end()) summonables.push_back(unit.classType);
    }
    return summonables;
}

int SceneInfoData::SceneInfo::MaxSummonableAmt() const {
    const int cards = summonCardsAmt > 0 ? summonCardsAmt : MOST_CARDS;
    return std::clamp(cards + static_cast<int>(cardUnlocks.size()), 1, MOST_CARDS);
}

bool SceneInfoData::SceneInfo::HasAsset(std::string_view name) const {
    return std::ranges::find(gameAssets, name, &GameAsset::name) != gameAssets.end();
}
