/*
 * Loads the unit upgrades from XML and instantiates their type description.
 */
#include "records/UnitData.h"

#include "records/XmlManager.h"

template const Type& TypeOf<UnitData>();

std::unique_ptr<UnitData> UnitData::Load() { return XmlManager::LoadInstanceAsXml<UnitData>("Data/UnitData"); }
