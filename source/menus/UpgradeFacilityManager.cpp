#include "menus/UpgradeFacilityManager.h"

#include "persistence/BaseResourceManager.h"
#include "persistence/SaveDataController.h"

void UpgradeFacilityManager::Init(const std::optional<SaveData>&, bool) {
    const SaveSlot* slot = SaveDataController::ActiveSaveSlot();
    BaseResourceManager* purse = BaseResourceManager::Instance();
    if (slot && purse) purse->Stars(slot->AccumulatedStars());
}
