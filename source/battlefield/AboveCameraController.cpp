/*
 * Sets a fixed overhead view once, on creation; nothing here updates it later.
 */
#include "battlefield/AboveCameraController.h"

#include "battlefield/BattleCamera.h"

DESCRIBED_BEHAVIOUR(AboveCameraController);

void AboveCameraController::OnCreated() {
    object->Position({0, BattleCamera::HEIGHT, 0});
    object->EulerAngles({90, 0, 0});
}
