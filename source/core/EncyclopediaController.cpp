#include "core/EncyclopediaController.h"

#include "core/MainController.h"
#include "records/Helper.Lists.h"

DESCRIBED_BEHAVIOUR(EncyclopediaController);

Ref<EncyclopediaController> EncyclopediaController::encyclopedia;

void EncyclopediaController::OnCreated() {
    encyclopedia = this;
    const GameData* data = MainController::GameData();
    if (!data) return;
    for (const UnitCollection& unit : data->collection.units)
        if (!unit.hidden) _playerClassDetails.push_back({unit.classType, unit.description, unit.detail});
}

const std::vector<PlayerClassDetail>& EncyclopediaController::PlayerClassDetails() {
    static const std::vector<PlayerClassDetail> none;
    return encyclopedia ? encyclopedia->_playerClassDetails : none;
}

const PlayerClassDetail* EncyclopediaController::GetPlayerClassDetail(PlayerClassType classType) {
    return Helper::FirstWith(PlayerClassDetails(), &PlayerClassDetail::classType, classType);
}
