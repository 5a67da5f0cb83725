/*
 * Copies the visible classes out of the game data once, when the controller is created, and
 * answers static lookups from these copies. `OnCreated` stores the controller in `encyclopedia`,
 * through which the lookups reach the lists. Until then, they return an empty list or null.
 */
#include "core/EncyclopediaController.h"

#include "core/MainController.h"
#include "records/Helper.Lists.h"

DESCRIBED_BEHAVIOUR(EncyclopediaController);

namespace {
template <class Detail, class Entry>
std::vector<Detail> DetailsOfVisibleClasses(const std::vector<Entry>& entries) {
    std::vector<Detail> details;
    for (const Entry& entry : entries)
        if (!entry.hidden) details.push_back({entry.classType, entry.description, entry.detail});
    return details;
}
}  // namespace

void EncyclopediaController::OnCreated() {
    encyclopedia = this;
    const GameData* data = MainController::GameData();
    // Without game data both lists stay empty, so the lookups find no class.
    if (!data) return;
    _playerClassDetails = DetailsOfVisibleClasses<PlayerClassDetail>(data->collection.units);
    _enemyClassDetails = DetailsOfVisibleClasses<EnemyClassDetail>(data->collection.enemies);
}

const std::vector<PlayerClassDetail>& EncyclopediaController::PlayerClassDetails() {
    // Static because the function returns a reference, which must stay valid after the call.
    static const std::vector<PlayerClassDetail> none;
    return encyclopedia ? encyclopedia->_playerClassDetails : none;
}

const PlayerClassDetail* EncyclopediaController::GetPlayerClassDetail(PlayerClassType classType) {
    return Helper::FindByMember(PlayerClassDetails(), &PlayerClassDetail::classType, classType);
}

const EnemyClassDetail* EncyclopediaController::GetEnemyClassDetail(EnemyClassType classType) {
    if (!encyclopedia) return nullptr;
    return Helper::FindByMember(encyclopedia->_enemyClassDetails, &EnemyClassDetail::classType, classType);
}
