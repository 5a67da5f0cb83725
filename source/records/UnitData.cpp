#include "records/UnitData.h"

#include "records/XmlManager.h"

std::unique_ptr<UnitData> UnitData::Load() { return XmlManager::LoadInstanceAsXml<UnitData>("Data/UnitData"); }
