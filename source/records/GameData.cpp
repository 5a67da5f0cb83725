/*
 * Loads the game's data from XML, supplies default settings and finds records by class or
 * condition type.
 */
#include "records/GameData.h"

#include "records/Helper.Lists.h"
#include "records/XmlManager.h"

// The header declares this instantiation `extern`, so other files link to the one made here.
template const Type& TypeOf<GameData>();

std::unique_ptr<GameData> GameData::Load() { return XmlManager::LoadInstanceAsXml<GameData>("Data/GameData"); }

void GameData::InitGameSettings() {
    // `emplace` discards existing settings first, so fields that `Init` does not set return to
    // their initializers.
    gameSettings.emplace().Init();
    gameSettings->lockRecruits = true;
}

void GameData::GameSettings::Init() {
    useLevelUnlock = true;
    unlockLevelFrom = "Level 0";
    enableTut0 = enableTut1 = enableTut2 = enableTut4 = true;
}

void GameData::GameSettings::SetupUnlockLevels() {
    unlockLevels = {{"Level 13", "Level 12"}, {"Level 14", "Level 12"}, {"Level 15", "Level 12"}};
}

// The pointer refers into `unitRecruits`, so adding or removing elements can invalidate it.
const GameData::UnitRecruit* GameData::GetRecruit(PlayerClassType classType) const {
    return Helper::FindByMember(unitRecruits, &UnitRecruit::classType, classType);
}

const GameData::Achievement::Condition* GameData::Achievement::GetConditionByType(Condition::Type type) const {
    return Helper::FindByMember(conditions, &Condition::type, type);
}
