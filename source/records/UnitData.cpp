#include "records/UnitData.h"

#include "core/XmlManager.h"

std::unique_ptr<UnitData> UnitData::Load() { return XmlManager::LoadInstanceAsXml<UnitData>("Data/UnitData"); }
