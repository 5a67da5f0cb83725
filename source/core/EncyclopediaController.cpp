#include "core/EncyclopediaController.h"

#include <algorithm>

#include "core/MainController.h"

DESCRIBED_BEHAVIOUR(EncyclopediaController);

Ref<EncyclopediaController> EncyclopediaController::encyclopedia;

namespace {
template <class Detail, class Entry>
std::vector<Detail> DetailsOf(const std::vector<Entry>& entries) {
    std::vector<Detail> details;
    for (const Entry& entry : entries)
        if (!entry.hidden) details.push_back({entry.classType, entry.description, entry.detail});
    return details;
}

template <class Detail, class ClassType>
const Detail* Find(const std::vector<Detail>& details, ClassType classType) {
    const auto found = std::find_if(details.begin(), details.end(),
                                    [&](const Detail& detail) { return detail.classType == classType; });
    return found == details.end() ? nullptr : &*found;
}
}  // namespace

void EncyclopediaController::OnCreated() {
    encyclopedia = this;
    const GameData* data = MainController::GameData();
    if (!data) return;
    _playerClassDetails = DetailsOf<PlayerClassDetail>(data->collection.units);
    _enemyClassDetails = DetailsOf<EnemyClassDetail>(data->collection.enemies);
}

const std::vector<PlayerClassDetail>& EncyclopediaController::PlayerClassDetails() {
    static const std::vector<PlayerClassDetail> none;
    return encyclopedia ? encyclopedia->_playerClassDetails : none;
}

const PlayerClassDetail* EncyclopediaController::GetPlayerClassDetail(PlayerClassType classType) {
    return encyclopedia ? Find(encyclopedia->_playerClassDetails, classType) : nullptr;
}

const EnemyClassDetail* EncyclopediaController::GetEnemyClassDetail(EnemyClassType classType) {
    return encyclopedia ? Find(encyclopedia->_enemyClassDetails, classType) : nullptr;
}
