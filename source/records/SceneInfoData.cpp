/*
 * Loads stage records from XML and answers questions about a stage's units, deck size and assets.
 * The queries are const and work directly on the stage's own lists, so they reflect any change to
 * those lists at once.
 */
#include "records/SceneInfoData.h"

#include <algorithm>

#include "records/GameData.h"
#include "records/Helper.Lists.h"
#include "records/SceneInfoHandler.h"
#include "records/XmlManager.h"

// The header declares this instantiation `extern`, so one source file must provide it, or code
// that uses it fails to link.
template const Type& TypeOf<SceneInfoHandler>();

namespace {
constexpr int MAX_DECK_CARDS = 5;
}

std::string DisplayName(GameDifficulty difficulty) {
    return difficulty == GameDifficulty::Medium ? "Normal" : ToText(difficulty);
}

std::unique_ptr<SceneInfoData> SceneInfoData::Load(std::string_view fileName) {
    return XmlManager::LoadInstanceAsXml<SceneInfoData>("Data/" + std::string(fileName));
}

int SceneInfoData::SceneInfo::AllowedUnitIndex(PlayerClassType classType) const {
    const AllowedUnit* unit = GetAllowedUnit(classType);
    // Subtracting pointers gives the index only because the lookup returns an element of
    // `allowedUnits` itself, not a copy. The third entry gives 2.
    return unit ? static_cast<int>(unit - allowedUnits.data()) : -1;
}

const SceneInfoData::AllowedUnit* SceneInfoData::SceneInfo::GetAllowedUnit(PlayerClassType classType) const {
    return Helper::FindByMember(allowedUnits, &AllowedUnit::classType, classType);
}

/// Returns the classes that the player can summon in this stage. If `gameData` is given, leaves out those that the
/// tavern offers.
std::vector<PlayerClassType> SceneInfoData::SceneInfo::GetSummonables(const GameData* gameData) const {
    std::vector<PlayerClassType> summonables;
    for (const AllowedUnit& unit : allowedUnits) {
        // Without `gameData` this is false for each unit, so only `summonable` decides.
        const bool isOfferedInTavern = gameData && gameData->GetRecruit(unit.classType);
        if (unit.summonable && !isOfferedInTavern) Helper::AddOnce(summonables, unit.classType);
    }
    return summonables;
}

int SceneInfoData::SceneInfo::MaxSummonableAmt() const {
    const int initialCards = summonCardsAmt > 0 ? summonCardsAmt : MAX_DECK_CARDS;
    // Three initial cards and one unlock give 4. With `summonCardsAmt` 0 and two unlocks, 5 + 2 is
    // cut to 5.
    return std::clamp(initialCards + static_cast<int>(cardUnlocks.size()), 1, MAX_DECK_CARDS);
}

bool SceneInfoData::SceneInfo::HasAsset(std::string_view name) const {
    return Helper::FindByMember(gameAssets, &GameAsset::name, name) != nullptr;
}
