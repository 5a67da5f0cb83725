/*
 * Gets or adds the Google cloud save manager on this object, then initialises it.
 */
#include "services/BaseCloudSaveSpawner.h"

#include "services/GoogleCloudSaveManager.h"

DESCRIBED_BEHAVIOUR(BaseCloudSaveSpawner);

void BaseCloudSaveSpawner::Init() { CustomGetComponent<GoogleCloudSaveManager>(object)->Init(); }
