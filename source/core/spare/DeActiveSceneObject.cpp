/*
 * Switches `root` off on a click; nothing here reactivates it.
 */
#include "core/spare/DeActiveSceneObject.h"

DESCRIBED_BEHAVIOUR(DeActiveSceneObject);

void DeActiveSceneObject::OnClick() { root->Active(false); }
