/*
 * Gets the cloud save manager for its own object and initialises it.
 */
#include "persistence/BaseCloudSaveSpawner.h"

#include "persistence/GoogleCloudSaveManager.h"

DESCRIBED_BEHAVIOUR(BaseCloudSaveSpawner);

void BaseCloudSaveSpawner::Init() { CustomGetComponent<GoogleCloudSaveManager>(object)->Init(); }
